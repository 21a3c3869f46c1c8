// Bets on a slow line: answers come when their list has been closed, or the player looks at something else.

#include "facade/GameSystemMgr.h"
#include "server/bets/Ledger.h"
#include "server/bets/LiveMatch.h"
#include "tests/betting/RecordRows.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

#include <set>

namespace {

using server::Wager;

// These choose the list, once "<btn>massege" has opened the window.
constexpr const char* kGamesForGold = "<btn>1";
constexpr const char* kMyBets = "<btn>2";
constexpr const char* kMyLottoEntries = "<btn>3";

struct SlowLists : testing::Test {
    // Each stake differs, from 100,000 for the first to 6,400,000 for the 64th, so no two rows
    // read the same and a repeated one can be told.
    void addSettled(int count, Wager::Kind kind = Wager::Kind::Bet) {
        for (int number = 1; number <= count; ++number)
            game.server.service<server::Ledger>().add({.kind = kind,
                                                       .account = game.account().key,
                                                       .gameClass = server::GameClass::Professional,
                                                       .ordinal = number,
                                                       .stake = 100'000 * number,
                                                       .result = BetResult::Lost});
    }
    // 0.3 seconds let the window react but are shorter than a slow answer, so a list can be closed
    // before its rows come.
    void press(Stage::Spot spot) {
        game.tap(spot);
        game.runFor(0.3, 0.05);
    }
    void open(const char* list) {
        press("<btn>massege");
        press(list);
    }
    void close() { press("<btn>close"); }

    // Declared before the game, which is built from it.
    Relay line;
    Journey game{line.between()};
};

// Each closing leaves an answer under way that arrives when the list is open again. Its rows must
// not be added to those of the new request.
TEST_F(SlowLists, AListOpenedAnewHasEachOfItsRowsOnce) {
    const struct {
        const char* list;
        Wager::Kind kind;
        int count, closings;
    } cases[] = {{kMyBets, Wager::Kind::Bet, 64, 1}, {kMyLottoEntries, Wager::Kind::LottoEntry, 5, 2}};
    line.slowDown(1);
    for (const auto& [list, kind, count, closings] : cases) {
        addSettled(count, kind);
        for (int closed = 0; closed < closings; ++closed) {
            open(list);
            close();
        }
        open(list);
        for (int page = 0; page < 4; ++page) {
            game.runFor(2.5, 0.05);
            // Going to the end makes the list ask for its next page, which the following 2.5
            // seconds bring in.
            recordList().setScrollPos(1);
        }
        std::set<std::string> rows;
        for (int row = 0; row < recordList().getItemCount(); ++row) {
            recordList().ensureVisibleItemByIndex(row, 0);
            rows.insert(wordsOfRecord(row));
        }
        // The count alone would miss a row that stands in for another, and the set alone would
        // miss one shown twice. With 64 bets both must be 64.
        EXPECT_EQ(std::pair(recordList().getItemCount(), std::ssize(rows)), std::pair(count, ssize_t{count}));
        close();
    }
}

// Two lists are asked for in turn, and the answer to the closed one comes first. It must neither
// fill the open list nor end its loading.
TEST_F(SlowLists, AListIsLoadingUntilItsOwnAnswerComes) {
    addSettled(1);
    line.slowDown(1);
    open(kGamesForGold);
    close();
    open(kMyBets);
    // The first request is now 4 x 0.3 + 1.2 = 2.4 seconds old and answered; the second, at 0.3 +
    // 1.2 = 1.5 seconds, is not. One second more brings its answer too.
    game.runFor(1.2, 0.05);
    EXPECT_TRUE(game.shows("Loading")) << "with the other list's answer";
    game.runFor(1, 0.05);
    EXPECT_EQ(recordList().getItemCount(), 1);
}

// A request without an answer must not block the list for good: it is given up after some ten
// seconds, or at once when the connection is replaced.
TEST_F(SlowLists, APageThatNeverComesIsNotAwaitedForLong) {
    addSettled(1);
    line.toClient.isLost = true;
    open(kMyBets);
    // Only the first answer is lost; the next request gets its own.
    line.toClient.isLost = false;
    close();
    game.runFor(10, 0.1);
    open(kMyBets);
    EXPECT_EQ(recordList().getItemCount(), 1);
    close();

    line.slowDown(1);
    open(kMyBets);
    line.cut();
    ASSERT_TRUE(game.travelUntil([&] { return game.shows("IDSM_RECONNECT_MSG"); }));
    game.rest();
    game.tap("<btn>reconnection");
    game.rest();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    open(kMyBets);
    EXPECT_EQ(recordList().getItemCount(), 1) << "of the new connection";
}

// Round 1 is tapped, then round 2 before the first answer is there. The late answer for round 1
// must not take the place of round 2.
TEST_F(SlowLists, TheOverviewStaysOnTheRoundTappedLast) {
    server::LiveMatch& live = game.server.service<server::LiveMatch>();
    GameSystem()->RoomIn(live.room()->number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    auto bet = Wager::on(*live.room()->game, game.account(), Wager::Kind::Bet);
    bet.colour = STONE_BLACK;
    bet.stake = 100'000;
    game.server.service<server::Ledger>().add(bet);
    // The bet is in the ledger before the game moves on, so it is listed under round 1 and its
    // 100,000 gold marks that round's answer.
    while (live.room()->game->moveCount() < 51)
        live.advance();
    game.choose("<btn>betting_info");
    line.slowDown(1);
    press("<btn>sec_tap1");
    press("<btn>sec_tap2");
    game.runFor(3, 0.05);
    EXPECT_TRUE(game.shows("Your bets in round 2") && !game.shows("100,000 gold"));
    // The line is still slow, so round 1 can only show within 0.3 seconds if its earlier answer
    // was kept.
    press("<btn>sec_tap1");
    EXPECT_TRUE(game.shows("Your bets in round 1") && game.shows("100,000 gold"));
}

} // namespace
