/*
 * Plays a UI's multi-scene on a clock of its own. Each update advances the time, and
 * _onAniTimeUpdate then derives the visibility, local time and pose of the controls from it. The
 * clock moves only while m_playing is set and the update is scheduled; the two are switched
 * separately, so a layer can be marked as playing and still stand still. Play, pause, resume and
 * stop are passed on to the sprites as well.
 */
#include "z4render/layer/CCZ4AnimationUILayer.h"

#include "z4/anim/Z4XSprAni.h"
#include "z4render/node/CCZ4RecurseActions.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

CCZ4AnimationUILayer* CCZ4AnimationUILayer::simpleUI(const char* file, const char* multiScene, bool play) {
    return makeInitialized<CCZ4AnimationUILayer>(
        [&](CCZ4AnimationUILayer& layer) { return layer.initWithMultiSceneOfFile(file, multiScene, play); });
}

bool CCZ4AnimationUILayer::initWithMultiSceneOfFile(const char* file, const char* multiScene, bool play) {
    if (!initWithMultiSceneOfFile(file, multiScene))
        return false;
    // Clears m_playing first, because playAnimation does nothing while it is set. With play,
    // stopScheduler then takes away only the update: m_playing stays true, and onEnter sets the
    // clock going.
    stopAnimation();
    if (play) {
        playAnimation();
        stopScheduler();
    }
    return true;
}

std::vector<CCZ4Sprite*> CCZ4AnimationUILayer::sprites() const {
    std::vector<CCZ4Sprite*> found;
    for (Node* node : m_controlNodes) {
        if (auto* sprite = dynamic_cast<CCZ4Sprite*>(node))
            found.push_back(sprite);
    }
    found.insert(found.end(), m_effectSprites.begin(), m_effectSprites.end());
    return found;
}

void CCZ4AnimationUILayer::playAnimation() {
    if (!m_uiSprite || m_playing)
        return;
    runScheduler();
    aniSetCurrentTime(0);
    m_playing = true;
    std::ranges::for_each(sprites(), &CCZ4Sprite::playAnimation);
}

void CCZ4AnimationUILayer::pauseAnimation() {
    std::ranges::for_each(sprites(), &CCZ4Sprite::pauseAnimation);
    m_playing = false;
}

// Does not schedule the update, so after stopAnimation the clock also needs runScheduler. The time
// itself survives a stop.
void CCZ4AnimationUILayer::resumeAnimation() {
    std::ranges::for_each(sprites(), &CCZ4Sprite::resumeAnimation);
    m_playing = true;
}

void CCZ4AnimationUILayer::stopAnimation() {
    std::ranges::for_each(sprites(), &CCZ4Sprite::stopAnimation);
    stopScheduler();
    m_playing = false;
}

bool CCZ4AnimationUILayer::runScheduler() {
    if (!isScheduled(&Node::update))
        scheduleUpdate();
    return true;
}

bool CCZ4AnimationUILayer::stopScheduler() {
    const bool wasScheduled = isScheduled(&Node::update);
    unscheduleUpdate();
    return wasScheduled;
}

void CCZ4AnimationUILayer::aniSetCurrentTime(float time) {
    m_currentTime = time;
    _onAniTimeUpdate();
    for (CCZ4Sprite* sprite : sprites())
        sprite->jumpTo(time);
}

float CCZ4AnimationUILayer::aniGetLength() const {
    return m_uiSprite ? m_uiSprite->aniGetLength() * m_repeatCount : 0;
}

void CCZ4AnimationUILayer::aniSetPlayLoop(bool loop) {
    m_playLoop = loop;
    for (CCZ4Sprite* sprite : sprites())
        sprite->setAniPlayLoop(loop);
}

void CCZ4AnimationUILayer::aniSetPauseOnEnd(bool pause) {
    m_pauseOnEnd = pause;
    for (CCZ4Sprite* sprite : sprites())
        sprite->setPauseOnEnd(pause);
}

void CCZ4AnimationUILayer::setDisableVisibleCtrl(int trackIndex, bool disable) {
    if (disable)
        m_visibilityFreeTracks.insert(trackIndex);
    else
        m_visibilityFreeTracks.erase(trackIndex);
}

// The update is scheduled even when nothing plays; it returns early until m_playing is set.
void CCZ4AnimationUILayer::onEnter() {
    CCZ4UILayer::onEnter();
    runScheduler();
}

// Clears m_playing too, so a layer that enters again stands still until it is played or resumed.
void CCZ4AnimationUILayer::onExit() {
    stopAnimation();
    CCZ4UILayer::onExit();
}

