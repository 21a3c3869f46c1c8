/*
 * Lays a cover over the change of scene, either a capture of the old screen or a dark veil, and
 * fades it out. The cover is made in create, because onEnter already runs actions on it. Start
 * position and movement both come from travel, so the new scene ends exactly at zero.
 */
#include "flow/cZodazaSlideTransition.h"

#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/LayerColor.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/node/CCZ4RecurseActions.h"

using namespace mirel2d;

namespace {

constexpr int kCoverTag = static_cast<int>(0xFADEFADF);
constexpr Color4B kVeilColor{0, 0, 0, 128};
/// The two screens overlap by this much, so that no seam shows between them.
constexpr float kOverlap = 0.5f;

} // namespace

cZodazaSlideTransition* cZodazaSlideTransition::create(float seconds, Scene* incoming, Type type, Node* capture) {
    auto* transition =
        makeInitialized<cZodazaSlideTransition>(&TransitionScene::initWithDuration, seconds, incoming);
    if (transition)
        transition->cover(type, capture);
    return transition;
}

void cZodazaSlideTransition::cover(Type type, Node* capture) {
    const Rect screen = Director::getInstance()->getLogicalRect();
    // Without a capture there is no picture to push away, so the type falls back to None and
    // travel gives zero.
    m_type = capture ? type : Type::None;
    m_cover = capture ? capture : LayerColor::create(kVeilColor, screen.size.width, screen.size.height);
    m_cover->setPosition(capture ? screen.center() : screen.origin);
    addChild(m_cover, 1, kCoverTag);
}

// With a window 1280 wide, FromLeft gives 1279.5: the new scene starts at -1279.5 and ends at 0,
// while the cover moves from its place to the right by the same amount.
Vec2 cZodazaSlideTransition::travel() const {
    const Size window = Director::getInstance()->getLogicalWinSize();
    switch (m_type) {
    case Type::FromLeft:
        return {window.width - kOverlap, 0};
    case Type::FromRight:
        return {kOverlap - window.width, 0};
    case Type::FromTop:
        return {0, kOverlap - window.height};
    case Type::None:
        break;
    }
    return {};
}

void cZodazaSlideTransition::placeScenes() {
    getInScene()->setPosition(Vec2{} - travel());
}

ActionInterval* cZodazaSlideTransition::createMovement() {
    return MoveBy::create(getDuration(), travel());
}

void cZodazaSlideTransition::onEnter() {
    m_cover->runAction(Spawn::create({createMovement(), CCZ4RecurseFadeTo::create(getDuration(), 0, false)}));
    // The cover stands in for the old scene, which would otherwise show through as it fades.
    getOutScene()->setVisible(false);
    TransitionSlideIn::onEnter();
}

void cZodazaSlideTransition::onExit() {
    ccz4RecursiveSetOpacity(m_cover, 0, false, false);
    Z4ResManager::Singleton()->ReleaseSpriteTextureInImageRetainMode("");
    TransitionSlideIn::onExit();
}
