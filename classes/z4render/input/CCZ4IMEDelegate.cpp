/*
 * Keeps one keyboard session for many text fields. Fields register while they are in a scene;
 * `attachWithIME` marks one as current, and typed text, caret queries and permission to open or
 * close are passed to it. Showing and hiding arrive separately from attaching, so `m_editing`
 * records whether the current field has been told that the keyboard is up. A change of field goes
 * through a full close: the new one waits in `m_pending` until `runAfterTextFieldTTF` opens the
 * keyboard again.
 */
#include "z4render/input/CCZ4IMEDelegate.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "z4render/input/CCZ4KeyboardShift.h"

#include <algorithm>

using namespace mirel2d;
using CCZ4IMEDelegate = CCZ4TextFieldTTF::CCZ4IMEDelegate;

namespace {

/// Before every popup and scene.
constexpr int kBackKeyPriority = -1;

EventDispatcher& events() {
    return *Director::getInstance()->getEventDispatcher();
}

} // namespace

CCZ4IMEDelegate* CCZ4IMEDelegate::getInstance() {
    static const RefPtr<CCZ4IMEDelegate> instance = makeRef<CCZ4IMEDelegate>();
    return instance;
}

// The fields

void CCZ4IMEDelegate::addCCZ4TextFieldTTF(CCZ4TextFieldTTF* field) {
    if (field)
        m_fields.emplace_back(field);
}

void CCZ4IMEDelegate::removeCCZ4TextFieldTTF(CCZ4TextFieldTTF* field) {
    if (!isRegistered(field))
        return;
    // Erasing the entry may drop the last other reference, and detaching calls out to further
    // code.
    const HeldField held(field);
    // A field can be listed more than once, as when it enters a new scene before leaving the old.
    // With two entries the count is 2, so one goes and the keyboard stays.
    const bool isLastEntry = std::ranges::count(m_fields, field, &HeldField::get) == 1;
    // Cleared before the detaching, so that news of the closing finds no waiting field to open the
    // keyboard for.
    if (isLastEntry && (field == m_pending || field->getIsCurrent()))
        m_pending = nullptr;
    if (isLastEntry && field->getIsCurrent()) {
        detachWithIME();
        // With this off, a later report of hiding does not call the field that has left.
        m_editing = false;
        field->setIsCurrent(false);
    }
    // Looked up only now: whoever heard of the detaching may have changed the list.
    if (const auto entry = std::ranges::find(m_fields, field, &HeldField::get); entry != m_fields.end())
        m_fields.erase(entry);
}

bool CCZ4IMEDelegate::isRegistered(const CCZ4TextFieldTTF* field) const {
    return std::ranges::find(m_fields, field, &HeldField::get) != m_fields.end();
}

CCZ4TextFieldTTF* CCZ4IMEDelegate::getCurrentTextFieldTTF() const {
    const auto found = std::ranges::find_if(m_fields, [](const HeldField& field) { return field->getIsCurrent(); });
    return found != m_fields.end() ? found->get() : nullptr;
}

// Opening and closing

void CCZ4IMEDelegate::attachWithIME(CCZ4TextFieldTTF* field) {
    if (!field || m_fields.empty())
        return;
    // With the keyboard up for A, a call for B stores B and closes; a call for A changes nothing.
    if (m_editing && isRegistered(field) && getCurrentTextFieldTTF()) {
        if (field != getCurrentTextFieldTTF()) {
            // Stored before the closing starts, since the closing may be reported from within the
            // call.
            m_pending = field;
            detachWithIME();
        }
        return;
    }
    // The flags come before the opening because `canAttachWithIME` asks the current field. An
    // unregistered field just clears them.
    for (const HeldField& each : m_fields)
        each->setIsCurrent(each.get() == field);
    if (isRegistered(field))
        openKeyboardFor(*HeldField(field));
}

void CCZ4IMEDelegate::openKeyboardFor(CCZ4TextFieldTTF& field) {
    m_pending = nullptr;
    // Options and limit are set first, so that they are in place when the keyboard opens.
    keyboardOptions() = field.keyboardOptions();
    setInputLimit(field.getInputLimit());
    if (attachWithIME())
        IMEDispatcher::getInstance()->setEditLineText(field.getString());
}

void CCZ4IMEDelegate::runAfterTextFieldTTF() {
    // Emptied before the call, which may itself store a new waiting field. Null does nothing.
    attachWithIME(std::exchange(m_pending, nullptr));
}

void CCZ4IMEDelegate::detachWithIME(CCZ4TextFieldTTF*) {
    detachWithIME();
}

void CCZ4IMEDelegate::detachWithIME(CCZ4TextFieldTTF* field, const Touch* touch, Event*) {
    const auto isTouched = [touch](const HeldField& each) { return each->getIsInRect(touch); };
    if (field && m_keyboardShown && std::ranges::none_of(m_fields, isTouched))
        detachWithIME();
}

