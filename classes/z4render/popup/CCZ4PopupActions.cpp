/*
 * Builds the animations with which a popup window comes and goes, one case for each type. The open
 * side changes the window at once, in scale, place or opacity, and returns an action that leads to
 * scale 1, full opacity and the old place. The close side touches no node and only describes the
 * way out. Nothing moves until the caller runs the action.
 */
#include "z4render/popup/CCZ4PopupActions.h"

#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Node.h"
#include "z4render/node/CCZ4RecurseActions.h"

using namespace mirel2d;

namespace {

/// Not 0, so that the window keeps an inside.
constexpr float kFlat = 0.01f;

Vec2 oneScreenDown() {
    return {0, -Director::getInstance()->getLogicalWinSize().height};
}

/// Each node fades from the opacity that it has.
FiniteTimeAction* fadeOut(float seconds) {
    return CCZ4RecurseFadeTo::create(seconds, 0, true);
}

} // namespace

FiniteTimeAction* ccz4CreatePopupOpenAction(ePopupOpenActionType type, Node& window) {
    const auto fadeIn = [&](float seconds) {
        // All of it, since a frame may be drawn before the action's first step.
        ccz4RecursiveSetOpacity(&window, 0, false, true);
        return CCZ4RecurseFadeTo::create(seconds, 255, false);
    };
    // Scales the window right here, while the action is still being built. The action ends at
    // scale 1 on both axes, whatever scale the window had before the call.
    const auto growFrom = [&](float scaleX, float scaleY, float seconds) {
        window.setScale(scaleX, scaleY);
        return ScaleTo::create(seconds, 1);
    };

    switch (type) {
    case ePopupActionType::Spring:
        // The fade is over after 0.15 s of the 0.4, so the swinging end of the elastic curve is
        // seen at full opacity.
        return Spawn::create({Ease::create(Curve::ElasticOut, growFrom(0.9f, 0.3f, 0.4f), 0.4f), fadeIn(0.15f)});
    case ePopupActionType::FoldVertically:
        return Spawn::create({Ease::create(Curve::SineOut, growFrom(1, kFlat, 0.15f)), fadeIn(0.15f)});
    case ePopupActionType::FoldHorizontally:
        return Spawn::create({Ease::create(Curve::SineOut, growFrom(kFlat, 1, 0.15f)), fadeIn(0.15f)});
    case ePopupActionType::Fade:
        return fadeIn(0.17f);
    case ePopupActionType::Spin:
        return Spawn::create({Ease::create(Curve::ExponentialIn, growFrom(0.15f, 0.15f, 0.2f)),
                              RotateBy::create(0.23f, 360), fadeIn(0.4f)});
    case ePopupActionType::Slide: {
        // Read before the window is moved, because this is where MoveTo has to end. On a screen
        // 640 high, a window at y 320 starts at -320.
        const Vec2 place = window.getPosition();
        window.setPosition(place + oneScreenDown());
        return Spawn::create({Ease::create(Curve::SineOut, MoveTo::create(0.3f, place)), fadeIn(0.2f)});
    }
    default:
        return nullptr;
    }
}

FiniteTimeAction* ccz4CreatePopupCloseAction(ePopupCloseActionType type) {
    switch (type) {
    case ePopupActionType::Spring:
        return Spawn::create({ScaleTo::create(0.15f, 0.8f), fadeOut(0.15f)});
    case ePopupActionType::FoldVertically:
        return Spawn::create({Ease::create(Curve::SineOut, ScaleTo::create(0.15f, 1, kFlat)), fadeOut(0.15f)});
    case ePopupActionType::FoldHorizontally:
        return Spawn::create({Ease::create(Curve::SineOut, ScaleTo::create(0.15f, kFlat, 1)), fadeOut(0.15f)});
    case ePopupActionType::Fade:
        return fadeOut(0.35f);
    case ePopupActionType::Spin: {
        // One and a half turns while the window shrinks to almost nothing. Both sit inside one
        // ease and so stay in step; the fade runs outside it and ends 0.1 s earlier.
        Spawn* whirl = Spawn::create({ScaleTo::create(0.7f, kFlat), RotateBy::create(0.7f, 540)});
        return Spawn::create({Ease::create(Curve::ExponentialOut, whirl), fadeOut(0.6f)});
    }
    case ePopupActionType::Slide:
        return Spawn::create({Ease::create(Curve::SineIn, MoveBy::create(0.2f, oneScreenDown())),
                              CCZ4RecurseFadeTo::create(0.2f, 0, false)});
    default:
        return nullptr;
    }
}
