/*
 * Draws typed text with a blinking caret and turns Enter into a message. Typing goes through
 * insertText, setText or deleteBackward and ends in finishInput, which hides the caret for a
 * moment and calls the input callback. Enter can lead on to send, which copies the text to
 * m_chattingMessage and puts the send callback off to a later action; finishSending runs it once,
 * from that action or before the next key, whichever comes first.
 */
#include "text/CTextFieldTTFExt.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/base/Log.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/text/Z4StringUtil.h"

using namespace mirel2d;

namespace {

constexpr int kDefaultLimit = 20;
constexpr char kCaret = '|';
constexpr float kBlinkSeconds = 0.5f;

std::string firstLine(std::string_view text) {
    return std::string(text.substr(0, text.find('\n')));
}

} // namespace

CTextFieldTTFExt* CTextFieldTTFExt::textFieldWithPlaceHolder(Utf8View placeHolder, Size dimensions,
                                                             TextHAlignment alignment, Utf8View fontFile,
                                                             float fontSize) {
    return makeInitialized<CTextFieldTTFExt>([&](CTextFieldTTFExt& label) {
        label.m_savedPlaceHolder = placeHolder;
        return label.initWithPlaceHolder(placeHolder, dimensions, alignment,
                                         Z4FileUtils::FindFileBySearchPath(fontFile), fontSize);
    });
}

CTextFieldTTFExt* CTextFieldTTFExt::textFieldWithPlaceHolder(Utf8View placeHolder, Utf8View fontFile,
                                                             float fontSize) {
    return textFieldWithPlaceHolder(placeHolder, {}, TextHAlignment::Left, fontFile, fontSize);
}

CTextFieldTTFExt::CTextFieldTTFExt() {
    setInputLimit(kDefaultLimit);
}

void CTextFieldTTFExt::onEnter() {
    setString("");
    // setString has just set this through restartBlink; cleared again, it does not cost the first
    // tick after entering.
    m_skipTick = false;
    m_clicked = false;
    TextField::onEnter();
    schedule(&CTextFieldTTFExt::updateTicker, kBlinkSeconds);
}

void CTextFieldTTFExt::onExit() {
    detachWithIME();
    m_savedPlaceHolder.clear();
    m_clicked = false;
    m_detachOnSend = true;
    TextField::onExit();
    unscheduleAllCallbacks();
}

// The caret. It is only ever put behind a copy of the text, so a "|" of the player's is safe.

void CTextFieldTTFExt::setIsActive(bool active) {
    m_active = active;
    if (!active)
        restartBlink();
}

void CTextFieldTTFExt::updateTicker(float /*dt*/) {
    // A place holder stops the blinking, since updateContent leaves an empty label that has one to
    // the base class.
    if (std::exchange(m_skipTick, false) || !m_active || !getPlaceHolder().empty())
        return;
    m_caretShown = !m_caretShown;
    updateContent();
}

void CTextFieldTTFExt::updateContent() {
    if (isEmpty() && !getPlaceHolder().empty()) {
        TextField::updateContent();
        return;
    }
    // Measured with the caret even while that is off, so that its blinking does not scroll the text.
    std::string shown = getString() + getComposition() + kCaret;
    // Drops characters from the front until the rest fits. The minimum of 1 byte keeps the loop
    // advancing even if the index comes back as 0.
    while (wouldOverflow(shown))
        shown.erase(0, std::max(z4UTF8CharNextIndex(shown, 0), 1));
    // Where not even the caret fits, the loop has emptied the string, and pop_back on an empty
    // string is undefined.
    if (!m_caretShown && !shown.empty())
        shown.pop_back();
    setDisplayedString(shown);
}

void CTextFieldTTFExt::restartBlink() {
    if (std::exchange(m_caretShown, false))
        updateContent();
    // With the next tick passed over, the caret stays away for 0.5 to 1 second after a key instead
    // of reappearing at once.
    m_skipTick = true;
}

// Typing

void CTextFieldTTFExt::setString(std::string_view text) {
    TextField::setString(text);
    restartBlink();
}

void CTextFieldTTFExt::insertText(std::string_view text) {
    // The callbacks run below may drop the last outside reference to the label; this one keeps its
    // members valid until the method returns.
    const RefPtr<CTextFieldTTFExt> held(this);
    finishSending();
    if (text.ends_with('\n')) {
        TextField::insertText(firstLine(text));
        send();
    } else {
        TextField::insertText(text);
    }
    finishInput();
}

void CTextFieldTTFExt::setText(std::string_view text) {
    debugLog("CTextFieldTTFExt::setText");
    const RefPtr<CTextFieldTTFExt> held(this);
    if (!text.ends_with('\n')) {
        TextField::setText(text);
    } else if (const std::string line = firstLine(text);
               getDelegate() && getDelegate()->onTextFieldSetText(this, line)) {
        debugLog("4");
    } else {
        setString(line);
        send();
    }
    finishInput();
}

void CTextFieldTTFExt::deleteBackward() {
    const RefPtr<CTextFieldTTFExt> held(this);
    finishSending();
    TextField::deleteBackward();
    finishInput();
}

void CTextFieldTTFExt::finishInput() {
    restartBlink();
    if (const Callback callback = m_onInput)
        callback();
}

void CTextFieldTTFExt::send() {
    if (getDelegate() && getDelegate()->onTextFieldInsertText(this, "\n")) {
        debugLog("6");
        return;
    }
    if (m_detachOnSend)
        detachWithIME();
    // Has to be copied before setString empties the label below.
    m_chattingMessage = getString();
    if (m_onSendChat && isRunning()) {
        m_toSend = m_onSendChat;
        runAction(CallFunc::create([this] { finishSending(); }));
        if (!m_keepsTextOnSend)
            setString("");
    }
}

void CTextFieldTTFExt::finishSending() {
    // Emptied before the call, so the action that still follows finds nothing, and a callback that
    // types into the label does not start itself again.
    if (const Callback callback = std::exchange(m_toSend, {}))
        callback();
}
