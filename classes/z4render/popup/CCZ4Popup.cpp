/*
 * Runs a popup through its life: made, open, closing, closed. Entering the scene starts the
 * opening animation on the UI node; a button, touch, back key or caller leads to closePopup, which
 * notifies the owner, plays the closing animation and ends in destroyUI. The state guards each
 * step, so that repeated calls and input during closing have no second effect, and being attached
 * again takes a closed popup back to the start. Default animations and back key rules are static
 * and shared by all popups.
 */
#include "z4render/popup/CCZ4Popup.h"

#include "STRINGUTIL.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/view/GLView.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/drawing/CCZ4Capture.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/popup/CCZ4PopupActions.h"

#include <cstdlib>
#include <utility>

using namespace mirel2d;

namespace {

constexpr Color4B kDimColor{0, 0, 0, 150};
constexpr float kDimSeconds = 0.1f;
constexpr int kBehindUI = -1;

/// Reads "alpha", "r,g,b" or "r,g,b,alpha"; what is not given is the default's.
Color4B parseDimColor(const std::string& text) {
    std::vector<long> numbers;
    for (const std::string& piece : STRINGUTIL::Split(text, ","))
        numbers.push_back(std::strtol(piece.c_str(), nullptr, 10));
    const auto byte = [&](std::size_t index) { return static_cast<std::uint8_t>(numbers[index]); };

    // Anything that fits no form leaves the default: "10,20" changes nothing.
    Color4B color = kDimColor;
    if (numbers.size() >= 3)
        color = {byte(0), byte(1), byte(2), kDimColor.a};
    // A single number is the alpha, otherwise the alpha is the fourth: "80" gives black at 80, and
    // "10,20,30" has no index 3 and keeps 150. An alpha outside 0 to 255 is ignored.
    const std::size_t alpha = numbers.size() == 1 ? 0 : 3;
    if (alpha < numbers.size() && std::in_range<std::uint8_t>(numbers[alpha]))
        color.a = byte(alpha);
    return color;
}

bool isSoftKeyboardUp() {
    const GLView* view = Director::getInstance()->getGLView();
    return view && view->getSoftKeyboardHeight() > 0;
}

} // namespace

void CCZ4Popup::setIsKeypad_allPopupEnabled(bool enabled, eKeypadProcessType type) {
    s_bKeypad_allPopupEnabled = enabled;
    s_eKeypadProcessType = type;
}

CCZ4Popup* CCZ4Popup::simplePopup(const char* file, const char* multiScene, bool dimmed,
                                  ePopupOpenActionType openType) {
    return makeInitialized<CCZ4Popup>(
        [&](CCZ4Popup& popup) { return popup.initWithMultiSceneOfFile(file, multiScene, dimmed, openType); });
}

CCZ4Popup::CCZ4Popup() = default;
CCZ4Popup::~CCZ4Popup() = default;

bool CCZ4Popup::initWithMultiSceneOfFile(const char* file, const char* multiScene) {
    if (!CCZ4UILayer::initWithMultiSceneOfFile(file, multiScene))
        return false;
    setTouchEnabled(true);
    setClaimTouchesInside(true);
    setKeypadEnabled(true);
    adjustUINodeToCenter();
    return true;
}

bool CCZ4Popup::initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                         ePopupOpenActionType openType) {
    // The qualified name calls this class's own version, even when a subclass overrides the
    // shorter form.
    if (!CCZ4Popup::initWithMultiSceneOfFile(file, multiScene))
        return false;
    if (std::string color; m_metaInfo.getProperty("backcolorlayer", color))
        dimBackground(parseDimColor(color));
    else if (dimmed)
        dimBackground(kDimColor);
    m_openActionType = openType;
    return true;
}

void CCZ4Popup::dimBackground(const Color4B& color) {
    removeChild(m_backColorLayer);
    // A screen of another shape shows more than the world.
    const Director* director = Director::getInstance();
    const Rect screen = director->getLogicalRect().united({{}, director->getWinSize()});
    // Starts fully transparent, and the fade below brings it to the wanted alpha.
    m_backColorLayer = LayerColor::create({color.r, color.g, color.b, 0}, screen.size.width, screen.size.height);
    m_backColorLayer->setPosition(screen.origin);
    addChild(m_backColorLayer, kBehindUI);
    m_backColorLayer->runAction(FadeTo::create(kDimSeconds, color.a));
}

