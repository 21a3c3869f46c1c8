#pragma once

#include "mirel2d/skeleton/Skeleton.h"
#include "z4/math/Mat3.h"
#include "z4/res/Z4Object.h"
#include "z4render/drawing/CCZ4Scissor.h"
#include "z4render/sprite/CCZ4AnimatedNode.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

class Z4SpineData;
struct XMSceneData;

/// The node that shows a skeletal animation from a pack file. Without a skeleton every operation gives null, 0,
/// false or -1. Wherever an animation is named, -1 or an empty name means the one that is shown.
class CCZ4Spine : public CCZ4AnimatedNode {
public:
    using Skeleton = mirel2d::skeleton::SkeletonAnimation;
    using spTimeline = mirel2d::skeleton::Timeline;
    using spAnimation = mirel2d::skeleton::Animation;
    using spTrackEntry = mirel2d::skeleton::TrackEntry;
    using spEventData = mirel2d::skeleton::EventData;
    using spEvent = mirel2d::skeleton::Event;

    /// A cross-fade between two animations.
    struct spMixAni {
        std::string from;
        std::string to;
        float duration = 0;
    };

    /// Called by the hooks of the same names.
    struct Listeners {
        std::function<void(CCZ4Spine*, spTrackEntry*)> start, interrupt, end, dispose, complete;
        std::function<void(CCZ4Spine*, spTrackEntry*, spEvent*)> event;
    };

    /// Autoreleased; null when the pack does not load. An empty `clip` clips nothing.
    static CCZ4Spine* spineWithPackFile(const char* path, const mirel2d::Rect& clip, int startIndex, bool play,
                                        bool loop, const std::vector<spMixAni>& mixes);
    /// From a JSON object with "spine_pack" and, optionally, "start_index", "start_loop", "mix_ani" and "clipping",
    /// the name of a clip-box track of `multiScene`.
    static CCZ4Spine* spineWithPackFileFromJson(const char* json, const mirel2d::Vec2& position,
                                                const XMSceneData* multiScene);
    /// The shared pack of a path, with one reference for the caller; null when it does not load.
    static Z4SpineData* Spine(const char* path);

    CCZ4Spine();
    ~CCZ4Spine() override;
    bool initWithPackFile(const char* path, const mirel2d::Rect& clip, int startIndex, bool play, bool loop,
                          const std::vector<spMixAni>& mixes);

    Skeleton* getSpineSkeleton() const { return m_skeleton.get(); }
    void setSpineSkeleton(std::unique_ptr<Skeleton> skeleton);
    Z4SpineData* getSpineData() const { return m_data.get(); }
    /// The names of the two entries in the pack.
    const char* getSkeletonFileName() const;
    const char* getAtlasFileName() const;

    /// Starts an animation on track 0; one that does not exist changes nothing.
    spTrackEntry* setAnimation(int index, bool play, bool loop);
    spTrackEntry* setAnimation(const std::string& name, bool play, bool loop);
    const spAnimation* getAnimation(int index) const;
    const spAnimation* getAnimation(const std::string& name) const;
    int getAnimationNo() const { return m_animationNo; }
    int getAnimationNo(const std::string& name) const;
    const char* getAnimationName(int index) const;
    int getAnimationCount() const { return static_cast<int>(animations().size()); }
    bool isValidAnimation(int index) const { return index >= 0 && index < getAnimationCount(); }
    /// Seconds, times the repeat count unless `once`. A name that does not exist means the animation shown.
    float getAnimationLength(int index, bool once) const;
    float getAnimationLength(const char* name, bool once) const;
    float aniGetLength() const override { return getAnimationLength(-1, true); }
    spTrackEntry* getCurrentTrack() const { return m_currentTrack; }
    void setCurrentTrack(spTrackEntry* entry) { m_currentTrack = entry; }

