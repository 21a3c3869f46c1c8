#pragma once

// The entries of the two lists of game records.

#include "platform_common/records/SystemTime.h"
#include "platform_common/records/UserName.h"

#include <cstdint>

/// The most entries that a page of either list holds.
inline constexpr int kGiboPageSize = 22;

#pragma pack(push, 1)

/// The record (gibo) of a game that the player took part in.
struct GIBOLIST {
    struct Player {
        UserName id;
        UserName nickname; ///< may carry a site prefix
        int16_t rank;
    };

    int32_t number;
    tagSYSTEMTIME date;
    Player black;
    Player white;
    int16_t handicap;
    int16_t moves;
    FixedUtf16<46> result; ///< in words, shown as it is
    int32_t boardSize;
};
static_assert(sizeof(GIBOLIST) == 284);

/// A game between professionals.
struct PROGIBOLIST {
    struct Player {
        FixedUtf16<32> name;
        FixedUtf16<4> rank; ///< as SGF writes it: "9d"
    };

    int32_t number; ///< names the file on the record server
    FixedUtf16<64> date;
    Player black;
    Player white;
    FixedUtf16<128> contest;
    int16_t moves;
    FixedUtf16<48> result; ///< as SGF writes it: "B+R"
};
static_assert(sizeof(PROGIBOLIST) == 630);

#pragma pack(pop)
