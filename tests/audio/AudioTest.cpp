/*
 * Plays short waves through the game's audio helper and sound manager into SDL's disk driver, and
 * then reads back what was recorded. Each wave keeps one level, so a level in the recording tells
 * which sounds were mixed and how loudly, and its number of frames tells for how long. The engine
 * is shared by the whole process and takes its device from the environment, so a test ends it
 * before it reads the recording or changes the driver.
 */
#include "mirel2d/audio/AudioEngine.h"
#include "state/SoundMgr.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"
#include "z4/file/Z4FileUtils.h"
#include "z4render/CCZ4AudioHelper.h"

#include <SDL.h>
#include <gmock/gmock.h>

#include <map>
#include <thread>

using mirel2d::AudioEngine;
using testing::ElementsAre;

namespace {

constexpr int kFrames = 4410;
// Eighths of it are whole numbers, so the mixed levels can be compared exactly: 7/8 is 7000.
constexpr int16_t kLevel = 8000;

// Joins the raw bytes without padding. The type of an argument sets its width, so an int gives
// four bytes and an int16_t two.
template <class... Fields>
std::string bytesOf(Fields... fields) {
    return (std::string(reinterpret_cast<const char*>(&fields), sizeof fields) + ...);
}

/// A tenth of a second at one level, in the device's own format.
std::string steadyWave() {
    // The first size leaves out its own eight bytes: 36 of the remaining header and 4410 * 4 =
    // 17640 of samples make 17676. A frame has four bytes, two channels of 16 bits.
    std::string wave = "RIFF" + bytesOf(36 + kFrames * 4) + "WAVEfmt " +
                       bytesOf(16, int16_t{1}, int16_t{2}, 44100, 44100 * 4, int16_t{4}, int16_t{16}) + "data" +
                       bytesOf(kFrames * 4);
    for (int i = 0; i < kFrames; ++i)
        wave += bytesOf(kLevel, kLevel);
    return wave;
}

/// The device is a file, so that a test can hear.
struct Audio : testing::Test {
    Audio() {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        recordTo("heard");
    }
    // Without this the next test would go on with this one's engine and device.
    ~Audio() override { AudioEngine::end(); }

    void recordTo(const std::string& file) { setenv("SDL_DISKAUDIOFILE", (home.path() + file).c_str(), 1); }

    // Looped effects must be stopped first, or this never returns. Music is not waited for.
    static void hearEffectsOut() {
        while (!AudioEngine::getInstance()->playingEffects().empty())
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }

    /// For each level above silence, the number of frames that had it.
    std::map<int, int> heard() {
        // The engine has to end before the file is read, so that the recording is complete.
        hearEffectsOut();
        AudioEngine::end();
        const std::string bytes = home.read("heard");
        std::map<int, int> levels;
        // Takes the first channel of each frame, as both are alike. The low byte is made unsigned,
        // or its sign would spill over the high one: 0x40 and 0x1F give 64 + 7936 = 8000.
        for (size_t at = 0; at + 4 <= bytes.size(); at += 4)
            ++levels[static_cast<uint8_t>(bytes[at]) | bytes[at + 1] << 8];
        // How much silence is recorded depends on timing, so it is not counted.
        levels.erase(0);
        return levels;
    }

