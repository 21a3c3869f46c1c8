/*
 * Runs a text field that takes its look from a scripted label, passes its text on to two callbacks
 * and moves its parent out of the keyboard's way. Changes and deletions go to one callback, the
 * end of editing to the other. While the keyboard is up the field stands before the scene in touch
 * order, and it returns to its place when the keyboard goes. As a callback may destroy the field,
 * reporting is the last thing a method does with it.
 */
#include "text/CCZ4TextFieldEx.h"

#include "mirel2d/base/Director.h"
#include "text/CCScrollText.h"
#include "z4render/input/CCZ4IMEDelegate.h"
#include "z4render/input/CCZ4KeyboardShift.h"
#include "z4render/layer/CCZ4UILayer.h"

using namespace mirel2d;

CCZ4TextFieldEx* CCZ4TextFieldEx::create(Utf8View script, const Size& size, const Vec2& position) {
    return makeInitialized<CCZ4TextFieldEx>(&CCZ4TextFieldEx::initWithCCZ4FontEx, script, size, position);
}

bool CCZ4TextFieldEx::initWithCCZ4FontEx(Utf8View script, const Size& size, const Vec2& position) {
    keyboardOptions().extraUI = true;
    // The field first gets a plain label with the default font and no text; setFont below puts the
    // scripted one in its place.
    if (!initWithTTF("", CCZ4UILayer::s_defaultFontName, CCZ4UILayer::s_defaultFontSize, size,
                     TextHAlignment::Center, TextVAlignment::Top))
        return false;
    CCZ4FontEx* label = CCScrollText::CreateWithScript(script, {{}, size}, size.center());
    if (!label)
        return false;
    label->setFontCacheType(kFontCacheNone); // the text changes with every blink of the cursor

    // Copied before setFont, so that nothing done to the label there can alter the place holder.
    const std::string placeHolder = label->getText();
    setFont(label);
    setTextColor(label->getTextColor());
    setPlaceHolder(placeHolder);
    setPosition(position);
    setExtendArea(0);
    listenToTouches(TouchOrder::InScene);
    return true;
}

bool CCZ4TextFieldEx::getUseWordBreak() const {
    // Without a label the answer is true.
    return !getFont() || getFont()->getUseWordBreak();
}

void CCZ4TextFieldEx::setUseWordBreak(bool use) {
    if (getFont())
        getFont()->setUseWordBreak(use);
}

// Telling the screen

/// Takes copies, which outlive a field that the callback destroys.
void CCZ4TextFieldEx::report(TextCallback callback, std::string text) {
    if (callback)
        callback(std::move(text));
}

void CCZ4TextFieldEx::onEnter() {
    CCZ4TextFieldTTF::onEnter();
    // Setting the same text again lets the m_onSetString callback hear it on entering.
    setString(getString());
}

void CCZ4TextFieldEx::setString(std::string_view text) {
    // The base class goes first, so the report carries the text the field really holds, which need
    // not be the argument.
    CCZ4TextFieldTTF::setString(text);
    report(m_onSetString, getString());
}

bool CCZ4TextFieldEx::onTextFieldDeleteBackward(TextField* sender, std::string_view deleted) {
    if (sender) {
        const std::string& text = sender->getString();
        // The deletion has not happened yet, so the remaining text is worked out: "abcd" without
        // "d" is the first 4 - 1 = 3 bytes. The min keeps the unsigned subtraction from wrapping
        // when more is deleted than there is.
        report(m_onSetString, text.substr(0, text.size() - std::min(deleted.size(), text.size())));
    }
    return false;
}

// The keyboard. While it is up, the field hears touches first, so that a tap on anything else closes it; otherwise
// it waits its turn, so that it cannot be tapped through a popup.

void CCZ4TextFieldEx::customKeyboardWillShow() {
    if (!isOpenedByTouch())
        return;
    CCZ4TextFieldTTF::customKeyboardWillShow();
    listenToTouches(TouchOrder::BeforeScene);
}

void CCZ4TextFieldEx::customKeyboardWillHide() {
    // A field that is not the current one ignores the hiding, and so reports no end of an edit.
    if (!getIsCurrent())
        return;
    CCZ4TextFieldTTF::customKeyboardWillHide();
    listenToTouches(TouchOrder::InScene);
    report(m_onEditEnd, getString());
}

void CCZ4TextFieldEx::showMovePosition() {
    Node* parent = getParent();
    if (!parent || (m_moveMode == MoveMode::Default && !m_keepBelowTop && !m_keepAboveKeyboard)) {
        CCZ4TextFieldTTF::showMovePosition();
        return;
    }
    const float keyboard = CCZ4IMEDelegate::getInstance()->getKeyboardHeight();
    const float window = Director::getInstance()->getWinSize().height;
    const Vec2 home = CCZ4KeyboardShift::homeOf(*parent);
    // A zero move position counts as unset and leaves the height to the mode; any other is added
    // to the parent's home and overrides the mode.
    Vec2 target = getMovePos() == Vec2() ? Vec2{home.x, parentYByMode(keyboard, window)} : home + getMovePos();

    // With the parent's middle at 300, the field 50 below it and 40 high, the field spans 230 to
    // 270. A keyboard of 250 then lifts the parent by 20.
    const float bottom = target.y + heightInParent() - getDimensions().height / 2;
    const float top = bottom + getDimensions().height;
    if (m_keepAboveKeyboard && bottom < keyboard)
        target.y += keyboard - bottom;
    else if (m_keepBelowTop && top > window)
        target.y -= top - window;
    CCZ4KeyboardShift::moveAway(*parent, target);
}

/// How far the field's middle is above that of its parent.
float CCZ4TextFieldEx::heightInParent() const {
    return getPositionY() - getParent()->getContentSize().height / 2;
}

float CCZ4TextFieldEx::parentYByMode(float keyboard, float window) const {
    const float halfParent = getParent()->getContentSize().height / 2;
    const float halfField = getDimensions().height / 2;
    switch (m_moveMode) {
    case MoveMode::ParentAtTop:
        return window - halfParent;
    case MoveMode::ParentInFreeSpace:
        return (keyboard + window) / 2;
    case MoveMode::FieldAtTop:
        // Solved for the parent's middle. In a window of 640, a field 40 high and 50 below that
        // middle gives 640 - 20 + 50 = 670, which puts the field's top edge at 640.
        return window - halfField - heightInParent();
    case MoveMode::FieldInFreeSpace:
        return (keyboard + window) / 2 - heightInParent();
    case MoveMode::FieldOnKeyboard:
        return keyboard + halfField - heightInParent();
    // Also serves Default, which gets here only when one of the two limits is set.
    default:
        return keyboard + halfParent;
    }
}
