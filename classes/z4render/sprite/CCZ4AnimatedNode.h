#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/XDrawState.h"
#include "z4render/node/CCZ4Node.h"

/// What sprites and spine nodes have in common: a play clock, and art that can be moved and scaled inside the node.
///
/// Stopped: no update is scheduled. Playing: scheduled and advancing. Paused, or holding the end: scheduled only.
class CCZ4AnimatedNode : public CCZ4Node {
public:
    /// Starts from time 0, unless already playing.
    virtual void playAnimation();
    virtual void pauseAnimation() { m_playing = false; }
    /// Goes on from the current time; it advances only while the update is scheduled.
    virtual void resumeAnimation() { m_playing = true; }
    virtual void stopAnimation();
    /// Schedules the per-frame update unless it runs. Always true.
    bool runScheduler();
    /// False when the update was not running.
    bool stopScheduler();
    bool aniIsPlaying() const { return m_schedulerRunning && m_playing; }
    bool aniIsPaused() const { return m_schedulerRunning && !m_playing; }
    bool getPlayingAnimation() const { return m_playing; }
    bool getRunningScheduler() const { return m_schedulerRunning; }

    /// The length of what is shown, in seconds.
    virtual float aniGetLength() const = 0;
    /// 0 when the length is 0.
    float aniGetProgressRatio() const;
    /// Jumps there; no events fire for the jump.
    void aniSetProgressRatio(float ratio);

    /// Seconds. While the current time is negative nothing is shown.
    float getCurrentTime() const { return m_currentTime; }
    void setCurrentTime(float time) { m_currentTime = time; }
    /// The time up to which events have fired.
    float getPreviousTime() const { return m_previousTime; }
    void setPreviousTime(float time) { m_previousTime = time; }
    /// Sets both times, so no events fire for the jump.
    void jumpTo(float time) { m_currentTime = m_previousTime = time; }
    float getAniSpeed() const { return m_speed; }
    void setAniSpeed(float speed) { m_speed = speed; }
    /// Multiplies the length.
    float getRepeatCount() const { return m_repeatCount; }
    void setRepeatCount(float count) { m_repeatCount = count; }
    /// A looping animation never ends.
    bool getAniPlayLoop() const { return m_playLoop; }
    void setAniPlayLoop(bool loop) { m_playLoop = loop; }
    /// On (the default): the end is held as if paused. Off: the end stops the update.
    bool getPauseOnEnd() const { return m_pauseOnEnd; }
    void setPauseOnEnd(bool pause) { m_pauseOnEnd = pause; }

    /// The art is scaled by the native scale, then moved by the native offset; children are not.
    const mirel2d::Vec2& getNativeOffset() const { return m_nativeOffset; }
    void setNativeOffset(const mirel2d::Vec2& offset) { m_nativeOffset = offset; }
    const mirel2d::Vec2& getNativeScale() const { return m_nativeScale; }
    void setNativeScale(const mirel2d::Vec2& scale) { m_nativeScale = scale; }

    /// The rectangle around the art now; false, and an empty rectangle, when nothing is shown.
    virtual bool aniGetBoundingRect(mirel2d::Rect* out, bool applyNative) const = 0;
    /// Makes the art fill the node, with the node's position at its centre.
    void aniMakeContentToCenter();
    void makeContentToCenter(float time);
    /// Makes the art fill the node, with the node's position at the art's own origin.
    void aniMakeContentToPivot();
    void makeContentToPivot(float time);
    /// Makes `bound`, a rectangle of the scaled art, fill the node.
    void adjustContentWithBound(const mirel2d::Rect& bound, mirel2d::Vec2 anchor);

    void setBlendOption(int source, int destination);
    void setTexEnvType(Z4SheetEffect::eTexEnvType type, const Z4ColorB& color);

    /// Cleaning up removes the scheduled update, so the node counts as stopped and can be played again.
    void cleanup() override;

    /// Whole milliseconds, truncated; 0 for a negative time.
    static std::uint64_t toMilliseconds(float seconds);
    static float toSeconds(std::uint64_t milliseconds) { return static_cast<float>(milliseconds) / 1000; }

protected:
    mirel2d::Rect withNative(const mirel2d::Rect& rect) const;
    /// The anchor that puts the origin of art with these non-empty bounds on the node's position.
    virtual mirel2d::Vec2 pivotAnchor(const mirel2d::Rect& bounds) const;

    float m_speed = 1;
    float m_currentTime = 0;
    float m_previousTime = 0;
    float m_repeatCount = 1;
    bool m_playing = false;
    bool m_schedulerRunning = false;
    bool m_playLoop = false;
    bool m_pauseOnEnd = true;
    mirel2d::Vec2 m_nativeOffset{0, 0};
    mirel2d::Vec2 m_nativeScale{1, 1};
    Z4SheetEffect m_sheetEffect;
};
