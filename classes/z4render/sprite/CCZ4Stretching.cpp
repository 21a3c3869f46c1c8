/*
 * Finds out how much room a text needs and lays out controls around a frame that has grown by a
 * given size. Measuring borrows the live label and then puts its settings back. The layout flags
 * link the steps: findTextProperty stores them, flagsBeside works them out, and grownRect turns
 * them into a rectangle for placeControl. Growth is always counted from the rectangles in
 * CCZ4ControlProperty, not from where a node stands now, so laying out again with the same growth
 * does not add up.
 */
#include "z4render/sprite/CCZ4Stretching.h"

#include "mirel2d/scene/Layer.h"
#include "z4/anim/XTrackData.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace CCZ4Stretching {
namespace {

/// In font sizes: room beside a measured text, so that it wraps no sooner in its box.
constexpr float kSlack = 0.15f;
/// In font sizes: a taller text has several lines.
constexpr float kOneLineHeight = 1.5f;

Size measure(CCZ4Font& font, float wrapWidth, Utf8View text) {
    // Copied before the label changes, as the view may point into the label's own text.
    const std::string wanted(text);
    const std::string shown = font.getText();
    const float width = font.getLayoutWidth();
    const CCZ4Font::TextAlignment alignment = font.getLayoutAlignment();

    // The bounds reach from the box's left edge, so a centred text would seem to be half the box wide at least.
    font.setTextAlignment(CCZ4Font::kAlignLeft);
    font.setLayoutWidth(wrapWidth);
    font.setText(wanted);
    const Size size = font.getTextBounding().size;

    // Everything changed above is set back, the text last.
    font.setTextAlignment(alignment);
    font.setLayoutWidth(width);
    font.setText(shown);
    return {size.width + kSlack * font.getFontSize(), size.height};
}

} // namespace

// At font size 20, a text higher than 30 counts as several lines and, with keepWidth, gets the
// full wrap width. Otherwise the slack of 3 is added up to that limit: with a wrap width of 200, a
// text of 150 gives 153 and one of 199 gives 200.
Size measureWrapped(CCZ4Font& font, float wrapWidth, Utf8View text, bool keepWidth) {
    const Size size = measure(font, wrapWidth, text);
    // The slack must not carry a text beyond its wrap width, or the maximum would creep up with every text.
    const bool fills = keepWidth && size.height > kOneLineHeight * font.getFontSize();
    return {fills ? wrapWidth : std::min(size.width, wrapWidth), size.height};
}

float measureLine(CCZ4Font& font, Utf8View text) {
    return measure(font, kOneLineWidth, text).width;
}

// Tries the two tags in order and takes the first match. The flags replace those the control had.
CCZ4ControlProperty* findTextProperty(const CCZ4UILayer& layer, const std::string& ownName, std::uint64_t flags) {
    for (const char* tag : {"<text>", "<_text>"}) {
        if (CCZ4ControlProperty* property = layer.getControlProperty(tag + ownName)) {
            property->layoutFlags = flags;
            return property;
        }
    }
    return nullptr;
}

std::uint64_t flagsBeside(const CCZ4ControlProperty& body, const CCZ4ControlProperty& control, const Node& node,
                          const Node& uiNode) {
    Rect around = body.rect;
    // A child's rectangle counts from its parent, so its origin is brought into the space of
    // uiNode, where the control's rectangle can be compared with it. The size is taken over
    // unchanged.
    if (body.parent)
        around.origin = uiNode.convertToNodeSpace(body.parent->convertToWorldSpace(around.origin));

    std::uint64_t flags = dynamic_cast<const CCZ4Font*>(&node) ? std::uint64_t{kWiden} : 0;
    // With a body from 0 to 100, a control from 90 to 120 sticks out at the high end and moves
    // with it. One from 20 to 80 gets no flag on that axis, and grownRect then moves it by half
    // the growth. A control that sticks out at both ends follows the low one.
    if (control.rect.minY() < around.minY())
        flags |= kMoveDown;
    else if (control.rect.maxY() > around.maxY())
        flags |= kMoveUp;
    if (control.rect.minX() < around.minX())
        flags |= kMoveLeft;
    else if (control.rect.maxX() > around.maxX())
        flags |= kMoveRight;
    return flags;
}

Vec2 stretchFrame(CCZ4Sprite& sprite, const CCZ4ControlProperty& frame, Size growth) {
    const Size drawn = frame.rect.size;
    Vec2 stretch{1, 1};
    CCZ4UIControl::_calcBoundScale(drawn.width + growth.width, drawn.width, stretch.x);
    CCZ4UIControl::_calcBoundScale(drawn.height + growth.height, drawn.height, stretch.y);
    sprite.setNativeScale({stretch.x * frame.scale.x, stretch.y * frame.scale.y});
    // The offset is cleared and the new scale set before the bounds are read, and centring comes
    // after, so that `art` still shows how far the art lies from its origin.
    sprite.setNativeOffset({});
    const Rect art = sprite.getBoundingRect(sprite.getDrawingType(), sprite.getDrawingNo(), 0, true);
    sprite.aniMakeContentToCenter();

    // The frame must have a track. One that holds no scene gives no movement.
    const XTRACK_SCENE* scene = frame.track()->GetDataAsScene();
    return scene ? art.center() + scene->position - frame.center : Vec2();
}

// The centre moves by none, half or all of the growth. A control centred at 100 and 60 wide, with
// kWiden alone and a growth of 40, gets its centre at 120 and a width of 100: its left edge stays
// at 70 and its right edge goes from 130 to 170.
Rect grownRect(const CCZ4ControlProperty& control, Size growth) {
    const auto has = [&](LayoutFlag flag) { return (control.layoutFlags & flag) != 0; };
    const auto share = [&](LayoutFlag toLow, LayoutFlag toHigh) { return has(toLow) ? 0 : has(toHigh) ? 1 : 0.5f; };
    const Vec2 center = control.center + Vec2{growth.width * share(kMoveLeft, kMoveRight),
                                              growth.height * share(kMoveDown, kMoveUp)};
    const Size size = plus(control.rect.size, {has(kWiden) ? growth.width : 0, has(kHeighten) ? growth.height : 0});
    return {center - size.center(), size};
}

void placeControl(Node& node, const Rect& rect) {
    // Layers, such as lists, are placed by their corner.
    const bool byCorner = dynamic_cast<Layer*>(&node) && node.isIgnoreAnchorPointForPosition();
    node.setPosition(byCorner ? rect.origin : rect.center());

    auto* font = dynamic_cast<CCZ4Font*>(&node);
    if (font && font->isLayoutEnabled())
        font->setLayoutContent(rect.size, font->getLayoutAlignment(), font->getVertAlignment(),
                               font->getLayoutLineSpacing());
    else if (font)
        font->setContentSize(rect.size);
}

} // namespace CCZ4Stretching
