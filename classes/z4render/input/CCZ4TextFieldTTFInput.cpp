// What the text field does with touches, typed text and the coming and going of the keyboard.

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/input/CCZ4IMEDelegate.h"
#include "z4render/input/CCZ4KeyboardShift.h"
#include "z4render/input/CCZ4TextFieldTTF.h"

using namespace mirel2d;

namespace {

// Listeners with a fixed priority are kept apart from those ordered by the scene graph;
// listenToTouches picks one of the two by its argument.
constexpr int kBeforeScenePriority = -1;

CCZ4TextFieldTTF::CCZ4IMEDelegate& keyboard() {
    return *CCZ4TextFieldTTF::CCZ4IMEDelegate::getInstance();
}

} // namespace

// Touches

void CCZ4TextFieldTTF::listenToTouches(TouchOrder order) {
    // The earlier listener is removed before a new one is made, so calling this again, for
    // instance to change the order, does not leave two listeners handling the same touch.
    EventDispatcher& dispatcher = *Director::getInstance()->getEventDispatcher();
    dispatcher.removeEventListener(m_touchListener);
    m_touchListener = makeRef<TouchListener>();
    m_touchListener->setOwner(this);
    m_touchListener->onTouchBegan = std::bind_front(&CCZ4TextFieldTTF::onTouchBegan, this);
    m_touchListener->onTouchEnded = std::bind_front(&CCZ4TextFieldTTF::onTouchEnded, this);
    if (order == TouchOrder::BeforeScene)
        dispatcher.addEventListenerWithFixedPriority(m_touchListener, kBeforeScenePriority);
    else
        dispatcher.addEventListenerWithSceneGraphPriority(m_touchListener, this);
}

bool CCZ4TextFieldTTF::getIsInRect(const Touch* touch) const {
    // The rectangle is centred on the point from which the touch is measured. Dimensions of 200 by
    // 40 with the initial extra width of 400 accept x from -300 to 300 and y from -20 to 20.
    const Size area{getDimensions().width + static_cast<float>(m_extendArea), getDimensions().height};
    return isVisibleInTree() && Rect(-area.center(), area).contains(convertTouchToNodeSpaceAR(touch));
}

// Accepts a touch wherever it falls, because onTouchEnded must also hear of taps outside in order
// to give up the keyboard.
bool CCZ4TextFieldTTF::onTouchBegan(Touch*, Event*) {
    return isRunning() && isVisibleInTree();
}

void CCZ4TextFieldTTF::onTouchEnded(Touch* touch, Event* event) {
    if (!isRunning() || !isVisible())
        return;
    // Set before the keyboard is asked for, since customKeyboardWillShow ignores a keyboard that
    // this flag does not claim.
    m_openedByTouch = getIsInRect(touch);
    if (m_openedByTouch)
        keyboard().attachWithIME(this);
    else
        keyboard().detachWithIME(this, touch, event);
}

// Typed text

void CCZ4TextFieldTTF::customInsertText(std::string_view text) {
    // Keeps the field alive until finishInput is done, even if something called on the way lets go
    // of it.
    const RefPtr<CCZ4TextFieldTTF> held(this);
    // Named with the base class, because this class overrides insertText with an empty body.
    TextField::insertText(text);
    finishInput(text);
}

void CCZ4TextFieldTTF::customSetText(std::string_view text) {
    const RefPtr<CCZ4TextFieldTTF> held(this);
    TextField::setText(text);
    finishInput(text);
}

void CCZ4TextFieldTTF::customDeleteBackward() {
    const RefPtr<CCZ4TextFieldTTF> held(this);
    TextField::deleteBackward();
    restartBlink();
}

void CCZ4TextFieldTTF::finishInput(std::string_view typed) {
    restartBlink();
    // Only a newline at the very end counts as Enter: "ab\n" closes the keyboard and sends, "a\nb"
    // does neither.
    if (!typed.ends_with('\n'))
        return;
    keyboard().detachWithIME(this);
    if (m_onSendChat)
        callSoon([send = m_onSendChat](Node*) { send(); });
}

