/*
 * Draws coloured rectangle outlines after the layer's own drawing, which starts out with a fully
 * transparent colour. The rectangles are read anew from the director and cLayout at each draw and
 * no copy is kept here, so the outlines follow a change of screen.
 */
#include "ui/layout/cLayoutLayerColor.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/render/Primitives.h"
#include "ui/layout/cLayout.h"

using namespace mirel2d;

namespace {

constexpr Color4F kRed{1, 0, 0, 1};
constexpr Color4F kGreen{0, 1, 0, 1};
constexpr Color4F kBlue{0, 0, 1, 1};
constexpr Color4F kYellow{1, 1, 0, 1};

void __drawRectBox(Vec2 origin, Size size, const Color4F& color) {
    if (size != Size())
        primitives::drawRectOutline(Mat4(), {origin, size}, color);
}

} // namespace

void drawSimplaGameDesignGuide() {
    const Director& director = *Director::getInstance();
    __drawRectBox(director.getLogicalRect().origin, director.getLogicalRect().size, kRed);
    __drawRectBox(director.getSafeAreaRect().origin, director.getSafeAreaRect().size, kGreen);
    __drawRectBox({}, director.getWinSize(), kBlue);
    // A safe area at 0, 0 of 100 x 50 is outlined from 1, 1 with 96 x 46, which leaves a gap of 1
    // on the origin's sides and 3 on the far ones.
    if (const Rect safe = cLayout::getSafeAreaRect(); !safe.isEmpty())
        __drawRectBox(safe.origin + Vec2{1, 1}, {safe.size.width - 4, safe.size.height - 4}, kYellow);
}

cLayoutLayerColor* cLayoutLayerColor::create() {
    return makeInitialized<cLayoutLayerColor>([](cLayoutLayerColor& layer) {
        return layer.initWithColor({0, 0, 0, 0});
    });
}

void cLayoutLayerColor::onDraw(const Mat4& transform, std::uint32_t flags) {
    LayerColor::onDraw(transform, flags);
    drawSimplaGameDesignGuide();
}
