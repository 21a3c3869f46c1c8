/*
 * Grows a popup from its designed size so that its body, tail and title texts fit.
 * prepareVariableControl notes how each control is to follow; later calls measure the texts, let
 * sizeFor turn the need into a popup size and pass it to resizePopup, which stretches the frame
 * sprite and rearranges the controls. Sizes and places are worked out from the designed ones, so
 * repeated resizes do not add up. In tail mode sizeFor must run first, as it leaves the heights
 * that arrangedRect uses.
 */
#include "z4render/CCZ4ResizablePopup.h"

#include "mirel2d/base/Director.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/CCZ4Sprite.h"

#include <cJSON.h>

#include <memory>

using namespace mirel2d;

namespace {

constexpr float kOneLineWidth = 10240;
/// In font sizes: room beside a measured text, so that it wraps no sooner in its box.
constexpr float kSlack = 0.15f;
/// In font sizes: a taller text has several lines.
constexpr float kOneLineHeight = 1.5f;

Size larger(Size a, Size b) {
    return {std::max(a.width, b.width), std::max(a.height, b.height)};
}

Size plus(Size a, Size b) {
    return {a.width + b.width, a.height + b.height};
}

Size minus(Size a, Size b) {
    return plus(a, b * -1);
}

/// The number "max" of the first braces in a track's free text; 0 without one.
float maxWidthOf(const XTrackData* track) {
    const std::size_t open = track ? track->freeText.find('{') : std::string::npos;
    const std::size_t close = track ? track->freeText.find('}', open) : std::string::npos;
    if (close == std::string::npos)
        return 0;
    const std::unique_ptr<cJSON, decltype(&cJSON_Delete)> options(
        cJSON_ParseWithLength(&track->freeText[open], close - open + 1), cJSON_Delete);
    const cJSON* max = cJSON_GetObjectItem(options.get(), "max");
    // A failed parse gives null, which cJSON takes as no number, hence 0. A "max" of 300 stays
    // 300, 20000 becomes 10240, and a negative one becomes 0, which the caller reads as not set.
    return cJSON_IsNumber(max) ? static_cast<float>(std::clamp<double>(max->valuedouble, 0, kOneLineWidth)) : 0;
}

/// The room that a text would need in the label, which is left as it was.
Size measure(CCZ4Font& font, float wrapWidth, Utf8View text) {
    // Copied first, since update passes the label's own text, which setText replaces below.
    const std::string wanted(text);
    const std::string shown = font.getText();
    const float width = font.getLayoutWidth();
    const CCZ4Font::TextAlignment alignment = font.getLayoutAlignment();

    // The bounds reach from the box's left edge, so a centred text would seem to be half the box wide at least.
    font.setTextAlignment(CCZ4Font::kAlignLeft);
    font.setLayoutWidth(wrapWidth);
    font.setText(wanted);
    const Size size = font.getTextBounding().size;

    font.setTextAlignment(alignment);
    font.setLayoutWidth(width);
    font.setText(shown);
    return {size.width + kSlack * font.getFontSize(), size.height};
}

} // namespace

CCZ4ResizablePopup* CCZ4ResizablePopup::simplePopup(const char* file, const char* multiScene, bool dimmed,
                                                    ePopupOpenActionType openType) {
    return makeInitialized<CCZ4ResizablePopup>([&](CCZ4ResizablePopup& popup) {
        return popup.initWithMultiSceneOfFile(file, multiScene, dimmed, openType);
    });
}

bool CCZ4ResizablePopup::initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                                  ePopupOpenActionType openType) {
    if (!CCZ4Popup::initWithMultiSceneOfFile(file, multiScene, dimmed, openType))
        return false;
    setPopupCloseActionType(ePopupActionType::FoldVertically);
    prepareVariableControl();
    return true;
}

CCZ4ResizablePopup::TextControl CCZ4ResizablePopup::findText(const std::string& ownName,
                                                             std::uint64_t layoutFlags) const {
    for (const char* tag : {"<text>", "<_text>"}) {
        if (ControlProperty* property = getControlProperty(tag + ownName)) {
            property->layoutFlags = layoutFlags;
            return {.property = property, .font = getControlAs<CCZ4Font>(property->name)};
        }
    }
    return {};
}

