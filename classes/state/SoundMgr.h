#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

#include <map>
#include <string>

class CCZ4AudioHelper;

/// Ids up to 33 obey the setting "sound_effect", those from 240 to 248 "sound_move"; any other always plays.
enum SoundId {
    kSoundIntro = 1,
    kSoundCountdown = 2, ///< byo-yomi begins
    kSoundTwoMore = 3,   ///< periods left
    kSoundOneMore = 4,
    kSoundLose = 5,
    kSoundWin = 6,
    kSoundCelebrate = 7,
    kSoundTimeOut = 8,
    kSoundComfort = 9,
    kSoundSuccess = 10,
    kSoundFail = 11,
    kSoundCaptureOne = 12,
    kSoundCaptureTwo = 13,
    kSoundCaptureThree = 14,
    kSoundCaptureFew = 15,
    kSoundCaptureMany = 16,
    kSoundLastCount = 17,
    kSoundCountOne = 18, ///< the spoken numbers follow each other up to ten
    kSoundCountTen = 27,
    kSoundRoomIn = 28,
    kSoundTurn = 29,
    kSoundStart = 30,
    kSoundHello = 31,
    kSoundClick = 32,
    kSoundZoom = 34,
    kSoundStone = 241, ///< plus the setting "movetype"
    kSoundLastStone = 245,
    kSoundChipOne = 246,
    kSoundChipMany = 247,
};

/// The game's sounds by number. An id without a sound is logged.
class SoundMgr : public mirel2d::Ref, public cRefSingleton<SoundMgr> {
public:
    SoundMgr();
    ~SoundMgr() override;

    /// Fills the table and switches the sound on.
    void Init();
    void Load();
    CCZ4AudioHelper* getSharedAudioHelper() const { return m_audio; }

    void PlaySE(int id, bool loop = false);
    /// Whatever the settings say. Gives the effect's handle, or -1.
    int ForcePlaySE(int id, bool loop = false);
    /// A file, whatever the settings say.
    void PlaySE(const char* path, bool loop = false);
    /// Stops what was started last for the id.
    void StopSE(int id);
    void StopSE();

    /// The ids strictly between the two.
    void AllpreloadEffect(int low, int high);
    void AllunloadEffect(int low, int high);

private:
    struct Sound {
        std::string path;
        int handle = -1;
    };

    std::map<int, Sound> m_sounds;
    CCZ4AudioHelper* m_audio;
};

inline void ZeviPlaySound(int id, bool loop = false) {
    SoundMgr::sharedClass()->PlaySE(id, loop);
}
inline void ZeviForcePlaySound(int id, bool loop = false) {
    SoundMgr::sharedClass()->ForcePlaySE(id, loop);
}
inline void ZeviStopSound(int id) {
    SoundMgr::sharedClass()->StopSE(id);
}