bool CCZ4IMEDelegate::canAttachWithIME() {
    const HeldField field = getCurrentTextFieldTTF();
    // The field answers true to refuse, hence the negation. Without a current field nothing
    // objects.
    return !field || !field->onTextFieldAttachWithIME(this);
}

bool CCZ4IMEDelegate::canDetachWithIME() {
    const HeldField field = getCurrentTextFieldTTF();
    return !field || !field->onTextFieldDetachWithIME(this);
}

void CCZ4IMEDelegate::didAttachWithIME() {
    m_backKeyListener = makeRef<KeyListener>();
    m_backKeyListener->onKeyReleased = [this](KeyCode key, Event* event) {
        // If the closing is refused, the key travels on to the listeners behind this one.
        if (key == KeyCode::Back && detachWithIME())
            event->stopPropagation();
    };
    events().addEventListenerWithFixedPriority(m_backKeyListener, kBackKeyPriority);
}

void CCZ4IMEDelegate::didDetachWithIME() {
    events().removeEventListener(std::exchange(m_backKeyListener, {}));
}

// Typed text

void CCZ4IMEDelegate::insertText(std::string_view text) {
    if (CCZ4TextFieldTTF* field = getCurrentTextFieldTTF())
        field->customInsertText(text);
}

void CCZ4IMEDelegate::setText(std::string_view text) {
    if (CCZ4TextFieldTTF* field = getCurrentTextFieldTTF())
        field->customSetText(text);
}

void CCZ4IMEDelegate::deleteBackward() {
    if (CCZ4TextFieldTTF* field = getCurrentTextFieldTTF())
        field->customDeleteBackward();
}

std::string CCZ4IMEDelegate::getContentText() {
    const CCZ4TextFieldTTF* field = getCurrentTextFieldTTF();
    return field ? field->getString() : std::string();
}

void CCZ4IMEDelegate::setComposition(std::string_view text) {
    if (CCZ4TextFieldTTF* field = getCurrentTextFieldTTF())
        field->setComposition(text);
}

Rect CCZ4IMEDelegate::getCaretBox() const {
    const CCZ4TextFieldTTF* field = getCurrentTextFieldTTF();
    return field ? field->getCaretBox() : Rect();
}

// The keyboard's coming and going

bool CCZ4IMEDelegate::getIsShowKeyboard(const CCZ4TextFieldTTF* field) const {
    // For null this tells whether the keyboard is up while no registered field is current.
    return m_keyboardShown && field == getCurrentTextFieldTTF() && (!field || m_editing);
}

void CCZ4IMEDelegate::keyboardWillShowAndroid(float height) {
    // Kept for `calculateKeyboardHeight`, which prefers it to the info. A report of 300 counts as
    // 300; a report of 0 falls back to half the screen.
    m_keyboardPixels = height;
    Info info;
    makeFakeCCIMEKeyboardNotificationInfo(info);
    keyboardWillShow(info);
}

void CCZ4IMEDelegate::keyboardWillHideAndroid(float /*height*/) {
    Info info;
    keyboardWillHide(info);
}

void CCZ4IMEDelegate::keyboardWillShow(Info& info) {
    // Set before the calculation, which takes the height as 0 while the keyboard counts as hidden.
    m_keyboardShown = true;
    calculateKeyboardHeight(info);
    // The keyboard came up for something other than this delegate, so the current field's session
    // ends.
    if (!isAttachedWithIME()) {
        endEditing();
    } else if (const HeldField field = getCurrentTextFieldTTF()) {
        m_editing = true;
        field->customKeyboardWillShow();
    }
}

void CCZ4IMEDelegate::keyboardWillHide(Info&) {
    m_keyboardShown = false;
    m_keyboardPixels = 0;
    m_keyboardHeight = 0;
    endEditing();
}

void CCZ4IMEDelegate::endEditing() {
    const HeldField field = getCurrentTextFieldTTF();
    // Cleared before the field is told, so a field that reacts by attaching opens at once instead
    // of waiting for another close.
    const bool wasEditing = std::exchange(m_editing, false);
    if (wasEditing && field)
        field->customKeyboardWillHide();
}

float CCZ4IMEDelegate::calculateKeyboardHeight(const Info& info) {
    // The smaller side counts as the height, so 1080 by 800 and 800 by 1080 both give 800.
    const float pixels =
        m_keyboardPixels != 0 ? m_keyboardPixels : std::min(info.end.size.width, info.end.size.height);
    m_keyboardHeight = CCZ4KeyboardShift::keyboardTop(m_keyboardShown ? pixels : 0);
    return m_keyboardHeight;
}

void CCZ4IMEDelegate::makeFakeCCIMEKeyboardNotificationInfo(Info& info) {
    const float half = Director::getInstance()->getDeviceScreenSize().height / 2;
    info.end.size = {half, half};
}
