/*
 * Works out what a game is played under, either from a client's challenge, whose indices are
 * looked up in shared tables, or from the grades of two players whom the server matches. Both ways
 * share one helper that keeps komi and stones in step. The rest tells what a game costs a player
 * and whether the player can afford it, which depends on the membership.
 */
#include "server/games/Terms.h"

#include "platform_common/GameTerms.h"
#include "platform_common/PlaySettingInfo.h"
#include "platform_common/money/CBetRangeTable.h"
#include "rules/Board.h"
#include "rules/Rank.h"
#include "server/accounts/Account.h"
#include "server/shop/Benefits.h"

namespace server {
namespace {

constexpr TimeControl kRatingTime{.mainSeconds = 300, .periods = 3, .periodSeconds = 20};

/// One step is the first move without komi; from two on they are stones.
void giveHandicap(Terms& terms, int steps) {
    // One step thus leaves the handicap at 0 and differs from an even game by its komi alone;
    // three steps give no komi and three stones.
    terms.komiIndex = steps == 0 ? Terms::kUsualKomi : Terms::kNoKomi;
    terms.handicap = steps >= 2 ? steps : 0;
}

std::optional<TimeControl> timeOfPreset(int index) {
    using namespace PlaySettingInfo;
    const PlayTimeInfo* preset = GetPlayTimeInfoByIndex(kGeneralServer, index);
    if (!preset)
        return std::nullopt;
    return TimeControl{GetLimitTimeByIndex(kGeneralServer, preset->limitTimeIndex),
                       GetSecondCountByIndex(kGeneralServer, preset->secondCountIndex),
                       GetSecondByIndex(kGeneralServer, preset->secondIndex)};
}

} // namespace

std::optional<Terms> Terms::of(const BDPLAY& challenge) {
    const BD_RULE& rule = challenge.rule;
    const auto time = timeOfPreset(challenge.playTimeIndex);
    // These checks come before the cast and the lookup by line index below, which rely on them.
    if (!time || rule.gameKind > kBettingGame || rule.boardLineIndex >= BoardLineInfo::GetBoardLineVec().size())
        return std::nullopt;

    Terms terms{.kind = static_cast<GameKind>(rule.gameKind),
                .lines = BoardLineInfo::GetBoardLineNumByIndex(rule.boardLineIndex),
                .time = *time,
                .stake = GetMoneyFromBetRangeTable(rule.betRangeIndex, rule.stakeIndex),
                .forbidsHints = rule.forbidsHints != 0,
                .forbidsEstimates = rule.forbidsEstimates != 0};
    // Outside friendly games the limit is 0, so there any handicap refuses the whole challenge.
    if (rule.handicapIndex > (terms.kind == GameKind::Friendly ? kMaxHandicap : 0))
        return std::nullopt;
    // On nine lines a graded game is one for the rating. A game for money is too, and stays free all the same.
    if (terms.kind == GameKind::Graded && terms.lines == kNineLines)
        terms.kind = GameKind::Rating;
    // The list of handicaps may have been filled for a larger board than the one that was chosen after it.
    giveHandicap(terms, std::min<int>(rule.handicapIndex, Board::GetMaxHandy(terms.lines)));
    // This looks at the stones left after the cut to the board's maximum. A single step has none,
    // so it may go with a stake.
    if (terms.handicap > 0 && terms.stake > 0)
        return std::nullopt;
    return terms;
}

Terms Terms::ofMatch(const Account& one, const Account& other, MatchBoard board) {
    if (board == kMatchNine)
        return {.kind = GameKind::Rating, .lines = kNineLines, .time = kRatingTime};
    // Equal grades play a graded game with komi. One grade apart makes it friendly without komi,
    // and three apart friendly with three stones.
    const int difference = std::abs(gradeOf(one.rank) - gradeOf(other.rank));
    Terms terms{.kind = difference == 0 ? GameKind::Graded : GameKind::Friendly};
    giveHandicap(terms, std::min(difference, kMaxHandicap));
    return terms;
}

int Terms::linesIndex() const {
    return BoardLineInfo::GetBoardLineIndexByNum(lines);
}

float Terms::komi() const {
    return ZurivHandyInfo::GetHandyInfoByIndex(komiIndex).compensation;
}

int64_t Terms::costFor(const Account& player) const {
    return kind == GameKind::ForMoney ? 0 : benefitsOf(player.premiumCode).playCost;
}

// With a play cost of 50, a stake of 1000 needs 1050 gold and a stake limit of at least 1000.
bool Terms::isAffordableFor(const Account& player) const {
    return player.money().gold >= neededBy(player) && stake <= benefitsOf(player.premiumCode).stakeLimit;
}

} // namespace server
