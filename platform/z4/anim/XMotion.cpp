#include "z4/anim/XMotion.h"

#include <cmath>
#include <numbers>

namespace {

float eased(float fraction, std::int8_t easing) {
    constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
    if (easing >= XKeyFrame::kEaseOut)
        return std::sin(fraction * kQuarterTurn);
    if (easing <= XKeyFrame::kEaseIn)
        return 1 - std::cos(fraction * kQuarterTurn);
    return fraction;
}

XPose between(const XPose& from, const XPose& to, float fraction) {
    return {from.position + (to.position - from.position) * fraction, std::lerp(from.alpha, to.alpha, fraction),
            std::lerp(from.rotation, to.rotation, fraction), from.scale + (to.scale - from.scale) * fraction};
}

} // namespace

XPose XMotion::PoseAt(std::uint64_t time) const {
    const XPose* reached = this;
    std::uint64_t reachedAt = 0;
    for (const XKeyFrame& key : keys) {
        const auto due = static_cast<std::uint64_t>(key.time);
        if (time < due) {
            const float fraction = static_cast<float>(time - reachedAt) / static_cast<float>(due - reachedAt);
            return between(*reached, key, eased(fraction, key.easing));
        }
        reached = &key;
        reachedAt = due;
    }
    return *reached;
}

Mat3 XMotion::MatrixOf(const XPose& pose) const {
    return Mat3::MakeTransformWithPivot(pose.position, pose.rotation * kZ4DegreesToRadians, pose.scale, pivot);
}
