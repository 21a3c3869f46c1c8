// Laying a scrolling text out, running it as a ticker, and drawing it.

#include "text/CCScrollText.h"

#include "mirel2d/input/Wheel.h"
#include "mirel2d/render/Renderer.h"
#include "text/CFontCachingComponent.h"
#include "text/cStringTable.h"
#include "z4render/node/CCZ4Rects.h"

#include <algorithm>

using namespace mirel2d;

namespace {

// Used when the option leaves its offset at kUsualOffset. In a window 200 wide a line starts 150
// units in from its far end.
constexpr float kUsualLineOffset = 0.75f;
constexpr float kUsualColumnOffset = 0.5f;

/// Makes a new label show what another does.
void copyLabel(CCZ4FontEx& label, const CCZ4FontEx& model) {
    label = model;
    if (model.isUnderlineEnabled())
        label.setUnderLine(model.getUnderLineColor());
    label.addComponent(CFontCachingComponent::Create());
    label.SetTouchEventListener();
}

} // namespace

bool CCScrollText::Setup(const Rect& rect, const Option& option, const XTRACK_TEXT* track, Utf8View fontFile,
                         Utf8View stringId) {
    const CCZ4FontEx* plain = track ? CreateWithTextTrack(track, fontFile, stringId, rect, {}, kAutoSizeOff)
                                    : cStringTable::sharedClass()->getFont(option.font, &rect.size, kAutoSizeOff);
    // Nothing of this box has changed yet, so a failure leaves it as it was.
    if (!plain)
        return false;
    copyLabel(*this, *plain);
    m_scrollRect = rect;
    // Both scrolling layouts replace the alignment; reset() restores it from these two.
    m_boxHorizontal = getLayoutAlignment();
    m_boxVertical = getVertAlignment();
    setOption(option);
    // Taken from the argument, because setOption empties the map in m_option.
    setSpecialStringForms(option.specialStringForms);
    setAXIS(rect.size.width / 2, rect.size.height / 2, true);
    // Comes after the window, the alignments and the options, all of which it reads.
    setText(plain->getText());
    Wheel::listen(this, [this](const Wheel& wheel) { return scrollByWheel(wheel); });
    return true;
}

void CCScrollText::setOption(const Option& option) {
    m_option = option;
    m_option.specialStringForms.clear();
    float& offset = m_option.startOffset;
    // The mode must already be copied into m_option, since IsVerticalMode reads it there.
    if (offset == Option::kUsualOffset)
        offset = IsVerticalMode() ? kUsualColumnOffset : kUsualLineOffset;
    offset = std::clamp(offset, 0.0f, 1.0f);
}

void CCScrollText::setResizeScrollRect() {
    m_scrollRect = {getPosition() - getAnchorPointInPoints(), getContentSize()};
}

// The text

void CCScrollText::setText(Utf8View text) {
    // Ends the earlier run and restores wrapping and alignment first, so that the new text is
    // measured in its plain layout.
    reset();
    setFontCacheType(s_eFontCacheType); // the text before may have been too large for a picture
    CCZ4FontEx::setText(text);
    if (!overflows())
        return;
    // The size was fitted only for the test. A text that is still too large scrolls unfitted.
    setAutoSizeType(kAutoSizeOff);
    m_data = ScrollData();
    // Saved before layOutLine switches wrapping off.
    m_data->wrappedBefore = m_wordWrap;
    if (IsVerticalMode())
        layOutColumn();
    else
        layOutLine();

    // Without a ticker a line still gets its copy, but a column does not: it has a first and a
    // last line to stop at.
    const bool loops = m_option.autoScroll ? m_option.loop : IsHorizontalMode();
    if (loops)
        addSecondFont();
    // The copy must exist by now to be placed too. A text without a ticker starts at 0, where it
    // is laid out.
    placeTextAndCopy(axis().offset(m_option.autoScroll ? startPlace() : 0));
    m_data->thumb = CCZ4ScrollThumb(m_data->position);
    if (m_option.autoScroll)
        scheduleAutoScroll();
}

