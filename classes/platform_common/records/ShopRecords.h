#pragma once

// What the player owns, and what waits in the mail box.

#include "platform_common/PCTime.h"

#include <cstdint>

#pragma pack(push, 1)

struct MOBILE_ITEM_DATA {
    int32_t itemCode;
    uint8_t unread4[4];
    int64_t count;   ///< 1 for an item that runs out
    UTCTime endTime; ///< of such an item
};
static_assert(sizeof(MOBILE_ITEM_DATA) == 24);

struct MAIL_DATA {
    int64_t mail_unique;
    uint8_t unread8[4];
    int32_t reward_id;
    uint8_t unread16[164];
    tagSYSTEMTIME recv_mail_date;
    tagSYSTEMTIME expire_date; ///< a year below 1900: never
};
static_assert(sizeof(MAIL_DATA) == 212);

#pragma pack(pop)
