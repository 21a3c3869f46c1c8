/*
 * Brings the incoming scene in by one eased movement whose sequence ends with finish(); the base
 * class enters the scene before it is placed and moved, and on exit the sequence is stopped first.
 */
#include "mirel2d/scene/TransitionSlideIn.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"

namespace mirel2d {
namespace {

constexpr int kMovementTag = 0x511DE;

float screenWidth() {
    return Director::getInstance()->getLogicalRect().size.width;
}

} // namespace

void TransitionSlideIn::onEnter() {
    TransitionScene::onEnter();
    placeScenes();
    Action* movement =
        Sequence::create({Ease::create(Curve::RateOut, createMovement()), CallFunc::create([this] { finish(); })});
    // The tag is how onExit() finds this action again.
    movement->setTag(kMovementTag);
    getInScene()->runAction(movement);
}

void TransitionSlideIn::onExit() {
    // When the transition is cut short, the scene and its action would outlive it.
    getInScene()->stopActionByTag(kMovementTag);
    TransitionScene::onExit();
}

void TransitionSlideIn::placeScenes() {
    getInScene()->setPosition(-screenWidth(), 0);
}

// It has to make up for placeScenes(): on a screen 960 wide, -960 and a move by 960 end at 0.
ActionInterval* TransitionSlideIn::createMovement() {
    return MoveBy::create(getDuration(), {screenWidth(), 0});
}

} // namespace mirel2d