void CCZ4ResizablePopup::prepareVariableControl() {
    if (!m_uiNode)
        return;
    m_designedRect = m_uiRect;
    m_tail = findText("tail", kWiden);
    // With a tail, the body's height comes from sizeFor instead of the whole growth, which the two
    // then share.
    m_body = findText("body", m_tail.property ? std::uint64_t{kWiden} : kWiden | kHeighten);
    if (!m_body)
        return;
    m_title = findText("title", kWiden | kMoveUp);

    Rect body = m_body.property->rect;
    // The body may sit inside another control, while the controls compared with it below have no
    // parent and count from the UI node.
    if (const Node* parent = m_body.property->parent)
        body.origin = m_uiNode->convertToNodeSpace(parent->convertToWorldSpace(body.origin));
    for (Node* node : m_controlNodes) {
        ControlProperty* property = getControlProperty(node);
        if (!property || property->parent || isText(node))
            continue;
        if (z4stricmp(property->name, "<scene>resize") == 0) {
            m_resizeProperty = property;
            m_resizeSprite = dynamic_cast<CCZ4Sprite*>(node);
            // Without flags arrangedRect leaves the frame's size alone and just moves its centre
            // by the offset; the stretching is done by its scale.
            property->layoutFlags = 0;
        } else {
            property->layoutFlags = movesAwayFrom(body, property->rect);
            if (dynamic_cast<CCZ4Font*>(node))
                property->layoutFlags |= kWiden;
        }
    }

    const Size window = Director::getInstance()->getLogicalWinSize();
    const float maxWidth = maxWidthOf(m_body.property->track());
    setMaxPopupSize({maxWidth > 0 ? maxWidth : window.width / 2, window.height});
}

// Compares edges: beside a body from y 100 to 200, a control from 40 to 80 moves down and one from
// 210 to 240 moves up. One that lies within gets no flag and follows the middle; one that reaches
// past both ends goes down, or left, as that is tested first.
std::uint64_t CCZ4ResizablePopup::movesAwayFrom(const Rect& body, const Rect& control) {
    std::uint64_t flags = 0;
    if (control.minY() < body.minY())
        flags |= kMoveDown;
    else if (control.maxY() > body.maxY())
        flags |= kMoveUp;
    if (control.minX() < body.minX())
        flags |= kMoveLeft;
    else if (control.maxX() > body.maxX())
        flags |= kMoveRight;
    return flags;
}

// Never goes below the designed size. A text may widen by as much as the popup: with 400 designed
// and a maximum of 640, a body of 340 wraps at 340 + 240 = 580.
void CCZ4ResizablePopup::setMaxPopupSize(const Size& size) {
    m_maxSize = larger(m_designedRect.size, size);
    for (TextControl* text : {&m_body, &m_tail}) {
        if (text->property)
            text->maxWidth = m_maxSize.width - m_designedRect.size.width + text->property->rect.size.width;
    }
}

Size CCZ4ResizablePopup::getRequiredBodyTextSize(CCZ4Font* font, float wrapWidth, Utf8View text) {
    if (!font || !m_uiNode)
        return {};
    const Size size = measure(*font, wrapWidth, text);
    // The slack must not carry a text beyond its wrap width, or the maximum would creep up with every text.
    const bool fills = m_keepWidth && size.height > kOneLineHeight * font->getFontSize();
    // At font size 20, a text higher than 30 takes the whole wrap width if m_keepWidth is set.
    // Otherwise, in a wrap width of 300, a need of 290 stays 290 and one of 302 is cut to 300.
    return {fills ? wrapWidth : std::min(size.width, wrapWidth), size.height};
}

float CCZ4ResizablePopup::getRequiredTitleTextWidth(Utf8View text) {
    return m_uiNode && m_title.font ? measure(*m_title.font, kOneLineWidth, text).width : 0;
}

