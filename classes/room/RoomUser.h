#pragma once

#include "Z4String.h"
#include "platform_common/records/UserRecords.h"

/// Somebody who is in an online room, to play or to watch.
struct RoomUser {
    void Clear() { *this = {}; }
    void SetNewUser(int slotNum, const ROOMUSERINFO_C& user) {
        *this = {user, slotNum, user.id.utf8(), user.nickname.utf8()};
    }

    ROOMUSERINFO_C m_info{};
    int m_slotNum = -1;
    Z4String m_id;
    Z4String m_nickName; ///< with its site prefix
};
