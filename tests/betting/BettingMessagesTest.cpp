// The betting screens under a server that says what the practice server never would.

#include "betting/DecimalDigits.h"
#include "betting/SectionBettingPopup.h"
#include "betting/WinnerRate.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/scene/MenuItem.h"
#include "platform_common/MatchKind.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/online/RoomGeneral.h"
#include "server/core/Wire.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "tests/betting/Labels.h"
#include "tests/betting/RecordRows.h"
#include "tests/support/OnScreen.h"
#include "tests/support/ScriptedRoom.h"
#include "text/TableText.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gmock/gmock.h>

using namespace ProtoMSG;

namespace {

constexpr int kTable = ScriptedRoom::kRoomNum;
// Twelve nines, used both as a limit that does not get in the way and as the widest amount for the
// pictures.
constexpr int64_t kVastSum = 999'999'999'999;
constexpr int kShieldAndBonusFlags = 128 | 4096;

/// A game that takes bets, in its first section.
struct BettingTable : ScriptedRoom {
    explicit BettingTable(eStone ownColour = STONE_EMPTY, int lines = kMaxBoardLines)
        : ScriptedRoom({.colour = ownColour, .lines = lines, .bettingRoom = 1}) {
        benefits.betsPerSection = 4;
        benefits.sectionBetLimitKind1 = kVastSum;
        player(STONE_BLACK).rating.rank = 7;
        player(STONE_WHITE).rating.rank = 12345;
        start();
        openSection(1);
    }

    void openSection(int number) {
        BETROOM_INFO news{};
        news.roomNum = kTable;
        news.bettingOption = static_cast<uint8_t>(number);
        news.matchKind = kNormalMatch;
        deliver(server::Frame(MsgId::RES_TO_SERVER_SEND_BETROOM_INFO, recordBytes(news)));
    }
    // Rates are in hundredths, so 250 stands for odds of 2.5, and 0 means that there are none yet.
    // Only this one section is sent.
    void setFirstSection(int64_t black, int64_t white, uint32_t blackRate, uint32_t whiteRate) {
        S_BET_BASIC_INFO book{.head = 1, .sections = {{{}, black, white, blackRate, whiteRate, {}, 65535, 1, {}}}};
        RES_SV_BETTING_BASIC_INFO state;
        state.set_room_num(kTable);
        state.set_basic_info(recordBytes(book));
        state.set_join_lotto_user_count(99999);
        deliver(state);
    }
    // The popup offers no side until the server's answer has come, so both are done here in that
    // order. The sum staked before counts against the limit, and the flag can forbid betting
    // altogether.
    void openBetPopup(int64_t stakedBefore = 0, int flag = 0) {
        MsgInterfaceMgr()->ShowPlayBettingPopup();
        RES_SV_MYBET_OK_CHECK answer;
        answer.set_room_num(kTable);
        answer.set_bet_money(stakedBefore);
        answer.set_ret_flag(flag);
        deliver(answer);
        rest();
    }
    // Sections count from 0 here. The number of bets is given apart from the records, so a test
    // can send a count that does not match them.
    void tellBets(int section, const std::string& records, int count) {
        RES_BETTING_PLAYER_INFO answer;
        answer.set_room_num(kTable);
        answer.set_section(section);
        answer.set_bet_count(count);
        answer.set_bet_list(records);
        deliver(answer);
    }
    // Fewer bytes than the whole record make an answer that was cut off on its way.
    void answerBet(BETTING_ERROR_INFO answer, size_t bytes = sizeof(BETTING_ERROR_INFO)) {
        RES_SV_BETTING_ERROR_INFO message;
        message.set_error_info(recordBytes(answer).substr(0, bytes));
        deliver(message);
    }
    void rest() { stage.runFor(0.6, 0.1); }
    // The removal is followed by one step of the stage, so that the next popup starts from an
    // empty screen.
    void clear() {
        BaseZ4Popup::RemoveAllPopup();
        stage.step();
    }