/// The popup's size for texts that need this much room. With a tail, it notes the heights of the two.
Size CCZ4ResizablePopup::sizeFor(Size body, Size tail, float titleWidth) {
    // A text that needs less than its designed room counts as no growth. If the body needs 50 by
    // 60 more and the tail 20 by 10 more, the popup grows by 50 by 70: the wider growth counts,
    // but the heights add up.
    Size growth = larger(minus(body, m_body.property->rect.size), {});
    if (m_tail) {
        const Size tailGrowth = larger(minus(tail, m_tail.property->rect.size), {});
        m_body.height = m_body.property->rect.size.height + growth.height;
        m_tail.height = m_tail.property->rect.size.height + tailGrowth.height;
        growth = {std::max(growth.width, tailGrowth.width), growth.height + tailGrowth.height};
    }
    if (m_title)
        growth.width = std::max(growth.width, titleWidth - m_title.property->rect.size.width);
    return plus(m_designedRect.size, growth);
}

void CCZ4ResizablePopup::resizeWithText(Utf8View body, Utf8View title) {
    resizeWithBodyTailText(body, m_tail ? Utf8View(m_tail.font->getText()) : nullptr, title);
}

void CCZ4ResizablePopup::resizeWithBodyTailText(Utf8View body, Utf8View tail, Utf8View title) {
    if (!m_body)
        return;
    // Copies: each may be a label's own text, which measuring replaces.
    const std::string bodyText(body);
    const std::string tailText(tail);
    const std::string titleText(title);
    // Measured against the maximum widths, not the present boxes, so a popup that has grown can
    // shrink again for shorter texts.
    const Size bodySize = getRequiredBodyTextSize(m_body.font, m_body.maxWidth, bodyText);
    const Size tailSize = getRequiredBodyTextSize(m_tail.font, m_tail.maxWidth, tailText);
    resizePopup(sizeFor(bodySize, tailSize, title.isGiven() ? getRequiredTitleTextWidth(titleText) : 0), true);

    // Set after resizing, when the boxes have their new sizes; ZeroTimeUpdate then runs the
    // updates at once instead of waiting for the next frame.
    m_body.font->setText(bodyText);
    if (m_tail)
        m_tail.font->setText(tailText);
    if (m_title && title.isGiven())
        m_title.font->setText(titleText);
    ZeroTimeUpdate(this);
}

void CCZ4ResizablePopup::resizeByBodyTextContentSize(const Size& size) {
    // Designed at 400 by 300 with a body of 340 by 200, a content of 360 by 260 gives 420 by 360.
    // Tail mode is off because sizeFor has not worked out the two heights for this size.
    if (m_body)
        resizePopup(plus(m_designedRect.size, minus(size, m_body.property->rect.size)), false);
}

void CCZ4ResizablePopup::resizePopup(const Size& size, bool tailMode) {
    if (!m_resizeSprite)
        return;
    const Size newSize = larger(size, m_designedRect.size);
    setMaxPopupSize(larger(m_maxSize, newSize));
    const Vec2 offset = stretchFrame(minus(newSize, m_designedRect.size));
    // Must be set before arrangeControls, which takes the growth from it. The rectangle keeps the
    // designed centre, moved by the frame's offset.
    m_uiRect = {m_designedRect.center() + offset - newSize.center(), newSize};
    arrangeControls(offset, tailMode && m_tail);
    adjustUINodeAgain(true);
}

/// Gives how far the frame's centre moves: art stretches about its own origin, wherever that lies.
Vec2 CCZ4ResizablePopup::stretchFrame(Size growth) {
    const ControlProperty& frame = *m_resizeProperty;
    const Size drawn = frame.rect.size;
    Vec2 stretch{1, 1};
    CCZ4UIControl::_calcBoundScale(drawn.width + growth.width, drawn.width, stretch.x);
    CCZ4UIControl::_calcBoundScale(drawn.height + growth.height, drawn.height, stretch.y);
    // Starts from the frame's designed scale, not its present one, so that stretching twice does
    // not multiply.
    m_resizeSprite->setNativeScale({stretch.x * frame.scale.x, stretch.y * frame.scale.y});
    // Cleared before the bounds are taken, and the content centred only after, so that they show
    // where the stretched drawing lies uncentred.
    m_resizeSprite->setNativeOffset({});
    const Rect art =
        m_resizeSprite->getBoundingRect(m_resizeSprite->getDrawingType(), m_resizeSprite->getDrawingNo(), 0, true);
    m_resizeSprite->aniMakeContentToCenter();

    const XTRACK_SCENE* scene = frame.track()->GetDataAsScene();
    return scene ? art.center() + scene->position - frame.center : Vec2();
}

