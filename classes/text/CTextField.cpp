/*
 * Opens and closes the keyboard for a tracked label, cuts its text to a character limit and keeps
 * a follow node beside the text. Taps reach onClickTrackMode, which opens or closes; both ways
 * tell the layer first and then attach or detach the label. As the label's delegate, the field
 * measures inserted and set text in refusesLine and hears when the label attaches or detaches. The
 * owner's callbacks are queued as actions, so they need a running field.
 */
#include "text/CTextField.h"

#include "java/JavaSide.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/base/Log.h"
#include "text/CTextFieldTTFExt.h"
#include "text/CustomIMEDelegate.h"
#include "z4/text/Z4StringConvert.h"

using namespace mirel2d;

void JRefreshImeFocus(Utf8View text) {
    javaSide().Zuriv.refreshImeFocus(std::string(text));
}

CTextField::~CTextField() {
    // A label that has been given another delegate in the meantime keeps it.
    if (CTextFieldTTFExt* label = trackedLabel(); label && label->getDelegate() == this)
        label->setDelegate(nullptr);
}

void CTextField::onEnter() {
    KeyboardNotificationLayer::onEnter();
    setKeypadEnabled(true);
}

void CTextField::onExit() {
    if (CTextFieldTTFExt* label = trackedLabel())
        closeKeyboard(*label);
    m_editBar.shown = false;
    m_editBar.flag = false;
    KeyboardNotificationLayer::onExit();
}

// The tracked label

void CTextField::setTrackNode(Node* node) {
    if (node)
        m_pTrackNode = node;
}

void CTextField::setIsEnabled(bool enabled) {
    m_isEnabled = enabled;
    if (m_pTrackNode)
        m_pTrackNode->setVisible(enabled);
    // No tap could close the keyboard from now on.
    if (CTextFieldTTFExt* label = trackedLabel(); label && !enabled)
        closeKeyboard(*label);
}

// The pointer lasts no longer than the string it points into, so a caller that keeps the text must
// copy it.
const char* CTextField::getContext() const {
    const CTextFieldTTFExt* label = trackedLabel();
    return label ? label->getString().c_str() : nullptr;
}

void CTextField::setTitle(Utf8View text) {
    if (CTextFieldTTFExt* label = trackedLabel())
        label->setString(text);
    placeFollowNode();
}

const char* CTextField::getChattingMessage() const {
    const CTextFieldTTFExt* label = trackedLabel();
    return label ? label->getChattingMessage().c_str() : nullptr;
}

void CTextField::clearChattingMessage() {
    if (CTextFieldTTFExt* label = trackedLabel())
        label->setChattingMessage("");
}

void CTextField::placeFollowNode() {
    const CTextFieldTTFExt* label = trackedLabel();
    if (!label || !m_followNode)
        return;
    // Counts every character as one font size wide. At size 24, five characters put the node 120
    // to the right of the label's middle.
    const float textWidth = getFontSize() * static_cast<float>(label->getCharCount());
    m_followNode->setPosition(label->getContentSize().center() + Vec2{textWidth, 0});
}

// Opening and closing the keyboard

void CTextField::onClickTrackMode(bool inside) {
    if (!m_isEnabled) {
        debugLog("m_isEnabled");
        return;
    }
    CTextFieldTTFExt* label = trackedLabel();
    if (!label)
        return;
    if (inside && !getShowKeyboard())
        openKeyboard(*label);
    else
        closeKeyboard(*label);
}

void CTextField::openKeyboard(CTextFieldTTFExt& label) {
    debugLog("bClicked");
    // Holds the field until the method returns, in case something called below lets go of it.
    const auto alive = keepAlive(this);
    label.setbClicked(true);
    label.keyboardOptions().extraUI = true;
    // The true height follows with the engine's own notification.
    IMEKeyboardNotificationInfo info;
    info.end.size.height = Director::getInstance()->getDeviceScreenSize().height / 2;
    keyboardWillShow(info);
    setShowKeyboard(true);
    // The layer has already been told that the keyboard is up, so a refused attach has to be
    // undone.
    if (!label.attachWithIME())
        closeKeyboard(label);
}

void CTextField::closeKeyboard(CTextFieldTTFExt& label) {
    const auto alive = keepAlive(this);
    label.setbClicked(false);
    IMEKeyboardNotificationInfo info;
    // The detach below may come back through onTextFieldDetachWithIME, which calls
    // keyboardWillHide again, so that must bear two calls for one closing.
    keyboardWillHide(info);
    label.detachWithIME();
}

void CTextField::onKeyReleased(KeyCode key, Event* event) {
    CTextFieldTTFExt* label = trackedLabel();
    if (key != KeyCode::Back || !label || !label->isAttachedWithIME())
        return;
    event->stopPropagation();
    closeKeyboard(*label);
}

bool CTextField::onTextFieldAttachWithIME(TextField* sender) {
    if (m_customIMEDelegate)
        m_customIMEDelegate->TextFieldAttachWithIME(sender);
    return false;
}

bool CTextField::onTextFieldDetachWithIME(TextField* sender) {
    const auto alive = keepAlive(this);
    if (m_customIMEDelegate)
        m_customIMEDelegate->TextFieldDetachWithIME(sender);
    IMEKeyboardNotificationInfo info;
    keyboardWillHide(info);
    callSoon(m_onAddMacro);
    return false;
}

// The limit

bool CTextField::onTextFieldInsertText(TextField* sender, std::string_view text) {
    debugLog("onTextFieldInsertText");
    // The new text is measured as if added at the end. Text ending in a line break is not measured
    // here.
    return sender && !text.ends_with('\n') && refusesLine(*sender, sender->getString() + std::string(text));
}

bool CTextField::onTextFieldSetText(TextField* sender, std::string_view text) {
    debugLog("AOS CTextField::onTextFieldSetText:");
    return sender && !text.ends_with('\n') && refusesLine(*sender, std::string(text));
}

/// `line` is what the label would hold after the change. True when that is too much, and was cut.
bool CTextField::refusesLine(TextField& sender, std::string line) {
    // The limit is stored doubled: UpdateInputLimit(10) stores 20, and 20 / 2 allows 10
    // characters. A line of 12 ASCII letters is then cut to 10 bytes, and the change is refused.
    // The index falls between characters, so none is split.
    const auto fitting =
        static_cast<size_t>(Z4StringConvert::Utf8CharIndex(line, m_inputLimit / kLimitPerCharacter));
    const bool cut = fitting < line.size();
    if (cut) {
        line.resize(fitting);
        // If this leads back into onTextFieldSetText, the shortened line fits and is not cut
        // again.
        sender.setString(line);
        JRefreshImeFocus(line);
    }
    placeFollowNode();
    callSoon(m_onRefreshButton);
    return cut;
}

void CTextField::callSoon(const Callback& callback) {
    // While the field is not running the callback is dropped, not saved for later.
    if (callback && isRunning())
        runAction(CallFunc::create(callback));
}
