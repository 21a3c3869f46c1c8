#include "mirel2d/audio/Mixer.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/storage/FileUtils.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <future>
#include <utility>
#include <vector>

namespace mirel2d {
namespace {

constexpr int kSampleRate = 44100;
constexpr int kBufferFrames = 512; // About 12 ms: a stone sounds when it is seen to land.
constexpr float kLowestPitch = 0.125f;
constexpr float kHighestPitch = 8;
constexpr std::chrono::milliseconds kLongestWait{300}; // A sound server that is back takes next to no time.
constexpr std::chrono::milliseconds kLongestWaitAtStartAndEnd{1000};

/// The device goes when the sound server ends, and does not come back with it.
std::atomic<bool> s_isLost = false;

/// What SDL chose at first. While the sound server is away, it would choose another one.
const char* s_driver = nullptr;

/// Counts where the environment names a server in the network. Each time that SDL 2.32 finds such a one away, it
/// leaves a thread and three open files behind.
int s_reopeningsLeft = 200;

/// Until it is ready, SDL_mixer belongs to another thread. It tells whether there is a device, or nothing once that
/// is closed. Never destroyed: the end of the game would wait for a sound server that never answers.
auto& s_work = *new std::future<std::optional<bool>>;

template <class Work>
void startWork(Work work) {
    s_work = std::async(std::launch::async, [work = std::move(work)] {
        const std::optional<bool> result = work();
        SDL_TLSCleanup(); // SDL does it for its own threads only.
        return result;
    });
}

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

/// Called on any thread.
int noteLostDevice(void*, SDL_Event* event) {
    if (event->type == SDL_AUDIODEVICEREMOVED && event->adevice.which != 0 && !event->adevice.iscapture)
        s_isLost = true;
    return 0;
}

bool openFirstDevice(size_t voices) {
    s_isLost = false;
    const bool hasDriver = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    if (hasDriver && hasSoundCard() && openDevice(voices)) {
        s_driver = SDL_GetCurrentAudioDriver();
        SDL_AddEventWatch(&noteLostDevice, nullptr);
        return true;
    }
    log("no sound: %s", SDL_GetError());
    if (hasDriver)
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return false;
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
    if (!finishWork() || !m_hasDevice.value_or(false))
        return;
    startWork([voices = m_voices] {
        SDL_DelEventWatch(&noteLostDevice, nullptr);
        Mix_CloseAudio();
        Mix_Quit();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return std::nullopt;
    });
    finishWork(kLongestWaitAtStartAndEnd);
}

bool Mixer::open() {
    if (!finishWork())
        return false;
    if (!m_hasDevice) {
        startWork([count = m_voices.size()] { return openFirstDevice(count); });
        if (!finishWork(kLongestWaitAtStartAndEnd))
            return false;
    }
    if (s_reopeningsLeft > 0 && s_isLost.exchange(false)) {
        if (const char* server = std::getenv("PULSE_SERVER"); server && !std::strstr(server, "unix:"))
            --s_reopeningsLeft;
        startWork([voices = std::exchange(m_voices, {})] {
            Mix_CloseAudio();
            // Since SDL 2.30, the connection is the driver's, and all devices share it.
            if (SDL_AudioInit(s_driver) != 0 || !openDevice(voices.size()))
                s_isLost = true;
            return true;
        });
        if (!finishWork(kLongestWait))
            return false;
    }
    return *m_hasDevice && !s_isLost;
}

/// False while another thread still needs SDL_mixer.
bool Mixer::finishWork(std::chrono::milliseconds patience) {
    if (!s_work.valid())
        return true;
    if (s_work.wait_for(patience) != std::future_status::ready)
        return false;
    m_hasDevice = s_work.get();
    return true;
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
