/*
 * Draws a node into a new render texture, apart from the scene's own drawing. The node version
 * moves the node for the length of the drawing and puts it back; the screen version leaves the
 * node alone and places the texture instead. Both end in `paint`.
 */
#include "z4render/drawing/CCZ4Capture.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/RenderTexture.h"

using namespace mirel2d;

namespace {

void paint(RenderTexture& canvas, Node& node) {
    canvas.begin();
    // The identity matrix leaves the node's ancestors out, so its own position alone decides where
    // it lands.
    node.visit(&Renderer::instance(), Mat4(), 0);
    canvas.end();
}

} // namespace

RenderTexture* ccz4CreateCaptureImage(Node* node, int width, int height, Vec2 corner) {
    if (!node)
        return nullptr;
    const Size size = node->getContentSize();
    RenderTexture* canvas = RenderTexture::create(width != 0 ? width : static_cast<int>(size.width),
                                                  height != 0 ? height : static_cast<int>(size.height));
    if (!canvas)
        return nullptr;
    const Vec2 position = node->getPosition();
    const Vec2 anchor = node->getAnchorPoint();
    // With the anchor at zero, a corner of (10, 20) puts an unscaled node at (-10, -20), and that
    // point falls on the texture's origin.
    node->setAnchorPoint({0, 0});
    node->setPosition(-corner);
    paint(*canvas, *node);
    node->setAnchorPoint(anchor);
    node->setPosition(position);
    return canvas;
}

RenderTexture* ccz4CreateCaptureImageFromScreen(Node* node) {
    const Rect screen = Director::getInstance()->getLogicalRect();
    RenderTexture* canvas =
        node ? RenderTexture::create(static_cast<int>(screen.size.width), static_cast<int>(screen.size.height))
             : nullptr;
    if (!canvas)
        return nullptr;
    canvas->setType(RenderTexture::Type::Screen);
    canvas->setPosition(screen.center());
    paint(*canvas, *node);
    return canvas;
}
