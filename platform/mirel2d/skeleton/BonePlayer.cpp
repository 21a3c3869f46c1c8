/*
 * Plays keyed animations on numbered tracks and draws the bones they move. Each track has a queue
 * whose front entry plays; play() fills it, and update() moves the fronts on, lets waiting entries
 * take over, rebuilds m_poses from zero and then tells the listeners. Reports gather in m_reports
 * until that last step, so a change made between updates is heard of at the end of the next one.
 * Drawing and the bounding box turn m_poses into matrices and thus show the state of the last
 * update.
 */
#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/skeleton/Bones.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <numbers>
#include <utility>

namespace mirel2d::skeleton {
namespace {

/// An entry without an animation leads back to the bones' own places.
struct Playing : TrackEntry {
    // Not wrapped when looping: it counts on over all rounds and also measures the fade at the
    // start.
    float time = 0;
    float delay = 0; ///< From the start of the entry before it; 0 for that one's end.
    std::optional<float> mixDuration;
    // The whole skeleton's pose when this entry took over. Empty if the track was empty before,
    // and then there is no fade.
    std::vector<BonePose> mixedFrom;

    float duration() const { return animation ? animation->duration : 0; }
    std::string name() const { return animation ? animation->name : std::string(); }
};

// Needs at least one key; outside the keys the nearest one holds. The next key is strictly later
// than `time`, so the divisor is above zero even where keys share a time. With angle 0 at 0 s and
// 30 at 0.5 s, time 0.25 gives share 0.5 and angle 15.
BonePose poseAt(const std::vector<BoneData::Key>& keys, float time) {
    const auto next = std::ranges::upper_bound(keys, time, {}, &BoneData::Key::time);
    if (next == keys.begin() || next == keys.end())
        return next == keys.begin() ? next->pose : keys.back().pose;
    const BoneData::Key& last = *std::prev(next);
    return last.pose.towards(next->pose, (time - last.time) / (next->time - last.time));
}

class BonePlayer : public SkeletonAnimation {
public:
    explicit BonePlayer(const BoneData& data) : m_data(data), m_poses(data.bones.size()) {}

    TrackEntry* setAnimation(int track, const std::string& name, bool loop) override {
        const Animation* animation = animationNamed(name);
        return animation ? play(track, animation, loop, std::nullopt, std::nullopt) : nullptr;
    }
    TrackEntry* addAnimation(int track, const std::string& name, bool loop, float delay) override {
        const Animation* animation = animationNamed(name);
        return animation ? play(track, animation, loop, std::nullopt, delay) : nullptr;
    }
    // A mix given here, even 0, goes before the one from setMix().
    TrackEntry* setEmptyAnimation(int track, float mix) override {
        return play(track, nullptr, false, mix, std::nullopt);
    }
    TrackEntry* addEmptyAnimation(int track, float mix, float delay) override {
        return play(track, nullptr, false, mix, delay);
    }
    void setEmptyAnimations(float mix) override {
        for (const auto& [track, queue] : m_tracks)
            setEmptyAnimation(track, mix);
    }
    TrackEntry* getCurrent(int track) override {
        const auto found = m_tracks.find(track);
        return found == m_tracks.end() ? nullptr : found->second.front().get();
    }
    // Entries still waiting are dropped without a report, and the bones keep their pose until the
    // next update.
    void clearTrack(int track) override {
        if (const auto cleared = m_tracks.extract(track))
            retire(cleared.mapped().front());
    }
    void clearTracks() override {
        while (!m_tracks.empty())
            clearTrack(m_tracks.begin()->first);
    }
    // The empty animation goes by the name "", so `from` = "" sets the fade out of it.
    void setMix(const std::string& from, const std::string& to, float duration) override {
        m_mixes[{from, to}] = duration;
    }
    /// There is only the one.
    bool setSkin(const std::string& name) override { return name.empty() || name == "default"; }

    void update(float dt) override;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;
    Rect getBoundingBox() const override;

private:
    using Entry = std::shared_ptr<Playing>;
    using Queue = std::deque<Entry>; ///< The playing one first; never empty.

