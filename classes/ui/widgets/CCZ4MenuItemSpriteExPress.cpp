// The extended button under a finger: taps, repeats and long presses.

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/KeepAlive.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

// Carries a press from touch to release. In the two held modes selected starts a tagged timer,
// callbackRelease fires when it runs out, and fireRepeat starts it again with a shorter wait.
// m_releaseCheckTime is both the setting for the first wait and the current wait, so a hold has to
// end through endHold, which stops the timer and restores the setting.
constexpr float kLongPressSeconds = 0.8f;
/// Each wait between repeats is this share of the one before.
constexpr float kRepeatSpeedUp = 0.65f;
// From 0.1 seconds the next wait is 0.065; then 0.042 is raised to 0.05, where it stays.
constexpr float kShortestRepeatSeconds = 0.05f;

} // namespace

void CCZ4MenuItemSpriteEx::selected() {
    if (!isEnabled())
        return;
    m_pressCount = 1;
    CCZ4MenuItemSprite::selected();
    if (m_touchMode != _BUTTON_CLICKMODE::Click) {
        // A hold still running must restore the setting first, or its shortened wait would be
        // saved as the first one.
        endHold();
        m_holding = true;
        m_firstRepeatInterval = m_releaseCheckTime;
        if (m_touchMode == _BUTTON_CLICKMODE::LongPress)
            m_releaseCheckTime = kLongPressSeconds;
        callReleaseAction();
    }
    // Calls a copy, because the target may replace m_selectedTarget or destroy the button.
    if (const PressTarget target = m_selectedTarget)
        target(this);
}

void CCZ4MenuItemSpriteEx::unselected() {
    if (!isEnabled())
        return;
    --m_pressCount;
    CCZ4MenuItemSprite::unselected();
    SetButtonTextState(kNormalText);
    endHold();
    if (const PressTarget target = m_canceledTarget)
        target(this);
}

void CCZ4MenuItemSpriteEx::activate() {
    if (!isEnabled())
        return;
    endHold();
    resetToBase();
    playClickSound();
    // After a long press the count has gone from 1 to 0, and lifting the finger makes it -1.
    const bool firedAlready = m_touchMode == _BUTTON_CLICKMODE::LongPress && m_pressCount < 0;
    if (!firedAlready)
        MenuItem::activate();
}

void CCZ4MenuItemSpriteEx::ToggleSelected() {
    m_toggleSelected = true;
    selected();
}

void CCZ4MenuItemSpriteEx::ToggleUnSelected() {
    m_toggleSelected = false;
    unselected();
}

void CCZ4MenuItemSpriteEx::callReleaseAction() {
    stopActionByTag(kHoldActionTag);
    Action* timer =
        Sequence::create({DelayTime::create(m_releaseCheckTime), CallFunc::create([this] { callbackRelease(); })});
    timer->setTag(kHoldActionTag);
    runAction(timer);
}

void CCZ4MenuItemSpriteEx::callbackRelease() {
    // The callback may release the button, which is still used after it returns.
    const auto alive = keepAlive(this);
    if (m_touchMode == _BUTTON_CLICKMODE::LongPress)
        fireLongPress();
    else if (m_touchMode == _BUTTON_CLICKMODE::Repeat)
        fireRepeat();
}

void CCZ4MenuItemSpriteEx::fireLongPress() {
    if (!getCallback())
        return;
    m_longPressFiring = true;
    if (!DisableLongTouchMode)
        MenuItem::activate();
    m_longPressFiring = false;
    unselected();
}

void CCZ4MenuItemSpriteEx::fireRepeat() {
    MenuItem::activate();
    if (!m_holding) // The callback has disabled or removed the button.
        return;
    m_releaseCheckTime = std::max(m_releaseCheckTime * kRepeatSpeedUp, kShortestRepeatSeconds);
    callReleaseAction();
}

void CCZ4MenuItemSpriteEx::endHold() {
    if (!std::exchange(m_holding, false))
        return;
    m_releaseCheckTime = m_firstRepeatInterval;
    stopActionByTag(kHoldActionTag);
}
