/*
 * Turns taps on a tracked node into calls to the subclass and rearranges the screen as the
 * keyboard comes and goes. A tap passes from onTouchBegan to onTouchEnded and on to
 * onClickTrackMode. keyboardWillShow then activates the label, works out the height, lifts the
 * parent, shows the edit bar and reports the size; keyboardWillHide moves the parent back and
 * resets the label. A label must be marked as clicked before the first, and m_showKeyboard set
 * before the second, or they return early.
 */
#include "text/KeyboardNotificationLayer.h"

#include "cGlobal.h"
#include "java/JavaSide.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/view/GLView.h"
#include "text/CTextFieldTTFExt.h"
#include "z4render/input/CCZ4KeyboardShift.h"

using namespace mirel2d;

namespace {

/// The keyboard has to be up before the Java side can measure it.
constexpr float kMeasuringDelay = 0.3f;
constexpr int kEditBarLimitWithoutLabel = 100;

} // namespace

void JCalcKeyboardHight() {
    javaSide().Zuriv.CalcKeyboardhight();
}

void JAddKeyboardExtraEditUI(Utf8View text, int limit, bool flag, Utf8View confirmText, Utf8View cancelText) {
    javaSide().Gateway.AddKeyboardExtraEditUI(std::string(text), limit, flag, std::string(confirmText),
                                              std::string(cancelText));
}

KeyboardNotificationLayer::KeyboardNotificationLayer() {
    Layer::setTouchEnabled(true);
}

// Null without a tracked node as well as for one of another type, so callers need only one check.
CTextFieldTTFExt* KeyboardNotificationLayer::trackedLabel() const {
    return dynamic_cast<CTextFieldTTFExt*>(m_pTrackNode.get());
}

void KeyboardNotificationLayer::setTextFieldAboveKeyBoard(bool bar, bool flag, int /*limit*/, Utf8View confirmText,
                                                          Utf8View cancelText) {
    m_editBar = {bar, flag, std::string(confirmText), std::string(cancelText)};
}

// Touches

bool KeyboardNotificationLayer::isInTouchArea(const Touch* touch) const {
    // The area is centred on the node's anchor point. A node 200 wide with the default 400 extra
    // reacts from -300 to 300, while the height is not extended. The tracked node must not be null
    // here.
    const Size& content = m_pTrackNode->getContentSize();
    const Size area{content.width + static_cast<float>(m_extendArea), content.height};
    return Rect(-area.center(), area).contains(m_pTrackNode->convertTouchToNodeSpaceAR(touch));
}

bool KeyboardNotificationLayer::onTouchBegan(Touch* touch, Event*) {
    if (!isVisibleInTree() || !m_pTrackNode)
        return false;
    const bool inside = isInTouchArea(touch);
    // One tap on a send button both closes the keyboard and sends, and a hidden label covers no button.
    setSwallowsTouches(inside && m_pTrackNode->isVisible());
    return inside || m_showKeyboard;
}

void KeyboardNotificationLayer::onTouchEnded(Touch* touch, Event*) {
    if (!m_pTrackNode)
        return;
    const bool inside = isInTouchArea(touch);
    // A second tap puts a soft keyboard away. A real one is in nobody's way, and a double click must not end
    // typing.
    if (inside && m_showKeyboard && Director::getInstance()->getGLView()->getSoftKeyboardHeight() == 0)
        return;
    onClickTrackMode(inside);
    if (CTextFieldTTFExt* label = trackedLabel(); inside && label && label->getString().empty())
        label->updateContent();
}

// The keyboard comes

