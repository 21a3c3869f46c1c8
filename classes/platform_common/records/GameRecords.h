#pragma once

// A game from its start to its result. Members named unread and their offset travel but mean nothing to the client.

#include "platform_common/records/UserName.h"
#include "platform_common/records/UserRecords.h"

#include <cstdint>
#include <optional>

/// The lines of the board that the records are laid out for, whatever the game is played on.
inline constexpr int kWireBoardLines = 19;

#pragma pack(push, 1)

/// Who owns each point, as owner[x][y]: positive black, negative white; the size is the certainty in hundredths.
struct ScoreMap {
    int8_t owner[kWireBoardLines][kWireBoardLines];
};
static_assert(sizeof(ScoreMap) == 361);

/// The head of every request that a player makes about the game.
struct BDCLNT {
    int32_t roomState;
    int32_t roomNum;
    int32_t userNum;
    int32_t roomUserIndex; ///< 0 when the player is not in the room's list
    UserName id;
    UserName nickname;
    int32_t ownerRoomUserIndex; ///< 0 when the owner is not in the room
    UserName ownerId;
    uint8_t unread140[16];
};
static_assert(sizeof(BDCLNT) == 156);

/// One player's clock.
struct GamerTime {
    uint8_t unread0[3];
    uint8_t isRunning;
    uint8_t unread4;
    uint8_t isInByoyomi;
    uint8_t unread6[2];
    int32_t secondsLeft; ///< of the current period
    int16_t moveCount;
    int16_t byoyomiCount;
    int16_t byoyomiSeconds;
    uint8_t unread18[2];
    uint8_t rankingState; ///< the change of the rating is shown while this is below 3 for both players
    uint8_t unread21[2];
};
static_assert(sizeof(GamerTime) == 23);

/// A move. The server fills in the move number and the times and sends it to everybody in the room.
struct BDSENDTURN {
    /// Coordinates from 0; colour 1 black, 2 white.
    struct Stone {
        int x, y, colour;
        bool operator==(const Stone&) const = default;
    };

    uint16_t userNum;
    uint16_t roomNum;
    uint16_t roomUserIndex;
    uint16_t moveNum;
    int32_t nextSecondsLeft;
    UserName nextId; ///< whose turn begins; a move without it is ignored
    GamerTime blackTime;
    GamerTime whiteTime;
    uint8_t wireColour; ///< 0 black, 1 white
    uint8_t wireX;      ///< from 1
    uint8_t wireY;
    uint8_t unread101[3];

    /// Nothing when the record names no point of the board or no colour.
    std::optional<Stone> stone() const;
    void setStone(const Stone& stone);
};
static_assert(sizeof(BDSENDTURN) == 104);

/// A pass, or a player's time running low.
struct BDPASS {
    int32_t roomNum;
    uint8_t unread4[48];
    UserName name;
    int32_t periodsLeft;
    uint8_t unread96[4];
    UserName nextId; ///< whose turn begins, or whose clock is meant
    int32_t nextSecondsLeft;
    GamerTime blackTime;
    GamerTime whiteTime;

    /// The string-table key of a time limit's notice, a format of name and periods; null for none.
    const char* timeLimitTextKey() const;
};
static_assert(sizeof(BDPASS) == 190);

/// The user that a notice is about, and the one it is meant for.
struct BDUSER {
    int32_t roomNum;
    uint8_t unread4[4];
    UserName id;
    UserName nickname;
    uint8_t unread88[4];
    UserName addresseeId;
    int32_t secondsLeft;
};
static_assert(sizeof(BDUSER) == 136);

/// News about a player's rank.
struct SPECIALMESS {
    enum Kind : int32_t { kPromoted = 0, kDemoted = 1 };

    UserName nickname;
    int32_t rank;
    int32_t kind;

    /// The string-table key of the notice, a format of nickname and rank text; null for an unknown kind.
    const char* textKey() const;
};
static_assert(sizeof(SPECIALMESS) == 48);

/// A game starts.
struct ZURIV {
    int32_t roomNum;
    uint8_t unread4[4];
    uint8_t handicap;
    USERINFO_C black;
    USERINFO_C white;
    GamerTime blackTime; ///< also the game's time setting
    GamerTime whiteTime;
};
static_assert(sizeof(ZURIV) == 1321);

/// The players of a game that is already running.
struct ROOMGAMERINFO {
    int32_t blackRoomUserIndex;
    int32_t whiteRoomUserIndex;
    USERINFO_C black;
    USERINFO_C white;
    GamerTime blackTime;
    GamerTime whiteTime;
};
static_assert(sizeof(ROOMGAMERINFO) == 1320);

/// A game has ended.
struct BDENDGAME {
    static constexpr int32_t kBlackWon = 1;
    static constexpr int32_t kByCounting = 4;

    int32_t roomNum;
    int32_t winner;
    int32_t endKind;
    int64_t moneyMoved;
    uint8_t unread20[8];
    UserName blackId; ///< despite their names, these two hold nicknames
    UserName whiteId;
    GamerTime blackTime;
    GamerTime whiteTime;
    int32_t blackRankingPoints; ///< the new ratings on 9 × 9
    int32_t whiteRankingPoints;
    uint8_t unread162[8];
    int64_t whiteMoney;
    ScoreMap territory;
    int32_t blackTenths;
    int32_t whiteTenths;

    const UserName& winnerId() const { return winner == kBlackWon ? blackId : whiteId; }
    /// By how many tenths of a point a counted game was won.
    int64_t marginTenths() const;
};
static_assert(sizeof(BDENDGAME) == 547);

/// Who asks whom for another game.
struct CLINET_REMATCH_DATAINFO {
    UserName challengerId;
    UserName challengerNickname;
    UserName targetId;
};
static_assert(sizeof(CLINET_REMATCH_DATAINFO) == 120);

/// A player of a live match.
struct LiveMatchPlayer {
    uint8_t rank;
    uint8_t unread1;
    uint8_t nation;
    uint8_t unread3[41];
    UserName nickname;
    uint8_t unread84[40];
};
static_assert(sizeof(LiveMatchPlayer) == 124);

/// A count or an estimate of a position.
struct CALCRESULT2 {
    int32_t blackTerritory;
    int32_t whiteTerritory;
    int32_t blackDead;
    int32_t whiteDead;
    ScoreMap scoreMap;
    int16_t blackLeadTenths;
};
static_assert(sizeof(CALCRESULT2) == 379);

/// A commentator's words on one move of a live match.
struct LIVEMATCH_GUIDEINFO {
    uint16_t moveNum;
    uint8_t unread2[2];
    uint16_t value;
    uint8_t unread6[2];
    FixedUtf16<128> text;
};
static_assert(sizeof(LIVEMATCH_GUIDEINFO) == 264);

#pragma pack(pop)
