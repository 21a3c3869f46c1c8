#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"
#include "mirel2d/render/QuadBatch.h"
#include "z4/font/Z4FontRenderI.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

/// The glyph quads of one text, recorded once and drawn from memory every frame.
///
/// The mesh asks its source to render again when the text changed (`invalidate`), when the glyph atlas was emptied,
/// and when `followScale` says so.
class Z4TextMesh : public Z4FontRenderI {
public:
    /// Renders the text into the sink; false discards what it rendered.
    using Source = std::function<bool(Z4FontRenderI& sink)>;

    explicit Z4TextMesh(Source source);

    void invalidate() { m_valid = false; }
    bool isValid() const { return m_valid; }
    /// Drops the recording and starts again with black, no texture and no transform.
    void clear();
    std::size_t quadCount() const { return m_quads.size(); }

    /// Once a frame: works out how large to render the text for drawing with `transform` into the current target.
    /// At rest, also when first drawn, every texel is one pixel. A text that grows or shrinks is stretched, and
    /// rendered anew only where that would blur it. False when it has no size.
    bool followScale(const mirel2d::Mat4& transform);
    mirel2d::Vec2 pixelsPerUnit() const { return m_pixelsPerUnit; }
    /// Follows the scale, and brings the recording up to date.
    void update(const mirel2d::Mat4& transform);
    /// Hands the quads to the quad batch; for use inside a draw command.
    void draw(const mirel2d::Mat4& transform);

    Z4PixelGrid FTGlyphRender_PixelGrid() const override;
    void FTGlyphRender_BindTexture(const mirel2d::Texture* texture) override { m_texture = texture; }
    void FTGlyphRender_Begin() override { m_cornerCount = 0; }
    void FTGlyphRender_Vertex3fTexCoord2f(float x, float y, float z, float s, float t) override;
    void FTGlyphRender_End() override { m_cornerCount = 0; }
    void Z4FontRender_Push() override;
    void Z4FontRender_Pop() override;
    void Z4FontRender_TextColor(float r, float g, float b, float a) override;
    void Z4FontRender_MultMatrix(const mirel2d::Mat4* matrix) override;
    void Z4FontRender_Scale(float x, float y, float z) override;
    void Z4FontRender_Translate(float x, float y, float z) override;
    /// Nothing to do: quads are drawn in the order in which they came.
    void Z4FontRender_addZorder() override {}

private:
    struct Quad {
        const mirel2d::Texture* texture;
        std::array<mirel2d::Vertex, 4> corners;
    };

    bool isCurrent() const;
    void record();

    Source m_source;
    std::vector<Quad> m_quads;
    bool m_valid = false;
    unsigned m_atlasGeneration = 0;
    mirel2d::Vec2 m_pixelsPerUnit{1, 1};           ///< As the text is to be rendered ...
    mirel2d::Vec2 m_rasterScale{1, 1};             ///< ... and as the atlas had room for.
    mirel2d::Vec2 m_lastScale;                     ///< On the screen when last followed ...
    std::optional<std::uint64_t> m_resizedInFrame; ///< ... and when it last changed.

    // While recording.
    mirel2d::Mat4 m_matrix;
    std::vector<mirel2d::Mat4> m_savedMatrices;
    mirel2d::Color4B m_color{0, 0, 0, 255};
    const mirel2d::Texture* m_texture = nullptr;
    std::array<mirel2d::Vertex, 4> m_corners;
    std::size_t m_cornerCount = 0;
};
