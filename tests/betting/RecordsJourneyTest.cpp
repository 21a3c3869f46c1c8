// The three record lists, by taps against the practice server.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "server/bets/Ledger.h"
#include "tests/betting/RecordRows.h"
#include "tests/betting/Watcher.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/WireGamer.h"
#include "text/MoneyText.h"
#include "ui/popup/BalloonPopup.h"

#include <gmock/gmock.h>

namespace {

using testing::AllOf;
using testing::HasSubstr;

constexpr const char* kGamesForGold = "<btn>1";
constexpr const char* kMyBets = "<btn>2";
constexpr const char* kMyLottoEntries = "<btn>3";

// Needs a screen that has the message button, which is why the tests leave the room first. Each
// choice ends in a rest, so the balloon has had time to close before the check.
void openRecords(Watcher& game, const char* choice) {
    game.choose("<btn>massege");
    game.choose(choice);
    EXPECT_TRUE(Stage::findAll<BalloonPopup>().empty());
}

TEST(RecordsJourney, AnOpenBetLeadsBackToItsGameAndIsListedAsItEnds) {
    Watcher game;
    game.watchLiveMatch();
    const int live = GameSystem()->GetActiveRoomNum();
    game.bet(STONE_WHITE, 200'000);
    game.playToMove(51);
    game.runFor(6, 0.5);
    game.bet(STONE_BLACK, 100'000);
    game.runFor(12, 0.5); // the banners go

    MsgInterfaceMgr()->ShowBettingLottoRecordPopup();
    game.rest();
    // No step here enters the lotto: the entry came with the bets. While the match runs it has
    // neither a date nor a prize.
    game.choose(onRecord(0));
    EXPECT_THAT(wordsOfRecord(0), HasSubstr("|Date|-|Entry|No. 1 · round 1 · free|Prize|-|"));
    EXPECT_FALSE(isOffered("<btn>see")) << "inside a room";
    game.shot("records_lotto_open");
    game.choose("<btn>close");
    game.leaveRoom();

    openRecords(game, kMyBets);
    // The newest bet is on top, so the earlier one on White is in row 1.
    EXPECT_THAT(wordsOfRecord(1),
                AllOf(HasSubstr("|On White|"), HasSubstr("|25.06.15 12:00|Stake|200,000G|Payout|-|")));
    // A tap on a row toggles its selection, and a tap on another row moves it: row 0 goes on, off
    // and on again, then row 1 takes over. The button is there just while a row is selected.
    for (const auto& [row, selected] : {std::pair{0, true}, {0, false}, {0, true}, {1, true}}) {
        game.choose(onRecord(row));
        EXPECT_EQ(isOffered("<btn>see"), selected);
    }
    EXPECT_FALSE(Stage::find("<scene>select", recordRow(0)));
    game.shot("records_bets_open");
    game.tap("<btn>see");
    ASSERT_TRUE(game.reach(SCENE_GAME));
    EXPECT_EQ(GameSystem()->GetActiveRoomNum(), live);

    game.leaveRoom();
    openRecords(game, kMyLottoEntries);
    game.choose(onRecord(0));
    game.tap("<btn>see");
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.leaveRoom();
    // This works from the lobby, because the watcher keeps the room number after leaving. White
    // wins, so 200,000 at 1.8 pays 360,000.
    game.endMatch(STONE_WHITE);
    game.runFor(12, 0.5);
    openRecords(game, kMyBets);
    EXPECT_THAT(wordsOfRecord(1), AllOf(HasSubstr("|Won|"), HasSubstr("|200,000G (× 1.8)|Payout|360,000G|")));
}

TEST(RecordsJourney, LostAndCancelledWagersAccountForTheBalance) {
    Watcher game;
    const int64_t before = game.gold();
    // A lost match first, then a void one, which therefore stands in row 0. The long wait lets a
    // new live match begin, as the second round must not bet on the finished one.
    for (const eStone winner : {STONE_WHITE, STONE_EMPTY}) {
        game.watchLiveMatch();
        game.bet(STONE_BLACK, 300'000);
        game.leaveRoom();
        game.endMatch(winner);
        game.runFor(90, 1); // the next match begins, and its banner goes
    }
    openRecords(game, kMyBets);
    EXPECT_THAT(wordsOfRecord(0), AllOf(HasSubstr("|Cancelled|"), HasSubstr("|300,000G (× 1.0)|Payout|300,000G|")));
    EXPECT_THAT(wordsOfRecord(1), AllOf(HasSubstr("|Lost|"), HasSubstr("|Payout|0G|")));
    game.pressBack();
    game.rest();

    openRecords(game, kMyLottoEntries);
    // The cancelled stake came back, so only the lost 300,000 should be missing, and whatever
    // exceeds that is lotto winnings. Starting from 1,000,000, a balance of 700,000 means no prize
    // and the entry must read Lost; 750,000 would mean a prize of 50,000.
    const int64_t prize = game.gold() - (before - 300'000);
    EXPECT_THAT(wordsOfRecord(0), AllOf(HasSubstr("|Cancelled|"), HasSubstr("|Prize|-|")));
    EXPECT_THAT(wordsOfRecord(1), HasSubstr(prize == 0 ? "|Lost|" : NumToStringEx(prize, false, false).c_str()));
    game.shot("records_lotto");
}

TEST(RecordsJourney, ScrollingBringsEveryBetOnceAndTheNewestFirst) {
    constexpr int kSettled = 64;
    Watcher game;
    // Runs to kSettled inclusive: bet 0 stays open and must not appear under the second tab, which
    // leaves 64 settled ones. Each has a stake of its own, by which its row is recognised later.
    for (int number = 0; number <= kSettled; ++number) {
        auto bet = server::Wager::on(game.match(), game.account(), server::Wager::Kind::Bet);
        bet.colour = STONE_BLACK;
        bet.stake = 100'000 * number;
        bet.rate = 190;
        bet.result = number == 0 ? BetResult::Open : number % 3 ? BetResult::Won : BetResult::Lost;
        bet.payout = bet.result == BetResult::Won ? bet.stake * bet.rate / 100 : 0;
        game.server.service<server::Ledger>().add(bet);
    }
    openRecords(game, kMyBets);
    game.choose("<btn>tab2");
    game.shot("records_bets");
    // Goes on until all rows are loaded and the end is reached. The limit of 20 turns paging that
    // stalls into a failed count instead of an endless loop.
    for (int fling = 0;
         fling < 20 && (recordList().getItemCount() < kSettled || recordList().getScrollPos() < 0.99f); ++fling) {
        game.drag({240, 200}, {240, 620}, 0.1);
        game.runFor(2, 0.1);
    }
    ASSERT_EQ(recordList().getItemCount(), kSettled);
    for (int index = 0; index < kSettled; ++index) {
        recordList().ensureVisibleItemByIndex(index, 0);
        // Row 0 holds 6,400,000 and row 63 holds 100,000. The bar in front matters: without it,
        // 400,000 would also be found inside 6,400,000.
        EXPECT_THAT(wordsOfRecord(index),
                    HasSubstr("|" + NumToStringByComma(100'000 * (kSettled - index)) + "G ("));
    }
    game.choose(onRecord(kSettled - 1));
    EXPECT_NEAR(recordList().getScrollPos(), 1, 0.001) << "the details of the last row come into view";
}

TEST(RecordsJourney, GamesForGoldAreListedByBoardWithWhatTheyBrought) {
    Watcher game({.prepare = [](TestServer& server) {
        WireGamer mirae(server), dolsori(server, "Dolsori");
        // The journey's own token makes these games the player's. Dolsori resigns on 19 lines and
        // Mirae on 9, so the first tab gets a win and the second a loss. The win brings 160,000,
        // the stake less 20 percent.
        mirae.signIn(Journey::kToken);
        for (const auto& [lines, loser] : {std::pair{19, &dolsori}, {9, &mirae}}) {
            BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK, lines);
            terms.rule.betRangeIndex = 4;
            terms.rule.stakeIndex = 2; // 200,000
            WireGamer::startGame(dolsori, mirae, terms);
            loser->resign();
            mirae.leaveRoom();
            dolsori.leaveRoom();
        }
    }});
    openRecords(game, kGamesForGold);
    EXPECT_THAT(wordsOfRecord(0),
                AllOf(HasSubstr("|Won|Dolsori|Mirae|"), HasSubstr("|200,000G|Payout|+160,000G|")));
    game.choose("<btn>tab2");
    EXPECT_THAT(wordsOfRecord(0), AllOf(HasSubstr("|Lost|"), HasSubstr("|Payout|-200,000G|")));
    EXPECT_EQ(recordList().getItemCount(), 1);
}

} // namespace
