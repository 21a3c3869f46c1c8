#pragma once

#include <string>

/// The framework's one way to sound: it finds patched files first, obeys the two switches and applies the speed.
/// A play gives the sound's id, or -1 when it is switched off or the file is missing.
class CCZ4AudioHelper {
public:
    static CCZ4AudioHelper* sharedHelper();

    bool getBGMOn() const { return m_bgmOn; }
    void setBGMOn(bool on) { m_bgmOn = on; }
    bool getSEOn() const { return m_effectsOn; }
    void setSEOn(bool on) { m_effectsOn = on; }
    /// Multiplies the pitch of every sound started from now on.
    float getSpeed() const { return m_speed; }
    void setSpeed(float speed) { m_speed = speed; }

    void end();
    /// Sounds are plain files here, so there is no archive to name.
    void setResource(const std::string& /*path*/) {}

    int playEffect(const std::string& path, bool loop = false, float gain = 1, float pitch = 1);
    void pauseEffect(int id);
    void pauseAllEffects();
    void resumeEffect(int id);
    void resumeAllEffects();
    void stopEffect(int id);
    void stopAllEffects();
    void preloadEffect(const std::string& path);
    void unloadEffect(const std::string& path);
    void unloadAllEffects();
    float getEffectsVolume() const;
    void setEffectsVolume(float volume);

    bool preloadBackgroundMusic(const std::string& path, int channel);
    int playBackgroundMusic(const std::string& path, bool loop, int channel, float gain = 1, float rate = 1);
    void stopBackgroundMusic(bool releaseData, int channel);
    void pauseBackgroundMusic(int channel);
    void resumeBackgroundMusic(int channel);
    void rewindBackgroundMusic(int channel);
    bool isBackgroundMusicPlaying(int channel) const;
    float getBackgroundMusicVolume(int channel) const;
    void setBackgroundMusicVolume(float volume, int channel);
    bool willPlayBackgroundMusic() const;
    void unloadAllBackgroundMusic();

private:
    bool m_bgmOn = false;
    bool m_effectsOn = true;
    float m_speed = 1;
};
