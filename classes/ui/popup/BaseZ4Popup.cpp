#include "ui/popup/BaseZ4Popup.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/input/EventDispatcher.h"
#include "ui/layout/cLayoutComponents.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace mirel2d;

namespace {

constexpr int kButtonLockTag = 100;
constexpr int kAutoCloseTag = 101;
/// So long, what has just been added may not be on the screen yet, and no hand gets to it from another button: what
/// touches it is a palm, or was meant for what lay there.
constexpr float kDrawingSeconds = 0.15f;

bool isInSafeArea(cLayout::eVerticalAnchor anchor) {
    using enum cLayout::eVerticalAnchor;
    return anchor == SafeTop || anchor == SafeMiddle || anchor == SafeBottom;
}

} // namespace

BaseZ4Popup* BaseZ4Popup::topmost() {
    BaseZ4Popup* top = nullptr;
    for (BaseZ4Popup* popup : s_listOpenBasePopup) {
        if (popup->isOnScreen() && !popup->passesBackKey() &&
            (!top || popup->getLocalZOrder() > top->getLocalZOrder()))
            top = popup;
    }
    return top;
}

void BaseZ4Popup::RemoveAllPopup() {
    endAll([](BaseZ4Popup& popup) {
        // A closing animation would not outlive its scene, and leave the popup there.
        if (popup.isClosing())
            popup.destroyUI();
        else
            popup.closePopup();
    });
}

void BaseZ4Popup::RemoveForceAllPopup() {
    endAll([](BaseZ4Popup& popup) { popup.destroyUI(); });
}

void BaseZ4Popup::endAll(void (*end)(BaseZ4Popup&)) {
    // All are held, since ending one may free another. One whose destructor has called this is past holding.
    std::vector<RefPtr<BaseZ4Popup>> popups;
    for (BaseZ4Popup* popup : s_listOpenBasePopup) {
        if (popup->getReferenceCount() > 0)
            popups.emplace_back(popup);
    }
    for (BaseZ4Popup* popup : popups) {
        popup->setPopupCloseActionType(ePopupActionType::None);
        end(*popup);
    }
}

BaseZ4Popup* BaseZ4Popup::simplePopup(const char* file, const char* multiScene, bool dimmed,
                                      ePopupOpenActionType openType, std::uint8_t alpha) {
    return makeInitialized<BaseZ4Popup>([&](BaseZ4Popup& popup) {
        return popup.initWithMultiSceneOfFile(file, multiScene, dimmed, openType, alpha);
    });
}

BaseZ4Popup::BaseZ4Popup() {
    s_listOpenBasePopup.push_front(this);
}

BaseZ4Popup::~BaseZ4Popup() {
    s_listOpenBasePopup.remove(this);
}

bool BaseZ4Popup::initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                           ePopupOpenActionType openType, std::uint8_t alpha) {
    if (!CCZ4UILayer::initWithMultiSceneOfFile(file, multiScene))
        return false;
    setTouchEnabled(true);
    setClaimTouchesInside(true);
    if (dimmed) {
        dimBackground({0, 0, 0, alpha});
        cLayoutPopupComponent::createLayoutPopupComponent(this);
    }
    if (isInSafeArea(m_verticalAnchor))
        cLayout::setPositionByAnchor(this, m_verticalAnchor);
    else
        adjustUINodeToCenter();
    m_openActionType = openType;
    return true;
}

void BaseZ4Popup::CreateBaseWin() {
    setClaimTouchesOutside(true);
    setKeypadEnabled(true);
}

void BaseZ4Popup::lockQuestion() {
    EventDispatcher& events = *Director::getInstance()->getEventDispatcher();
    const bool isAskedFor = events.isHandlingInput();
    if (isAskedFor)
        events.expectSecondTapFor(kQuestionLockSeconds);
    AutoButtonTouchDisableTrue(isAskedFor ? kDrawingSeconds : kQuestionLockSeconds);
}

void BaseZ4Popup::AutoButtonTouchDisableTrue(float seconds) {
    setButtonTouchDisable(true);
    setOverChild(true);
    runTimer(kButtonLockTag, seconds, [this] { AutoButtonTouchDisableFalse(); });
}

void BaseZ4Popup::AutoButtonTouchDisableFalse() {
    stopActionByTag(kButtonLockTag);
    setOverChild(false);
    setButtonTouchDisable(false);
}

void BaseZ4Popup::AutoClose() {
    AutoButtonTouchDisableFalse();
    onCommand(nullptr, kCloseCommand);
}

void BaseZ4Popup::AutoCloseAction(float seconds) {
    if (seconds > 0) {
        runTimer(kAutoCloseTag, seconds, [this] {
            // One that is on its way out has been answered, and must not answer again.
            if (!isClosing())
                AutoClose();
        });
    }
}

void BaseZ4Popup::runTimer(int tag, float seconds, std::function<void()> then) {
    stopActionByTag(tag);
    // An action is charged with the whole frame in which it begins. Of any other frame, half of the time counts at
    // most: what is new may be seen only at its end.
    const double most = std::max(seconds / 2, kDrawingSeconds);
    const auto tick = [=, this, left = double{seconds}, last = Clock::monotonicSeconds()]() mutable {
        const double now = Clock::monotonicSeconds();
        left -= std::min(now - std::exchange(last, now), most);
        if (left > 0)
            return;
        stopActionByTag(tag);
        then();
    };
    Action* timer = RepeatForever::create(CallFunc::create(tick));
    timer->setTag(tag);
    runAction(timer);
}

void BaseZ4Popup::SetkeyBackClicked_CloseBtn(CommandTarget target, Z4String text) {
    m_backKeyTarget = std::move(target);
    m_backKeyText = std::move(text);
}

void BaseZ4Popup::onKeyReleased(KeyCode key, Event* event) {
    if (key != KeyCode::Back || topmost() != this)
        return;
    // Were the key to go on, the next popup or the scene might find itself on top by then.
    if (event)
        event->stopPropagation();
    if (isClosing() || getButtonTouchDisable())
        return;
    const auto alive = keepAlive(this);
    if (closeOpenPart())
        return;
    if (const CommandTarget target = m_backKeyTarget)
        target(nullptr, Z4String(m_backKeyText).c_str());
    else
        onCommand(nullptr, kCloseCommand);
}