void CCZ4AnimationUILayer::update(float dt) {
    if (!m_playing)
        return;
    m_currentTime += dt;
    const float length = aniGetLength();
    // A looping clock grows without limit; _onAniTimeUpdate wraps it. Otherwise a 2 s scene with a
    // repeat count of 3 ends at 6 s.
    if (m_playLoop || m_currentTime < length) {
        _onAniTimeUpdate();
        return;
    }

    // Beyond the length the tracks would wrap round to their start.
    aniSetCurrentTime(length);
    if (m_pauseOnEnd)
        pauseAnimation();
    else
        stopAnimation();
    // Works on a copy and comes last, so the callback may replace the target or release the layer.
    if (const NodeTarget target = m_playEndTarget)
        target(this);
}

void CCZ4AnimationUILayer::_onAniTimeUpdate() {
    const Z4XSprAni* animations = m_uiSprite ? m_uiSprite->getXSprAni() : nullptr;
    if (!animations)
        return;
    const int multiSceneNo = m_uiSprite->getDrawingNo();
    const std::uint64_t time = Z4XSprAni::WrapTime(CCZ4Sprite::toMilliseconds(m_currentTime),
                                                   animations->GetMScenePlayTime(multiSceneNo), true);

    for (const auto& [name, control] : getControls()) {
        const int trackNo = m_uiSprite->aniGetTrackNo(name.c_str());
        const XTrackData* track = m_uiSprite->aniGetTrack(trackNo);
        if (!track || track->kind != XTrackData::kScene)
            continue;
        std::uint32_t start = 0;
        std::uint32_t end = 0;
        // Both ends count as active. Times are in milliseconds within one pass of the multi-scene.
        const bool active =
            animations->CalcTrackPlayTime(multiSceneNo, track, start, end) && start <= time && time <= end;
        if (!m_visibilityFreeTracks.contains(trackNo))
            control->setVisible(active);
        // An inactive control keeps its last pose.
        if (!active)
            continue;
        // A sprite runs on the time since its track began: at 1500 ms, a track that starts at 1000
        // ms shows its scene at 0.5 s.
        if (auto* sprite = dynamic_cast<CCZ4Sprite*>(control))
            sprite->jumpTo(CCZ4Sprite::toSeconds(time - start));
        // Poses are in the UI node's space, so a control with another parent is not posed.
        if (XPose pose; control->getParent() == m_uiNode && track->GetInterpol_Scene(time, pose))
            applyPose(*control, trackNo, *track->scene, pose);
    }
}

void CCZ4AnimationUILayer::applyPose(Node& control, int trackNo, const XTRACK_SCENE& scene, const XPose& pose) {
    // The track places the origin of the scene; a node is placed by its anchor.
    const Rect art = m_uiSprite->getBoundingRect(CCZ4Sprite::DrawingType::Scene, scene.sceneNo, 0, true);
    const Vec2 anchor = control.getAnchorPoint();
    const Vec2 anchorInScene = art.origin + Vec2{anchor.x * art.size.width, anchor.y * art.size.height};
    const Vec2 target = Mat3::MakeTransform(pose.position, pose.rotation * kZ4DegreesToRadians, pose.scale)
                            .Transform(anchorInScene);

    control.setPosition(m_moveControl ? withOwnOffset(control, trackNo, target) : target);
    // Divides out the scene's own scale, so a key that repeats it leaves the control at 1; a key
    // of 3 over a scene scale of 2 gives 1.5.
    control.setScale(pose.scale.x / scene.scale.x, pose.scale.y / scene.scale.y);
    // Nodes and the matrix above count angles in opposite directions.
    control.setRotation(-pose.rotation);
    const float fullOpacity = getParent() ? getParent()->getOpacity() : 255;
    // The clamp keeps the product within a byte. Alpha 0.5 under a parent opacity of 200 gives
    // 100.
    ccz4RecursiveSetOpacity(&control, static_cast<std::uint8_t>(std::clamp(pose.alpha, 0.f, 1.f) * fullOpacity),
                            false, true);
}

Vec2 CCZ4AnimationUILayer::withOwnOffset(const Node& control, int trackNo, Vec2 target) {
    // The first call for a track stores the current position, so the offset starts at zero. Later
    // the reference is the previous target: if that was (100, 50) and the control now stands at
    // (110, 50), a new target of (120, 50) returns (130, 50). The caller must apply the result, or
    // the next offset comes out wrong.
    Vec2& reference = m_trackPositions.try_emplace(trackNo, control.getPosition()).first->second;
    const Vec2 ownOffset = control.getPosition() - reference;
    reference = target;
    return target + ownOffset;
}
