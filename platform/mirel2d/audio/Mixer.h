#pragma once

#include <array>
#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace mirel2d {

/// The sound device and the decoded files. Every sound started has an id of its own; an id that has ended, or never
/// was, is ignored.
class Mixer {
public:
    struct Manner {
        bool loop = false;
        float pitch = 1;
        float pan = 0;
        float gain = 1;
    };

    Mixer() = default;
    Mixer(const Mixer&) = delete;
    ~Mixer();

    /// Whether there is a device. It is looked for once, and again when it was lost. Until a slow one is ready,
    /// there is none.
    bool open();

    /// A file that cannot be decoded is logged once.
    bool load(const std::string& file);
    void unload(const std::string& file) { m_sounds.erase(file); }
    void unloadAll() { m_sounds.clear(); }

    std::optional<int> play(const std::string& file, const Manner& manner);
    void pause(int id);
    void resume(int id);
    void stop(int id);
    void setGain(int id, float gain);
    bool hasEnded(int id) const { return !voiceOf(id); }
    bool isPaused(int id) const;

private:
    struct Sound;

    struct Voice {
        int id = 0;
        std::shared_ptr<Sound> sound; ///< Kept from being freed while the device reads it.
    };

    std::optional<int> voiceOf(int id) const;

    bool finishWork(std::chrono::milliseconds patience = {});

    std::optional<bool> m_hasDevice;
    std::map<std::string, std::shared_ptr<Sound>> m_sounds; ///< Null for a file that failed.
    std::array<Voice, 32> m_voices;
    int m_lastId = 0;
};

} // namespace mirel2d
