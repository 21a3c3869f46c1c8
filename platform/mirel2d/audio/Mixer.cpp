#include "mirel2d/audio/Mixer.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/storage/FileUtils.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace mirel2d {
namespace {

constexpr int kSampleRate = 44100;
constexpr int kBufferFrames = 512; // About 12 ms: a stone sounds when it is seen to land.
constexpr float kLowestPitch = 0.125f;
constexpr float kHighestPitch = 8;

using Frame = std::array<int16_t, 2>;

std::vector<Frame> decode(const std::string& file) {
    Mix_Chunk* chunk = Mix_LoadWAV(FileUtils::fullPathForFilename(file).c_str());
    if (!chunk)
        return {};
    const auto* first = reinterpret_cast<const Frame*>(chunk->abuf);
    std::vector<Frame> frames(first, first + chunk->alen / sizeof(Frame));
    Mix_FreeChunk(chunk);
    return frames;
}

std::vector<Frame> resampled(const std::vector<Frame>& source, double pitch) {
    std::vector<Frame> result(static_cast<size_t>(std::ceil(source.size() / pitch)));
    const size_t last = source.size() - 1;
    for (size_t i = 0; i < result.size(); ++i) {
        const double position = i * pitch;
        const size_t before = std::min(static_cast<size_t>(position), last);
        const size_t after = std::min(before + 1, last);
        for (size_t side = 0; side < 2; ++side)
            result[i][side] =
                static_cast<int16_t>(std::lerp(source[before][side], source[after][side], position - before));
    }
    return result;
}

/// To open one that is not there would cost the user eight lines about it.
bool hasSoundCard() {
    if (SDL_GetNumAudioDevices(0) != 0)
        return true;
    SDL_SetError("there is no sound card");
    return false;
}

bool openDevice(size_t voices) {
    if (Mix_OpenAudioDevice(kSampleRate, AUDIO_S16SYS, 2, kBufferFrames, nullptr, 0) != 0)
        return false;
    Mix_AllocateChannels(static_cast<int>(voices));
    return true;
}

/// The device goes when the sound server ends, and does not come back with it. Called on any thread.
int noteLostDevice(void* isLost, SDL_Event* event) {
    if (event->type == SDL_AUDIODEVICEREMOVED && event->adevice.which != 0 && !event->adevice.iscapture)
        *static_cast<std::atomic<bool>*>(isLost) = true;
    return 0;
}

int mixerVolume(float gain) {
    return static_cast<int>(std::lround(std::clamp(gain, 0.f, 1.f) * MIX_MAX_VOLUME));
}

} // namespace

struct Mixer::Sound {
    explicit Sound(std::vector<Frame> samples)
        : frames(std::move(samples)), chunk{0, reinterpret_cast<Uint8*>(frames.data()),
                                            static_cast<Uint32>(frames.size() * sizeof(Frame)), MIX_MAX_VOLUME} {}

    std::vector<Frame> frames;
    Mix_Chunk chunk;
};

Mixer::~Mixer() {
    if (!m_hasDevice.value_or(false))
        return;
    SDL_DelEventWatch(&noteLostDevice, &m_isLost);
    Mix_CloseAudio();
    Mix_Quit();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool Mixer::open() {
    if (!m_hasDevice) {
        const bool hasDriver = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
        m_hasDevice = hasDriver && hasSoundCard() && openDevice(m_voices.size());
        if (*m_hasDevice) {
            SDL_AddEventWatch(&noteLostDevice, &m_isLost);
        } else {
            log("no sound: %s", SDL_GetError());
            if (hasDriver)
                SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
    }
    if (m_isLost)
        reopen();
    return *m_hasDevice && !m_isLost;
}

/// Fails until the sound server is back, which takes next to no time.
void Mixer::reopen() {
    m_isLost = false;
    Mix_CloseAudio();
    if (!openDevice(m_voices.size()))
        m_isLost = true;
}

bool Mixer::load(const std::string& file) {
    if (!open())
        return false;
    const auto [entry, isNew] = m_sounds.try_emplace(file);
    if (isNew) {
        if (std::vector<Frame> frames = decode(file); !frames.empty())
            entry->second = std::make_shared<Sound>(std::move(frames));
        else
            log("%s: missing, or not a sound", file.c_str());
    }
    return entry->second != nullptr;
}

std::optional<int> Mixer::play(const std::string& file, const Manner& manner) {
    if (!load(file))
        return std::nullopt;
    const int voice = Mix_GroupAvailable(-1);
    if (voice < 0)
        return std::nullopt;

    std::shared_ptr<Sound> sound = m_sounds[file];
    if (manner.pitch > 0 && manner.pitch != 1)
        sound = std::make_shared<Sound>(
            resampled(sound->frames, std::clamp(manner.pitch, kLowestPitch, kHighestPitch)));

    const auto loudness = [](float away) { return static_cast<Uint8>(255 * (1 - std::clamp(away, 0.f, 1.f))); };
    Mix_SetPanning(voice, loudness(manner.pan), loudness(-manner.pan));
    Mix_Volume(voice, mixerVolume(manner.gain));
    if (Mix_PlayChannel(voice, &sound->chunk, manner.loop ? -1 : 0) < 0)
        return std::nullopt;
    m_voices[voice] = {++m_lastId, std::move(sound)};
    return m_lastId;
}

void Mixer::pause(int id) {
    if (const auto voice = voiceOf(id))
        Mix_Pause(*voice);
}

void Mixer::resume(int id) {
    if (const auto voice = voiceOf(id))
        Mix_Resume(*voice);
}

void Mixer::stop(int id) {
    if (const auto voice = voiceOf(id))
        Mix_HaltChannel(*voice);
}

void Mixer::setGain(int id, float gain) {
    if (const auto voice = voiceOf(id))
        Mix_Volume(*voice, mixerVolume(gain));
}

bool Mixer::isPaused(int id) const {
    const auto voice = voiceOf(id);
    return voice && Mix_Paused(*voice);
}

std::optional<int> Mixer::voiceOf(int id) const {
    for (int voice = 0; voice < static_cast<int>(m_voices.size()); ++voice)
        if (m_voices[voice].sound && m_voices[voice].id == id && Mix_Playing(voice))
            return voice;
    return std::nullopt;
}

} // namespace mirel2d
