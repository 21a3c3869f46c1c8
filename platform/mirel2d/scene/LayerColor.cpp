/*
 * Fills a rectangle in two steps: draw queues a command with the transform of that moment, and
 * onDraw adds the quad when the command is played. Colour, opacity and size live in the node and
 * are read at that later point, so a change in between shows.
 */
#include "mirel2d/scene/LayerColor.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"

namespace mirel2d {

LayerColor* LayerColor::create(const Color4B& color) {
    return makeInitialized<LayerColor>([&](LayerColor& layer) { return layer.initWithColor(color); });
}

LayerColor* LayerColor::create(const Color4B& color, float width, float height) {
    return makeInitialized<LayerColor>(
        [&](LayerColor& layer) { return layer.initWithColor(color, width, height); });
}

bool LayerColor::initWithColor(const Color4B& color) {
    const Size world = Director::getInstance()->getWinSize();
    return initWithColor(color, world.width, world.height);
}

bool LayerColor::initWithColor(const Color4B& color, float width, float height) {
    if (!Layer::init())
        return false;
    // A colour of (255, 0, 0, 128) is split into red and opacity 128, which onDraw joins again.
    setColor(color.rgb());
    setOpacity(color.a);
    setContentSize({width, height});
    return true;
}

void LayerColor::draw(Renderer* renderer, const Mat4& transform, uint32_t flags) {
    m_command.init(getGlobalZOrder());
    m_command.func = [this, transform, flags] { onDraw(transform, flags); };
    renderer->addCommand(&m_command);
}

void LayerColor::onDraw(const Mat4& transform, uint32_t /*flags*/) {
    if (getOpacity() > 0)
        QuadBatch::instance().addRect(transform, {{}, getContentSize()}, Color4B::from(getColor(), getOpacity()));
}

} // namespace mirel2d
