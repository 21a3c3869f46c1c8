#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace mirel2d {

class Mixer;

/// Sound effects, many at once, and background music on numbered channels. The sound device is opened when the
/// first sound is wanted; without one, nothing plays and nothing else changes.
class AudioEngine {
public:
    /// What a play gives in place of a sound's id when it could not start.
    static constexpr int kNoSound = -1;

    /// Hears of every effect that is asked for, with or without a device.
    static inline std::function<void(const std::string& file)> s_effectListener;

    static AudioEngine* getInstance();
    /// Stops everything and closes the device.
    static void end();

    /// `pitch` 2 plays twice as fast, `pan` goes from -1 (left) to 1, `gain` from 0 to 1.
    int playEffect(const std::string& file, bool loop = false, float pitch = 1, float pan = 0, float gain = 1);
    void pauseEffect(int id);
    void resumeEffect(int id);
    void stopEffect(int id);
    void pauseAllEffects();
    void resumeAllEffects();
    void stopAllEffects();
    void preloadEffect(const std::string& file);
    /// A sound that is playing plays to its end.
    void unloadEffect(const std::string& file);
    void unloadAllEffects();
    float getEffectsVolume() const { return m_effectsVolume; }
    void setEffectsVolume(float volume);

    /// The files of the effects that have not ended yet, oldest first.
    std::vector<std::string> playingEffects();

    bool preloadBackgroundMusic(const std::string& file, int channel);
    /// Replaces what the channel plays.
    int playBackgroundMusic(const std::string& file, bool loop, int channel, float gain = 1, float rate = 1);
    void stopBackgroundMusic(bool releaseData, int channel);
    void pauseBackgroundMusic(int channel);
    void resumeBackgroundMusic(int channel);
    void rewindBackgroundMusic(int channel);
    bool isBackgroundMusicPlaying(int channel);
    float getBackgroundMusicVolume(int channel);
    void setBackgroundMusicVolume(float volume, int channel);
    /// Whether there is a device to play it on.
    bool willPlayBackgroundMusic();
    void unloadAllBackgroundMusic();

private:
    struct Effect {
        std::string file;
        float gain;
    };

    struct Music {
        std::string file;
        bool loop = false;
        float gain = 1;
        float rate = 1;
        float volume = 1;
        int id = kNoSound;
    };

    AudioEngine();
    ~AudioEngine();

    void forgetEndedEffects();

    std::unique_ptr<Mixer> m_mixer;
    std::map<int, Effect> m_effects; ///< By id.
    std::map<int, Music> m_music;    ///< By channel.
    float m_effectsVolume = 1;
};

} // namespace mirel2d
