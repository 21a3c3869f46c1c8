/*
 * Moves, stretches and centres nodes by the difference between the design and the screen.
 * `updateSizeValues` stores the edge offsets that the layouts and the safe top and bottom anchors
 * read, while centring and the other anchors measure the safe area afresh, so it has to run before
 * nodes are placed for a changed screen. Anchors and layouts first attach a component that records
 * the node as designed, and only then change it. Shifting, moving and stretching start from the
 * node's present state, so repeating them adds up unless that component has put the design back
 * first.
 */
#include "ui/layout/cLayout.h"

#include "mirel2d/base/Director.h"
#include "ui/layout/cLayoutComponents.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/node/CCZ4Rects.h"

#include <optional>

using namespace mirel2d;
using eVerticalAnchor = cLayout::eVerticalAnchor;

namespace {

// Upper case selects the anchors of the safe area, lower case those that take a share of the extra
// room. An unknown letter gives no value, so that the caller can keep the anchor it had.
std::optional<eVerticalAnchor> anchorOfLetter(char letter) {
    switch (letter) {
    case 'T':
        return eVerticalAnchor::SafeTop;
    case 'C':
    case 'M':
        return eVerticalAnchor::SafeMiddle;
    case 'B':
        return eVerticalAnchor::SafeBottom;
    case 't':
        return eVerticalAnchor::Top;
    case 'c':
    case 'm':
        return eVerticalAnchor::Middle;
    case 'b':
        return eVerticalAnchor::Bottom;
    default:
        return std::nullopt;
    }
}

/// Scales a sprite's art so that it has `size` where it had the content size. The point `from` of the sprite's
/// space becomes `to`, wherever the art's own origin lies.
void scaleArt(CCZ4Sprite& sprite, Size size, Vec2 from, Vec2 to) {
    const Size drawn = sprite.getContentSize();
    const auto scaled = [&](Vec2 point) {
        // An axis on which nothing is drawn keeps its value, as there is no ratio to scale it by.
        return Vec2{drawn.width > 0 ? point.x * size.width / drawn.width : point.x,
                    drawn.height > 0 ? point.y * size.height / drawn.height : point.y};
    };
    sprite.setNativeScale(scaled(sprite.getNativeScale()));
    // The distance from `from` is scaled and laid off from `to`. If the width goes from 100 to
    // 200, both points are at 50 and the offset is 10, the new offset is 50 + (10 - 50) * 2 = -30.
    sprite.setNativeOffset(to + scaled(sprite.getNativeOffset() - from));
}

/// Gives the position at which the node's top edge stays where it is.
Vec2 stretch(Node& node) {
    // `bottom` is negative on a taller screen: offsets of -40 and 40 give a growth of 80.
    const float growth = cLayout::virtualSize.top - cLayout::virtualSize.bottom;
    const Size size = node.getContentSize();
    if (auto* list = dynamic_cast<CCZ4ScrollLayerEx*>(&node)) {
        // The added height lies below zero, so the upper edge stays at the old height: -80 +
        // (height + 80). The list itself is given the origin as its position.
        list->resizeScroll({0, -growth, size.width, size.height + growth});
        list->updateItemPosition();
        return {};
    }
    // Art grows about its centre, half of it upwards. From 400 to 480 it gains 40 at each end, and
    // the position returned below, lower by 40, brings the top edge back.
    if (auto* sprite = dynamic_cast<CCZ4Sprite*>(&node))
        scaleArt(*sprite, {size.width, size.height + growth}, size.center(), size.center());
    else
        node.setContentSize({size.width, size.height + 2 * growth});
    return node.getPosition() + Vec2{0, cLayout::virtualSize.bottom};
}

Vec2 fillScreen(Node& node) {
    auto* sprite = dynamic_cast<CCZ4Sprite*>(&node);
    if (!sprite)
        return {};
    const cLayout::Offsets& screen = cLayout::virtualScreenSize;
    // The art's lower left corner is put on the anchor point, because that is the point which the
    // node's position places. The position returned is then simply the screen's corner.
    scaleArt(*sprite, screen.rect.size, {}, sprite->getAnchorPointInPoints());
    return {screen.left, screen.bottom};
}

} // namespace

