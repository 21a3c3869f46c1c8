/*
 * Creates effect sprites from animation files and settles what happens when their animation ends.
 * The constructor ties the end of the animation to OnAniEnd, which counts the end for an ordinary
 * actor and removes a volatile one. An actor queued with addNextSpr waits as a hidden child until
 * then and takes over the place in the parent. A UI layer built from the same file is a child too,
 * and the control getters search it by name.
 */
#include "ui/widgets/CCZ4SpriteACT.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/KeepAlive.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4/anim/XTrackData.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <utility>

using namespace mirel2d;

namespace {

// Links the place that adds the UI layer with getControl, which looks for it by this tag. If the
// child found under the tag is of another type, the getters give null.
constexpr int kUILayerTag = 100;

} // namespace

CCZ4SpriteACT* CCZ4SpriteACT::spriteWithFile(const char* file) {
    return makeInitialized<CCZ4SpriteACT>(&CCZ4SpriteACT::initWithFileByMap, file);
}

CCZ4SpriteACT* CCZ4SpriteACT::spriteSceneWithFile(const char* file, const char* scene) {
    return makeInitialized<CCZ4SpriteACT>(
        [&](CCZ4SpriteACT& actor) { return actor.initSceneWithFile(file, scene); });
}

CCZ4SpriteACT* CCZ4SpriteACT::spriteMultiSceneWithFile(const char* file, const char* multiScene) {
    return makeInitialized<CCZ4SpriteACT>(
        [&](CCZ4SpriteACT& actor) { return actor.initMultiSceneWithFile(file, multiScene); });
}

CCZ4SpriteACT* CCZ4SpriteACT::spriteUILayerMultiSceneWithFile(const char* file, const char* multiScene) {
    CCZ4SpriteACT* actor = spriteMultiSceneWithFile(file, multiScene);
    if (!actor)
        return nullptr;
    // Asked first, because an effect without a layer is no error to report.
    if (const std::string layer = std::string(multiScene) + "_layer"; actor->getMultiScene(layer))
        actor->addChild(CCZ4UILayerEx::simpleUI(file, layer.c_str()), 0, kUILayerTag);
    return actor;
}

CCZ4SpriteACT::CCZ4SpriteACT() {
    // Registered for every actor, volatile or not. OnAniEnd looks at the flag only when an end
    // comes, so setVolatilize can still be called until then.
    playEndTarget(this, &CCZ4SpriteACT::OnAniEnd);
}

// Questions

Rect CCZ4SpriteACT::getTrigerRectFromScriptTrack(const char* file, const char* multiScene, Item track) {
    // A whole actor is built just to read its data, and nothing has to be freed because it is
    // autoreleased. A track without a script ends in the same empty Rect as a missing file.
    const CCZ4SpriteACT* actor = spriteMultiSceneWithFile(file, multiScene);
    const XTrackData* data = actor ? actor->aniGetTrack(track) : nullptr;
    return data && data->script ? data->script->rect.ToRect() : Rect();
}

float CCZ4SpriteACT::getAniLengthZ4UILayer(const char* file, const char* multiScene) {
    const CCZ4SpriteACT* actor = spriteMultiSceneWithFile(file, multiScene);
    return actor ? actor->aniGetLength() : 0;
}

bool CCZ4SpriteACT::hasMark(const char* scriptName) const {
    // The drawing number is passed on as the number of a multi-scene, so the type has to be
    // checked first. For a plain scene the same number would ask about an unrelated multi-scene.
    return getDrawingType() == DrawingType::MultiScene && getScriptInfo(getDrawingNo(), scriptName);
}

Node* CCZ4SpriteACT::getControl(Utf8View name) const {
    const auto* layer = dynamic_cast<CCZ4UILayerEx*>(getChildByTag(kUILayerTag));
    return layer ? layer->getControl(name) : nullptr;
}

CCZ4Layer* CCZ4SpriteACT::getControlAsCCZ4Layer(Utf8View name) const {
    return dynamic_cast<CCZ4Layer*>(getControl(name));
}

CCZ4Sprite* CCZ4SpriteACT::getControlAsCCZ4Sprite(Utf8View name) const {
    return dynamic_cast<CCZ4Sprite*>(getControl(name));
}

CCZ4Font* CCZ4SpriteACT::getControlAsCCZ4Font(Utf8View name) const {
    return dynamic_cast<CCZ4Font*>(getControl(name));
}

CCZ4MenuItemSprite* CCZ4SpriteACT::getControlAsCCZ4MenuItemSprite(Utf8View name) const {
    return dynamic_cast<CCZ4MenuItemSprite*>(getControl(name));
}