void KeyboardNotificationLayer::keyboardWillShow(IMEKeyboardNotificationInfo& info) {
    debugLog("keyboardWillShow");
    if (!m_pTrackNode) {
        debugLog("m_pTrackNode NULL");
        return;
    }
    if (CTextFieldTTFExt* label = trackedLabel()) {
        // Keeps the layer from reacting to a keyboard that its own label did not ask for. A
        // tracked node that is no label skips this test.
        if (!label->getbClicked()) {
            debugLog("pTextField not Clicked");
            return;
        }
        label->setIsActive(true);
        label->setPlaceHolder("");
    }

    const float reported = cGlobal::sharedClass()->getKeyboardHeight();
    if (reported == 0 && m_javaSideHeightOnly) {
        awaitJavaSideHeight();
        return;
    }
    // A height from cGlobal wins. Otherwise the shorter side of the notified rectangle is taken,
    // so 1080 by 600 gives 600.
    m_calculatingHeight = false;
    m_keyboardHeight = CCZ4KeyboardShift::keyboardTop(
        reported != 0 ? reported : std::min(info.end.size.width, info.end.size.height));

    if (m_parentMove)
        moveParentUp();
    debugLog(" ShowAndroidCustomTextField : %d , HEIGHT : %f", m_editBar.shown, m_keyboardHeight);
    if (m_editBar.shown)
        showEditBar();
    reportResize({.shown = true, .height = m_keyboardHeight});
}

void KeyboardNotificationLayer::awaitJavaSideHeight() {
    debugLog("Height is Zero");
    // A flag found set is used up: this call asks for nothing, and the next one would ask again.
    if (!std::exchange(m_calculatingHeight, false)) {
        runAction(Sequence::create(
            {DelayTime::create(kMeasuringDelay), CallFunc::create([this] { clacKeyboardHeight(); })}));
    }
}

void KeyboardNotificationLayer::clacKeyboardHeight() {
    // Tested at the end of the delay, so a height that has been set meanwhile spares the request.
    if (m_keyboardHeight == 0)
        JCalcKeyboardHight();
}

void KeyboardNotificationLayer::moveParentUp() {
    Node* parent = getParent();
    if (!parent)
        return;
    // Lines the parent's top edge up with the window's when its anchor is in the middle: in a
    // window 720 high, a parent 100 high goes to y 670.
    const float top = Director::getInstance()->getLogicalWinSize().height;
    CCZ4KeyboardShift::moveAway(*parent, {parent->getPositionX(), top - parent->getContentSize().height / 2});
    // Lets keyboardWillHide undo only a move made here, even if m_parentMove has changed since.
    m_parentMoved = true;
}

void KeyboardNotificationLayer::showEditBar() const {
    const CTextFieldTTFExt* label = trackedLabel();
    JAddKeyboardExtraEditUI(label ? label->getString() : std::string(),
                            label ? label->getInputLimit() : kEditBarLimitWithoutLabel, m_editBar.flag,
                            m_editBar.confirmText, m_editBar.cancelText);
}

// The keyboard goes

void KeyboardNotificationLayer::keyboardWillHideAndroid(float height) {
    // The news comes a frame late: the tap that closed another label's keyboard may have opened this one's.
    if (const CTextFieldTTFExt* label = trackedLabel(); !label || !label->isAttachedWithIME())
        IMEDelegate::keyboardWillHideAndroid(height);
}

void KeyboardNotificationLayer::keyboardWillHide(IMEKeyboardNotificationInfo&) {
    if (!m_pTrackNode || !m_showKeyboard)
        return;
    if (std::exchange(m_parentMoved, false) && getParent())
        CCZ4KeyboardShift::moveBack(*getParent());
    // A repeated notice now returns at the top, so one closing is reported once.
    m_showKeyboard = false;
    if (CTextFieldTTFExt* label = trackedLabel()) {
        label->setbClicked(false);
        label->setIsActive(false);
        label->setPlaceHolder(label->getSavedPlaceHolder());
    }
    reportResize({.shown = false, .height = 0});
}

void KeyboardNotificationLayer::reportResize(RESIZE_INFO info) const {
    // The copy stays alive if the listener replaces m_onResize while it runs.
    if (const ResizeCallback callback = m_onResize)
        callback(&info);
}
