// The text field's life, and what it shows.

#include "z4render/input/CCZ4TextFieldTTF.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "z4render/input/CCZ4IMEDelegate.h"
#include "z4render/label/CCZ4Font.h"

using namespace mirel2d;

namespace {

constexpr Color4B kPlaceHolderColor{120, 120, 120, 200};
constexpr const char* kCursor = "|";
// One tick switches the cursor on or off, so a full blink takes two ticks, or one second.
constexpr float kBlinkSeconds = 0.5f;

/// The share of a text's excess height that hangs out below its box.
float downwardShare(CCZ4Font::VertAlignment alignment) {
    // With 10 units of excess, centred text hangs out 5 below, bottom-aligned text 0 and
    // top-aligned text 10.
    return alignment == CCZ4Font::kVertCenter ? 0.5f : alignment == CCZ4Font::kVertBottom ? 0.f : 1.f;
}

} // namespace

// Life

CCZ4TextFieldTTF* CCZ4TextFieldTTF::textFieldWithPlaceHolder(std::string_view placeHolder, Size dimensions,
                                                             TextHAlignment alignment, const std::string& fontFile,
                                                             float fontSize) {
    return makeInitialized<CCZ4TextFieldTTF>([&](CCZ4TextFieldTTF& field) {
        return field.initWithPlaceHolder(placeHolder, dimensions, alignment, fontFile, fontSize);
    });
}

CCZ4TextFieldTTF* CCZ4TextFieldTTF::textFieldWithPlaceHolder(std::string_view placeHolder,
                                                             const std::string& fontFile, float fontSize) {
    return makeInitialized<CCZ4TextFieldTTF>(
        [&](CCZ4TextFieldTTF& field) { return field.initWithPlaceHolder(placeHolder, fontFile, fontSize); });
}

CCZ4TextFieldTTF::CCZ4TextFieldTTF() {
    setDelegate(this);
    // The base setter is enough here, as there is no font yet to refresh.
    TextField::setColorSpaceHolder(kPlaceHolderColor);
}

CCZ4TextFieldTTF::~CCZ4TextFieldTTF() {
    Director::getInstance()->getEventDispatcher()->removeEventListener(m_touchListener);
}

