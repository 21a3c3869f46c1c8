/*
 * Runs a fade as actions on a coloured layer, the veil, that lies over both scenes. The veil turns
 * opaque, the scenes are swapped behind it, and it turns transparent again before the transition
 * finishes.
 */
#include "mirel2d/scene/TransitionFade.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/LayerColor.h"

namespace mirel2d {
namespace {

constexpr int kVeilZOrder = 2;

} // namespace

bool TransitionFade::initWithDuration(float seconds, Scene* incoming, const Color3B& color) {
    // Alpha 0 lets the veil start out invisible.
    m_fadeColor = Color4B::from(color, 0);
    return TransitionScene::initWithDuration(seconds, incoming);
}

void TransitionFade::onEnter() {
    TransitionScene::onEnter();
    // The base has already entered this scene, so it runs hidden until the midpoint.
    getInScene()->setVisible(false);

    const Rect screen = Director::getInstance()->getLogicalRect();
    Node* veil = LayerColor::create(m_fadeColor, screen.size.width, screen.size.height);
    veil->setPosition(screen.origin);
    addChild(veil, kVeilZOrder, kVeilTag);

    const float half = getDuration() / 2;
    // With a duration of 1 second, the swap comes at 0.5 and finish() after the second half.
    veil->runAction(Sequence::create({FadeIn::create(half), CallFunc::create([this] { hideOutShowIn(); }),
                                      FadeOut::create(half), CallFunc::create([this] { finish(); })}));
}

} // namespace mirel2d
