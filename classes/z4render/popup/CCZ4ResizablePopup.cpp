/*
 * Fits a popup to its texts: it measures the labels, adds what they need beyond their drawn boxes
 * to the drawn popup, stretches the frame and moves the other controls. prepareVariableControl()
 * has to run first, since it notes the drawn rectangle and finds frame and labels; without a body
 * label the text methods do nothing. Texts go through fitTexts(), which shrinks fonts where
 * needed, and the resulting size goes to resizePopup(). Growth is counted from the drawn rectangle
 * and not from the last size, so repeated calls do not add up.
 */
#include "z4render/popup/CCZ4ResizablePopup.h"

#include "mirel2d/base/Director.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/sprite/CCZ4Sprite.h"
#include "z4render/sprite/CCZ4Stretching.h"

#include <cJSON.h>

#include <cmath>
#include <memory>
#include <utility>

using namespace mirel2d;
using namespace CCZ4Stretching;

namespace {

constexpr float kScreenMargin = 12;
/// Each try makes a text that is too tall at least this much smaller.
constexpr float kShrinkStep = 0.97f;
constexpr int kShrinkTries = 40;

/// The largest popup that can stand in the middle of the world, clear of notches and system bars.
Size roomOnScreen() {
    const Director* director = Director::getInstance();
    const Rect world({}, director->getLogicalWinSize());
    const Rect safe = director->getSafeAreaRect().intersection(world);
    // The popup stands in the middle, so the larger of the two covered strips is taken off at both
    // ends. With a world 640 high and a safe area from 20 to 600, 40 is covered and 640 - 2 * (40
    // + 12) = 536 remains.
    const float covered = std::max(safe.minY(), world.maxY() - safe.maxY());
    return {world.size.width - 2 * kScreenMargin, world.size.height - 2 * (covered + kScreenMargin)};
}

/// The number "max" of the first braces in a track's free text; 0 without one.
float maxWidthOf(const XTrackData* track) {
    const std::size_t open = track ? track->freeText.find('{') : std::string::npos;
    // Without an opening brace this search starts at npos and finds nothing, so the one check
    // below covers both braces.
    const std::size_t close = track ? track->freeText.find('}', open) : std::string::npos;
    if (close == std::string::npos)
        return 0;
    // The length is passed because the free text may go on after the brace. Text that does not
    // parse gives null, which the cJSON calls below accept and which ends as 0. A negative number
    // is clamped to 0 too, and so counts as no maximum.
    const std::unique_ptr<cJSON, decltype(&cJSON_Delete)> options(
        cJSON_ParseWithLength(&track->freeText[open], close - open + 1), cJSON_Delete);
    const cJSON* max = cJSON_GetObjectItem(options.get(), "max");
    return cJSON_IsNumber(max) ? static_cast<float>(std::clamp<double>(max->valuedouble, 0, kOneLineWidth)) : 0;
}

} // namespace

void CCZ4ResizablePopup::TextControl::shrink(float factor) {
    if (!font)
        return;
    // Noted at the first shrink only, so that several shrinks in a row still lead back to the full
    // size.
    if (fullFontSize == 0)
        fullFontSize = font->getFontSize();
    font->setFontSize(font->getFontSize() * factor);
}

void CCZ4ResizablePopup::TextControl::unshrink() {
    // A noted size implies a font, since shrink() checks for one before noting it. Resetting it to
    // 0 makes a second call do nothing.
    if (fullFontSize != 0)
        font->setFontSize(std::exchange(fullFontSize, 0));
}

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
    // Needs the UI node, its rectangle and the controls, so the base class has to be done first.
    prepareVariableControl();
    return true;
}

CCZ4ResizablePopup::TextControl CCZ4ResizablePopup::findText(const std::string& ownName,
                                                             std::uint64_t layoutFlags) const {
    ControlProperty* property = findTextProperty(*this, ownName, layoutFlags);
    return {.property = property, .font = property ? getControlAs<CCZ4Font>(property->name) : nullptr};
}

