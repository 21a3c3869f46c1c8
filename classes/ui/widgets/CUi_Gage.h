#pragma once

#include "z4render/sprite/CCZ4Sprite.h"

#include <functional>

/// A progress bar: a sprite whose animation is never played, but stands at the ratio (0 to 1) that the gauge shows.
/// It moves only while it is in the running scene.
class CUi_Gage : public mirel2d::CCZ4Sprite {
public:
    /// The ticks in a second in which the gauge's speed is counted, whatever the frame rate.
    static constexpr float REFRESH_FPS = 50;

    /// Still without art: load that with the sprite's own operations, then call `CreateObj`.
    static CUi_Gage* NewObj() { return ccz4CreateNode<CUi_Gage>(); }
    /// Shows the ratio at once.
    void CreateObj(float ratio);

    /// Moves evenly to the ratio in that many seconds; without any, it jumps there in the next frame.
    void SetGageValue(float target, float duration) { SetGageValueWithCount(0, target, duration); }
    /// The same, but the bar first runs full `laps` times.
    void SetGageValueWithCount(int laps, float target, float duration);
    /// The ratio reached so far.
    float GetGageValue() const { return m_current; }

    /// Called after every frame's move. It is not retained, and may destroy the gauge.
    void SetUpdateTarget(std::function<void()> target) { m_updateTarget = std::move(target); }
    void SetUpdateTarget(auto* object, auto method) { SetUpdateTarget(ccz4BindTarget(object, method)); }

    void onEnter() override;
    void onExit() override;

private:
    void updateGame(float dt);

    int m_laps = 0;
    float m_target = 0;
    float m_current = 0;
    float m_step = 0; ///< In one tick.
    std::function<void()> m_updateTarget;
};
