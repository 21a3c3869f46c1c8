#pragma once

#include "mirel2d/render/Texture.h"
#include "mirel2d/skeleton/Skeleton.h"

// The built-in skeletons: bones with one picture each, and keys with straight lines between them.
//
// The atlas names one PNG of the pack on each line. The skeleton is JSON; a parent comes before its children,
// angles are degrees counter-clockwise, and a key is [seconds, x, y, angle] away from the bone's own place:
//
//     {"bones": [{"name": "arm", "parent": "body", "at": [0, 40], "picture": "arm.png", "pictureAt": [0, -4]}],
//      "animations": [{"name": "wave", "keys": {"arm": [[0, 0, 0, 0], [0.5, 0, 0, 30]]}, "events": {"top": 0.5}}]}
namespace mirel2d::skeleton {

/// How far a bone is from its own place.
struct BonePose {
    Vec2 offset;
    float angle = 0;

    BonePose towards(const BonePose& other, float share) const {
        return {offset + (other.offset - offset) * share, angle + (other.angle - angle) * share};
    }
};

struct BoneData : SkeletonData {
    struct Bone {
        std::string name;
        int parent = -1;
        Vec2 at;
        std::shared_ptr<Texture> picture;
        Vec2 pictureAt; ///< Of its lower left corner.
    };
    struct Key {
        float time;
        BonePose pose;
    };
    struct TimedEvent {
        EventData data;
        float time;
    };
    struct Motion {
        std::vector<std::vector<Key>> keys; ///< By bone, in time order.
        std::vector<TimedEvent> events;
    };

    std::vector<Bone> bones;
    std::vector<Motion> motions; ///< One for each of the animations.
};

/// Plays on any number of tracks; for a bone that several move, the highest counts.
std::unique_ptr<SkeletonAnimation> makeBonePlayer(const BoneData& data);

} // namespace mirel2d::skeleton
