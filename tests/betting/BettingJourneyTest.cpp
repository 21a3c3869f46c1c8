// Betting by taps, against the practice server.

#include "betting/CBettingAlarm.h"
#include "betting/SectionBettingItemLayer.h"
#include "cUtil.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "room/RoomBase.h"
#include "server/accounts/Accounts.h"
#include "server/bets/Ledger.h"
#include "server/bets/LiveMatch.h"
#include "server/shop/Benefits.h"
#include "server/shop/Items.h"
#include "server/shop/Mail.h"
#include "server/shop/Premium.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "tests/betting/Labels.h"
#include "tests/betting/RecordRows.h"
#include "tests/betting/Watcher.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

constexpr int kBonusItem = 10003;
// Sent by mail in the test of the limits, after which the bonus item counts as waiting in the
// mailbox.
constexpr int kBonusReward = 3001;
constexpr int kShieldItem = 1400001;
constexpr int kLargeShieldItem = 1400011;
// The amounts written out in the tests rest on 10,000,000 gold: after a stake of 1,100,000 the
// first journey expects 8,900,000.
constexpr server::Money kAtFirst = server::Accounts::kStartingMoney;

// Each test gets its own Watcher, which brings the client and the practice server together. The
// helpers act on both sides: give and killWhite change the server directly, while tapItem, back
// and openRecords go through the screen as a player would.
struct BettingJourney : testing::Test {
    void tapItem(int code) {
        // Every cell has a button of the same name, so the cell is found by its tag first and the
        // button is looked up inside it. FAIL leaves only this helper; the calling test goes on.
        for (SectionBettingItemLayer* cell : Stage::findAll<SectionBettingItemLayer>()) {
            if (cell->getTag() == code)
                return game.choose(Stage::find("<btn>item_btn", cell));
        }
        FAIL() << "item " << code << " is not in view";
    }
    void give(int item) { game.server.service<server::Items>().give(game.account(), item, 1); }
    /// In the engine's eyes, with the stones to come.
    void killWhite() {
        const Board& board = game.match().board().GetBoard();
        // Every point without a black stone is marked, the empty ones too, so a white stone played
        // later is dead as soon as it lands. Point 42 becomes the pair 2 and 4.
        for (int point = 0; point < 19 * 19; ++point) {
            if (board.GetStone(point / 19, point % 19) != STONE_BLACK)
                game.server.quickEngine().dead.push_back({point / 19, point % 19});
        }
    }
    // This is the count the client shows, so it also tells whether the server's change has
    // arrived.
    int64_t held(int item) { return SectionBettingItemLayer::heldCount(item); }
    /// They take turns, and one that waits above the screen would spoil a picture.
    void letBannersPass() {
        // Closing one banner can bring up the next, so both kinds are looked up again after each
        // second.
        while (GameSystem()->FindPopup(kTagAlarm) || GameSystem()->FindPopup(kTagGameNews))
            game.runFor(1, 0.25);
    }
    void back() {
        game.pressBack();
        game.rest();
    }
    /// What the draw has brought the player.
    int64_t lottoPrize() {
        // The draw is a matter of chance, and the player's gold alone cannot tell a prize from a
        // bet that paid. The server's ledger keeps them apart.
        const auto sum = game.server.core().store().value("SELECT total(payout) FROM wagers WHERE kind = ?",
                                                          server::Wager::Kind::LottoEntry);
        return sum.value_or(0);
    }
    // Leaves out the lotto prize so that the result is the same whichever way the draw goes. A
    // lost stake of 200,000 with nothing returned gives -200,000.
    int64_t gainFromBets() { return game.gold() - kAtFirst.gold - lottoPrize(); }
    // The tests find the player's own games in list 1, bets in list 2 and lotto entries in list 3.
    void openRecords(const char* list) {
        game.choose("<btn>massege");
        game.choose(list);
    }

    Watcher game;
};

