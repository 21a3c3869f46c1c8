/*
 * Plays a Spine skeleton as a node: data is looked up by path, a skeleton is made from it, and
 * tracks, skins, mixes and colours are passed on to that skeleton. Initialisation loads first,
 * then sets the mixes, then the animation, and last poses the skeleton. The node keeps a clock of
 * its own beside the skeleton's; update advances both, draw shows nothing while the clock is
 * negative, and the completion listener judges the end by it. Without a skeleton the forwarding
 * methods do nothing or return an empty result.
 */
#include "z4render/spine/CCZ4Spine.h"

#include "z4/res/Z4ResManager.h"
#include "z4render/node/CCZ4Rects.h"
#include "z4render/spine/Z4SpineData.h"

#include <algorithm>

using namespace mirel2d;

namespace {

/// A first step, so that a new skeleton is posed before it is drawn.
constexpr float kFirstPoseSeconds = 0.0015f;

} // namespace

CCZ4Spine* CCZ4Spine::spineWithPackFile(const char* path, const Rect& clip, int startIndex, bool play, bool loop,
                                        const std::vector<spMixAni>& mixes) {
    return makeInitialized<CCZ4Spine>(&CCZ4Spine::initWithPackFile, path, clip, startIndex, play, loop, mixes);
}

Z4SpineData* CCZ4Spine::Spine(const char* path) {
    if (!path)
        return nullptr;
    Z4SpineResObjFactory factory;
    return static_cast<Z4SpineData*>(Z4ResManager::Singleton()->FindOrNew(path, Z4SpineData::kResKind, factory));
}

CCZ4Spine::CCZ4Spine() = default;
CCZ4Spine::~CCZ4Spine() = default;

bool CCZ4Spine::initWithPackFile(const char* path, const Rect& clip, int startIndex, bool play, bool loop,
                                 const std::vector<spMixAni>& mixes) {
    // The old skeleton goes first, while the data that it was made from is still held.
    setSpineSkeleton(nullptr);
    m_data.reset(Spine(path));
    if (m_data)
        setSpineSkeleton(m_data->makeAnimation());
    if (!m_skeleton)
        return false;
    if (!clip.isEmpty())
        m_clipRect = clip;
    // The default covers all pairs, so it comes before the given mixes, which it would otherwise
    // overwrite.
    setDefaultMixAnimation();
    setMixAnimation(mixes);
    setAnimation(startIndex, play, loop);
    m_skeleton->update(kFirstPoseSeconds);
    return true;
}

void CCZ4Spine::setSpineSkeleton(std::unique_ptr<Skeleton> skeleton) {
    // A track entry belongs to the skeleton that is about to go.
    m_currentTrack = nullptr;
    m_skeleton = std::move(skeleton);
}

void CCZ4Spine::connectSkeletonListeners() {
    if (!m_skeleton)
        return;
    // The callbacks hold a plain pointer to this node and sit in the skeleton, so a skeleton set
    // later needs connecting again. Their order must match the fields being filled.
    m_skeleton->listeners = {std::bind_front(&CCZ4Spine::SpineStartListener, this),
                             std::bind_front(&CCZ4Spine::SpineInterruptListener, this),
                             std::bind_front(&CCZ4Spine::SpineEndListener, this),
                             std::bind_front(&CCZ4Spine::SpineDisposeListener, this),
                             std::bind_front(&CCZ4Spine::SpineCompleteListener, this),
                             std::bind_front(&CCZ4Spine::SpineEventListener, this)};
}

const char* CCZ4Spine::getSkeletonFileName() const {
    return m_skeleton && m_data ? m_data->getSkeletonFileName().c_str() : nullptr;
}

const char* CCZ4Spine::getAtlasFileName() const {
    return m_skeleton && m_data ? m_data->getAtlasFileName().c_str() : nullptr;
}

std::span<const CCZ4Spine::spAnimation> CCZ4Spine::animations() const {
    if (!m_skeleton || !m_data)
        return {};
    return m_data->getSkeletonData()->animations;
}

