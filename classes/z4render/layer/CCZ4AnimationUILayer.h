#pragma once

#include "z4render/layer/CCZ4UILayer.h"

#include <map>
#include <set>

struct XPose;
struct XTRACK_SCENE;

/// A UI whose multi-scene goes on playing: its own clock shows each control of a scene track only while that track
/// is active, and moves, scales, turns and fades it along the track's keys.
class CCZ4AnimationUILayer : public CCZ4UILayer {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4AnimationUILayer* simpleUI(const char* file, const char* multiScene, bool play);
    using CCZ4UILayer::initWithMultiSceneOfFile;
    /// With `play` the clock starts when the layer enters the scene.
    bool initWithMultiSceneOfFile(const char* file, const char* multiScene, bool play);

    /// Starts from time 0, unless already playing. All four reach the sprites of the UI too.
    void playAnimation();
    void pauseAnimation();
    /// Goes on from the current time; it advances only while the update is scheduled.
    void resumeAnimation();
    void stopAnimation();
    bool aniIsPlaying() const { return m_playing; }
    /// Schedules the per-frame update unless it runs. Always true.
    bool runScheduler();
    /// False when the update was not running.
    bool stopScheduler();

    /// Seconds.
    float aniGetCurrentTime() const { return m_currentTime; }
    void aniSetCurrentTime(float time);
    /// Seconds, times the repeat count.
    float aniGetLength() const;
    void setRepeatCount(float count) { m_repeatCount = count; }
    /// A looping animation never ends.
    void aniSetPlayLoop(bool loop);
    bool aniGetPlayLoop() const { return m_playLoop; }
    /// On (the default): the last frame is held as if paused. Off: the end stops the update.
    void aniSetPauseOnEnd(bool pause);
    /// Called when the animation ends.
    void playEndTarget(NodeTarget target) { m_playEndTarget = std::move(target); }
    void playEndTarget(auto* object, auto method) { playEndTarget(ccz4BindTarget(object, method)); }

    /// While on, a control that somebody else has moved keeps that offset from its track.
    void setEnableMoveCtrl(bool enable) { m_moveControl = enable; }
    /// With true the layer neither shows nor hides the control of that track.
    void setDisableVisibleCtrl(int trackIndex, bool disable);

    void onEnter() override;
    void onExit() override;
    void update(float dt) override;
    /// The layer drives its controls itself, so they get no actions.
    mirel2d::Node* adjustTrackAnimation(mirel2d::Node* node, ControlProperty*) override { return node; }

protected:
    /// Puts the controls into their states for the current time.
    virtual void _onAniTimeUpdate();
    /// The sprites among the controls, then those of the decoration.
    std::vector<mirel2d::CCZ4Sprite*> sprites() const;

private:
    void applyPose(mirel2d::Node& control, int trackNo, const XTRACK_SCENE& scene, const XPose& pose);
    mirel2d::Vec2 withOwnOffset(const mirel2d::Node& control, int trackNo, mirel2d::Vec2 target);

    float m_currentTime = 0;
    float m_repeatCount = 1;
    bool m_playing = false;
    bool m_playLoop = false;
    bool m_pauseOnEnd = true;
    bool m_moveControl = false;
    NodeTarget m_playEndTarget;
    std::set<int> m_visibilityFreeTracks;
    std::map<int, mirel2d::Vec2> m_trackPositions; ///< By track: what a control's own offset is measured from.
};