    // Refers to the shared premium data itself, not to a copy, so a limit changed here is the one
    // the popups read.
    PremiumInfo& benefits = *CPremiumData::GetInstance()->GetPremiumData(CPremiumData::kNoPremium);
};

// The default bettor is the signed-in player, and another id makes a bet that must not count as
// his own. The colour is always White.
std::string betRecord(int64_t stake, int itemFlags = 0, int section = 0, const char* bettor = "id-kumo") {
    S_USERBET_LIST bet{};
    bet.userId.set(Utf8View(bettor));
    bet.stake = stake;
    bet.itemFlags = itemFlags;
    bet.colour = STONE_WHITE;
    bet.section = static_cast<uint8_t>(section);
    return recordBytes(bet);
}

bool takesTaps(const char* button) {
    // The button has to be on the screen, as the result of the search is used unchecked. A node of
    // another type makes the cast throw.
    return dynamic_cast<mirel2d::MenuItem&>(*Stage::find(button)).isEnabled();
}

TEST(BetPopup, HalfAndMaxGoByTheMoneyAndByWhatTheLimitLeaves) {
    struct Case {
        int64_t money, limit, stakedBefore;
        const char *half, *max;
    };
    BettingTable table;
    // Half is cut to what the limit leaves, then raised to 100,000, and never exceeds the money.
    // With 150,000 and a limit of 50,000 it goes from 75,000 to 50,000 and up to 100,000; with
    // 90,000 it ends at 90,000. Of 200,003 the odd gold piece is dropped. In the last case 200,000
    // of the limit is used, which leaves 300,000 for both chips.
    for (const Case& it :
         {Case{150'000, 50'000, 0, "100,000G", "50,000G"}, Case{90'000, 500'000, 0, "90,000G", "90,000G"},
          Case{200'003, 500'000, 0, "100,001G", "200,003G"},
          Case{1'000'000, 500'000, 200'000, "300,000G", "300,000G"}}) {
        GetPlayerMgr()->SetMoney(it.money);
        table.benefits.sectionBetLimitKind1 = it.limit;
        table.openBetPopup(it.stakedBefore);
        table.stage.tap("<btn>win_black");
        table.stage.tap("<btn>chip2");
        EXPECT_EQ(labelText("<text>my_money_count"), it.half);
        // The largest stake replaces the half; it is not added to it.
        table.stage.tap("<btn>chip1");
        EXPECT_EQ(labelText("<text>my_money_count"), it.max);
        EXPECT_EQ(labelText("<text>get_money_count"), it.max) << "without odds, the stake";
        table.clear();
    }
}

TEST(BetPopup, TheLimitGoesByTheKindOfMatchLessTheOwnWholeRecords) {
    BettingTable table;
    table.benefits.sectionBetLimitKind1 = 100;
    table.benefits.sectionBetLimitKind2 = 200;
    table.benefits.sectionBetLimit = 300;
    table.benefits.sectionBetLimitKind6 = 600;
    // This kind takes its limit from a premium entry of its own and not from a field of the
    // player's benefits.
    CPremiumData::GetInstance()->GetPremiumData(CPremiumData::kMatchKind7)->sectionBetLimit = 700;
    table.openBetPopup(10);
    const SectionBettingPopup& popup = *Stage::findAll<SectionBettingPopup>().at(0);
    // The kinds run from 0 to 8. Kinds 3, 4 and 5 share the general limit, and the unknown kinds 0
    // and 8 allow nothing. The last argument leaves the 10 already staked out of account.
    for (int kind = 0; const int64_t limit : {0, 100, 200, 300, 300, 300, 600, 700, 0})
        EXPECT_EQ(popup.GetSectionBetLimitByType(0, 0, kind++, false), limit);

    const auto left = [&] { return popup.GetSectionBetLimitByType(0, 0, kNormalMatch, true); };
    // None of these three changes anything: a bet by somebody else, an answer for a section that
    // does not exist, and a count without records. The limit of 100 less the 10 told at the
    // opening stays 90.
    table.tellBets(0, betRecord(50, 0, 0, "id-other"), 1);
    table.tellBets(4, betRecord(50), 1);
    table.tellBets(0, "", 3);
    EXPECT_EQ(left(), 90);
    // Only the 30 counts, and it takes the place of the earlier 10: 100 - 30 = 70. The negative
    // stake, the record one byte short and the count of 1000 are ignored.
    table.tellBets(0, betRecord(30) + betRecord(-99) + betRecord(40).substr(1), 1000);
    EXPECT_EQ(left(), 70);
    // The sum of the two stakes does not fit into 64 bits. It must not wrap round and open the
    // limit again.
    table.tellBets(0, betRecord(INT64_MAX) + betRecord(INT64_MAX), 2);
    EXPECT_EQ(left(), 0);
}

TEST(BetPopup, APlayerOfANineLineGameBacksHimself) {
    BettingTable table(STONE_WHITE, 9);
    table.setFirstSection(1, 1, 0, 250);
    // Shown without the server's answer, so neither the odds nor a side may be there yet.
    MsgInterfaceMgr()->ShowPlayBettingPopup();
    table.stage.shot("betting_before_the_answer");
    EXPECT_EQ(labelText("<text>white_bet_multi"), "");
    EXPECT_FALSE(Stage::find("<btn>win_white"));
    table.clear();

    table.openBetPopup();
    // The player can back only his own colour, which is already chosen, so the chips are there
    // without a tap on a side.
    EXPECT_FALSE(Stage::find("<btn>win_black"));
    EXPECT_TRUE(Stage::find("<btn>chip6"));
    EXPECT_TRUE(Stage::find("<scene>japan2", GameSystem()->FindPopup(kTagPlayBetting)));
    EXPECT_EQ(labelText("<text>info"), tableText("IDSM_ZURIV_BET_PLAY_SECTION_NINE1"));
    EXPECT_EQ(labelText("<text>grade2"), "No. 12345");
    // A rate of 0 is shown as 1.0, the mere return of the stake.
    EXPECT_EQ(labelText("<text>black_bet_multi"), "Pays × 1.0");
    EXPECT_EQ(labelText("<text>white_bet_multi"), "Pays × 2.5");
    table.stage.shot("betting_nine_lines");
    table.clear();

    MsgInterfaceMgr()->ShowBetCountOverPopup(2);
    table.rest();
    // Somebody who is playing cannot leave for the shop from here, unlike the watcher in the
    // betting journey.
    EXPECT_FALSE(takesTaps("<btn>ViewBenefits"));
}

TEST(BetPictures, TheLargestAmountsAndLongestNamesFit) {
    BettingTable table;
    for (const int colour : {STONE_BLACK, STONE_WHITE})
        table.room().FindGamer(colour)->m_userInfo.nickname.set(
            Utf8View(colour == 1 ? "WWWWWWWWWWWWWWWWWWW" : "Takemiya Masaki"));
    // Twice the stake, so that the money does not hold the largest bet down.
    GetPlayerMgr()->SetMoney(2 * kVastSum);
    table.setFirstSection(kVastSum, kVastSum, 110, 9900);
    table.openBetPopup();
    table.stage.tap("<btn>win_white");
    table.stage.tap("<btn>chip1");
    // 999,999,999,999 times 99 is 98,999,999,999,901, which is far beyond 32 bits and has to be
    // exact to the last digit.
    EXPECT_EQ(labelText("<text>get_money_count"), "98,999,999,999,901G");
    table.stage.shot("betting_largest");
    table.stage.tap("<btn>betting");
    table.stage.shot("betting_largest_question");
    table.clear();

    MsgInterfaceMgr()->ShowBettingInfoPopup();
    table.tellBets(0,
                   betRecord(kVastSum, kShieldAndBonusFlags) + betRecord(100'000'000, 512) + betRecord(100'000, 2) +
                       betRecord(1) + betRecord(5),
                   5);
    // The label belongs to the first of the five bets: its stake times 99, and 50,000,000 from the
    // bonus.
    EXPECT_EQ(labelText("<text>my_get_money1"), "99,000,049,999,901 gold") << "the shield adds nothing";
    table.stage.shot("betting_overview_largest");
    table.clear();

    MsgInterfaceMgr()->ShowBetMoneyOverPopup();
    table.stage.shot("betting_money_limit");
    for (const int kind : {1, 2, 3, 5, 6, 7}) {
        table.clear();
        MsgInterfaceMgr()->ShowFreeChargePopup(kind, kVastSum, 3);
        table.stage.shot("betting_refill_" + std::to_string(kind));
    }
}

TEST(BetOverview, SectionsAreThoseOpenedAndACancelledOneReturnsTheStake) {
    BettingTable table;
    // Nobody has backed Black, which is why this section will count as cancelled once it is
    // closed.
    table.setFirstSection(0, 500, 0, 15000);
    MsgInterfaceMgr()->ShowBettingInfoPopup();
    table.rest();
    RES_SV_BETTING_ALL_PLAYER_INFO all;
    all.set_room_num(kTable);
    all.set_user_count(99);
    // Of the four records only the 100 is shown: the first is another player's, the second names a
    // section that does not exist, and the last is a byte short.
    all.set_user_list(betRecord(7, 0, 0, "id-other") + betRecord(9, 0, 4) + betRecord(100) +
                      betRecord(5).substr(1));
    table.deliver(all);
    EXPECT_EQ(labelText("<text>sec_bet_mul1"), "× 1.0");
    EXPECT_EQ(labelText("<text>sec_bet_mul2"), "× 150.0");
    // The section is still open, so the overview promises 100 times 150.
    EXPECT_EQ(labelText("<text>my_get_money1"), "15,000 gold");
    EXPECT_EQ(labelText("<text>my_bet_money2"), "");

    table.openSection(2);
    // Only two sections have been opened, so the tab of the fourth leads no further than the
    // second.
    table.stage.tap("<btn>sec_tap4");
    EXPECT_EQ(labelText("<text>section_bet_info"), "Your bets in round 2");

    table.replay("Hon-67-5.mgt", 151);
    // A section number beyond the last one is taken as the last, round 4.
    table.openSection(200);
    table.deliver(all);
    EXPECT_EQ(labelText("<text>section_bet_info"), "Your bets in round 4");
    table.stage.tap("<btn>sec_tap1");
    // The closed section shows 99.0 where it had 150.0 before. As it is cancelled, the bet returns
    // its 100 and is not multiplied.
    EXPECT_EQ(labelText("<text>sec_bet_mul2"), "× 99.0 cancelled");
    EXPECT_EQ(labelText("<text>my_bet_mul1"), "× 99.0");
    EXPECT_EQ(labelText("<text>my_get_money1"), "100 gold");
}

TEST(BetOdds, AreTheSameOnEveryScreen) {
    struct Case {
        uint32_t hundredths;
        std::string text;
    };
    BettingTable table;
    // Odds are rounded to one decimal with halves going up, in whole hundredths. As a binary
    // fraction 1.15 lies just below the half and could come out as 1.1 on one screen and 1.2 on
    // another.
    for (const auto& [hundredths, text] : {Case{105, "× 1.1"}, {115, "× 1.2"}, {185, "× 1.9"}, {249, "× 2.5"}}) {
        table.setFirstSection(1, 1, 200, hundredths);
        table.openBetPopup();
        EXPECT_EQ(labelText("<text>white_bet_multi"), "Pays " + text);
        table.clear();

        MsgInterfaceMgr()->ShowBettingInfoPopup();
        table.tellBets(0, betRecord(100), 1);
        EXPECT_EQ(labelText("<text>sec_bet_mul2"), text);
        EXPECT_EQ(labelText("<text>my_bet_mul1"), text);
        table.clear();

        // A settled bet carries its own rate, so the record list does not depend on the section's
        // book as the other two screens do.
        S_FINALBET_INFO settled{};
        settled.result = BetResult::Won;
        settled.rateHundredths = static_cast<int>(hundredths);
        RES_SV_FINALBET_INFO records;
        records.set_bet_info_count_pro(1);
        records.set_bet_info_pro(recordBytes(settled));
        MsgInterfaceMgr()->ShowBettingRecordPopup();
        table.deliver(records);
        EXPECT_THAT(wordsOfRecord(0), testing::HasSubstr("(" + text + ")"));
        table.clear();
    }
}

TEST(BetOverview, TheLottoOffersEntriesUpToTenAndLeadsToTheirList) {
    BettingTable table;
    MsgInterfaceMgr()->ShowBettingInfoPopup();
    RES_SV_JOIN_STEPBET_LOTTO count;
    count.set_rnum(kTable);
    // The ninth entry leaves room for one more; with the tenth the button is switched off.
    for (const int entries : {9, 10}) {
        count.set_ret(entries);
        table.deliver(count);
        table.rest();
        EXPECT_EQ(takesTaps("<btn>addition"), entries < 10);
    }
    table.stage.tap("<btn>details");
    EXPECT_TRUE(GameSystem()->FindPopup(kTagLottoRecord));
}

TEST(BetAnswers, EachRefusalClosesThePopupAndHasItsWords) {
    BettingTable table;
    BETTING_ERROR_INFO answer{};
    answer.roomNum = kTable;
    // Runs past the answers that have words of their own. The popup closes on every code, a
    // message box follows for 1 to 9, 11, 12, 22 and 23, a banner for 14 and 15, and nothing for
    // the rest.
    for (int code = 0; code < 25; ++code) {
        table.openBetPopup();
        answer.answer = static_cast<BetAnswer>(code);
        table.answerBet(answer);
        table.rest();
        EXPECT_FALSE(GameSystem()->FindPopup(kTagPlayBetting)) << code;
        EXPECT_EQ(GameSystem()->FindPopup(kTagMessageBox) != nullptr,
                  (code >= 1 && code <= 12 && code != 10) || code == 22 || code == 23)
            << code;
        EXPECT_EQ(GameSystem()->FindPopup(kTagAlarm) != nullptr, code == 14 || code == 15) << code;
        table.clear();
    }

    // Here the refusal comes with the opening answer, before a bet could be made.
    table.openBetPopup(0, kMayNotBet);
    EXPECT_FALSE(GameSystem()->FindPopup(kTagPlayBetting));
    EXPECT_TRUE(screenSays(tableText("IDS_ZURIV_ADD_58")));
    table.clear();

    // The amounts are cut to whole units of 10,000: 5,009,999 becomes 5,000,000 and 1,234,567
    // becomes 1,230,000. Section 2, counted from 0, is called round 3.
    answer = {kTable, BetAnswer::OverLimit, STONE_BLACK, {}, 0, -5, {}, 2, {}, 1'234'567, 5'009'999};
    table.answerBet(answer);
    EXPECT_EQ(labelText("<text>text"), tableText("IDSM_BET_LIMIT_DESC", "5,000,000", 3, "1,230,000"));
    GetPlayerMgr()->SetMoney(77);
    answer.answer = BetAnswer::Accepted;
    // An answer that is one byte short or only one byte long must leave the 77 gold alone. The
    // whole one takes effect, and the balance ends at 0 and not below.
    table.answerBet(answer, sizeof answer - 1);
    table.answerBet(answer, 1);
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, 77);
    table.answerBet(answer);
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, 0);
}