// Measures

void cLayout::updateSizeValues() {
    const Rect safe = getSafeAreaRect();
    // The safe area is centred on the world, so the right and top offsets are the left and bottom
    // ones negated. The full screen below need not be centred, and has each edge measured.
    virtualSize = {safe.minX(), -safe.minX(), safe.minY(), -safe.minY(), Rect({}, safe.size)};

    const Rect screen = Director::getInstance()->getLogicalRect();
    const Size window = Director::getInstance()->getWinSize();
    virtualScreenSize = {screen.minX(), screen.maxX() - window.width, screen.minY(), screen.maxY() - window.height,
                         screen};
}

Rect cLayout::getSafeAreaRect() {
    const Rect safe = Director::getInstance()->getSafeAreaRect();
    const Size world = Director::getInstance()->getWinSize();
    // The second rectangle is the safe area mirrored through the world's centre. In a world 960
    // high, a safe area from -80 to 1000 is mirrored to -40 to 1040, and what both share runs from
    // -40 to 1000.
    return safe.intersection(
        {world.width - safe.maxX(), world.height - safe.maxY(), safe.size.width, safe.size.height});
}

Size cLayout::getScreenSize() {
    return Director::getInstance()->getLogicalWinSize();
}

float cLayout::GetTopOffsetY() {
    return Director::getInstance()->getLogicalRect().maxY() - getScreenSize().height;
}

Vec2 cLayout::scaleOf(const Offsets& area) {
    const Director& director = *Director::getInstance();
    // An empty design size also gives 1, which keeps the division below from a zero divisor.
    if (!director.getGLView() || director.getWorldDisplayMode() == DisplayMode::FitWidth || s_designSize.isEmpty())
        return {1, 1};
    return {area.rect.size.width / s_designSize.width, area.rect.size.height / s_designSize.height};
}

// Centring

void cLayout::setPositionToCenter(Node* node) {
    if (node)
        node->setPosition(getSafeAreaRect().size.center());
}

void cLayout::setPositionToCenterBySize(Node* node, const Size& size) {
    const Size safe = getSafeAreaRect().size;
    // With a safe area of 700 x 1040, a design 640 wide and a box of 200 x 100, the node goes to
    // (320 - 100, 520 - 50) = (220, 470).
    if (node)
        node->setPosition(Size{std::min(safe.width, s_designSize.width), safe.height}.center() - size.center());
}

void cLayout::setPositionToCenterByBoundingSize(CCZ4Sprite* sprite) {
    if (!sprite)
        return;
    Rect bounds;
    sprite->aniGetBoundingRect(&bounds, true);
    setPositionToCenterBySize(sprite, bounds.size);
}

void cLayout::setPositionToCenterByScriptSize(CCZ4Sprite* sprite, const char* scriptName) {
    if (sprite)
        setPositionToCenterBySize(sprite, sprite->getScriptRect(sprite->getDrawingNo(), scriptName).size);
}

// Anchors

void cLayout::addPositionByAnchor(Node* node, eVerticalAnchor anchor) {
    if (!node)
        return;
    // This comes before the shift, so that the unshifted position is recorded. On a later call the
    // node keeps its first record, which lets the component itself call this method when it
    // restores.
    cLayoutVerticalComponent::createLayoutVerticalComponent(node, anchor);

    Vec2 shift;
    // With a safe height of 1040 and a top offset of 40 the edge lies at 1000, so a node drawn at
    // y = -50 lands at 950.
    if (anchor == eVerticalAnchor::SafeTop)
        shift.y = virtualSize.rect.maxY() - virtualSize.top;
    else if (anchor == eVerticalAnchor::SafeBottom)
        shift.y = virtualSize.bottom;
    else
        shift =
            calOffsetForDesignToDevice(anchor == eVerticalAnchor::SafeMiddle ? eVerticalAnchor::Middle : anchor);
    node->setPosition(node->getPosition() + shift);
}

