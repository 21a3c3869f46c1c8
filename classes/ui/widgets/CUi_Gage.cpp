/*
 * Moves a progress ratio towards its target on every scheduled frame, after any full laps, and
 * shows it as a position in the sprite's animation.
 */
#include "ui/widgets/CUi_Gage.h"

#include <algorithm>

void CUi_Gage::CreateObj(float ratio) {
    m_current = m_target = ratio;
    aniSetProgressRatio(ratio);
    stopAnimation();
}

void CUi_Gage::SetGageValueWithCount(int laps, float target, float duration) {
    m_target = target;
    if (duration > 0) {
        m_laps = laps;
        // From 0.5 to 0.25 with one lap in 2 seconds the way is 0.75, or 0.0075 a tick.
        m_step = (static_cast<float>(laps) + target - m_current) / REFRESH_FPS / duration;
    } else {
        m_laps = 0;
        m_step = 0;
        m_current = target;
    }
}

void CUi_Gage::onEnter() {
    CCZ4Sprite::onEnter();
    schedule(&CUi_Gage::updateGame);
}

void CUi_Gage::onExit() {
    CCZ4Sprite::onExit();
    unschedule(&CUi_Gage::updateGame);
}

void CUi_Gage::updateGame(float dt) {
    const float next = m_current + m_step * REFRESH_FPS * dt;
    if (m_laps > 0 && next >= 1) {
        --m_laps;
        m_current = 0;
    } else if (m_laps > 0) {
        m_current = next;
    } else if (m_current != m_target) {
        m_current = m_current < m_target ? std::min(next, m_target) : std::max(next, m_target);
    }
    aniSetProgressRatio(m_current);
    // The copy outlives the call even if the target destroys the gauge or sets another target.
    if (const auto target = m_updateTarget)
        target();
}