TEST(BetAnswers, TheLottoPaysOnlyItsWinnerAndStockStakesAreKeptByRoom) {
    BettingTable table;
    PlayerMgr& player = *GetPlayerMgr();
    GetClientChannelMgr()->SetCurrentGroup(1);
    GetClientChannelMgr()->SetCurrentChannel(2);
    // Returns the balance after the news of a prize of 42, so each call shows whether this client
    // took the prize as its own.
    const auto moneyAfterDraw = [&](const std::string& winnerCode, uint16_t channel) {
        BETTING_LOTTO_INFO win{};
        win.winnerCode.set(Utf8View(winnerCode));
        win.money = 42;
        win.channelGroup = 1;
        win.channel = channel;
        PROTO_MSG_BETEVENT_LOTTO_OK news;
        news.set_lotto_info(recordBytes(win));
        table.deliver(news);
        return int64_t{player.GetUserInfo().money};
    };
    // Everybody sees the banner, but the money changes only if both the winner's code and the
    // channel are the player's.
    EXPECT_NE(moneyAfterDraw("other", 2), 42);
    EXPECT_TRUE(GameSystem()->FindPopup(kTagAlarm));
    EXPECT_NE(moneyAfterDraw(player.GetUserCN(), 1), 42);
    EXPECT_EQ(moneyAfterDraw(player.GetUserCN(), 2), 42);

    RES_SV_STOCKBET_MYBET_INFO stakes;
    stakes.set_room_num(3);
    // Both records are 120 bytes long. Bytes set in the first 16 do not make a stake, while a
    // single one at the very end does.
    stakes.set_my_bet_info(std::string(16, '\1') + std::string(104, '\0'));
    table.deliver(stakes);
    stakes.set_room_num(4);
    stakes.set_my_bet_info(std::string(119, '\0') + '\1');
    table.deliver(stakes);
    EXPECT_EQ(player.stockBets, (std::map<uint16_t, bool>{{3, false}, {4, true}}));
    STOCKBET_RESULT_INFO result{};
    result.stockBetNum = 4;
    result.money = 43;
    table.deliver(server::Frame(MsgId::RES_STOCKBET_RESULT_TO_USER, recordBytes(result) + recordBytes(int32_t{0})));
    // The result settles the bet of room 4, so its entry goes and the new balance is taken over.
    EXPECT_FALSE(player.stockBets.contains(4));
    EXPECT_EQ(int64_t{player.GetUserInfo().money}, 43);
}

