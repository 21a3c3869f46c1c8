#pragma once

#include "platform_common/MatchBoard.h"
#include "platform_common/records/ChallengeRecords.h"
#include "rules/Stone.h"

#include <cstdint>
#include <optional>

namespace server {

class Account;

/// Numbered as on the wire.
enum class GameKind : uint8_t {
    Graded = kGradedGame,
    Friendly = kFriendlyGame,
    ForMoney = kBettingGame,
    Rating = BD_RULE::kNineLineRankingGame,
};

struct TimeControl {
    int mainSeconds = 600;
    int periods = 3;
    int periodSeconds = 30;

    bool operator==(const TimeControl&) const = default;
};

/// What a game is played under. The defaults are an even game on the full board.
struct Terms {
    static constexpr int kNoKomi = 0;
    static constexpr int kUsualKomi = 1;

    GameKind kind = GameKind::Graded;
    int lines = kMaxBoardLines;
    int handicap = 0;           ///< None, or two stones and more.
    int komiIndex = kUsualKomi; ///< Into the table of GameTerms.h.
    TimeControl time = {};
    int64_t stake = 0;
    bool forbidsHints = false;
    bool forbidsEstimates = false;

    /// Those of a challenge; nothing when it names what the tables do not have.
    static std::optional<Terms> of(const BDPLAY& challenge);
    /// Those of a match that the server makes: a rating game, or on the full board what the grades call for.
    static Terms ofMatch(const Account& one, const Account& other, MatchBoard board);

    int linesIndex() const;
    float komi() const;
    bool isEven() const { return komiIndex != kNoKomi; }
    /// On nine lines every ranked game is for the rating that this board has.
    bool isForRating() const { return lines == kNineLines && kind != GameKind::Friendly; }

    /// What the game costs a player, whatever its result.
    int64_t costFor(const Account& player) const;
    /// What a player must have to begin it.
    int64_t neededBy(const Account& player) const { return stake + costFor(player); }
    bool isAffordableFor(const Account& player) const;

    bool operator==(const Terms&) const = default;
};

} // namespace server
