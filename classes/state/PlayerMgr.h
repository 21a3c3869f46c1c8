#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/records/UserRecords.h"

#include <cstdint>

/// The choices of the player's last challenge, as positions in the lists of the game settings.
struct LastPlaySettings {
    std::uint8_t timeLimitIndex;
    std::uint8_t byoyomiCountIndex;
    std::uint8_t byoyomiSecondsIndex;
    std::uint8_t boardLineIndex;
    std::uint8_t playTimeIndex;

    bool operator==(const LastPlaySettings&) const = default;
};

/// The signed-in player and the stored settings.
/// Not built yet: nobody signs in, and there are no settings to load.
class PlayerMgr : public mirel2d::Ref, public cRefSingleton<PlayerMgr> {
public:
    void LoadSetting() {}

    /// All zero while nobody is signed in.
    const USERINFO_C& GetUserInfo() const { return m_userInfo; }
    /// Speed channels have their own.
    LastPlaySettings* GetPlaySetLastData();

private:
    USERINFO_C m_userInfo{};
    LastPlaySettings m_lastPlay{3, 1, 1, 2, 2};
    LastPlaySettings m_lastSpeedPlay{0, 1, 1, 2, 0};
};

inline PlayerMgr* GetPlayerMgr() {
    return PlayerMgr::sharedClass();
}