TEST(WinRateGauge, ItGlidesToTheFirstRateOfAMove) {
    BettingTable table;
    auto* popup = GameSystem()->ShowPopup(WinnerRate::createPopup(), kTagGameCommand);
    table.rest();
    table.stage.shot("betting_gauge_no_rate");
    EXPECT_EQ(labelText("<text>stone_white_number"), "0%");
    // Both rates arrive for the same move, so the second must not disturb the first.
    for (const float percent : {62.5f, 10.f}) {
        MSG_SV_WINNING_RATE rate;
        rate.set_room_num(kTable);
        rate.set_winning_rate(percent);
        table.deliver(rate);
    }
    const auto* bar = Stage::findAll<mirel2d::CCZ4Sprite>(popup->getControl("<layer>gauge")).at(0);
    // Waits for the first movement and then finds the bar still below 0.3: it glides to 0.625 and
    // does not jump there.
    ASSERT_TRUE(table.stage.runUntil([&] { return bar->aniGetProgressRatio() > 0; }));
    EXPECT_LT(bar->aniGetProgressRatio(), 0.3f);
    table.stage.runFor(1);
    EXPECT_NEAR(bar->aniGetProgressRatio(), 0.625f, 0.005f);
    EXPECT_EQ(labelText("<text>stone_black_number"), "62.5%");
    // Only Black's share is sent; White's is the rest to 100.
    EXPECT_EQ(labelText("<text>stone_white_number"), "37.5%");
}