    // Passed on to the skeleton.
    spTrackEntry* addAnimation(int track, const std::string& name, bool loop, float delay);
    spTrackEntry* setEmptyAnimation(int track, float mixDuration);
    /// A negative duration means the node's own.
    void setEmptyAnimations(float mixDuration);
    spTrackEntry* addEmptyAnimation(int track, float mixDuration, float delay);
    spTrackEntry* getCurrent(int track);
    void clearTracks();
    void clearTrack(int track);
    bool setSkin(const std::string& name);
    void setTimeScale(float scale);
    float getTimeScale() const { return m_skeleton ? m_skeleton->settings.timeScale : 0; }
    void setDebugSlotsEnabled(bool enabled);
    bool getDebugSlotsEnabled() const { return m_skeleton && m_skeleton->settings.debugSlots; }
    void setDebugBonesEnabled(bool enabled);
    bool getDebugBonesEnabled() const { return m_skeleton && m_skeleton->settings.debugBones; }

    /// False for an empty list.
    bool setMixAnimation(const std::vector<spMixAni>& mixes);
    /// Mixes every pair of animations with the node's mix duration.
    void setDefaultMixAnimation();
    float getMixDuration() const { return m_mixDuration; }
    void setMixDuration(float seconds) { m_mixDuration = seconds; }

    /// All three give the box of the skeleton's present pose.
    bool aniGetBoundingRect(mirel2d::Rect* out, bool applyNative) const override;
    mirel2d::Rect getBoundingRect(int index, float time, bool applyNative) const;
    mirel2d::Rect getBoundingBox() const override;
    /// In the parent's space.
    const mirel2d::Rect& getClipRect() const { return m_clipRect; }
    void setClipRect(const mirel2d::Rect& rect) { m_clipRect = rect; }

    /// How a sprite makes the node follow one of its tracks.
    void updateSpineLink(const Mat3& transform, const Z4ColorB& color);
    void setColor(const mirel2d::Color3B& color) override;
    void setOpacity(std::uint8_t opacity) override;
    void update(float dt) override;
    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;

    // Whoever wants the runtime's reports connects them to these; the node connects none.
    Listeners& listeners() { return m_listeners; }
    /// Has the present skeleton report to the six below. Without that, play never ends.
    void connectSkeletonListeners();
    void SpineStartListener(spTrackEntry* entry) { OnStartListener(entry); }
    void SpineInterruptListener(spTrackEntry* entry) { OnInterruptListener(entry); }
    void SpineEndListener(spTrackEntry* entry) { OnEndListener(entry); }
    void SpineDisposeListener(spTrackEntry* entry) { OnDisposeListener(entry); }
    void SpineCompleteListener(spTrackEntry* entry) { OnCompleteListener(entry); }
    void SpineEventListener(spTrackEntry* entry, spEvent* event) { OnEventListener(entry, event); }

protected:
    virtual void OnStartListener(spTrackEntry* entry) { report(m_listeners.start, entry); }
    virtual void OnInterruptListener(spTrackEntry* entry) { report(m_listeners.interrupt, entry); }
    virtual void OnEndListener(spTrackEntry* entry) { report(m_listeners.end, entry); }
    virtual void OnDisposeListener(spTrackEntry* entry) { report(m_listeners.dispose, entry); }
    /// Ends the play first, unless the node loops or its clock has not reached the end.
    virtual void OnCompleteListener(spTrackEntry* entry);
    virtual void OnEventListener(spTrackEntry* entry, spEvent* event) { report(m_listeners.event, entry, event); }

private:
    std::span<const spAnimation> animations() const;
    /// Takes a copy of the listener, which may replace itself.
    template <class Listener, class... Args>
    void report(Listener listener, Args... args) {
        if (listener)
            listener(this, args...);
    }

    Z4Ptr<Z4SpineData> m_data; ///< Before the skeleton, which uses it to the end.
    std::unique_ptr<Skeleton> m_skeleton;
    int m_animationNo = -1;
    spTrackEntry* m_currentTrack = nullptr;
    float m_mixDuration = 0.15f;
    mirel2d::Rect m_clipRect;
    mirel2d::Mat4 m_linkTransform;
    CCZ4Scissor m_scissor;
    Listeners m_listeners;
};
