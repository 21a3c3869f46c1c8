/*
 * Plays effects and background music through the one AudioEngine instance. Starting a sound checks
 * its switch, finds the file on the search path and multiplies the pitch or rate by the speed;
 * preloading and unloading look the file up in the same way. Calls on sounds already started pass
 * their id or channel straight to the engine, whatever the switches say.
 */
#include "z4render/CCZ4AudioHelper.h"

#include "mirel2d/audio/AudioEngine.h"
#include "mirel2d/base/Missing.h"
#include "z4/file/Z4FileUtils.h"

#include <algorithm>

using mirel2d::AudioEngine;

namespace {

AudioEngine& engine() {
    return *AudioEngine::getInstance();
}

// Empty when the search finds nothing, after the miss has been reported; the play methods take
// that as no sound.
std::string resolved(const std::string& path) {
    std::string file = Z4FileUtils::FindFileBySearchPath(path.c_str(), true);
    if (file.empty())
        mirel2d::reportMissing("sound", path);
    return file;
}

} // namespace

CCZ4AudioHelper* CCZ4AudioHelper::sharedHelper() {
    static CCZ4AudioHelper helper;
    return &helper;
}

void CCZ4AudioHelper::end() {
    AudioEngine::end();
}

int CCZ4AudioHelper::playEffect(const std::string& path, bool loop, float gain, float pitch) {
    // A switched-off effect is not even looked up, so it reports no missing file.
    const std::string file = m_effectsOn ? resolved(path) : "";
    if (file.empty())
        return AudioEngine::kNoSound;
    // The speed counts only at the start, so changing it later leaves this effect alone: pitch 1.5
    // at speed 2 starts at 3. A gain of 1.4 is cut to 1.
    return engine().playEffect(file, loop, pitch * m_speed, 0, std::clamp(gain, 0.f, 1.f));
}

int CCZ4AudioHelper::playBackgroundMusic(const std::string& path, bool loop, int channel, float gain, float rate) {
    // The switch is looked at only when music starts, so turning it off does not stop what is
    // already playing.
    const std::string file = m_bgmOn ? resolved(path) : "";
    if (file.empty())
        return AudioEngine::kNoSound;
    return engine().playBackgroundMusic(file, loop, channel, gain, rate * m_speed);
}

void CCZ4AudioHelper::pauseEffect(int id) {
    engine().pauseEffect(id);
}

void CCZ4AudioHelper::pauseAllEffects() {
    engine().pauseAllEffects();
}

void CCZ4AudioHelper::resumeEffect(int id) {
    engine().resumeEffect(id);
}

void CCZ4AudioHelper::resumeAllEffects() {
    engine().resumeAllEffects();
}

void CCZ4AudioHelper::stopEffect(int id) {
    engine().stopEffect(id);
}

void CCZ4AudioHelper::stopAllEffects() {
    engine().stopAllEffects();
}

void CCZ4AudioHelper::preloadEffect(const std::string& path) {
    engine().preloadEffect(resolved(path));
}

void CCZ4AudioHelper::unloadEffect(const std::string& path) {
    // The engine is given the found file, not the path, when loading, so the name must be looked
    // up here too.
    engine().unloadEffect(resolved(path));
}

void CCZ4AudioHelper::unloadAllEffects() {
    engine().unloadAllEffects();
}

float CCZ4AudioHelper::getEffectsVolume() const {
    return engine().getEffectsVolume();
}

void CCZ4AudioHelper::setEffectsVolume(float volume) {
    engine().setEffectsVolume(volume);
}

bool CCZ4AudioHelper::preloadBackgroundMusic(const std::string& path, int channel) {
    return engine().preloadBackgroundMusic(resolved(path), channel);
}

void CCZ4AudioHelper::stopBackgroundMusic(bool releaseData, int channel) {
    engine().stopBackgroundMusic(releaseData, channel);
}

void CCZ4AudioHelper::pauseBackgroundMusic(int channel) {
    engine().pauseBackgroundMusic(channel);
}

void CCZ4AudioHelper::resumeBackgroundMusic(int channel) {
    engine().resumeBackgroundMusic(channel);
}

void CCZ4AudioHelper::rewindBackgroundMusic(int channel) {
    engine().rewindBackgroundMusic(channel);
}

bool CCZ4AudioHelper::isBackgroundMusicPlaying(int channel) const {
    return engine().isBackgroundMusicPlaying(channel);
}

float CCZ4AudioHelper::getBackgroundMusicVolume(int channel) const {
    return engine().getBackgroundMusicVolume(channel);
}

void CCZ4AudioHelper::setBackgroundMusicVolume(float volume, int channel) {
    engine().setBackgroundMusicVolume(volume, channel);
}

bool CCZ4AudioHelper::willPlayBackgroundMusic() const {
    return engine().willPlayBackgroundMusic();
}

void CCZ4AudioHelper::unloadAllBackgroundMusic() {
    engine().unloadAllBackgroundMusic();
}