bool CCScrollText::overflows() {
    setAutoSizeType(m_option.autoSize);
    // With fitting off, the height decides. The call above leaves the option's fitting switched
    // on, which setText undoes for a text that scrolls.
    const eFontAutoSizeType sides = m_option.autoSize == kAutoSizeOff ? kAutoSizeHeight : m_option.autoSize;
    return !IsIncludeSize(sides, m_scrollRect.size, getTextBounding().size);
}

// The ends lie half a font size beyond the point where the text is just out of sight. With a
// window of 100, a text of 300 and a font of 20 they are 310 and -110. The copy follows at 350,
// which leaves a gap of half a window.
void CCScrollText::layOutColumn() {
    setVerticalAlignment(kVertTop);
    const float length = getTextBounding().size.height;
    const float window = m_scrollRect.size.height;
    m_data->textLength = length;
    m_data->highEnd = length + getFontSize() / 2;
    m_data->lowEnd = -window - getFontSize() / 2;
    m_data->copyDistance = window / 2 + length;
    m_data->draggable = m_option.userScroll;
    m_data->showsScrollBar = true;
}

void CCScrollText::layOutLine() {
    m_wordWrap = false;
    setLayoutContent(m_scrollRect.size, kAlignCenter, kVertCenter);
    std::string line = getText();
    std::erase(line, '\n');
    // The base method, since this class's own setText would reset and lay out all over again.
    CCZ4FontEx::setText(line);
    const float length = getTextBounding().size.width;
    const float window = m_scrollRect.size.width;
    m_data->textLength = length;
    // The line is centred, so the ends are symmetric. With a window of 200, a text of 400 and a
    // font of 20 they are 310 and -310, and the copy follows at 500.
    m_data->highEnd = (window + length + getFontSize()) / 2;
    m_data->lowEnd = -m_data->highEnd;
    m_data->copyDistance = window / 2 + length;
}

void CCScrollText::addSecondFont() {
    const auto copy = makeRef<CCZ4FontEx>();
    // Takes over the finished layout, so this has to run after layOutLine or layOutColumn.
    copyLabel(*copy, *this);
    addChild(copy, 0, kSecondFontTag);
}

CCZ4FontEx* CCScrollText::getSecondFont() const {
    return dynamic_cast<CCZ4FontEx*>(getChildByTag(kSecondFontTag));
}

void CCScrollText::setTextColor(const Color4B& color) {
    CCZ4FontEx::setTextColor(color);
    if (CCZ4FontEx* copy = getSecondFont())
        copy->setTextColor(color);
}

void CCScrollText::reset() {
    unscheduleUpdateScroll();
    stopActionByTag(kGlideTag);
    // Must be read before the data that holds it is dropped.
    if (m_data)
        m_wordWrap = m_data->wrappedBefore;
    m_data.reset();
    removeChildByTag(kSecondFontTag);
    setLayoutContent(m_scrollRect.size, m_boxHorizontal, m_boxVertical);
}

void CCScrollText::onExit() {
    // The data itself stays, so the text keeps its place behind the window; setText sets up
    // dragging and the ticker anew.
    if (m_data)
        m_data->draggable = false;
    unscheduleUpdateScroll();
    CCZ4FontEx::onExit();
}

// The position

float CCScrollText::travelSign() const {
    // Any direction but Down moves a column up, and any but Left moves a line to the right.
    if (IsVerticalMode())
        return m_option.direction == ScrollDirection::Down ? -1 : 1;
    return m_option.direction == ScrollDirection::Left ? -1 : 1;
}

// Counts from the end at which the text comes in. For a line going left with highEnd 310, a window
// of 200 and an offset of 0.75 this is 310 - 150 = 160. Needs m_data.
float CCScrollText::startPlace() const {
    const float entered = axis().of(m_scrollRect.size) * m_option.startOffset;
    return travelSign() > 0 ? m_data->lowEnd + entered : m_data->highEnd - entered;
}