// True refuses the text, false lets it in. With a limit of 10 and 8 characters present, 2 more
// pass, while 3 are refused as a whole. A final newline is not counted, and a negative limit means
// none.
bool CCZ4TextFieldTTF::onTextFieldInsertText(TextField* sender, std::string_view text) {
    if (text.ends_with('\n'))
        text.remove_suffix(1);
    if (text.empty() || !sender || getInputLimit() < 0)
        return false;
    if (getCharCount() + z4UTF8CharNum(text) > getInputLimit()) {
        // The limit may have been lowered since the text was set.
        if (getCharCount() > getInputLimit())
            setString(getString());
        return true;
    }
    callSoon(m_onRefresh);
    return false;
}

bool CCZ4TextFieldTTF::onTextFieldSetText(TextField* sender, std::string_view text) {
    if (!sender)
        return false;
    if (getInputLimit() >= 0 && z4UTF8CharNum(text) > getInputLimit())
        return true;
    callSoon(m_onRefresh);
    return false;
}

// The keyboard

bool CCZ4TextFieldTTF::onTextFieldAttachWithIME(TextField*) {
    if (m_customIMEDelegate)
        m_customIMEDelegate->TextFieldAttachWithIME(this);
    return false;
}

bool CCZ4TextFieldTTF::onTextFieldDetachWithIME(TextField*) {
    if (m_customIMEDelegate)
        m_customIMEDelegate->TextFieldDetachWithIME(this);
    callSoon(m_onAddMacro);
    return false;
}

void CCZ4TextFieldTTF::customKeyboardWillShow() {
    if (!m_openedByTouch)
        return;
    // Saved only once: a second show without a hide in between would otherwise store the empty
    // string set below.
    if (!m_savedPlaceHolder)
        m_savedPlaceHolder = getPlaceHolder();
    setPlaceHolder("");
    if (m_movePosition)
        showMovePosition();
    reportKeyboard({.shown = true, .height = keyboard().getKeyboardHeight()});
}

void CCZ4TextFieldTTF::customKeyboardWillHide() {
    if (!m_current)
        return;
    if (m_movePosition)
        hideMovePosition();
    if (keyboard().getHaveAfterTextFieldTTF()) {
        runAction(Sequence::create({DelayTime::create(CCZ4KeyboardShift::kSeconds),
                                    CallFunc::create([] { keyboard().runAfterTextFieldTTF(); })}));
    }
    // From here on a keyboard that opens is not this field's until a touch ends inside it again.
    m_openedByTouch = false;
    restorePlaceHolder();
    reportKeyboard({.shown = false, .height = 0});
}

void CCZ4TextFieldTTF::showMovePosition() {
    Node* parent = getParent();
    if (!parent)
        return;
    const Vec2 home = CCZ4KeyboardShift::homeOf(*parent);
    // Half the height is added for a parent anchored at its middle: a keyboard 300 high and a
    // parent 100 high give y 350, so the parent spans 300 to 400.
    const Vec2 onKeyboard{home.x, keyboard().getKeyboardHeight() + parent->getContentSize().height / 2};
    CCZ4KeyboardShift::moveAway(*parent, m_moveOffset == Vec2() ? onKeyboard : home + m_moveOffset);
}

void CCZ4TextFieldTTF::hideMovePosition() {
    if (Node* parent = getParent())
        CCZ4KeyboardShift::moveBack(*parent);
}

// Callbacks

void CCZ4TextFieldTTF::callSoon(const NodeCallback& callback) {
    // The callback runs as an action, after the present call has returned. If the field is not
    // running, the call is dropped and not kept for later.
    if (callback && isRunning())
        runAction(CallFunc::create(callback));
}

void CCZ4TextFieldTTF::reportKeyboard(KeyboardState state) {
    // Checked here because the wrapping lambda is never empty and would pass the test in callSoon.
    // The state is copied, so the listener gets the one reported now.
    if (m_onResizeChatArea)
        callSoon([resize = m_onResizeChatArea, state](Node* field) { resize(field, state); });
}