    const Animation* animationNamed(const std::string& name) const {
        const auto found = std::ranges::find(m_data.animations, name, &Animation::name);
        return found == m_data.animations.end() ? nullptr : &*found;
    }
    // Motions are found by the animation's position, so the pointer must lead into
    // m_data.animations.
    const BoneData::Motion* motionOf(const Playing& entry) const {
        return entry.animation ? &m_data.motions[entry.animation - m_data.animations.data()] : nullptr;
    }
    /// The report holds the entry until it is told.
    void report(std::function<void(TrackEntry*)>& listener, const Entry& entry) {
        // The listener is looked up at telling time, and copied so that one which replaces itself
        // stays alive during its call.
        m_reports.push_back([&listener, entry] {
            if (const auto call = listener)
                call(entry.get());
        });
    }
    void retire(const Entry& entry) {
        report(listeners.end, entry);
        report(listeners.dispose, entry);
    }

    /// With a delay it is queued; without, it takes the place of all that the track has.
    TrackEntry* play(int track, const Animation* animation, bool loop, std::optional<float> mix,
                     std::optional<float> delay);
    void startNext(Queue& queue);
    void advance(const Entry& entry, float seconds);
    void apply(const Playing& entry);
    std::vector<Mat4> boneTransforms() const;
    void paint(const Mat4& transform) const;

