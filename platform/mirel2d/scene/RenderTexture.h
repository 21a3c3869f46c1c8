#pragma once

#include "mirel2d/render/Image.h"
#include "mirel2d/scene/Node.h"

namespace mirel2d {

class Sprite;

/// A picture that nodes are painted into, and a node that shows it, centred on its position:
///
///     canvas->beginWithClear(0, 0, 0, 0);
///     node->visit(&Renderer::instance(), Mat4(), 0);
///     canvas->end();
///
/// The painting is finished when `end` returns. It may happen at any time: between frames, in the middle of a
/// visit, or inside another painting. The picture has as many pixels for each unit as the screen, and at least one.
/// A lost surface empties it; it can be painted again.
class RenderTexture : public Node {
public:
    /// Which part of the world is painted.
    enum class Type {
        Origin = 1, ///< from (0, 0) to the picture's size
        Screen = 2, ///< all that the screen shows
    };

    /// The longest side, in units.
    static constexpr int kMaxSide = 2048;

    /// Transparent, with 8 bits each for red, green, blue and alpha. Null for a side outside 1 to `kMaxSide`,
    /// without a GL context, or when GL refuses.
    static RenderTexture* create(int width, int height);
    RenderTexture();
    ~RenderTexture() override;
    bool initWithSize(int width, int height);
    /// The same with a number of pixels chosen by the caller, for a picture that is not shown at its own size.
    bool initWithPixels(Size size, int pixelsAcross, int pixelsUp);

    void setType(Type type) { m_type = type; }

    /// Paints over what is there.
    void begin();
    /// The colour has straight alpha.
    void beginWithClear(float red, float green, float blue, float alpha);
    void end();

    /// The child that shows the picture; its opacity and colour are the picture's.
    Sprite* getSprite() const { return m_sprite; }
    /// Whether what was painted went with the surface.
    bool isLost() const;
    /// The pixels as they are stored, with premultiplied alpha; empty when they are lost.
    Image newImage();

private:
    bool ensureFramebuffer();
    void pushTarget();

    RefPtr<Sprite> m_sprite;
    Size m_size;
    Type m_type = Type::Origin;
    unsigned m_framebuffer = 0;
    unsigned m_context = 0;
    bool m_painting = false;
};

} // namespace mirel2d