TEST_F(BettingJourney, FromTheBannerToTheRecordsTheBalanceIsWhatThePopupsPromised) {
    // Ending the running match makes room for the next one, whose banner is what this journey
    // starts from.
    game.match().finish({STONE_BLACK, RESULT_RESIGNATION});
    // Waits up to 40 seconds for the banner and stops at the first second in which one exists.
    for (int second = 0; second < 40 && CBettingAlarm::s_iProcessObjCnt == 0; ++second)
        game.runFor(1, 1);
    game.rest();
    game.shot("betting_new_match");
    game.followLiveMatch();
    game.rest();
    game.tap("<btn>watch");
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.runFor(6, 0.25);

    game.choose("<btn>exposition");
    game.shot("betting_no_commentary");
    // Three steps back have to be enough to reach the comment that introduces the game.
    for (int page = 0; page < 3; ++page)
        game.tap("<btn>previous_question");
    EXPECT_TRUE(game.shows("This is a replay of a professional game"));
    game.shot("betting_commentary");
    back();
    game.choose("<btn>betting_info");
    game.shot("betting_overview_no_bets");
    game.choose("<btn>info");
    game.picture().save("betting_overview_tip");
    // A tap on the empty area closes only the tip; the overview beneath it still needs the back
    // key.
    game.choose("<_btn>empty_btn");
    EXPECT_FALSE(Stage::find("<scene>tip"));
    back();
    game.choose("<btn>Odds");
    game.shot("betting_gauge");
    // The digits are read without the decimal point, so 62.5% and 37.5% count as 625 and 375.
    // Rounding must not make the two sides add up to more or less than the whole.
    EXPECT_EQ(labelAmount("<text>stone_black_number") + labelAmount("<text>stone_white_number"), 1000);

    // The first round, from the gauge: two chips and a bonus that has to be bought.
    game.choose("<btn>betting");
    game.shot("betting_no_side");
    // Chips are offered only once a side is chosen.
    EXPECT_FALSE(Stage::find("<btn>chip6"));
    game.tap("<btn>win_white");
    game.shot("betting_no_stake");
    game.tap("<btn>chip5");
    game.tap("<btn>chip6");
    // The player does not own this item yet, so the first tap asks whether to buy it. Only the
    // second tap, after the purchase has arrived, puts it on the slip.
    tapItem(kBonusItem);
    game.shot("betting_buy_item");
    game.choose("<btn>yes");
    game.runFor(3, 0.25);
    ASSERT_EQ(held(kBonusItem), 1);
    tapItem(kBonusItem);
    game.shot("betting_stake");
    // Chip 5 is 1,000,000 and chip 6 is 100,000, and what is left of the 10,000,000 is shown
    // before the bet is placed.
    EXPECT_EQ(labelText("<text>all_money_count"), "8,900,000G");
    const int64_t firstWin = labelAmount("<text>get_money_count");
    // The odds are read in tenths, so the stake of 1,100,000 is multiplied as 110,000. At odds of
    // 1.8 the label gives 18, which makes 1,980,000, and the bonus item adds 5,000,000.
    EXPECT_EQ(firstWin, 110'000 * labelAmount("<text>white_bet_multi") + 5'000'000);
    game.choose("<btn>betting");
    game.shot("betting_question");
    game.choose("<btn>yes");
    game.shot("betting_accepted");
    // Gold and item go only when the question has been answered with yes.
    EXPECT_EQ(game.gold(), 8'900'000);
    EXPECT_EQ(held(kBonusItem), 0);

    // The second round is open at move 51. Its stake carries no bonus, so the two promised sums
    // differ and cannot be mistaken for each other later.
    game.playToMove(51);
    game.stake(STONE_WHITE, 300'000);
    EXPECT_TRUE(game.shows("IDSM_ZURIV_BET_PLAY_SECTION2"));
    // The promise has to be read before the bet is confirmed, because the label belongs to the
    // slip.
    const int64_t secondWin = labelAmount("<text>get_money_count");
    game.confirmBet();
    letBannersPass();

    game.playToMove(100);
    game.shot("betting_lotto_banner");
    game.choose("<btn>click");
    game.shot("betting_lotto_entries");
    game.choose("<btn>addition");
    game.shot("betting_lotto_buy");
    game.choose("<btn>confirm2");
    // One entry was there already and one was bought. The diamonds paid are 600 for the bonus item
    // and 10 for the entry.
    EXPECT_EQ(labelAmount("<text>text"), 2);
    EXPECT_EQ(GetPlayerMgr()->diamonds, kAtFirst.diamonds - 600 - 10);
    back();
    game.choose("<btn>sec_tap2");
    EXPECT_EQ(labelAmount("<text>my_get_money1"), secondWin);
    game.choose("<btn>sec_tap1");
    EXPECT_EQ(labelAmount("<text>my_get_money1"), firstWin);
    game.shot("betting_overview");
    // Read before the match ends, as the draw follows and the overview is closed with the match.
    const int64_t jackpot = labelAmount("<text>lucky_money_value1");

    game.endMatch(STONE_WHITE);
    EXPECT_FALSE(GameSystem()->FindPopup(kTagBettingInfo));
    // Both bets won, so the gain is the two promised sums less the stakes of 1,100,000 and
    // 300,000.
    EXPECT_EQ(gainFromBets(), firstWin + secondWin - 1'400'000);
    // Either outcome of the draw is accepted as long as the ledger agrees with the news. The sums
    // are compared in whole units of 10,000, which leaves the lower digits out.
    EXPECT_EQ(lottoPrize() / 10'000, game.shows("goes to Mirae") ? jackpot / 10'000 : 0);
    EXPECT_TRUE(GetPlayerMgr()->openBets.empty());
    game.leaveRoom();
    EXPECT_TRUE(game.shows("paid " + cUtil::NumToMoney(firstWin + secondWin) + " gold")) << "in the lobby too";
    game.runFor(4, 0.25);
    game.shot("betting_paid");
    EXPECT_TRUE(game.shows("The lotto of ")) << "whose turn comes only there";
    letBannersPass();
    openRecords("<btn>2");
    // The newest bet comes first in the list.
    EXPECT_THAT(wordsOfRecord(0), HasSubstr(cUtil::NumToMoney(secondWin)));
    EXPECT_THAT(wordsOfRecord(1), HasSubstr(cUtil::NumToMoney(firstWin)));
    game.shot("betting_end_bets");
    back();
    openRecords("<btn>3");
    // Each of the two lotto entries has a record of its own, whether it won or not.
    EXPECT_EQ(recordList().getItemCount(), 2);
    EXPECT_THAT(wordsOfRecord(0), testing::AnyOf(HasSubstr("|Won|"), HasSubstr("|Lost|")));
    back();
    openRecords("<btn>1");
    EXPECT_EQ(recordList().getItemCount(), 0) << "a bet is no game of the player's own";
}

TEST_F(BettingJourney, ALostBetCostsItsStakeUnlessAShieldCoversItAndACancelledRoundCostsNothing) {
    give(kShieldItem);
    give(kBonusItem);
    game.watchLiveMatch();
    // This first bet has no shield and is the only one that will cost anything in the end.
    game.bet(STONE_WHITE, 200'000);
    game.choose("<btn>betting");
    EXPECT_FALSE(Stage::find("<btn>win_black")) << "the side is fixed for the round";
    EXPECT_TRUE(game.shows("Staked on this game: 200,000G"));
    game.tap("<btn>chip5");
    tapItem(kShieldItem);
    // An item is a switch: the first tap puts it on the slip and the second takes it off.
    for (int taps = 0; taps < 2; ++taps)
        tapItem(kBonusItem);
    // The shield covers the 1,000,000 of this slip, not the 200,000 staked earlier in the same
    // round.
    EXPECT_EQ(labelText("<_text>otherwise"), "If you lose, the shield refunds 1,000,000G.");
    game.shot("betting_shield");
    game.confirmBet();
    EXPECT_EQ(held(kBonusItem), 1) << "the second tap has taken it off the slip";

    game.playToMove(45);
    // White is made to look lost before the second round opens at move 51, so that this round
    // becomes one-sided. The moves up to 48 give the engine a position to judge with the dead
    // points in it.
    killWhite();
    game.playToMove(48);
    game.playToMove(51);
    letBannersPass();
    game.stake(STONE_WHITE, 400'000);
    tapItem(kBonusItem);
    EXPECT_TRUE(game.shows("bet_if_cancelled"));
    // The sum is that of the two bets already placed, 200,000 and 1,000,000; the 400,000 on the
    // slip is not in it yet.
    EXPECT_TRUE(game.shows("Staked on this game: 1,200,000G")) << "in both rounds";
    game.shot("betting_one_sided");
    game.confirmBet();
    // By now the second round is closed, and the overview can say that it was cancelled.
    game.playToMove(91);
    letBannersPass();
    game.choose("<btn>betting_info");
    back(); // the lotto's offer
    game.choose("<btn>sec_tap2");
    EXPECT_THAT(labelText("<text>sec_bet_mul1"), HasSubstr("cancelled"));
    EXPECT_EQ(labelText("<text>my_get_money1"), "400,000 gold");
    game.shot("betting_overview_cancelled");

    game.endMatch(STONE_BLACK);
    // Of 1,600,000 staked, the shield returns 1,000,000 and the cancelled round 400,000, which
    // leaves the first bet as the loss.
    EXPECT_EQ(gainFromBets(), -200'000);
    EXPECT_EQ(held(kShieldItem), 0);
    // The bonus was staked in the cancelled round and comes back with the gold, while the shield
    // is used up.
    EXPECT_EQ(held(kBonusItem), 1);
    EXPECT_TRUE(game.shows("lost; 1,400,000 gold came back"));
    back(); // the result
    letBannersPass();
    game.choose("<btn>betting_info");
    game.choose("<btn>sec_tap1");
    // After the match the heading speaks of what was paid and no longer of what could be won.
    EXPECT_TRUE(game.shows("bet_paid_out") && !game.shows("IDSM_BET_GET_MONEY"));
    EXPECT_EQ(labelText("<text>my_get_money1"), "0 gold");
    EXPECT_EQ(labelText("<text>my_get_money2"), "1,000,000 gold") << "by the shield";
    game.shot("betting_overview_lost");
}

TEST_F(BettingJourney, NobodyIsPutOnTheLosingSideAndTheClosedOneSaysThatItIs) {
    game.watchLiveMatch();
    game.playToMove(45);
    killWhite();
    game.playToMove(48);
    game.choose("<btn>betting");
    EXPECT_TRUE(game.shows("bet_choose")) << "no side is chosen";
    letBannersPass();
    // The popup still lets the player pick this side. The refusal comes when the bet is confirmed,
    // and nothing is taken.
    game.tap("<btn>win_black");
    game.tap("<btn>chip6");
    game.confirmBet();
    EXPECT_TRUE(game.shows("No bets on Black for now"));
    game.shot("betting_closed_side");
    EXPECT_EQ(game.gold(), kAtFirst.gold);
}

TEST_F(BettingJourney, AGameThatEndsWhileThePlayerIsElsewhereOrSignedOutPaysAllTheSame) {
    game.watchLiveMatch();
    game.stake(STONE_BLACK, 100'000);
    // The stake is subtracted because the label shows the whole payment, stake included.
    int64_t gain = labelAmount("<text>get_money_count") - 100'000;
    game.confirmBet();
    game.leaveRoom();
    game.endMatch(STONE_BLACK);
    EXPECT_EQ(gainFromBets(), gain);
    EXPECT_TRUE(game.shows("Your bets on"));

    // Gives the next match time to begin, so that the second bet is placed on a new game.
    game.runFor(40, 1);
    game.watchLiveMatch();
    game.stake(STONE_WHITE, 200'000);
    // Added to the first gain, because the balance is compared with the starting money again at
    // the end.
    gain += labelAmount("<text>get_money_count") - 200'000;
    game.confirmBet();
    // The match ends while no client is connected, so the payment can be seen only after signing
    // in again.
    game.cutConnection();
    game.rest();
    game.endMatch(STONE_WHITE);
    game.restartClient();
    EXPECT_EQ(gainFromBets(), gain);
    EXPECT_TRUE(GetPlayerMgr()->openBets.empty());
}

TEST_F(BettingJourney, AStoppedServerGivesStakeAndItemBack) {
    give(kBonusItem);
    game.watchLiveMatch();
    game.stake(STONE_BLACK, 2'000'000);
    tapItem(kBonusItem);
    game.confirmBet();
    // Shows that the stake had really left the account; otherwise the refund below would prove
    // nothing.
    ASSERT_EQ(game.gold(), kAtFirst.gold - 2'000'000);
    // The game does not outlive the restart, so the bet can be neither won nor lost. The client
    // first has to notice the broken connection and then reconnects from the message box.
    game.server.restart();
    ASSERT_TRUE(game.runUntil([&] { return game.shows("IDSM_RECONNECT_MSG"); }));
    game.rest();
    game.tap("<btn>reconnection");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.rest();
    EXPECT_EQ(game.gold(), kAtFirst.gold);
    EXPECT_EQ(held(kBonusItem), 1);
}

TEST_F(BettingJourney, EachLimitSaysWhatItIs) {
    // Closes the box after reading it, since the next tap would otherwise meet the box and not the
    // screen below.
    const auto expectBox = [&](const char* text) {
        EXPECT_TRUE(game.shows(text)) << text;
        game.choose("<btn>confirm");
    };
    // A replayed match has a smaller limit than a live one, so a single chip of 1,000,000 already
    // exceeds it.
    game.watchLiveMatch(server::kReplayMatch);
    game.choose("<btn>betting");
    game.tap("<btn>win_black");
    game.tap("<btn>chip5");
    EXPECT_TRUE(game.shows("limit is 100,000 gold a round"));
    game.shot("betting_replay_limit");
    // This closes only the notice about the limit; the bet popup stays open for the next tap.
    back();
    tapItem(kShieldItem);
    expectBox("bet_no_shield");
    game.leaveRoom();

    game.server.service<server::Mail>().send(game.account(), kBonusReward);
    game.watchLiveMatch();
    game.choose("<btn>betting");
    tapItem(kLargeShieldItem);
    expectBox("bet_no_shield");
    // The item lies in the mailbox, so the purchase question adds a notice about it.
    tapItem(kBonusItem);
    EXPECT_TRUE(game.shows("buy_notice_waiting"));
    game.shot("betting_item_in_mailbox");
    game.choose("<btn>no");
    game.awaitNotice();
    // The two boxes follow the order of the checks: without a side the first one appears, and with
    // a side but no stake the second.
    game.choose("<btn>betting");
    expectBox("IDS_ZURIV_BETDLGBET_20");
    game.tap("<btn>win_black");
    game.choose("<btn>betting");
    expectBox("IDS_ZURIV_BETDLGBET_21");

    EXPECT_FALSE(Stage::find("<btn>chip3")) << "more than the player has";
    game.choose("<btn>chip4");
    EXPECT_TRUE(game.shows("limit is 5,000,000 gold a round.\nIn round 1"));
    game.shot("betting_over_limit");
    back();
    // The player has 10,000,000, so the largest stake is set by the limit of the round.
    game.tap("<btn>chip1");
    EXPECT_EQ(labelText("<text>my_money_count"), "5,000,000G");
    game.tap("<btn>change");
    game.tap("<btn>chip5");
    game.confirmBet();

    // The gold is spent elsewhere while the popup is open.
    game.choose("<btn>betting");
    game.tap("<btn>chip2");
    // Half of the 9,000,000 left would be 4,500,000, but 1,000,000 of the limit of 5,000,000 is
    // already used.
    EXPECT_EQ(labelText("<text>my_money_count"), "4,000,000G") << "what the limit leaves";
    // The client's slip still goes by the old balance, so it is the server that has to refuse the
    // bet.
    game.server.setMoney(game.account(), {.gold = 150'000, .diamonds = 9});
    game.confirmBet();
    expectBox("IDS_ZURIV_GAMEDLG_121");
    game.choose("<btn>betting");
    game.tap("<btn>chip2");
    game.confirmBet();
    // Half of 150,000 would be 75,000, but that chip stakes at least 100,000, which leaves 50,000.
    EXPECT_EQ(game.gold(), 50'000);

    game.choose("<btn>betting_info");
    game.choose("<btn>addition");
    game.choose("<btn>confirm2");
    // An entry costs 10 diamonds and the account has 9.
    EXPECT_TRUE(game.shows("IDSM_NOT_SUFFICIENTLY_DIA"));
    game.runFor(3, 0.25);
    EXPECT_TRUE(game.shows("bet_not_possible"));
    back();

    letBannersPass();
    game.choose("<btn>betting");
    // The bets of 1,000,000 and 100,000 count; the one refused for lack of gold does not.
    EXPECT_TRUE(game.shows("You have placed all 2 bets"));
    game.shot("betting_count_limit");
    game.tap("<btn>ViewBenefits");
    EXPECT_TRUE(game.reach(SCENE_SHOP));
}

TEST_F(BettingJourney, APremiumHasMoreBetsAndSeesTheChancesLonger) {
    game.watchLiveMatch();
    game.playToMove(29);
    game.choose("<btn>Odds");
    // Without a premium the gauge closes by itself at move 31. The bound of 33 ends the loop if it
    // does not.
    while (GameSystem()->FindPopup(kTagGameCommand) && game.match().moveCount() < 33)
        game.runFor(0.25, 0.25);
    EXPECT_EQ(game.match().moveCount(), 31);

    ASSERT_TRUE(game.server.service<server::Premium>().start(game.account(), kItemPremiumSilver, 30));
    game.rest();
    game.choose("<btn>Odds");
    EXPECT_TRUE(GameSystem()->FindPopup(kTagGameCommand));
    game.choose("<btn>close1");
    // The first stake is above the 5,000,000 that a player without a premium may place in a round,
    // and the third bet is one more than such a player has.
    for (const int64_t stake : {6'000'000, 100'000, 100'000})
        game.bet(STONE_BLACK, stake);
    EXPECT_EQ(game.gold(), kAtFirst.gold - 6'200'000);
    game.choose("<btn>betting");
    EXPECT_TRUE(game.shows("IDS_ZURIV_ADD_58"));

    game.awaitNotice();
    game.playToMove(151);
    game.choose("<btn>betting");
    EXPECT_TRUE(game.shows("bet_too_late")) << "for everybody";
}

TEST_F(BettingJourney, ARoundThatClosesOrAGameThatEndsUnderThePopupTakesNothing) {
    game.watchLiveMatch();
    game.stake(STONE_BLACK, 100'000);
    // The slip was filled in the first round, and its round closes before the bet is confirmed.
    game.playToMove(51);
    game.confirmBet();
    EXPECT_TRUE(game.shows("IDS_ZURIV_GAMEDLG_120"));
    game.shot("betting_round_closed");
    game.choose("<btn>confirm");

    game.playToMove(89);
    // This slip belongs to round 2 and is left behind when round 3 opens.
    game.stake(STONE_BLACK, 200'000);
    game.playToMove(100);
    game.choose("<btn>click"); // the lotto's banner
    game.choose("<btn>go_betting");
    EXPECT_TRUE(game.shows("Round 3 of 4")) << "the slip of the round before is of no use";
    game.tap("<btn>win_black");
    game.tap("<btn>chip6");
    // Calls up the banner a second time within the same round. The slip is dropped only when the
    // round changes, so the stake of 100,000 is still on it.
    MsgInterfaceMgr()->ShowAlarmLottoPopup();
    game.runFor(1, 0.1);
    game.choose("<btn>click");
    game.choose("<btn>go_betting");
    EXPECT_EQ(labelText("<text>my_money_count"), "100,000G") << "the same slip";
    // Leaves the question open, so the end of the match has to remove both the popup and the
    // button that would place the bet.
    game.choose("<btn>betting");
    game.endMatch(STONE_BLACK);
    EXPECT_FALSE(GameSystem()->FindPopup(kTagPlayBetting));
    EXPECT_FALSE(isOffered("<btn>yes"));
    EXPECT_EQ(game.gold(), kAtFirst.gold);
}

// Uses no fixture, because the Watcher there is created with the default player and this one has
// to be a guest.
TEST(GuestsBets, AreNotPlacedByAnyDoor) {
    Watcher game({.player = Journey::Player::Guest});
    game.watchLiveMatch();
    const auto expectRefusal = [&](const char* button) {
        game.choose(button);
        EXPECT_TRUE(game.shows("IDSM_RELOGIN_WITH_GUEST")) << button;
        game.choose("<btn>no");
    };
    for (const char* button : {"<btn>betting", "<btn>betting_info"})
        expectRefusal(button);
    // The lotto banner is the third way to the bets, and it is called up directly so that no match
    // has to reach that point.
    MsgInterfaceMgr()->ShowAlarmLottoPopup();
    game.runFor(1, 0.1);
    expectRefusal("<btn>click");
}

TEST_F(BettingJourney, ANewMatchIsAnnouncedOnceAndItsBannerLeadsThereFromAnotherRoom) {
    // Noted before entering another room, to compare with the room the banner leads to.
    const int live = game.match().room().number;
    GameSystem()->RoomIn(GetRoomDataMgr()->roomsOfTab(RoomDataMgr::kNineDanRooms).front()->roomNum);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.rest();
    game.bet(STONE_BLACK, 100'000);
    EXPECT_EQ(game.gold(), kAtFirst.gold - 100'000) << "the top games take bets too";
    // The game is ended on the server, so the client learns of it as it would in play.
    game.server.service<server::Rooms>().roomOf(game.account())->game->resign(STONE_BLACK);
    game.rest();
    game.choose("<btn>close2");
    EXPECT_FALSE(isEnabled(Stage::find("<btn>betting")));
    letBannersPass();

    game.announceLiveMatch();
    game.announceLiveMatch();
    // The second announcement must not add a banner while the first is still there.
    EXPECT_EQ(CBettingAlarm::s_iProcessObjCnt, 1);
    game.runFor(1, 0.1);
    game.choose("<btn>close");
    // Closing the banner brings the count back to zero, and a later announcement can then show one
    // again.
    EXPECT_EQ(CBettingAlarm::s_iProcessObjCnt, 0);
    game.announceLiveMatch();
    game.runFor(1, 0.1);
    game.tap("<btn>watch");
    game.runFor(7, 0.1);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    // The player was still in the other room, so the banner has to take him out of it as well.
    EXPECT_EQ(GameSystem()->FindActiveRoom()->GetRoomNum(), live);

    game.leaveRoom();
    openRecords("<btn>2");
    // The bet of the other room must still be listed after two of the filters have been chosen.
    game.choose("<btn>select0");
    game.choose("<btn>select2");
    EXPECT_THAT(wordsOfRecord(0), HasSubstr("|100,000G"));
}

} // namespace
