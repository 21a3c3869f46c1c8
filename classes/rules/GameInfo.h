#pragma once

#include "rules/Stone.h"
#include "z4/text/TextView.h"

#include <cstdint>
#include <string>
#include <string_view>

class CSgf;

// What a record says about its game, as it goes in and as it comes out. Ranks are the numbers of Rank.h.

/// What sort of game ("daeguk") it is.
enum DaegukKind : int {
    DAEGUK_REGULAR = 0, ///< As is every number not named here.
    DAEGUK_FRIENDLY = 1,
    DAEGUK_BETTING = 2,
};

struct tagTIME_INFO {
    int mainTime = 0;
    int overtimeSecond = 0; ///< In online games, the seconds of a period.
    int overtimeFirst = 0;  ///< In online games, the number of periods.
};

struct RecordedPlayer {
    std::string id;
    std::string nick;
    int rank = 0;
};

/// What a new record starts with.
struct tagSGFINIT_INFO {
    RecordedPlayer black{};
    RecordedPlayer white{};
    int kind = DAEGUK_REGULAR; ///< A `DaegukKind`.
    int lines = 0;
    int handicap = 0;
    float komi = 0;
    tagTIME_INFO time{};
    std::int64_t date = 0; ///< Seconds since 1970; 0 for none.
};

/// For the screens. What the record does not say is left as it was.
struct tagGAME_INFO {
    char16_t blackId[20]{};
    char16_t whiteId[20]{};
    int blackRank = 0;
    int whiteRank = 0;
    int handicap = 0;
    float komi = 0;
    char16_t blackNick[20]{};
    char16_t whiteNick[20]{};
    char16_t blackRankText[20]{};
    char16_t whiteRankText[20]{};
    unsigned resultReason = 0; ///< A `ResultReason`.
    unsigned resultWinner = 0;
    unsigned resultScore = 0; ///< In tenths of a point.
    tagTIME_INFO time{};
    char16_t date[64]{};
    char16_t gameName[256]{};
};

/// Empties the record and notes all of this in its first node, with the stones of a handicap.
void StartRecord(CSgf& record, const tagSGFINIT_INFO& info);
/// The same for a game in progress: its size and its stones stay.
void ChangeGameInfo(CSgf& record, const tagSGFINIT_INFO& info);

/// The colour that the record gives the player of that nickname: white if it is both players', and STONE_EMPTY if
/// it is neither's. Screens ask for it in every frame, so it takes no longer late in a game.
eStone GetColourOf(const CSgf& record, Utf8View nickname);

// These read from the node shown back to the first.

/// All but the handicap and the komi, which the board knows.
void ReadGameInfo(const CSgf& record, tagGAME_INFO& out);
/// Returns how many numbers the overtime had. Writes nothing unless the record gives main time and overtime.
int GetTimeInfo(const CSgf& record, tagTIME_INFO& out);
DaegukKind GetDaegukKind(const CSgf& record);

struct PlayerName {
    std::string_view id;
    std::string_view nick;
};
/// Splits a record's "id#N:nickname"; a plain name is both.
PlayerName GetIDName(Utf8View text);