void CCZ4ResizablePopup::prepareVariableControl() {
    if (!m_uiNode)
        return;
    m_designedRect = m_uiRect;
    m_tail = findText("tail", kWiden);
    // Without a tail the body takes up all growth in height. With one, the two share it, and
    // arrangedRect() sets their heights from the measured ones.
    m_body = findText("body", m_tail.property ? std::uint64_t{kWiden} : kWiden | kHeighten);
    if (!m_body)
        return;
    m_title = findText("title", kWiden | kMoveUp);

    for (Node* node : m_controlNodes) {
        ControlProperty* property = getControlProperty(node);
        // Children of other controls are skipped, and the texts had their flags passed to
        // findText() above.
        if (!property || property->parent || isText(node))
            continue;
        if (z4stricmp(property->name, kFrameName) == 0) {
            m_resizeProperty = property;
            m_resizeSprite = dynamic_cast<CCZ4Sprite*>(node);
            // The frame is sized by stretchFrame() and must not be moved by the general rule as
            // well.
            property->layoutFlags = 0;
        } else {
            property->layoutFlags = flagsBeside(*m_body.property, *property, *node, *m_uiNode);
        }
    }

    const Size window = Director::getInstance()->getLogicalWinSize();
    const float maxWidth = maxWidthOf(m_body.property->track());
    // Has to follow the search for the labels, because their wrap widths are derived in there.
    setMaxPopupSize({maxWidth > 0 ? maxWidth : window.width / 2, window.height});
}

void CCZ4ResizablePopup::setMaxPopupSize(const Size& size) {
    m_maxSize = larger(m_designedRect.size, size);
    for (TextControl* text : {&m_body, &m_tail}) {
        if (text->property)
            text->maxWidth = m_maxSize.width - m_designedRect.size.width + text->property->rect.size.width;
    }
}

Size CCZ4ResizablePopup::getRequiredBodyTextSize(CCZ4Font* font, float wrapWidth, Utf8View text) {
    return font && m_uiNode ? measureWrapped(*font, wrapWidth, text, m_keepWidth) : Size();
}

float CCZ4ResizablePopup::getRequiredTitleTextWidth(Utf8View text) {
    return m_uiNode && m_title.font ? measureLine(*m_title.font, text) : 0;
}

/// The popup's size for texts that need this much room. With a tail, it notes the heights of the two.
Size CCZ4ResizablePopup::sizeFor(Size body, Size tail, float titleWidth) {
    // Cut off at 0, so a text smaller than its box never makes the popup smaller than drawn.
    Size growth = larger(minus(body, m_body.property->rect.size), {});
    if (m_tail) {
        const Size tailGrowth = larger(minus(tail, m_tail.property->rect.size), {});
        m_body.height = m_body.property->rect.size.height + growth.height;
        m_tail.height = m_tail.property->rect.size.height + tailGrowth.height;
        // Body and tail stand one above the other: the wider growth decides, while the heights add
        // up. Growths of 40 x 30 and 10 x 50 give 40 x 80.
        growth = {std::max(growth.width, tailGrowth.width), growth.height + tailGrowth.height};
    }
    if (m_title)
        growth.width = std::max(growth.width, titleWidth - m_title.property->rect.size.width);
    return plus(m_designedRect.size, growth);
}

/// The width that the title needs, once it is small enough for a popup of that width.
float CCZ4ResizablePopup::fitTitle(float widestPopup) {
    if (!m_title)
        return 0;
    // Back to full size before measuring; otherwise a short title would keep the small font of a
    // long one before it.
    m_title.unshrink();
    const float room = widestPopup - m_designedRect.size.width + m_title.property->rect.size.width;
    const float width = getRequiredTitleTextWidth(m_title.font->getText());
    // Takes the width to go with the font size: a title 400 wide with room for 300 gets three
    // quarters of its size.
    if (width > room)
        m_title.shrink(room / width);
    return std::min(width, room);
}

/// The popup's size for what the labels show, once their texts are small enough for the screen.
Size CCZ4ResizablePopup::fitTexts(float bodyWrapWidth, float tailWrapWidth) {
    // A popup drawn larger than the screen's room is accepted as it is. sizeFor() never gives less
    // than the drawn size, so shrinking the fonts could not help there.
    const Size room = larger(roomOnScreen(), m_designedRect.size);
    const float titleWidth = fitTitle(room.width);
    const auto need = [this](const TextControl& text, float wrapWidth) {
        return text ? getRequiredBodyTextSize(text.font, wrapWidth, text.font->getText()) : Size();
    };

    m_body.unshrink();
    m_tail.unshrink();
    // Each round measures anew, since smaller letters also break into other lines. At 800 high
    // with room for 512 the factor is the root of 0.64, so 0.8; at 520 it would be 0.99, and the
    // step of 0.97 is taken instead. The limit on tries ends the loop for texts that never fit,
    // with the fonts at 30% or less.
    for (int tries = 0;; ++tries) {
        const Size size = sizeFor(need(m_body, bodyWrapWidth), need(m_tail, tailWrapWidth), titleWidth);
        if (size.height <= room.height || tries == kShrinkTries)
            return size;
        // The height of a wrapped text goes with the square of its font size.
        const float factor = std::min(std::sqrt(room.height / size.height), kShrinkStep);
        m_body.shrink(factor);
        m_tail.shrink(factor);
    }
}