CCZ4ScrollLayer* CCZ4SpriteACT::getControlAsCCZ4ScrollLayer(Utf8View name) const {
    return dynamic_cast<CCZ4ScrollLayer*>(getControl(name));
}

// Playing and ending

void CCZ4SpriteACT::playAnimationVisible() {
    setVisible(true);
    playAnimation();
}

void CCZ4SpriteACT::playAnimationVisible(bool volatilize, bool loop) {
    // Both flags are set before playback starts, so that an end reported early already finds them.
    setVolatilize(volatilize);
    setAniPlayLoop(loop);
    playAnimationVisible();
}

void CCZ4SpriteACT::update(float dt) {
    // The base update and notifyPlayEnd can lead to OnAniEnd, which may take the actor out of its
    // parent and drop the last reference while this method still needs the object.
    const auto alive = keepAlive(this);
    // Read before the base update, whose callbacks may change the flag. The frame is judged by how
    // it began.
    const bool looping = getAniPlayLoop();
    CCZ4Sprite::update(dt);
    if (looping)
        notifyPlayEnd();
}

void CCZ4SpriteACT::OnAniEnd(Node* /*sender*/) {
    if (!m_volatilize) {
        // The count starts at -1, so the first end makes it 0 and the third makes it 2.
        ++m_loopCount;
        return;
    }
    // Without a parent there is no place to hand over and nothing to be removed from. The queued
    // actor stays in m_next.
    if (!getParent())
        return;
    const auto alive = keepAlive(this);
    // Emptying m_next first means that an end reported during the hand-over cannot start a second
    // one. The local reference keeps the next actor alive while it belongs to no parent.
    if (const RefPtr<CCZ4SpriteACT> next = std::exchange(m_next, nullptr)) {
        // Whoever took the next actor away has called the chain off.
        if (next->getParent() != this)
            return;
        handOverTo(*next);
    }
    // Comes last because handOverTo still reads this actor's parent, z-order and tag.
    removeFromParent();
}

void CCZ4SpriteACT::addNextSpr(CCZ4SpriteACT* next, CCZ4SpriteACT** slot, int nextIndex) {
    if (!next)
        return;
    m_next = next;
    m_nextSlot = slot;
    m_nextIndex = nextIndex;
    next->setVisible(false);
    next->stopAnimation();
    // Put back by handOverTo once the next actor plays. A loop flag that the caller sets while the
    // actor waits is therefore overwritten, so set it before queueing.
    next->m_savedLoop = next->getAniPlayLoop();
    // Being a child is also what OnAniEnd checks to see whether the chain still stands.
    addChild(next);
}

void CCZ4SpriteACT::handOverTo(CCZ4SpriteACT& next) {
    next.setColor(getColor());
    // A node has one parent at a time, so the next actor must leave this one before it can join
    // the parent.
    removeChild(&next, false);
    if (m_copyPosition)
        next.setPosition(getPosition());
    // With the same z-order and tag, code that looks the effect up by its tag will find the
    // successor.
    getParent()->addChild(&next, getLocalZOrder(), getTag());
    next.playAnimationVisible();
    next.setAniPlayLoop(next.m_savedLoop);
    // The slot gets a plain pointer that holds no reference. It is written when the next actor is
    // already in the tree and playing.
    if (m_nextSlot)
        *m_nextSlot = &next;
}

void CCZ4SpriteACT::setAction(std::vector<FiniteTimeAction*> actions) {
    // The callback is the last link of the sequence, so the flag turns true when all actions are
    // done. It is not cleared here: before a second run call initAct, or getActionEnd still
    // reports the first.
    actions.push_back(CallFunc::create(ccz4BindTarget(this, &CCZ4SpriteACT::OnActionEnd)));
    runAction(Sequence::create(actions));
}

// Other scenes for single tracks

void CCZ4SpriteACT::SetTrackSceneChangeScene(int trackNo, int sceneNo) {
    m_scenesByTrack[trackNo] = sceneNo;
    drawingSceneTarget(this, &CCZ4SpriteACT::drawingSceneTrackCallback);
}

void CCZ4SpriteACT::drawingSceneTrackCallback(Node* /*sender*/, void* description) {
    // A reference, so that the new number reaches the drawing code. With track 3 mapped to scene
    // 7, track 3 draws scene 7 and tracks without an entry keep their own.
    auto& drawn = *static_cast<XDRAWINGSCENEDESC*>(description);
    if (const auto change = m_scenesByTrack.find(drawn.trackNo); change != m_scenesByTrack.end())
        drawn.sceneNo = change->second;
}