bool CCZ4TextFieldTTF::initWithPlaceHolder(std::string_view placeHolder, Size dimensions, TextHAlignment alignment,
                                           const std::string& fontFile, float fontSize) {
    if (!initLabels(dimensions, alignment, fontFile, fontSize))
        return false;
    // `showInFont` wraps and scrolls only when the font has a layout. The variant without
    // dimensions sets none, and does not start listening to touches either.
    m_font->setLayoutContent(dimensions, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    setPlaceHolder(placeHolder);
    listenToTouches(TouchOrder::BeforeScene);
    return true;
}

bool CCZ4TextFieldTTF::initWithPlaceHolder(std::string_view placeHolder, const std::string& fontFile,
                                           float fontSize) {
    if (!initLabels({}, TextHAlignment::Left, fontFile, fontSize))
        return false;
    setPlaceHolder(placeHolder);
    return true;
}

bool CCZ4TextFieldTTF::initLabels(Size dimensions, TextHAlignment alignment, const std::string& fontFile,
                                  float fontSize) {
    if (!initWithTTF("", fontFile, fontSize, dimensions, alignment, TextVAlignment::Top))
        return false;
    setName("Q9 TextFieldfont : " + getString());
    setFont(CCZ4Font::fontWithFile(fontFile, fontSize));
    // Without a font the field could draw nothing, so creating it fails.
    return m_font != nullptr;
}

void CCZ4TextFieldTTF::setFont(CCZ4Font* font) {
    removeChild(m_font);
    m_font = font;
    addChild(font);
}

void CCZ4TextFieldTTF::onEnter() {
    // The delegate's list holds a reference to the field, which lasts until `onExit` takes the
    // entry out again.
    CCZ4IMEDelegate::getInstance()->addCCZ4TextFieldTTF(this);
    m_openedByTouch = false;
    m_touchEnabled = true;
    TextField::onEnter();
    schedule(&CCZ4TextFieldTTF::updateTicker, kBlinkSeconds);
}

void CCZ4TextFieldTTF::onExit() {
    // Taking the field off the delegate's list can release it, and the lines below still use it.
    const RefPtr<CCZ4TextFieldTTF> held(this);
    CCZ4IMEDelegate::getInstance()->removeCCZ4TextFieldTTF(this);
    // The news of the keyboard's going will not reach a field that has left.
    if (m_savedPlaceHolder && m_movePosition)
        hideMovePosition();
    // Comes after the test above, because restoring empties `m_savedPlaceHolder`.
    restorePlaceHolder();
    m_touchEnabled = false;
    m_openedByTouch = false;
    unscheduleAllCallbacks();
    TextField::onExit();
}

// Text and place holder

void CCZ4TextFieldTTF::setString(std::string_view text) {
    TextField::setString(text);
    restartBlink();
}

void CCZ4TextFieldTTF::setComposition(std::string_view text) {
    TextField::setComposition(text);
    restartBlink();
}

void CCZ4TextFieldTTF::setPlaceHolder(std::string_view text) {
    TextField::setPlaceHolder(text);
    refreshDrawFont();
}

void CCZ4TextFieldTTF::restorePlaceHolder() {
    // Emptied as it is read, so a second call changes nothing.
    if (const std::optional<std::string> saved = std::exchange(m_savedPlaceHolder, {}))
        setPlaceHolder(*saved);
}

void CCZ4TextFieldTTF::setTextColor(const Color4B& color) {
    TextField::setTextColor(color);
    // The font keeps a colour of its own, which changes only when the text is shown anew.
    refreshDrawFont();
}

void CCZ4TextFieldTTF::setColorSpaceHolder(const Color4B& color) {
    TextField::setColorSpaceHolder(color);
    refreshDrawFont();
}

void CCZ4TextFieldTTF::refreshDrawFont() {
    // Hides the cursor too; a later tick of `updateTicker` brings it back while the field is being
    // edited.
    showInFont(false);
}

void CCZ4TextFieldTTF::showInFont(bool withCursor) {
    if (!m_font)
        return;
    m_tickerShown = withCursor;
    // The composition, text still being put together by the input method, is shown behind the
    // finished text.
    const std::string text = isEmpty() ? getPlaceHolder() : getString() + getComposition();
    m_font->setTextColor(getDisplayedTextColor());
    m_font->setText(withCursor ? text + kCursor : text);
    if (!m_font->isLayoutEnabled())
        return;

    // The cursor gets room of its own, so that its blinking neither moves nor wraps a line.
    const float width = getDimensions().width;
    // Back to the plain width first: the line count below must not be taken with the extra room of
    // an earlier call.
    m_font->setLayoutWidth(width);
    // In a box 200 wide with a cursor of 6, a single line is laid out in 206. Text of several
    // lines keeps 200.
    if (withCursor && m_font->multilineCalculate(text).size() == 1)
        m_font->setLayoutWidth(width + m_font->multilineCalculate(kCursor).front().width);
    keepLastLinesInSight();
}

void CCZ4TextFieldTTF::keepLastLinesInSight() {
    const Size& box = getDimensions();
    const float textHeight = m_font->getTextBounding().size.height;
    const auto lines = static_cast<float>(m_font->multilineCalculate(m_font->getText()).size());
    float lift = 0;
    m_window.reset();
    // Example: a box 50 high and five lines of 20, centred. Two whole lines fit, so the window is
    // 40 high and starts at 5. The text would span -25 to 75; a lift of 5 + 50 * 0.5 = 30 moves it
    // to 5 to 105, and the window shows the last two lines.
    if (lines > 1 && textHeight > box.height) {
        const float lineHeight = textHeight / lines;
        // At least one line is shown, even in a box lower than a line; the window then reaches
        // beyond the box on both sides.
        const float shownHeight = std::max(std::floor(box.height / lineHeight), 1.f) * lineHeight;
        m_window = Rect(0, (box.height - shownHeight) / 2, box.width, shownHeight);
        lift = m_window->minY() + (textHeight - box.height) * downwardShare(m_font->getVertAlignment());
    }
    // Set from the anchor and not added to the old position, so repeated calls do not pile up.
    // Without a lift the font returns to its normal place.
    m_font->setPosition(m_font->getAnchorPointInPoints() + Vec2{0, lift});
}

bool CCZ4TextFieldTTF::alignText() {
    // With no atlas or nothing to display there is nothing to align, and that counts as success.
    return !hasFontAtlas() || getDisplayedString().empty() || TextField::alignText();
}

void CCZ4TextFieldTTF::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    // Decided once, so that `begin` and `end` stay paired even if the visit changes the window.
    const bool clips = m_window && isVisible();
    if (clips) {
        // The window is in the field's own space, so the field's transform is needed on top of the
        // parent's.
        const Mat4 transform = parentTransform * getNodeToParentTransform();
        m_scissor.begin(renderer, getGlobalZOrder(), transform.transform(*m_window));
    }
    TextField::visit(renderer, parentTransform, flags);
    if (clips)
        m_scissor.end(renderer);
}

// The cursor

void CCZ4TextFieldTTF::setTickerText(bool show) {
    // Laying out the text again is skipped when the cursor is already as wanted.
    if (show != m_tickerShown)
        showInFont(show);
}

void CCZ4TextFieldTTF::updateTicker(float /*dt*/) {
    // The cursor blinks only with an empty place holder and the keyboard up for this field. A
    // place holder that is set keeps it off even when typed text hides it.
    if (!getPlaceHolder().empty() || !CCZ4IMEDelegate::getInstance()->getIsShowKeyboard(this))
        setTickerText(false);
    else if (!std::exchange(m_skipBlink, false))
        setTickerText(!m_tickerShown);
}

void CCZ4TextFieldTTF::restartBlink() {
    refreshDrawFont();
    // The next tick leaves the cursor hidden instead of switching it on. After a key typed 0.1
    // seconds before a tick, it returns 0.6 seconds later, so it stays away during quick typing.
    m_skipBlink = true;
}
