/*
 * Actions that a node runs to choose, start, wind or set up the play of a sprite. The creators of
 * the play action funnel into `initWithType`, which stores the item and turns the wait flag into a
 * duration; the item is put on the target only in `startWithTarget`. The target is cast at that
 * point and may be another sprite than the one measured at creation. Winding is the one action
 * here that works on each update: it holds the sprite paused and sets its progress itself.
 */
#include "z4render/sprite/CCZ4SpriteActions.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

// The result of the init is not looked at, so a null sprite still gives an action. It keeps the
// type `None` and does nothing to its target when it starts.
CCZ4ActPlay* CCZ4ActPlay::actionWithSprite(Sprite* sprite, bool wait) {
    auto* action = makeAutoreleased<CCZ4ActPlay>();
    action->initWithSprite(sprite, wait);
    return action;
}

CCZ4ActPlay* CCZ4ActPlay::actionWithType(Sprite* sprite, Sprite::DrawingType type, int number, bool wait) {
    auto* action = makeAutoreleased<CCZ4ActPlay>();
    action->initWithType(sprite, type, number, wait);
    return action;
}

CCZ4ActPlay* CCZ4ActPlay::actionWithSheet(Sprite* sprite, int sheetNo) {
    return actionWithType(sprite, Sprite::DrawingType::Sheet, sheetNo, false);
}

CCZ4ActPlay* CCZ4ActPlay::actionWithScene(Sprite* sprite, int sceneNo, bool wait) {
    return actionWithType(sprite, Sprite::DrawingType::Scene, sceneNo, wait);
}

CCZ4ActPlay* CCZ4ActPlay::actionWithMultiScene(Sprite* sprite, int multiSceneNo, bool wait) {
    return actionWithType(sprite, Sprite::DrawingType::MultiScene, multiSceneNo, wait);
}

CCZ4ActPlay* CCZ4ActPlay::actionWithSceneName(Sprite* sprite, const char* name, bool wait) {
    // Passes on the init's result, unlike the creators by number, so a missing sprite gives null
    // here.
    return makeInitialized<CCZ4ActPlay>(&CCZ4ActPlay::initWithSceneName, sprite, name, wait);
}

CCZ4ActPlay* CCZ4ActPlay::actionWithMultiSceneName(Sprite* sprite, const char* name, bool wait) {
    return makeInitialized<CCZ4ActPlay>(&CCZ4ActPlay::initWithMultiSceneName, sprite, name, wait);
}

bool CCZ4ActPlay::initWithSprite(Sprite* sprite, bool wait) {
    return sprite && initWithType(sprite, sprite->getDrawingType(), sprite->getDrawingNo(), wait);
}

// The length is read once, here, and includes the repeat count: a 2-second scene with a count of 3
// makes the action last 6 seconds, and a later change of the count does not alter that. Without
// `wait` the duration is 0 and a sequence moves on at once while the sprite plays.
bool CCZ4ActPlay::initWithType(Sprite* sprite, Sprite::DrawingType type, int number, bool wait) {
    if (!sprite)
        return false;
    m_drawingType = type;
    m_drawingNo = number;
    return initWithDuration(wait ? sprite->getAnimationLength(type, number) : 0);
}

bool CCZ4ActPlay::initWithSheet(Sprite* sprite, int sheetNo) {
    return initWithType(sprite, Sprite::DrawingType::Sheet, sheetNo, false);
}

bool CCZ4ActPlay::initWithScene(Sprite* sprite, int sceneNo, bool wait) {
    return initWithType(sprite, Sprite::DrawingType::Scene, sceneNo, wait);
}

bool CCZ4ActPlay::initWithMultiScene(Sprite* sprite, int multiSceneNo, bool wait) {
    return initWithType(sprite, Sprite::DrawingType::MultiScene, multiSceneNo, wait);
}

bool CCZ4ActPlay::initWithSceneName(Sprite* sprite, const char* name, bool wait) {
    // An unknown name gives -1 and the init still goes on with it; the failure shows only at the
    // start, when the sprite cannot select the item.
    return sprite && initWithScene(sprite, sprite->getSceneNo(name), wait);
}

bool CCZ4ActPlay::initWithMultiSceneName(Sprite* sprite, const char* name, bool wait) {
    return sprite && initWithMultiScene(sprite, sprite->getMultiSceneNo(name), wait);
}

void CCZ4ActPlay::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    auto* sprite = dynamic_cast<Sprite*>(target);
    if (!sprite)
        return;
    switch (m_drawingType) {
    case Sprite::DrawingType::None:
        return;
    case Sprite::DrawingType::Sheet:
        // A sheet does not play, so there is no progress to reset and nothing to start.
        sprite->setSheet(m_drawingNo);
        return;
    case Sprite::DrawingType::Scene:
        // Selected without playing, because the play is started below, once the progress is back
        // at 0.
        sprite->setScene(m_drawingNo, false);
        break;
    case Sprite::DrawingType::MultiScene:
        sprite->setMultiScene(m_drawingNo, false);
        break;
    }
    // Also when the item is missing: what the sprite shows then starts again.
    sprite->aniSetProgressRatio(0);
    sprite->playAnimation();
}

CCZ4ActPlayRatioTo* CCZ4ActPlayRatioTo::create(float duration, float ratio) {
    return makeInitialized<CCZ4ActPlayRatioTo>(&CCZ4ActPlayRatioTo::initWithDuration, duration, ratio);
}

// The ratio is held at 0 or above but has no upper limit here. The starting ratio is a placeholder
// until the target is known.
bool CCZ4ActPlayRatioTo::initWithDuration(float duration, float ratio) {
    m_fromRatio = 0;
    m_toRatio = std::max(ratio, 0.0f);
    return ActionInterval::initWithDuration(duration);
}

void CCZ4ActPlayRatioTo::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    auto* sprite = dynamic_cast<CCZ4Sprite*>(target);
    if (!sprite)
        return;
    // Left playing, the sprite would advance by its own update and fight the ratios set here. It
    // stays paused when the action ends.
    if (sprite->aniIsPlaying())
        sprite->pauseAnimation();
    m_fromRatio = sprite->aniGetProgressRatio();
}

void CCZ4ActPlayRatioTo::update(float progress) {
    // From 0.2 to 0.8, a progress of 0.5 sets the ratio 0.5.
    if (auto* sprite = dynamic_cast<CCZ4Sprite*>(m_target))
        sprite->aniSetProgressRatio(std::lerp(m_fromRatio, m_toRatio, progress));
}

CCZ4InstSetRepeatCount* CCZ4InstSetRepeatCount::actionWithRepeat(float count) {
    return makeInitialized<CCZ4InstSetRepeatCount>(&CCZ4InstSetRepeatCount::initWithRepeat, count);
}

bool CCZ4InstSetRepeatCount::initWithRepeat(float count) {
    m_repeatCount = count;
    return true;
}

void CCZ4InstSetRepeatCount::startWithTarget(Node* target) {
    ActionInstant::startWithTarget(target);
    if (auto* sprite = dynamic_cast<CCZ4Sprite*>(target))
        sprite->setRepeatCount(m_repeatCount);
}
