/*
 * Counts a game by replaying it and adding up a map of owners. `withDead` makes such a map from a
 * list of dead stones and hands it to `of`, so both ways end in the same sum. Scores are kept in
 * tenths, which makes half points of komi whole numbers.
 */
#include "server/engine/Score.h"

#include "rules/CBdRule.h"

#include <cmath>
#include <cstring>

namespace server {
namespace {

/// With one point of lead for so many open ones, even erratic players keep it in six games of seven.
constexpr int kOpenPointsForLead = 2;

} // namespace

Score Score::of(const Position& position, const ByteGrid& owners) {
    CBdRule game;
    position.replay(game);
    game.CalcPowerHouse(owners);

    // A dead stone counts twice, for the point under it and as a prisoner: a territory of 40 with
    // 3 dead and 2 captured makes 45 points, or 450 tenths.
    const auto side = [&](int colour, int territory, int dead) {
        return Side{territory, dead, (territory + dead + game.GetCaptured(colour)) * 10};
    };
    Score score;
    score.owners = owners;
    score.lines = position.lines;
    score.black = side(STONE_BLACK, game.GetBlackHouse(), game.GetBlackDead());
    score.white = side(STONE_WHITE, game.GetWhiteHouse(), game.GetWhiteDead());
    score.white.tenths += static_cast<int>(std::lround(position.komi * 10));

    for (int x = 0; x < position.lines; ++x)
        for (int y = 0; y < position.lines; ++y) {
            const int stone = game.GetBoard().GetStone(x, y);
            if (isPlayer(stone) && game.Who(x, y) == opponentOf(stone))
                score.deadStones.push_back({x, y});
        }
    return score;
}

Score Score::withDead(const Position& position, const std::vector<tagPOINTTTYPE>& dead) {
    CBdRule game;
    position.replay(game);
    // The stones leave only this copy. `of` replays the game with them in place, and lists them as
    // dead where the map gives their points to the other side.
    Board board = game.GetBoard();
    for (const auto [x, y] : dead)
        board.SetStone(x, y, STONE_EMPTY, kNoMoveNumber);

    CCountHouse count(board);
    count.setSafety(Spoint());
    ByteGrid owners{};
    for (int x = 0; x < position.lines; ++x)
        for (int y = 0; y < position.lines; ++y)
            if (const int owner = count.GetOwners()[x][y]; isPlayer(owner))
                owners[x][y] = owner == STONE_BLACK ? kCertain : -kCertain;
    return of(position, owners);
}

// Unless the game is settled, a lead of 6.5 points decides it with 12 open ones, as 65 * 2 > 12 *
// 10, but not with 13, where both products are 130.
bool Score::isDecided() const {
    return isSettled() || std::abs(blackLeadTenths()) * kOpenPointsForLead > openPoints * 10;
}

CALCRESULT2 Score::record() const {
    CALCRESULT2 record{};
    record.blackTerritory = black.territory;
    record.whiteTerritory = white.territory;
    record.blackDead = black.dead;
    record.whiteDead = white.dead;
    static_assert(sizeof record.scoreMap == sizeof owners);
    std::memcpy(&record.scoreMap, &owners, sizeof owners);
    record.blackLeadTenths = static_cast<int16_t>(blackLeadTenths());
    return record;
}

} // namespace server