void CCScrollText::placeTextAndCopy(const Vec2& position) {
    setLocalPosition(position);
    // The copy trails against the direction of travel: for a line going left at 160 with a
    // distance of 500 it stands at 660.
    if (Node* copy = getSecondFont())
        copy->setPosition(position - axis().offset(travelSign() * m_data->copyDistance));
}

void CCScrollText::resetPostion(float across, bool jump, float along) {
    // Both coordinates begin as `across`; the one along the axis is then replaced.
    if (m_data && !CheckAutoScrollOnce())
        placeTextAndCopy(axis().with(Vec2{across, across}, jump ? along : startPlace()));
}

void CCScrollText::setLocalPosition(const Vec2& position) {
    if (!m_data)
        return;
    m_data->position = position;
    updateRenderTexturePos();
}

void CCScrollText::updateRenderTexturePos() {
    // Set from the resting position each time, so that repeated calls do not add up.
    if (FontRenderTexture* picture = getRenderTexture())
        picture->setPosition(picture->getRestingPosition() + getLocalPosition());
}

// Text and copy move by the same amount, which keeps their distance.
void CCScrollText::scrollBy(const Vec2& delta) {
    setLocalPosition(getLocalPosition() + delta);
    if (Node* copy = getSecondFont())
        copy->setPosition(copy->getPosition() + delta);
}

void CCScrollText::horizontalScroll(float delta) {
    scrollBy({delta, 0});
    // A delta of 0 has no direction to check.
    if (delta != 0)
        checkPosition(delta > 0 ? ScrollDirection::Right : ScrollDirection::Left);
}

void CCScrollText::verticalScroll(float delta) {
    scrollBy({0, delta});
    if (delta != 0)
        checkPosition(delta > 0 ? ScrollDirection::Up : ScrollDirection::Down);
}

void CCScrollText::checkPosition(ScrollDirection direction) {
    using enum ScrollDirection;
    // A direction across the axis cannot take the text out of sight.
    if (!m_data || (direction == Up || direction == Down) != IsVerticalMode())
        return;
    const bool rises = direction == Right || direction == Up;
    const auto hasLeft = [&](float place) { return rises ? place > m_data->highEnd : place < m_data->lowEnd; };
    const auto behind = [&](float place) { return place + (rises ? -m_data->copyDistance : m_data->copyDistance); };
    float place = axis().of(m_data->position);

    if (CheckAutoScrollOnce()) {
        // A finger may push the text out again after its run.
        if (hasLeft(place) && isScheduled(&CCScrollText::updateAutoScroll)) {
            // Unscheduled before the callback, so that the end is reported once. The callback may
            // destroy the box, so nothing here may touch a member after it.
            unscheduleUpdateScroll();
            OnAutoScrollEndCallback();
        }
        return;
    }
    Node* copy = getSecondFont();
    if (!copy)
        return;
    float copyPlace = axis().of(copy->getPosition());
    // Whichever has left goes behind the other. Going left with ends of 310 and -310 and a
    // distance of 500, a text at -312 with its copy at 188 moves to 688. If one large step took
    // both out, the text starts again at the far end and the copy, placed next, lines up behind
    // it.
    if (hasLeft(place))
        place = hasLeft(copyPlace) ? (rises ? m_data->lowEnd : m_data->highEnd) : behind(copyPlace);
    if (hasLeft(copyPlace))
        copyPlace = behind(place);
    // Set separately, because setLocalPosition moves only the text.
    copy->setPosition(axis().with(copy->getPosition(), copyPlace));
    setLocalPosition(axis().with(m_data->position, place));
}

// The ticker

void CCScrollText::updateAutoScroll(float dt) {
    // While the box is hidden neither the delay nor the text moves on.
    if (!isVisible())
        return;
    // The frame that completes the delay does not scroll yet.
    if (m_waited < m_option.startDelay)
        m_waited += dt;
    else if (IsVerticalMode())
        updateAutoVerticalScroll(dt);
    else
        updateAutoHorizontalScroll(dt);
}

