/*
 * Keeps the books on effects and music, and leaves the sound itself to the Mixer. The mixer gives
 * each sound it starts an id; effects are remembered by that id, music by channel with the
 * settings needed to start it again. Both maps hold the gain as asked for, and the volume is
 * multiplied in only on the way to the mixer, so a change of volume can be applied to sounds
 * already playing. Ids of ended sounds may linger in the maps, as the mixer ignores an id that no
 * voice is playing.
 */
#include "mirel2d/audio/AudioEngine.h"

#include "mirel2d/audio/Mixer.h"

#include <algorithm>
#include <utility>

namespace mirel2d {
namespace {

AudioEngine* s_instance = nullptr;

} // namespace

AudioEngine::AudioEngine() : m_mixer(std::make_unique<Mixer>()) {}

// Defined here because the header only declares Mixer, and the unique_ptr needs the whole type to
// delete it.
AudioEngine::~AudioEngine() = default;

AudioEngine* AudioEngine::getInstance() {
    if (!s_instance)
        s_instance = new AudioEngine();
    return s_instance;
}

void AudioEngine::end() {
    // The pointer is cleared before the engine is destroyed; a later getInstance makes a new
    // engine with default volumes.
    delete std::exchange(s_instance, nullptr);
}

int AudioEngine::playEffect(const std::string& file, bool loop, float pitch, float pan, float gain) {
    if (s_effectListener)
        s_effectListener(file);
    // Each play clears out ended effects first, which keeps the map from growing with every sound.
    forgetEndedEffects();
    // A gain of 0.5 at an effects volume of 0.5 reaches the mixer as 0.25.
    const auto id = m_mixer->play(file, {.loop = loop, .pitch = pitch, .pan = pan, .gain = gain * m_effectsVolume});
    if (id)
        m_effects[*id] = {file, gain};
    return id.value_or(kNoSound);
}

void AudioEngine::pauseEffect(int id) {
    m_mixer->pause(id);
}

void AudioEngine::resumeEffect(int id) {
    m_mixer->resume(id);
}

void AudioEngine::stopEffect(int id) {
    m_mixer->stop(id);
}

void AudioEngine::pauseAllEffects() {
    for (const auto& [id, effect] : m_effects)
        m_mixer->pause(id);
}

void AudioEngine::resumeAllEffects() {
    for (const auto& [id, effect] : m_effects)
        m_mixer->resume(id);
}

void AudioEngine::stopAllEffects() {
    for (const auto& [id, effect] : m_effects)
        m_mixer->stop(id);
}

void AudioEngine::preloadEffect(const std::string& file) {
    m_mixer->load(file);
}

void AudioEngine::unloadEffect(const std::string& file) {
    m_mixer->unload(file);
}

void AudioEngine::unloadAllEffects() {
    m_mixer->unloadAll();
}

void AudioEngine::setEffectsVolume(float volume) {
    m_effectsVolume = std::clamp(volume, 0.f, 1.f);
    // Starts from the stored gain each time, so repeated changes do not build up, and a volume of
    // 0 can be undone.
    for (const auto& [id, effect] : m_effects)
        m_mixer->setGain(id, effect.gain * m_effectsVolume);
}

std::vector<std::string> AudioEngine::playingEffects() {
    forgetEndedEffects();
    std::vector<std::string> files;
    // The map is sorted by id, and the mixer's ids rise with each play, so the oldest comes first.
    for (const auto& [id, effect] : m_effects)
        files.push_back(effect.file);
    return files;
}

void AudioEngine::forgetEndedEffects() {
    std::erase_if(m_effects, [this](const auto& entry) { return m_mixer->hasEnded(entry.first); });
}

bool AudioEngine::preloadBackgroundMusic(const std::string& file, int channel) {
    // A later rewind of the channel plays this file, though what plays there now goes on.
    m_music[channel].file = file;
    return m_mixer->load(file);
}

int AudioEngine::playBackgroundMusic(const std::string& file, bool loop, int channel, float gain, float rate) {
    // The first use of a channel creates its entry, at full volume. The volume is not reset here,
    // so it carries over from one piece to the next.
    Music& music = m_music[channel];
    music.file = file;
    music.loop = loop;
    music.gain = gain;
    music.rate = rate;
    rewindBackgroundMusic(channel);
    return music.id;
}

void AudioEngine::stopBackgroundMusic(bool releaseData, int channel) {
    // Stopping comes before unloading. The entry keeps its file, so a rewind can still start the
    // music again.
    m_mixer->stop(m_music[channel].id);
    if (releaseData)
        m_mixer->unload(m_music[channel].file);
}

void AudioEngine::pauseBackgroundMusic(int channel) {
    m_mixer->pause(m_music[channel].id);
}

void AudioEngine::resumeBackgroundMusic(int channel) {
    m_mixer->resume(m_music[channel].id);
}

void AudioEngine::rewindBackgroundMusic(int channel) {
    Music& music = m_music[channel];
    // Nothing has been named for this channel yet.
    if (music.file.empty())
        return;
    // Stopping first frees the voice for the new start, and keeps the two from sounding together.
    m_mixer->stop(music.id);
    // If the start fails, the channel holds kNoSound and not the id of the sound just stopped.
    music.id =
        m_mixer->play(music.file, {.loop = music.loop, .pitch = music.rate, .gain = music.gain * music.volume})
            .value_or(kNoSound);
}

bool AudioEngine::isBackgroundMusicPlaying(int channel) {
    const int id = m_music[channel].id;
    // Paused music counts as not playing.
    return !m_mixer->hasEnded(id) && !m_mixer->isPaused(id);
}

float AudioEngine::getBackgroundMusicVolume(int channel) {
    return m_music[channel].volume;
}

void AudioEngine::setBackgroundMusicVolume(float volume, int channel) {
    Music& music = m_music[channel];
    music.volume = std::clamp(volume, 0.f, 1.f);
    m_mixer->setGain(music.id, music.gain * music.volume);
}

bool AudioEngine::willPlayBackgroundMusic() {
    // Asking may itself open the device, and can hold up the caller for a second or so while the
    // sound server is slow to answer.
    return m_mixer->open();
}

void AudioEngine::unloadAllBackgroundMusic() {
    // The call looks up a channel that is already in the map, so nothing is inserted during the
    // loop.
    for (const auto& [channel, music] : m_music)
        stopBackgroundMusic(true, channel);
}

} // namespace mirel2d