void CCZ4ResizablePopup::resizeWithText(Utf8View body, Utf8View title) {
    // The tail's present text is handed back in, so that it stays and is measured along with the
    // new body.
    resizeWithBodyTailText(body, m_tail ? Utf8View(m_tail.font->getText()) : nullptr, title);
}

void CCZ4ResizablePopup::resizeWithBodyTailText(Utf8View body, Utf8View tail, Utf8View title) {
    if (!m_body)
        return;
    // fitTexts() measures what the labels hold, so the texts have to be set before it.
    m_body.font->setText(body);
    if (m_tail)
        m_tail.font->setText(tail);
    if (m_title && title.isGiven())
        m_title.font->setText(title);
    resizePopup(fitTexts(m_body.maxWidth, m_tail.maxWidth), true);
    // Lets nodes that do their work in update() catch up now instead of in the next frame.
    ZeroTimeUpdate(this);
}

void CCZ4ResizablePopup::resizeByBodyTextContentSize(const Size& size) {
    if (m_body)
        resizePopup(plus(m_designedRect.size, minus(size, m_body.property->rect.size)), false);
}

void CCZ4ResizablePopup::resizePopup(const Size& size, bool tailMode) {
    if (!m_resizeSprite)
        return;
    const Size newSize = larger(size, m_designedRect.size);
    // Also renews the wrap widths, so that later texts may use the width the popup has now.
    setMaxPopupSize(larger(m_maxSize, newSize));
    const Vec2 offset = stretchFrame(*m_resizeSprite, *m_resizeProperty, minus(newSize, m_designedRect.size));
    // Set before the controls are arranged, because arrangedRect() reads the growth from it.
    m_uiRect = {m_designedRect.center() + offset - newSize.center(), newSize};
    arrangeControls(offset, tailMode && m_tail);
    adjustUINodeAgain(true);
}

void CCZ4ResizablePopup::arrangeControls(const Vec2& offset, bool tailMode) {
    if (!m_resizeSprite)
        return;
    for (Node* node : m_controlNodes) {
        const ControlProperty* property = getControlProperty(node);
        if (property && (!property->parent || isText(node)))
            placeControl(*node, arrangedRect(*property, offset, tailMode));
    }
}

Rect CCZ4ResizablePopup::arrangedRect(const ControlProperty& property, Vec2 offset, bool tailMode) const {
    const Size growth = minus(m_uiRect.size, m_designedRect.size);
    Rect rect = grownRect(property, growth);

    // The body keeps its distance from the top, the tail from the bottom.
    if (tailMode && &property == m_body.property) {
        // For a box drawn from y 100 to 200, a growth of 50 and a measured height of 130, the
        // origin becomes 200 + 50 - 130 = 120. The top is then at 250, as far below the popup's
        // top as before.
        rect.size.height = m_body.height;
        rect.origin.y = property.rect.maxY() + growth.height - m_body.height;
    } else if (tailMode && &property == m_tail.property) {
        rect.size.height = m_tail.height;
        rect.origin.y = property.rect.minY();
    }
    // Outside the frame, positions must follow the popup's lower left corner, which moves out by
    // half the growth: 80 more in width puts it 40 further left, apart from the centre's own
    // offset.
    if (property.parent != m_resizeSprite)
        rect.origin += offset - growth.center();
    return rect;
}

void CCZ4ResizablePopup::update(float) {
    const auto changed = [](const TextControl& text) { return text.font && text.font->isLayoutDirty(); };
    if (!m_body || !(changed(m_body) || changed(m_tail) || changed(m_title)))
        return;
    // Measures at the widths the labels are laid out with now, which may differ from maxWidth when
    // they were set directly.
    const Size size = fitTexts(m_body.font->getLayoutWidth(), m_tail ? m_tail.font->getLayoutWidth() : 0);
    if (size != m_uiRect.size)
        resizePopup(size, true);
}

void CCZ4ResizablePopup::ZeroTimeUpdate(Node* node) {
    if (!node)
        return;
    node->update(0);
    // Loops over its own list, so that an update may add or remove children.
    for (const Children children = node->getChildren(); Node * child : children)
        ZeroTimeUpdate(child);
}