LayerColor* CCZ4Popup::getBackColorLayer() const {
    return m_backColorLayer;
}

void CCZ4Popup::onEnter() {
    // Entering again while already open plays no second opening.
    if (m_state == State::Made) {
        m_state = State::Open;
        if (m_claimTouchesOutside && (m_takesKeyboard || isSoftKeyboardUp()))
            IMEDispatcher::getInstance()->closeKeyboard();
        expectSecondTap();
        if (FiniteTimeAction* opening = createPopupOpenAction(); opening && m_uiNode)
            m_uiNode->runAction(opening);
    }
    CCZ4UILayer::onEnter();
}

void CCZ4Popup::onAttachedToParent() {
    CCZ4UILayer::onAttachedToParent();
    if (m_state != State::Closed)
        return;
    m_state = State::Made;
    // Undoes the disabling that closePopup did before its animation.
    enableUI(true);
}

void CCZ4Popup::destroyUI() {
    // The state changes before the base class runs, so a nested or later call finds it closed and
    // does nothing.
    if (std::exchange(m_state, State::Closed) != State::Closed)
        CCZ4UILayer::destroyUI();
}

FiniteTimeAction* CCZ4Popup::createPopupOpenAction() {
    if (!m_uiNode)
        return nullptr;
    // The shared default is looked up now, so a change to it also affects popups made earlier but
    // not yet opened.
    const bool byDefault = m_openActionType == ePopupActionType::Default;
    return guardOpening(
        ccz4CreatePopupOpenAction(byDefault ? s_defaultPopupOpenActionType : m_openActionType, *m_uiNode));
}

FiniteTimeAction* CCZ4Popup::guardOpening(FiniteTimeAction* action) {
    if (!action || s_GlobalPopupUIState != kUIDisabledWhileOpening)
        return action;
    return Sequence::create({CallFunc::create([this] { disablePopupUI(); }), action, CallFunc::create([this] {
                                 // Closing may have begun during the opening animation; enabling
                                 // the UI then would undo what closePopup disabled.
                                 if (!isClosing())
                                     enablePopupUI();
                             })});
}

FiniteTimeAction* CCZ4Popup::createPopupCloseAction() {
    if (!m_uiNode)
        return nullptr;
    const bool byDefault = m_closeActionType == ePopupActionType::Default;
    return ccz4CreatePopupCloseAction(byDefault ? s_defaultPopupCloseActionType : m_closeActionType);
}

void CCZ4Popup::closePopup(Action* action) {
    if (!m_uiNode || isClosing())
        return;
    // Set before the callbacks, so that a closePopup made from one of them returns at once.
    m_state = State::Closing;
    expectSecondTap();
    // A callback may drop the last other reference to the popup, whose members are still used
    // below.
    const auto alive = keepAlive(this);
    // The target is taken out of the member before the call, so it cannot be called again.
    if (const NodeTarget target = std::exchange(m_onCloseTarget, {}))
        target(this);
    else
        onClosePopup();

    // An action without a duration of its own fails the cast; the popup then goes at once, as it
    // does with no animation.
    auto* closing = action ? dynamic_cast<FiniteTimeAction*>(action) : createPopupCloseAction();
    if (!closing) {
        destroyUI();
        return;
    }
    enableUI(false);
    // The popup itself goes on claiming touches, so that a second tap does not reach what lies below.
    ccz4RecursiveSetIsTouchEnabled(m_uiNode, false);
    // Lasts as long as the closing action, so that the dimming and the window vanish together.
    if (m_backColorLayer)
        m_backColorLayer->runAction(FadeOut::create(closing->getDuration()));
    m_uiNode->runAction(Sequence::create({closing, CallFunc::create([this] { destroyUI(); })}));
}

