#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace mirel2d {
class Renderer;
}

/// What a skeletal-animation runtime does for the framework. The built-in one is in Bones.h.
namespace mirel2d::skeleton {

struct Timeline {
    static constexpr int kScale = 2;
    int type = kScale;
};

struct Animation {
    std::string name;
    float duration = 0; ///< Seconds.
    std::vector<Timeline> timelines;
};

/// An animation playing, or waiting to play, on a track. The runtime owns it.
struct TrackEntry {
    int trackIndex = 0;
    const Animation* animation = nullptr;
    bool loop = false;
};

struct EventData {
    std::string name;
};

struct Event {
    const EventData* data = nullptr;
    float time = 0;
};

class Atlas {
public:
    virtual ~Atlas() = default;
};

class AttachmentLoader {
public:
    virtual ~AttachmentLoader() = default;
};

/// What all skeletons made from one file share.
struct SkeletonData {
    virtual ~SkeletonData() = default;
    std::vector<Animation> animations;
};

/// One posed and playing skeleton.
class SkeletonAnimation {
public:
    /// Plain settings, which the runtime reads when it updates and draws.
    struct Settings {
        float timeScale = 1;
        Color3B color{255, 255, 255};
        std::uint8_t opacity = 255;
        bool debugSlots = false;
        bool debugBones = false;
    } settings;

    /// Told at the end of an update. They may change the tracks, but not destroy the skeleton.
    struct Listeners {
        std::function<void(TrackEntry*)> start, interrupt, end, dispose, complete;
        std::function<void(TrackEntry*, Event*)> event;
    } listeners;

    virtual ~SkeletonAnimation() = default;

    virtual TrackEntry* setAnimation(int track, const std::string& name, bool loop) = 0;
    virtual TrackEntry* addAnimation(int track, const std::string& name, bool loop, float delay) = 0;
    virtual TrackEntry* setEmptyAnimation(int track, float mixDuration) = 0;
    virtual TrackEntry* addEmptyAnimation(int track, float mixDuration, float delay) = 0;
    virtual void setEmptyAnimations(float mixDuration) = 0;
    virtual TrackEntry* getCurrent(int track) = 0;
    virtual void clearTrack(int track) = 0;
    virtual void clearTracks() = 0;
    /// How long one animation fades into another.
    virtual void setMix(const std::string& from, const std::string& to, float duration) = 0;
    virtual bool setSkin(const std::string& name) = 0;

    virtual void update(float dt) = 0;
    virtual void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) = 0;
    virtual Rect getBoundingBox() const = 0;
};

/// Reads skeleton files. Texts come with their length and no terminator; what cannot be read gives null.
class Runtime {
public:
    /// The bytes of an atlas page by its name.
    using PageReader = std::function<std::optional<std::string>(std::string_view name)>;

    /// The built-in one, unless another was installed.
    static Runtime& installed();
    /// Not owned; null goes back to the built-in one.
    static void install(Runtime* runtime) { s_installed = runtime; }

    virtual ~Runtime() = default;
    virtual std::unique_ptr<Atlas> readAtlas(std::string_view text, const PageReader& readPage) = 0;
    virtual std::unique_ptr<AttachmentLoader> makeAttachmentLoader(Atlas& atlas) = 0;
    virtual std::unique_ptr<SkeletonData> readSkeleton(std::string_view bytes, bool binary, float scale,
                                                       AttachmentLoader& loader) = 0;
    /// `data` outlives the result.
    virtual std::unique_ptr<SkeletonAnimation> makeAnimation(const SkeletonData& data) = 0;

private:
    static inline Runtime* s_installed = nullptr;
};

} // namespace mirel2d::skeleton
