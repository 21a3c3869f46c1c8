#pragma once

#include "Z4String.h"
#include "platform_common/records/GameRecords.h"

struct RecordedPlayer;

/// One of a room's two seats.
struct GameUser {
    static constexpr int kFreeSeat = -1;

    void Clear() { *this = {}; }
    /// The clock starts out all zero.
    void SetNewPlayer(int seatNum, const USERINFO_C& user) {
        *this = {seatNum, user, {}, user.id.utf8(), user.nickname.utf8()};
    }
    RecordedPlayer InRecord() const;
    bool IsSet() const { return m_seatNum != kFreeSeat; }

    int m_seatNum = kFreeSeat; ///< the player's slot in the room
    USERINFO_C m_userInfo{};
    GamerTime m_time{};
    Z4String m_id;
    Z4String m_nickName; ///< with its site prefix
};