void CCScrollText::updateAutoHorizontalScroll(float dt) {
    horizontalScroll(travelSign() * m_option.speed * dt);
}

void CCScrollText::updateAutoVerticalScroll(float dt) {
    if (!m_data)
        return;
    // A finger on the column holds the ticker and brings up the scroll bar; without one the bar is
    // hidden and the text runs on.
    m_data->showsScrollBar = m_data->finger != Finger::None;
    if (m_data->finger == Finger::None)
        verticalScroll(travelSign() * m_option.speed * dt);
}

void CCScrollText::OnAutoScrollEndCallback() {
    // Called through a local copy, because the callback may destroy the box and m_onAutoScrollEnd
    // with it.
    if (const auto callback = m_onAutoScrollEnd; callback && CheckAutoScrollOnce())
        callback(this);
}

// Drawing

void CCScrollText::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    if (!m_data || !isVisible()) {
        CCZ4FontEx::visit(renderer, parentTransform, flags);
        return;
    }
    if (CCZ4FontEx* copy = getSecondFont()) {
        // Passed on at each visit, so the copy follows later changes of the box.
        copy->setColor(getColor());
        copy->setOpacity(getOpacity());
        copy->setIgnoreTooltip(isIgnoreTooltip());
    }
    // The clipping has to enclose the whole visit, as the copy is drawn there as a child.
    m_scissor.begin(renderer, getGlobalZOrder(), ccz4ConvertToWorldSpaceRect(getParent(), m_scrollRect));
    CCZ4FontEx::visit(renderer, parentTransform, flags);
    m_scissor.end(renderer);
}

void CCScrollText::prepareChildren(const Mat4& parentTransform) {
    CCZ4FontEx::prepareChildren(parentTransform);
    updateRenderTexturePos();
    // The underline bars are nodes of their own, which the shift in draw does not reach.
    for (Node* bars : {getChildByTag(kStyleUnderLineTag), static_cast<Node*>(m_underlineNode.get())}) {
        if (bars)
            bars->setPosition(getLocalPosition());
    }
}

void CCScrollText::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    const Vec2 shift = getLocalPosition();
    // The shift is applied in the node's own space, before its transform. The scroll bar below
    // gets the unshifted transform and so stays with the window.
    CCZ4FontEx::draw(renderer, transform * Mat4::translation(shift.x, shift.y), flags);
    if (m_data && m_data->showsScrollBar && !m_option.hideScrollBar)
        drawScrollBar(renderer, transform);
}

void CCScrollText::drawScrollBar(Renderer* renderer, const Mat4& transform) {
    constexpr float kThickness = CCZ4ScrollThumb::kDefaultThickness;
    const std::uint8_t fade = m_data->thumb.fadeAt(m_data->position);
    // Also keeps onTrack from dividing by zero.
    if (fade == 0 || m_data->textLength <= 0)
        return;
    const Size window = m_scrollRect.size;
    // Maps a distance from the top of the text to a height in the window. With a window of 100, a
    // text of 400 and a position of 150 the thumb runs from 62.5 down to 37.5, a quarter of the
    // window. Beyond an end the place falls outside the track, hence keepOnTrack.
    const auto onTrack = [&](float fromTextTop) {
        const float place = window.height * (1 - fromTextTop / m_data->textLength);
        return Vec2{window.width - kThickness, CCZ4ScrollThumb::keepOnTrack(place, window.height, kThickness)};
    };
    const Vec2 top = onTrack(m_data->position.y);
    const Vec2 bottom = onTrack(m_data->position.y + window.height);
    const Color4B color = Color4B::from(getColor(), getOpacity()) * Color4B{255, 255, 255, fade};
    m_scrollBarCommand.init(getGlobalZOrder());
    // Captures by value, since the command runs after this method has returned.
    m_scrollBarCommand.func = [=] { CCZ4ScrollThumb::draw(transform, top, bottom, kThickness, color); };
    renderer->addCommand(&m_scrollBarCommand);
}