CCZ4Spine::spTrackEntry* CCZ4Spine::setAnimation(int index, bool play, bool loop) {
    const spAnimation* animation = getAnimation(index);
    if (!animation)
        return nullptr;
    // A negative index replays the current animation and so leaves its number alone.
    if (index >= 0)
        m_animationNo = index;
    jumpTo(0);
    m_currentTrack = m_skeleton->setAnimation(0, animation->name, loop);
    if (play)
        playAnimation();
    return m_currentTrack;
}

CCZ4Spine::spTrackEntry* CCZ4Spine::setAnimation(const std::string& name, bool play, bool loop) {
    const int index = getAnimationNo(name);
    // The negative result must stop here, as the other overload would take it for the current
    // animation.
    return index < 0 ? nullptr : setAnimation(index, play, loop);
}

const CCZ4Spine::spAnimation* CCZ4Spine::getAnimation(int index) const {
    const int used = index < 0 ? m_animationNo : index;
    return isValidAnimation(used) ? &animations()[used] : nullptr;
}

const CCZ4Spine::spAnimation* CCZ4Spine::getAnimation(const std::string& name) const {
    const int index = getAnimationNo(name);
    return index < 0 ? nullptr : getAnimation(index);
}

int CCZ4Spine::getAnimationNo(const std::string& name) const {
    // An empty name stands for the current animation, as a negative index does in getAnimation.
    if (m_skeleton && name.empty())
        return m_animationNo;
    const auto all = animations();
    const auto found = std::ranges::find(all, name, &spAnimation::name);
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

const char* CCZ4Spine::getAnimationName(int index) const {
    const spAnimation* animation = getAnimation(index);
    return animation ? animation->name.c_str() : nullptr;
}

float CCZ4Spine::getAnimationLength(int index, bool once) const {
    const spAnimation* animation = getAnimation(index);
    // With a duration of 2 and a repeat count of 3 the result is 6, or 2 when once is set.
    return animation ? animation->duration * (once ? 1 : m_repeatCount) : 0;
}

float CCZ4Spine::getAnimationLength(const char* name, bool once) const {
    return getAnimationLength(name ? getAnimationNo(name) : -1, once);
}

CCZ4Spine::spTrackEntry* CCZ4Spine::addAnimation(int track, const std::string& name, bool loop, float delay) {
    return m_skeleton ? m_skeleton->addAnimation(track, name, loop, delay) : nullptr;
}

CCZ4Spine::spTrackEntry* CCZ4Spine::setEmptyAnimation(int track, float mixDuration) {
    return m_skeleton ? m_skeleton->setEmptyAnimation(track, mixDuration) : nullptr;
}

void CCZ4Spine::setEmptyAnimations(float mixDuration) {
    // A negative duration picks the node's default mix.
    if (m_skeleton)
        m_skeleton->setEmptyAnimations(mixDuration < 0 ? m_mixDuration : mixDuration);
}

CCZ4Spine::spTrackEntry* CCZ4Spine::addEmptyAnimation(int track, float mixDuration, float delay) {
    return m_skeleton ? m_skeleton->addEmptyAnimation(track, mixDuration, delay) : nullptr;
}

CCZ4Spine::spTrackEntry* CCZ4Spine::getCurrent(int track) {
    return m_skeleton ? m_skeleton->getCurrent(track) : nullptr;
}

void CCZ4Spine::clearTracks() {
    if (m_skeleton)
        m_skeleton->clearTracks();
}

void CCZ4Spine::clearTrack(int track) {
    if (m_skeleton)
        m_skeleton->clearTrack(track);
}

bool CCZ4Spine::setSkin(const std::string& name) {
    return m_skeleton && m_skeleton->setSkin(name);
}

void CCZ4Spine::setTimeScale(float scale) {
    if (m_skeleton)
        m_skeleton->settings.timeScale = scale;
}

void CCZ4Spine::setDebugSlotsEnabled(bool enabled) {
    if (m_skeleton)
        m_skeleton->settings.debugSlots = enabled;
}

void CCZ4Spine::setDebugBonesEnabled(bool enabled) {
    if (m_skeleton)
        m_skeleton->settings.debugBones = enabled;
}

bool CCZ4Spine::setMixAnimation(const std::vector<spMixAni>& mixes) {
    if (!m_skeleton || mixes.empty())
        return false;
    for (const spMixAni& mix : mixes)
        m_skeleton->setMix(mix.from, mix.to, mix.duration);
    return true;
}

void CCZ4Spine::setDefaultMixAnimation() {
    // Without a skeleton animations() is empty, so the loops need no test of their own. Three
    // animations set nine pairs, each one with itself included.
    for (const spAnimation& from : animations()) {
        for (const spAnimation& to : animations())
            m_skeleton->setMix(from.name, to.name, m_mixDuration);
    }
}

bool CCZ4Spine::aniGetBoundingRect(Rect* out, bool applyNative) const {
    *out = getBoundingRect(m_animationNo, m_currentTime, applyNative);
    return m_skeleton && m_currentTime >= 0;
}

Rect CCZ4Spine::getBoundingRect(int /*index*/, float time, bool applyNative) const {
    // Time serves only to give an empty box before the start; otherwise the box is that of the
    // present pose, whatever the index.
    if (!m_skeleton || time < 0)
        return {};
    return applyNative ? withNative(getBoundingBox()) : getBoundingBox();
}

Rect CCZ4Spine::getBoundingBox() const {
    return m_skeleton ? m_skeleton->getBoundingBox() : Rect();
}

void CCZ4Spine::updateSpineLink(const Mat3& transform, const Z4ColorB& color) {
    // Kept apart from the node's own transform; draw multiplies it in on the right, so the link
    // applies to the skeleton first.
    m_linkTransform = transform.ToMat4();
    setColor(color.rgb());
    setOpacity(color.a);
}

void CCZ4Spine::setColor(const Color3B& color) {
    CCZ4Node::setColor(color);
    if (m_skeleton)
        m_skeleton->settings.color = color;
}

void CCZ4Spine::setOpacity(std::uint8_t opacity) {
    CCZ4Node::setOpacity(opacity);
    if (m_skeleton)
        m_skeleton->settings.opacity = opacity;
}

void CCZ4Spine::update(float dt) {
    if (!m_skeleton || !m_playing)
        return;
    m_currentTime += m_speed * dt;
    // A negative clock is a delay: from -0.5 at speed 1 the skeleton waits half a second, and draw
    // shows nothing meanwhile.
    if (m_currentTime < 0)
        return;
    if (toMilliseconds(m_currentTime) != toMilliseconds(m_previousTime))
        m_previousTime = m_currentTime;
    // The speed is that of the node's clock alone; the skeleton has its time scale.
    m_skeleton->update(dt);
}

void CCZ4Spine::OnCompleteListener(spTrackEntry* entry) {
    // The skeleton is ahead of the clock by its first step, and reports its end only once.
    if (!m_playLoop && m_currentTime + 2 * kFirstPoseSeconds >= aniGetLength()) {
        if (m_pauseOnEnd)
            jumpTo(aniGetLength());
        else
            stopScheduler();
        m_playing = false;
    }
    // Comes last, so a listener that starts another animation does not have its playing state
    // cleared afterwards.
    report(m_listeners.complete, entry);
}

void CCZ4Spine::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (!m_skeleton || m_currentTime < 0)
        return;
    const bool clipped = !m_clipRect.isEmpty();
    // The scissor's begin and end must enclose the skeleton's draw. The clip is read in the
    // parent's space, so it does not move with this node.
    if (clipped)
        m_scissor.begin(renderer, getGlobalZOrder(), ccz4UprightWorldRect(getParent(), m_clipRect));
    m_skeleton->draw(renderer, transform * m_linkTransform, flags);
    if (clipped)
        m_scissor.end(renderer);
}
