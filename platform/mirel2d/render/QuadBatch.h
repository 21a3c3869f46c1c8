#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"
#include "mirel2d/render/GLState.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace mirel2d {

class Texture;

/// A corner of something drawn. The colour has straight alpha and multiplies the texture.
struct Vertex {
    Vec2 position;
    Vec2 texCoord;
    Color4B color;
};

/// The way everything is drawn: collects quads and triangles, in order, and sends many of them in one GL call.
///
/// Call it from a draw command. `transform` takes the positions to the world (the one a node's `draw` gets);
/// the projection is the top of the projection stack. The texture may be a colour texture, a coverage texture
/// (glyphs: the vertex colour is the ink) or null (plain colour). One colour texture and one coverage texture are
/// bound together, so art, text and plain colour can alternate freely. The batch flushes by itself when it needs
/// another texture or blend function, and when cached GL state, a program, the projection, the scissor or the
/// target changes.
class QuadBatch {
public:
    static QuadBatch& instance();

    /// An upright rectangle (y upwards) showing `texRect`, whose origin is its top left corner in texture
    /// coordinates.
    void addRect(const Texture* texture, const Mat4& transform, const Rect& rect, const Rect& texRect,
                 Color4B color, BlendFunc blend = kBlendPremultiplied);
    /// A rectangle of plain colour.
    void addRect(const Mat4& transform, const Rect& rect, Color4B color);
    /// Four corners in order around the quad, in either direction.
    void addQuad(const Texture* texture, const Mat4& transform, const std::array<Vertex, 4>& corners,
                 BlendFunc blend = kBlendPremultiplied);
    /// Three vertices for each triangle.
    void addTriangles(const Texture* texture, const Mat4& transform, std::span<const Vertex> vertices,
                      BlendFunc blend = kBlendPremultiplied);

    /// Draws what waits. Needed only before GL calls that bypass GLState.h and GLProgram. Afterwards the batch's
    /// program, textures, blend function and attribute arrays are set, and no buffer object is bound.
    void flush();

    /// Flushes when something that waits shows this texture.
    void flushIfUsing(const Texture& texture);

    /// While set, a flush is counted but draws nothing. The renderer sets it for frames that nobody looks at.
    void setDiscarding(bool discarding);

private:
    /// A vertex as the shader takes it.
    struct Packed {
        float x, y, w;
        float u, v;
        Color4B color;                 ///< premultiplied
        std::array<uint8_t, 4> source; ///< weights of the colour texture, the coverage texture and plain white
    };

    QuadBatch() = default;
    void prepare(const Texture* texture, BlendFunc blend, size_t vertexCount);
    void append(const Texture* texture, const Mat4& transform, std::span<const Vertex> vertices);
    void addToFramePrint() const;
    void draw();

    std::vector<Packed> m_vertices;
    std::vector<uint16_t> m_indices;
    const Texture* m_colorTexture = nullptr;
    const Texture* m_coverageTexture = nullptr;
    BlendFunc m_blend = kBlendPremultiplied;
    bool m_flushing = false;
    bool m_discarding = false;
};

} // namespace mirel2d
