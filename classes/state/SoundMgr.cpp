/*
 * Plays the game's sounds by number through one shared audio helper. Load builds a table from id
 * to path; ForcePlaySE looks an id up there, starts the effect and keeps the handle that StopSE
 * needs. PlaySE stands in front of it and drops what the player's settings silence. The table is
 * empty until Init or Load has run, so before that an id is only logged.
 */
#include "state/SoundMgr.h"

#include "mirel2d/base/Log.h"
#include "state/PlayerMgr.h"
#include "z4render/CCZ4AudioHelper.h"

namespace {

/// The build makes the files from assets/sounds.txt.
constexpr std::pair<int, const char*> kSoundFiles[] = {
    {kSoundIntro, "Intro/IntroQuarvelin.mp3"},
    {kSoundCountdown, "COUNTDOWN.wav"},
    {kSoundTwoMore, "TWOMORE.wav"},
    {kSoundOneMore, "ONEMORE.wav"},
    {kSoundLose, "LOSE.wav"},
    {kSoundWin, "WIN.wav"},
    {kSoundCelebrate, "CELEBRATE.wav"},
    {kSoundTimeOut, "TIMEOUT.wav"},
    {kSoundComfort, "COMFORT.wav"},
    {kSoundSuccess, "soundsuccess.wav"},
    {kSoundFail, "soundfail.wav"},
    {kSoundCaptureOne, "stone_capture_one.wav"},
    {kSoundCaptureTwo, "stone_capture_two.wav"},
    {kSoundCaptureThree, "stone_capture_three.wav"},
    {kSoundCaptureFew, "stone_capture_few.wav"},
    {kSoundCaptureMany, "stone_capture_many.wav"},
    {kSoundLastCount, "LASTCOUNT.wav"},
    {kSoundRoomIn, "ROOMIN.wav"},
    {kSoundTurn, "TURN.wav"},
    {kSoundStart, "START.wav"},
    {kSoundHello, "HI.wav"},
    {kSoundClick, "CLICK.wav"},
    {kSoundZoom, "zoom.wav"},
    {kSoundStone, "STONE0.wav"},
    {kSoundStone + 1, "STONE2.wav"},
    {kSoundStone + 2, "STONE3.wav"},
    {kSoundStone + 3, "STONE4.wav"},
    {kSoundLastStone, "STONE1.wav"},
    {kSoundChipOne, "ChipOne.wav"},
    {kSoundChipMany, "ChipMany.wav"},
};

bool isSilenced(int id) {
    // The settings are read at every call, so a change counts from the next sound on. Id 34, the
    // zoom, lies in neither range and is never silenced.
    const PlayerSettings& settings = GetPlayerMgr()->settings;
    return (id >= 0 && id <= 33 && !settings.sound_effect) || (id >= 240 && id <= 248 && !settings.sound_move);
}

} // namespace

SoundMgr::SoundMgr() : m_audio(CCZ4AudioHelper::sharedHelper()) {}

SoundMgr::~SoundMgr() {
    m_audio->end();
}

void SoundMgr::Init() {
    m_audio->setEffectsVolume(1);
    Load();
    m_audio->setBGMOn(true);
    m_audio->setSEOn(true);
}

void SoundMgr::Load() {
    // emplace leaves an id that is already listed alone, so a second Load keeps the handles of
    // effects that are still running.
    const auto add = [&](int id, const std::string& file) { m_sounds.emplace(id, Sound{"Sound/" + file}); };
    for (const auto& [id, file] : kSoundFiles)
        add(id, file);
    // The file is named after the number spoken: id 18 gives "Sound/1.wav" and id 27
    // "Sound/10.wav".
    for (int id = kSoundCountOne; id <= kSoundCountTen; ++id)
        add(id, std::to_string(id - kSoundCountOne + 1) + ".wav");
}

void SoundMgr::PlaySE(int id, bool loop) {
    if (!isSilenced(id))
        ForcePlaySE(id, loop);
}

int SoundMgr::ForcePlaySE(int id, bool loop) {
    const auto found = m_sounds.find(id);
    if (found == m_sounds.end()) {
        mirel2d::log("Error Not Exist SE %d", id);
        return -1;
    }
    found->second.handle = m_audio->playEffect(found->second.path, loop);
    return found->second.handle;
}

void SoundMgr::PlaySE(const char* path, bool loop) {
    // The handle is dropped, so StopSE(id) cannot end such a sound; StopSE() can.
    if (path)
        m_audio->playEffect(path, loop);
}

void SoundMgr::StopSE(int id) {
    if (const auto found = m_sounds.find(id); found != m_sounds.end())
        m_audio->stopEffect(found->second.handle);
}

void SoundMgr::StopSE() {
    m_audio->stopAllEffects();
}

void SoundMgr::AllpreloadEffect(int low, int high) {
    // upper_bound starts behind `low` itself: 240 and 248 take the ids 241 to 247.
    for (auto sound = m_sounds.upper_bound(low); sound != m_sounds.end() && sound->first < high; ++sound)
        m_audio->preloadEffect(sound->second.path);
}

void SoundMgr::AllunloadEffect(int low, int high) {
    for (auto sound = m_sounds.upper_bound(low); sound != m_sounds.end() && sound->first < high; ++sound)
        m_audio->unloadEffect(sound->second.path);
}