void CCZ4ResizablePopup::arrangeControls(const Vec2& offset, bool tailMode) {
    if (!m_resizeSprite)
        return;
    for (Node* node : m_controlNodes) {
        const ControlProperty* property = getControlProperty(node);
        if (!property || (property->parent && !isText(node)))
            continue;
        const Rect rect = arrangedRect(*property, offset, tailMode);
        // Layers, such as lists, are placed by their corner.
        node->setPosition(dynamic_cast<Layer*>(node) && node->isIgnoreAnchorPointForPosition() ? rect.origin
                                                                                               : rect.center());

        auto* font = dynamic_cast<CCZ4Font*>(node);
        if (font && font->isLayoutEnabled())
            font->setLayoutContent(rect.size, font->getLayoutAlignment(), font->getVertAlignment(),
                                   font->getLayoutLineSpacing());
        else if (font)
            font->setContentSize(rect.size);
    }
}

Rect CCZ4ResizablePopup::arrangedRect(const ControlProperty& property, Vec2 offset, bool tailMode) const {
    const Size growth = minus(m_uiRect.size, m_designedRect.size);
    const auto has = [&](LayoutFlag flag) { return (property.layoutFlags & flag) != 0; };

    // Worked out from the popup's lower left corner, which is where the frame's children count from. Seen from
    // there, the middle moves by half the growth.
    const auto share = [&](LayoutFlag toLow, LayoutFlag toHigh) { return has(toLow) ? 0 : has(toHigh) ? 1 : 0.5f; };
    // For a growth of 100 across, a centre at 200 goes to 200, 250 or 300 here. For controls that
    // are not the frame's children, the last step takes half the growth off again, giving 150, 200
    // or 250 plus the offset.
    const Vec2 center = property.center + Vec2{growth.width * share(kMoveLeft, kMoveRight),
                                               growth.height * share(kMoveDown, kMoveUp)};
    const Size size =
        plus(property.rect.size, {has(kWiden) ? growth.width : 0, has(kHeighten) ? growth.height : 0});
    Rect rect(center - size.center(), size);

    // The body keeps its distance from the top, the tail from the bottom.
    if (tailMode && &property == m_body.property) {
        rect.size.height = m_body.height;
        // A body designed from 80 to 200, with a growth of 70 and a height of 180, now reaches
        // from 90 to 270. A tail from 50 to 70 that needs 10 more ends at 80, so the gap of 10
        // between them stays.
        rect.origin.y = property.rect.maxY() + growth.height - m_body.height;
    } else if (tailMode && &property == m_tail.property) {
        rect.size.height = m_tail.height;
        rect.origin.y = property.rect.minY();
    }
    if (property.parent != m_resizeSprite)
        rect.origin += offset - growth.center();
    return rect;
}

void CCZ4ResizablePopup::update(float) {
    const auto changed = [](const TextControl& text) { return text.font && text.font->isLayoutDirty(); };
    if (!m_body || !(changed(m_body) || changed(m_tail) || changed(m_title)))
        return;
    // Here a text wraps at its present box width, not at the maximum, so a body changed directly
    // makes the popup higher rather than wider.
    const auto need = [this](const TextControl& text) {
        return getRequiredBodyTextSize(text.font, text.font->getLayoutWidth(), text.font->getText());
    };
    const Size size = sizeFor(need(m_body), m_tail ? need(m_tail) : Size(),
                              m_title ? getRequiredTitleTextWidth(m_title.font->getText()) : 0);
    if (size != m_uiRect.size)
        resizePopup(size, true);
}

void CCZ4ResizablePopup::ZeroTimeUpdate(Node* node) {
    if (!node)
        return;
    node->update(0);
    // A copy, so that an update which adds or removes children does not upset the loop.
    for (const Children children = node->getChildren(); Node * child : children)
        ZeroTimeUpdate(child);
}