void cLayout::setPositionByAnchor(CCZ4UILayer* layer, eVerticalAnchor anchor) {
    if (!layer)
        return;
    // Going back to the drawn place first keeps repeated calls from adding up.
    layer->adjustUINodeToPivot(true);
    addPositionByAnchor(layer->getUINode(), anchor);
}

Vec2 cLayout::getAnchorPointByAnchor(eVerticalAnchor anchor) {
    const auto index = static_cast<std::size_t>(anchor);
    return index < s_anchorPoints.size() ? s_anchorPoints[index] : Vec2();
}

Vec2 cLayout::calOffsetForDesignToDevice(eVerticalAnchor anchor) {
    const Size safe = getSafeAreaRect().size;
    const Vec2 share = getAnchorPointByAnchor(anchor);
    // A safe area 1040 high and a design of 960 give 80 * 0.5 = 40 for `Middle`. A safe area
    // smaller than the design gives a negative offset.
    return {(safe.width - s_designSize.width) * share.x, (safe.height - s_designSize.height) * share.y};
}

bool cLayout::parserLayout(Utf8View tag, const XTrackData* track, eVerticalAnchor& anchor, Rect& rect) {
    if (!track || z4stricmp(tag, "<layout>") != 0)
        return false;
    // A "<layout>" control without a script still counts as found, but leaves `anchor` and `rect`
    // as the caller set them.
    if (const XTRACK_SCRIPT* script = track->GetDataAsScript()) {
        if (!script->text.empty())
            anchor = anchorOfLetter(script->text.front()).value_or(anchor);
        rect = ccz4ConvertRECTtoCCRect(script->rect);
    }
    return true;
}

// Layouts

Vec2 cLayout::getDesginedLayoutPosition(eLayout layout, Node* node, bool setX) {
    if (!node)
        return {};
    // The record has to be taken before `stretch` or `fillScreen` alters the node's size or art.
    cLayoutComponent::createLayoutComponent(node, layout);

    Vec2 position;
    if (layout == eLayout::Stretch)
        position = stretch(*node);
    else if (layout == eLayout::Move)
        position = node->getPosition() + Vec2{0, virtualSize.bottom - virtualSize.top};
    else if (layout == eLayout::Fill)
        position = fillScreen(*node);
    else if (layout == eLayout::ToTop)
        position = node->getPosition() + Vec2{0, virtualSize.top};
    else if (layout == eLayout::ToBottom)
        position = node->getPosition() + Vec2{0, virtualSize.bottom};

    auto* number = dynamic_cast<cImgNumber*>(node);
    const Vec2 numberOrigin = number ? number->getOriginPosition() : Vec2();
    // A number's origin takes the sideways shift even when `setX` is false. `setPositionByLayout`
    // relies on this and adds only the rise.
    const float shift = position.x - node->getPositionX();
    if (setX)
        node->setPositionX(position.x);
    if (number)
        number->setOriginPosition(numberOrigin + Vec2{shift, 0});
    return position;
}

void cLayout::setPositionByLayout(eLayout layout, Node* node) {
    if (!node)
        return;
    const Vec2 position = getDesginedLayoutPosition(layout, node, false);

    // A number is placed anew from its origin with every text, so the origin has to come along.
    auto* number = dynamic_cast<cImgNumber*>(node);
    const Vec2 numberOrigin = number ? number->getOriginPosition() : Vec2();
    const float rise = position.y - node->getPositionY();
    node->setPosition(position);
    if (number)
        number->setOriginPosition(numberOrigin + Vec2{0, rise});
}

void cLayout::moveChildPositionByResize(Node* node, float width) {
    if (!node)
        return;
    const auto* button = dynamic_cast<const CCZ4MenuItemSprite*>(node);
    // The loop runs over its own copy of the list. Each call adds half of `width` again, so pass
    // only the new growth: 60 moves a child by 30.
    for (const Node::Children children = node->getChildren(); Node * child : children) {
        const bool isImage = button && (child == button->getNormalImage() || child == button->getSelectedImage() ||
                                        child == button->getDisabledImage());
        if (!isImage)
            child->setPositionX(child->getPositionX() + width / 2);
    }
}