TEST(DecimalDigits, ANumberIsCutAndKeepsTheZerosOfItsFraction) {
    // The digits come from the highest to the lowest, with the zeros kept.
    EXPECT_THAT(IntegerToVector(1050), testing::ElementsAre(1, 0, 5, 0));
    EXPECT_EQ(FigureCount(0), 1);
    // A negative number has no figures, whereas 0 has one.
    EXPECT_EQ(FigureCount(-3), 0);
    // The sprites need a stage, but not the game itself.
    Stage stage({.launchGame = false});
    // The widths add up the figures: 10 for a 0, 20 for a 1, 50 for a 5 and 5 for the point. 1.059
    // is cut to 1.05 and not rounded up, while 1.15 keeps its 5 although its binary value lies
    // slightly below. 0 is drawn as 0.00, and a negative value gives an empty layer.
    for (const auto& [value, widths] :
         {std::pair{1.059, 20 + 5 + 10 + 50}, {1.15, 20 + 5 + 20 + 50}, {0.0, 35}, {-1.0, 0}}) {
        const mirel2d::Node* layer = MakeDecimalNumberLayer(value, 2, "spr/decimal_test.z4spr", "n");
        // The layer is drawn at 0.8 of the figures' size, so a sum of 85 is expected as 68.
        EXPECT_NEAR(layer->getContentSize().width, 0.8 * widths, 0.01) << value;
    }
}

} // namespace
