// A scene track turned into actions of the engine.

#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4render/node/CCZ4RecurseActions.h"
#include "z4render/sprite/CCZ4Sprite.h"
#include "z4render/sprite/CCZ4SpriteActions.h"

#include <algorithm>

namespace mirel2d {
namespace {

/// How far a pose takes the art's `center` from where it lies in the scene. A track turns and scales about the
/// scene's origin, a node about its anchor; this makes up the difference.
Vec2 placeOf(const XPose& pose, Vec2 center) {
    const Mat3 turnAndScale = Mat3::MakeTransform({0, 0}, pose.rotation * kZ4DegreesToRadians, pose.scale);
    return pose.position + turnAndScale.Transform(center) - center;
}

/// Leads to a pose; `move` may be null.
FiniteTimeAction* poseAction(float seconds, FiniteTimeAction* move, const XPose& pose, Vec2 unitScale) {
    const auto opacity = static_cast<std::uint8_t>(std::clamp(pose.alpha, 0.0f, 1.0f) * 255);
    return Spawn::create({move, ScaleTo::create(seconds, pose.scale.x / unitScale.x, pose.scale.y / unitScale.y),
                          CCZ4RecurseFadeTo::actionWithDuration(seconds, opacity, false, false),
                          RotateTo::create(seconds, -pose.rotation)});
}

FiniteTimeAction* eased(FiniteTimeAction* action, std::int8_t easing) {
    if (easing >= XKeyFrame::kEaseOut)
        return Ease::create(Curve::SineOut, action);
    if (easing <= XKeyFrame::kEaseIn)
        return Ease::create(Curve::SineIn, action);
    return action;
}

/// The base pose at once, then the way to each key. A key that takes no time gives no action.
void appendMotion(std::vector<FiniteTimeAction*>& actions, const XMotion& motion, Vec2 center, bool relative) {
    const Vec2 unitScale = relative ? motion.scale : Vec2{1, 1};
    Vec2 previousPlace = placeOf(motion, center);
    std::int32_t previousTime = 0;
    actions.push_back(poseAction(0, relative ? nullptr : MoveTo::create(0, previousPlace), motion, unitScale));

    for (const XKeyFrame& key : motion.keys) {
        const Vec2 place = placeOf(key, center);
        if (key.time > previousTime) {
            const float seconds = CCZ4Sprite::toSeconds(key.time - previousTime);
            MoveBy* move =
                relative ? MoveBy::create(seconds, place - previousPlace) : MoveTo::create(seconds, place);
            actions.push_back(eased(poseAction(seconds, move, key, unitScale), key.easing));
        }
        previousPlace = place;
        previousTime = key.time;
    }
}

} // namespace

Sequence* CCZ4Sprite::getTrackAction(const XTrackData* track, bool relative) const {
    const XTRACK_SCENE* scene = track ? track->GetDataAsScene() : nullptr;
    if (!scene || !getXSprAni())
        return nullptr;

    std::vector<FiniteTimeAction*> actions;
    if (track->startTime > 0)
        actions = {Hide::create(), DelayTime::create(toSeconds(track->startTime)), Show::create()};

    const std::uint32_t playTime = getXSprAni()->GetScenePlayTime(scene->sceneNo);
    if (playTime > 0 && scene->duration != 0 && scene->duration != playTime) {
        const float passes = toSeconds(scene->duration) / toSeconds(playTime);
        actions.push_back(
            CCZ4InstSetRepeatCount::actionWithRepeat(std::min(passes, static_cast<float>(scene->maxRepeat))));
    }
    actions.push_back(CCZ4InstPlay::create());

    appendMotion(actions, *scene, getBoundingRect(DrawingType::Scene, scene->sceneNo, 0, true).center(), relative);
    return Sequence::create(actions);
}

} // namespace mirel2d