void CCZ4Popup::expectSecondTap() const {
    EventDispatcher& events = *Director::getInstance()->getEventDispatcher();
    // m_uiRect is in the UI node's space, so the last touch is converted to it first. A modal
    // popup affects touches everywhere and needs no such test.
    if (m_claimTouchesOutside ||
        (m_uiNode && m_uiRect.contains(m_uiNode->convertToNodeSpace(events.getLastTouchPlace()))))
        events.expectSecondTap();
}

bool CCZ4Popup::isUnderModalPopup(const Node* node) {
    for (; node && node->getParent(); node = node->getParent()) {
        // The children must be in drawing order, since the loop below takes those after `node` as
        // lying over it.
        node->getParent()->sortAllChildren();
        const Children& siblings = node->getParent()->getChildren();
        // Goes from the topmost sibling down to `node`, at every level up to the root. With
        // siblings A, node, P, a visible modal popup P counts, but A does not.
        for (auto later = siblings.rbegin(); later != siblings.rend() && later->get() != node; ++later) {
            const auto* popup = dynamic_cast<const CCZ4Popup*>(later->get());
            if (popup && popup->m_claimTouchesOutside && popup->isVisible())
                return true;
        }
    }
    return false;
}

void CCZ4Popup::onCommand(Ref*, const char* command) {
    if (z4stricmp(command, "<btn>ok") == 0 || z4stricmp(command, "<btn>cancel") == 0)
        closePopup();
}

bool CCZ4Popup::onTouchBegan(Touch* touch, Event*) {
    if (!m_uiNode || !isVisibleInTree())
        return false;
    // Remembered so that onTouchEnded can tell whether the finger was lifted on the side where it
    // went down.
    const bool inside = m_touchBeganInside = isTouchInUIRect(touch);
    const bool claimed = inside ? m_claimTouchesInside : m_claimTouchesOutside;
    // While closing, touches are still claimed as before, but they neither close nor drag.
    if (isClosing())
        return claimed;
    if (closesOnTouch(inside)) {
        // The end of a touch that is not claimed would never arrive.
        if (!claimed)
            closePopup();
    } else if (m_movable && inside && !m_dragging) {
        // Returning true claims the touch even if touches inside are not claimed otherwise; the
        // drag needs its moves. The id ties the drag to this finger.
        m_dragging = true;
        m_dragTouchId = touch->getID();
        m_lastDragPoint = touch->getLocation();
        return true;
    }
    return claimed;
}

void CCZ4Popup::onTouchMoved(Touch* touch, Event*) {
    if (!m_dragging || isClosing() || touch->getID() != m_dragTouchId)
        return;
    // Moves by the step since the last event: a finger going from (100, 100) to (110, 95) shifts
    // the node by (10, -5).
    m_uiNode->setPosition(m_uiNode->getPosition() + touch->getLocation() - m_lastDragPoint);
    m_lastDragPoint = touch->getLocation();
}

void CCZ4Popup::onTouchEnded(Touch* touch, Event*) {
    m_dragging = false;
    const bool inside = isTouchInUIRect(touch);
    // A touch that begins inside and ends outside, or the reverse, does not close the popup.
    if (!isClosing() && inside == m_touchBeganInside && closesOnTouch(inside))
        closePopup();
}

void CCZ4Popup::onTouchCancelled(Touch*, Event*) {
    m_dragging = false;
}

void CCZ4Popup::onKeyReleased(KeyCode key, Event* event) {
    if (key != KeyCode::Back || !s_bKeypad_allPopupEnabled || isClosing() || !isVisibleInTree())
        return;
    // The mode decides only whether the event goes on to other listeners; closing depends on
    // m_keypadCloses. A value outside the enum does neither.
    switch (s_eKeypadProcessType) {
    case eKeypadProcessType::StopWhenClosing:
        if (m_keypadCloses)
            event->stopPropagation();
        break;
    case eKeypadProcessType::StopAlways:
        event->stopPropagation();
        break;
    case eKeypadProcessType::Propagate:
        break;
    default:
        return;
    }
    if (m_keypadCloses)
        closePopup();
}

RenderTexture* CCZ4Popup::createPopupCaptureImage(int width, int height) {
    return ccz4CreateCaptureImage(m_uiNode, width, height, m_uiRect.origin);
}
