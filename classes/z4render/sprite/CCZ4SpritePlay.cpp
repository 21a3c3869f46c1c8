// A sprite's clock and the events of its time line.

#include "mirel2d/base/KeepAlive.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4render/CCZ4AudioHelper.h"
#include "z4render/spine/CCZ4Spine.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

namespace mirel2d {

// Does nothing when the sprite already plays, so its spines are not started a second time.
void CCZ4Sprite::playAnimation() {
    if (m_playing || m_drawingType == DrawingType::Sheet)
        return;
    playSpineListAnimation();
    CCZ4AnimatedNode::playAnimation();
}

void CCZ4Sprite::pauseAnimation() {
    pauseSpineListAnimation();
    CCZ4AnimatedNode::pauseAnimation();
}

void CCZ4Sprite::resumeAnimation() {
    resumeSpineListAnimation();
    CCZ4AnimatedNode::resumeAnimation();
}

void CCZ4Sprite::stopAnimation() {
    stopSpineListAnimation();
    CCZ4AnimatedNode::stopAnimation();
}

void CCZ4Sprite::playSpineListAnimation() {
    std::ranges::for_each(spineChildren(), &CCZ4Spine::playAnimation);
}

void CCZ4Sprite::pauseSpineListAnimation() {
    std::ranges::for_each(spineChildren(), &CCZ4Spine::pauseAnimation);
}

void CCZ4Sprite::resumeSpineListAnimation() {
    std::ranges::for_each(spineChildren(), &CCZ4Spine::resumeAnimation);
}

void CCZ4Sprite::stopSpineListAnimation() {
    std::ranges::for_each(spineChildren(), &CCZ4Spine::stopAnimation);
}

// Seconds for all repeats together. Sheets, and sprites without animation data, give 0.
float CCZ4Sprite::getAnimationLength(DrawingType type, int number) const {
    const Z4XSprAni* animations = getXSprAni();
    if (!animations)
        return 0;
    if (type == DrawingType::Scene)
        return toSeconds(animations->GetScenePlayTime(number)) * m_repeatCount;
    // The longest spine is weighed in before the repeats: with a multi-scene of 2 s, a spine of 3
    // s and a repeat count of 2, the result is 6 s.
    if (type == DrawingType::MultiScene)
        return std::max(toSeconds(animations->GetMScenePlayTime(number)), longestSpine()) * m_repeatCount;
    return 0;
}

float CCZ4Sprite::getSceneLength(const char* name) const {
    return getAnimationLength(DrawingType::Scene, getSceneNo(name));
}

float CCZ4Sprite::getMultiSceneLength(const char* name) const {
    return getAnimationLength(DrawingType::MultiScene, getMultiSceneNo(name));
}

void CCZ4Sprite::update(float dt) {
    CCZ4Node::update(dt);
    if (!m_playing)
        return;
    m_currentTime += m_speed * dt;
    // A clock below zero has not reached the start yet, so no events fire and no end is looked
    // for.
    if (m_currentTime < 0)
        return;

    // A handler called from here on may drop the last reference to the sprite; this holds it until
    // the method returns.
    const auto alive = keepAlive(this);
    if (m_drawingType == DrawingType::MultiScene)
        fireEvents();
    // Comes after the events, so those of the last frame are out before the end is announced.
    if (!m_playLoop && m_currentTime >= aniGetLength())
        finishPlay();
}

void CCZ4Sprite::fireEvents() {
    // A target may choose another multi-scene or time; this frame's events still come from the old one.
    const EventWindow window{m_drawingNo, toMilliseconds(m_previousTime), toMilliseconds(m_currentTime),
                             isLooping()};
    // When both times fall on the same millisecond, m_previousTime stays where it is. The short
    // step is not lost, as the next window begins at the same point.
    if (window.from == window.to)
        return;
    // Moved on before the first handler runs, so a value that a handler sets here is not
    // overwritten afterwards.
    m_previousTime = m_currentTime;
    if (m_playSound)
        fireSounds(window);
    if (m_scriptTarget)
        fireScripts(window, [this](XQUERYMSCENE_SCRIPT& event) { notify(m_scriptTarget, &event); });
    if (const auto common = s_funcScriptCommonFunction)
        fireScripts(window, [&](XQUERYMSCENE_SCRIPT& event) { common(&event, window.loop); });
}

void CCZ4Sprite::fireSounds(const EventWindow& window) {
    XQUERYMSCENE_SOUND event;
    while (getXSprAni()->QueryMSceneSound(event, window.multiSceneNo, window.from, window.to, window.loop)) {
        // A skipped sound does not end the loop; the query goes on to the next one.
        if (!m_trackScope.Contains(event.trackNo) || !wouldPlaySound(event))
            continue;
        // A target replaces the playback: the helper plays the file only when there is none.
        if (m_soundTarget)
            notify(m_soundTarget, &event);
        else
            CCZ4AudioHelper::sharedHelper()->playEffect(event.fileName);
    }
}

void CCZ4Sprite::fireScripts(const EventWindow& window, const std::function<void(XQUERYMSCENE_SCRIPT&)>& fire) {
    XQUERYMSCENE_SCRIPT event;
    while (getXSprAni()->QueryMSceneScript(event, window.multiSceneNo, window.from, window.to, window.loop)) {
        if (m_trackScope.Contains(event.trackNo))
            fire(event);
    }
}

// Notifies last, so the target finds the sprite already paused or stopped and can start it again
// without that being undone.
void CCZ4Sprite::finishPlay() {
    if (m_pauseOnEnd) {
        // The clock has usually run a little past the end; this puts it on the exact length before
        // it is paused there.
        jumpTo(aniGetLength());
        pauseAnimation();
    } else {
        stopAnimation();
    }
    notifyPlayEnd();
}

void CCZ4Sprite::notifyPlayEnd() {
    // The call goes through a copy, so the target may replace m_playEndTarget while it runs.
    if (const auto target = m_playEndTarget)
        target(this);
}

// The target comes by value for the same reason. The test matters within one window too: a target
// that clears itself at the first event is null at the second.
void CCZ4Sprite::notify(DataTarget target, void* record) {
    if (target)
        target(this, record);
}

} // namespace mirel2d