    const BoneData& m_data;
    std::vector<BonePose> m_poses;
    std::map<int, Queue> m_tracks;
    std::map<std::pair<std::string, std::string>, float> m_mixes;
    std::vector<std::function<void()>> m_reports;
    CustomCommand m_command;
};

// On an empty track the entry starts at once, whatever its delay. Without a delay, the waiting
// entries go first, so that startNext() finds the new one right behind the playing one. The track
// owns the result.
TrackEntry* BonePlayer::play(int track, const Animation* animation, bool loop, std::optional<float> mix,
                             std::optional<float> delay) {
    const auto entry = std::make_shared<Playing>();
    static_cast<TrackEntry&>(*entry) = {track, animation, loop};
    entry->mixDuration = mix;
    entry->delay = delay.value_or(0);
    Queue& queue = m_tracks[track];
    if (!delay && !queue.empty())
        queue.resize(1);
    queue.push_back(entry);
    if (queue.size() == 1)
        report(listeners.start, entry);
    else if (!delay)
        startNext(queue);
    return entry.get();
}

// Needs a second entry in the queue. The copy of the front keeps it alive past pop_front() for the
// reports, and m_poses must still hold the last pose shown, since the fade begins there.
void BonePlayer::startNext(Queue& queue) {
    const Entry last = queue.front();
    queue.pop_front();
    Playing& next = *queue.front();
    if (const auto mix = m_mixes.find({last->name(), next.name()}); !next.mixDuration && mix != m_mixes.end())
        next.mixDuration = mix->second;
    next.mixedFrom = m_poses;
    report(listeners.interrupt, last);
    report(listeners.start, queue.front());
    retire(last);
}

void BonePlayer::advance(const Entry& entry, float seconds) {
    const float from = std::exchange(entry->time, entry->time + seconds), to = entry->time,
                duration = entry->duration();
    // Tells whether this step covers `moment`, counting `from` but not `to`, so that adjoining
    // steps don't report it twice. In a loop, the rounded-up quotients count the passes so far; a
    // step over several rounds still reports once. The clamp matters before the first pass: with
    // duration 1, moment 1 and a step from 0 to 0.5, it compares 0 with 0, where -1 would report
    // an end at the very start.
    const auto passes = [&](float moment) {
        if (entry->loop && duration > 0)
            return std::ceil((to - moment) / duration) > std::ceil(std::max(from - moment, 0.f) / duration);
        return from <= moment && moment < to;
    };
    if (const BoneData::Motion* motion = motionOf(*entry)) {
        for (const BoneData::TimedEvent& timed : motion->events) {
            if (!passes(timed.time))
                continue;
            m_reports.push_back([this, entry, event = Event{&timed.data, timed.time}]() mutable {
                if (const auto call = listeners.event)
                    call(entry.get(), &event);
            });
        }
    }
    if (passes(duration))
        report(listeners.complete, entry);
}

// Writes over what lower tracks set, but just for bones with keys. The fade covers all bones, so
// those that only the earlier entry moved glide back too: with a mix of 0.4 s, at 0.1 s they are a
// quarter of the way.
void BonePlayer::apply(const Playing& entry) {
    const BoneData::Motion* motion = motionOf(entry);
    const float time = entry.loop && entry.duration() > 0 ? std::fmod(entry.time, entry.duration()) : entry.time;
    const float mix = entry.mixDuration.value_or(0);
    for (std::size_t bone = 0; bone < m_poses.size(); ++bone) {
        if (motion && !motion->keys[bone].empty())
            m_poses[bone] = poseAt(motion->keys[bone], time);
        if (!entry.mixedFrom.empty() && mix > 0 && entry.time < mix)
            m_poses[bone] = entry.mixedFrom[bone].towards(m_poses[bone], entry.time / mix);
    }
}

void BonePlayer::update(float dt) {
    for (auto& [track, queue] : m_tracks) {
        advance(queue.front(), std::max(dt * settings.timeScale, 0.f));
        // Strictly later, as in advance(), so an entry that runs to its end reports completion
        // before it is replaced. The new entry begins at time 0 without the surplus.
        if (queue.size() > 1 &&
            queue.front()->time > (queue[1]->delay > 0 ? queue[1]->delay : queue.front()->duration()))
            startNext(queue);
    }
    // Must follow the loop above, which saves the old poses for fades. The map goes from low
    // tracks to high, so the highest is applied last.
    std::ranges::fill(m_poses, BonePose());
    for (const auto& [track, queue] : m_tracks)
        apply(*queue.front());
    // The list is taken out first because listeners may call play(), which adds reports; those
    // wait for the next update.
    for (const auto& tell : std::exchange(m_reports, {}))
        tell();
}

// The number of matrices made so far is the index of the current bone. A parent's matrix must
// already be there, which holds because parents come first in m_data.bones.
std::vector<Mat4> BonePlayer::boneTransforms() const {
    std::vector<Mat4> transforms;
    for (const BoneData::Bone& bone : m_data.bones) {
        const BonePose& pose = m_poses[transforms.size()];
        const Vec2 at = bone.at + pose.offset;
        const Mat4 own =
            Mat4::translation(at.x, at.y) * Mat4::rotationZ(pose.angle * std::numbers::pi_v<float> / 180);
        transforms.push_back(bone.parent < 0 ? own : transforms[bone.parent] * own);
    }
    return transforms;
}

Rect pictureRectOf(const BoneData::Bone& bone) {
    return {bone.pictureAt,
            {static_cast<float>(bone.picture->width()), static_cast<float>(bone.picture->height())}};
}

// In the skeleton's own space. Bones without a picture don't count, and with no pictures at all
// the box stays empty.
Rect BonePlayer::getBoundingBox() const {
    const std::vector<Mat4> transforms = boneTransforms();
    Rect box;
    for (std::size_t index = 0; index < transforms.size(); ++index) {
        if (const BoneData::Bone& bone = m_data.bones[index]; bone.picture) {
            const Rect covered = transforms[index].transform(pictureRectOf(bone));
            box = box.isEmpty() ? covered : box.united(covered);
        }
    }
    return box;
}

// Painting happens when the renderer runs the command, so the transform is copied while the poses
// are read only then.
void BonePlayer::draw(Renderer* renderer, const Mat4& transform, std::uint32_t) {
    m_command.func = [this, transform] { paint(transform); };
    renderer->addCommand(&m_command);
}

void BonePlayer::paint(const Mat4& transform) const {
    constexpr Color4B kSlotMark{0, 0, 255, 80}, kBoneMark{255, 0, 0, 255};
    QuadBatch& batch = QuadBatch::instance();
    const std::vector<Mat4> transforms = boneTransforms();
    // Bones are painted in file order, so later ones cover earlier ones, marks included.
    for (std::size_t index = 0; index < transforms.size(); ++index) {
        const BoneData::Bone& bone = m_data.bones[index];
        const Mat4 toWorld = transform * transforms[index];
        if (bone.picture)
            batch.addRect(bone.picture.get(), toWorld, pictureRectOf(bone), {0, 0, 1, 1},
                          Color4B::from(settings.color, settings.opacity));
        if (bone.picture && settings.debugSlots)
            batch.addRect(toWorld, pictureRectOf(bone), kSlotMark);
        if (settings.debugBones)
            batch.addRect(toWorld, {-2, -2, 4, 4}, kBoneMark);
    }
}

} // namespace

// The player refers to `data` and doesn't copy it.
std::unique_ptr<SkeletonAnimation> makeBonePlayer(const BoneData& data) {
    return std::make_unique<BonePlayer>(data);
}

} // namespace mirel2d::skeleton