    // Comes before `stone`, whose initialiser writes into this folder.
    TempHome home;
    std::string stone = home.write("stone.wav", steadyWave());
    CCZ4AudioHelper helper;
};

TEST_F(Audio, SpeedGainAndVolumeShapeWhatIsHeard) {
    // A gain of 2 is held to 1, so the level stays at 8000.
    helper.playEffect(stone, false, 2);
    EXPECT_EQ(heard(), (std::map<int, int>{{kLevel, kFrames}}));

    helper.setSpeed(2);
    helper.setEffectsVolume(0.5f);
    EXPECT_EQ(helper.getEffectsVolume(), 0.5f);
    // Half the gain at half the volume gives 8000 / 4 = 2000, and double speed leaves 2205 of 4410
    // frames. Unloading right afterwards must not cut the sound short.
    helper.playEffect(stone, false, 0.5f);
    helper.unloadAllEffects();
    EXPECT_EQ(heard(), (std::map<int, int>{{kLevel / 4, kFrames / 2}}));
}

TEST_F(Audio, EffectsAndMusicAreSwitchedAndStoppedApart) {
    EXPECT_EQ(helper.playBackgroundMusic(stone, true, 1), -1);
    helper.setBGMOn(true);
    EXPECT_NE(helper.playBackgroundMusic(stone, true, 1), -1);

    const std::string clock = home.write("clock.wav", steadyWave());
    const int first = helper.playEffect(stone, true);
    helper.playEffect(clock, true);
    EXPECT_THAT(AudioEngine::getInstance()->playingEffects(), ElementsAre(stone, clock));
    helper.stopEffect(first);
    // Switching effects off refuses new ones but lets the clock go on, which is why it is still
    // listed below.
    helper.setSEOn(false);
    EXPECT_EQ(helper.playEffect(stone), -1);
    EXPECT_THAT(AudioEngine::getInstance()->playingEffects(), ElementsAre(clock));

    helper.stopAllEffects();
    EXPECT_THAT(AudioEngine::getInstance()->playingEffects(), ElementsAre());
    EXPECT_TRUE(helper.isBackgroundMusicPlaying(1));
    EXPECT_FALSE(helper.isBackgroundMusicPlaying(0));
}

TEST_F(Audio, MusicPausesAndGoesOnMoreQuietly) {
    helper.setBGMOn(true);
    helper.playBackgroundMusic(stone, true, 1);
    SDL_Delay(2); // SDL_mixer keeps the time at which a pause began, and 0, SDL's first millisecond, means none
    helper.pauseBackgroundMusic(1);
    EXPECT_FALSE(helper.isBackgroundMusicPlaying(1));
    helper.playEffect(stone, false, 0.25f);
    hearEffectsOut();
    helper.setBackgroundMusicVolume(0.5f, 1);
    EXPECT_EQ(helper.getBackgroundMusicVolume(1), 0.5f);
    helper.resumeBackgroundMusic(1);
    EXPECT_TRUE(helper.isBackgroundMusicPlaying(1));
    helper.playEffect(stone, false, 0.25f);
    std::map<int, int> levels = heard();
    // The paused music must add nothing, so the first effect is heard at 2000. The second lies on
    // music at half volume, which gives 2000 + 4000 = 6000.
    EXPECT_EQ(levels[kLevel / 4], kFrames) << "the effect alone";
    EXPECT_EQ(levels[kLevel / 4 + kLevel / 2], kFrames) << "with the music";
}

TEST_F(Audio, EffectsPauseOneByOneOrAllTogether) {
    // A second file, so that `strike` can wait for this name alone while the stones loop on.
    const std::string clock = home.write("clock.wav", steadyWave());
    const auto strike = [&] {
        helper.playEffect(clock, false, 0.5f);
        while (std::ranges::count(AudioEngine::getInstance()->playingEffects(), clock) > 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    };
    const int low = helper.playEffect(stone, true, 0.125f);
    helper.playEffect(stone, true, 0.25f);
    strike();
    helper.pauseEffect(low);
    strike();
    helper.pauseAllEffects();
    strike();
    helper.resumeEffect(low);
    strike();
    helper.resumeAllEffects();
    strike();
    helper.stopAllEffects();
    std::map<int, int> levels = heard();
    // The clock gives 4000, the low stone 1000 and the other 2000. The first and the last strike
    // meet all three at 7000, hence twice the frames. Between strikes the stones alone reach at
    // most 3000, which is none of the levels counted here.
    EXPECT_EQ(levels[kLevel * 7 / 8], 2 * kFrames) << "all, before and after";
    EXPECT_EQ(levels[kLevel * 6 / 8], kFrames) << "without the low one";
    EXPECT_EQ(levels[kLevel * 4 / 8], kFrames) << "the clock alone";
    EXPECT_EQ(levels[kLevel * 5 / 8], kFrames) << "with the low one";
}

TEST_F(Audio, SoundsThatAreLoadedAheadNeedTheirFilesNoMore) {
    Z4FileUtils::AddSearchPath(home.path());
    const auto writeSounds = [&](const std::string& content) {
        for (const char* name : {"STONE0", "STONE2", "STONE3", "STONE4"})
            home.write("Sound/" + std::string(name) + ".wav", content);
    };
    writeSounds(steadyWave());
    SoundMgr* sounds = SoundMgr::sharedClass();
    sounds->Init();
    sounds->AllpreloadEffect(kSoundStone, kSoundStone + 3);
    // With the files emptied, a sound that still plays must come from memory.
    writeSounds("");
    const auto heardStones = [&] {
        std::string stones;
        for (int stone = 0; stone < 4; ++stone)
            stones += sounds->ForcePlaySE(kSoundStone + stone) < 0 ? '-' : '+';
        return stones;
    };
    EXPECT_EQ(heardStones(), "-++-") << "those between the two ids";
    // Both ends are left out here too, so this unloads the second stone and leaves the third.
    sounds->AllunloadEffect(kSoundStone, kSoundStone + 2);
    EXPECT_EQ(heardStones(), "--+-");
    SoundMgr::purgeSharedClass();
    // The search path belongs to the whole process and would outlast the test's folder.
    Z4FileUtils::RemoveSearchPath(home.path());
}

TEST_F(Audio, MusicIsLoadedAheadAndBeginsAgainUntilItIsUnloaded) {
    EXPECT_TRUE(helper.willPlayBackgroundMusic());
    EXPECT_TRUE(helper.preloadBackgroundMusic(stone, 1));
    // Beginning again after a stop therefore has to use what was loaded ahead.
    home.write("stone.wav", "");
    helper.setBGMOn(true);
    helper.playBackgroundMusic(stone, true, 1);
    helper.stopBackgroundMusic(false, 1);
    EXPECT_FALSE(helper.isBackgroundMusicPlaying(1));
    helper.rewindBackgroundMusic(1);
    EXPECT_TRUE(helper.isBackgroundMusicPlaying(1));

    helper.unloadAllBackgroundMusic();
    EXPECT_FALSE(helper.isBackgroundMusicPlaying(1));
    // Once unloaded, the music would have to come from the file, which is now empty.
    EXPECT_EQ(helper.playBackgroundMusic(stone, true, 1), -1);
}

TEST_F(Audio, BrokenFilesAndAMissingDeviceAreOnlySilent) {
    const LogCapture log;
    // Twenty bytes reach as far as the length of the format part, and nothing of the format itself
    // follows.
    const std::string broken = home.write("broken.wav", steadyWave().substr(0, 20));
    EXPECT_EQ(helper.playEffect("Sound/none.wav"), -1);
    EXPECT_EQ(helper.playEffect(broken), -1);
    EXPECT_EQ(helper.playEffect(broken), -1);
    // The file is tried twice, yet the log tells of it once.
    EXPECT_EQ(log.count("broken.wav"), 1);

    // Ends the open device, so that the next sound has to look for one under the new driver name.
    helper.end();
    setenv("SDL_AUDIODRIVER", "none", 1);
    EXPECT_EQ(helper.playEffect(stone), -1);
    EXPECT_EQ(helper.playEffect(stone), -1);
    EXPECT_FALSE(helper.willPlayBackgroundMusic());
    EXPECT_EQ(log.count("no sound"), 1);
}

TEST_F(Audio, ANewDeviceTakesThePlaceOfOneThatWasLost) {
    const int before = helper.playEffect(stone);
    SDL_Event lost{};
    lost.type = SDL_AUDIODEVICEREMOVED;
    lost.adevice.which = 2;
    SDL_PushEvent(&lost);
    // The replacement cannot open its file in a folder that does not exist, so the first attempt
    // after the loss fails.
    recordTo("no-such-folder/heard");
    EXPECT_EQ(helper.playEffect(stone), -1);
    EXPECT_THAT(AudioEngine::getInstance()->playingEffects(), ElementsAre());
    recordTo("heard");
    // Ids go on rising across devices, so an old id cannot mean a new sound.
    EXPECT_GT(helper.playEffect(stone), before);
    EXPECT_EQ(heard(), (std::map<int, int>{{kLevel, kFrames}}));
}

} // namespace
