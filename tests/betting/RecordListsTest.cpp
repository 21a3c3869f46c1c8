// The three record lists, with answers that the practice server never gives.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/PlayerMgr.h"
#include "tests/betting/RecordRows.h"
#include "tests/support/StagedLobby.h"

#include <gmock/gmock.h>

namespace {

using namespace ProtoMSG;
using testing::HasSubstr;
using Bets = std::vector<S_FINALBET_INFO>;

// A multiple of 10,000, the unit to which the bet list cuts stakes and payouts, so it is shown
// unchanged. A tenth of it, 9,999,999,000, is no such multiple and appears as 9,999,990,000.
constexpr int64_t kVastAmount = 99'999'990'000;
constexpr const char* kWidestName = "WWWWWWWWWWWWWWWWWWW";

/// On the last evening of 2024, which is New Year's Day in the game's zone.
template <class Record>
Record recordOf(const char* first = "Haneul", const char* second = "Baram") {
    Record record{};
    // The rows show this moment as 25.01.01 03:05, nine hours later. Day, month and year all turn
    // over, so a shift of the hour alone would not pass.
    record.time = {2024, 12, 2, 31, 18, 5, 0, 0};
    record.playerNickname[0].set(Utf8View(first));
    record.playerNickname[1].set(Utf8View(second));
    return record;
}

// The defaults fit the first settled bet below: 1,009,999 at 2.50 makes 2,524,997, and with an
// item's 5,000,000 and a bonus of 12,345 that is its payout of 7,537,342. Changing one of them
// means changing the expected words too.
S_FINALBET_INFO betOf(BetResult result, int64_t payout = 0, uint32_t itemFlags = 0, int64_t bonus = 0) {
    auto bet = recordOf<S_FINALBET_INFO>();
    bet.colour = STONE_BLACK;
    bet.result = result;
    bet.detail[0] = 3;
    bet.detail[1] = 2;
    bet.itemFlags = itemFlags;
    bet.stake = 1'009'999;
    bet.payout = payout;
    bet.bonus = bonus;
    bet.rateHundredths = 250;
    return bet;
}

// The signed-in player is the second one here, as only playerId[1] takes the id from PlayerMgr.
// Hence winner 2 is a win for the viewer, 1 a loss, and 0 or 3 neither.
S_FINALBATTLE_INFO moneyGameOf(int winner, int64_t stake, int lines = 19) {
    auto game = recordOf<S_FINALBATTLE_INFO>("Haneul", "Mirae");
    game.playerId[0].set(Utf8View("haneul"));
    game.playerId[1] = GetPlayerMgr()->GetUserInfo().id;
    game.winner = static_cast<uint8_t>(winner);
    game.stake = stake;
    game.boardLines = lines;
    return game;
}

struct RecordLists : testing::Test {
    void open(void (MessageInterfaceManager::*opener)()) {
        (MsgInterfaceMgr()->*opener)();
        lobby.runFor(0.6, 0.1);
    }
    void press(Stage::Spot spot) {
        lobby.tap(spot);
        lobby.runFor(0.6, 0.1);
    }
    void hearBets(const Bets& pro, const Bets& eightDan = {}) {
        RES_SV_FINALBET_INFO page;
        page.set_bet_info_count_pro(static_cast<int>(pro.size()));
        page.set_bet_info_pro(recordBytes(pro));
        page.set_bet_info_8dan_cnt(static_cast<int>(eightDan.size()));
        page.set_bet_info_8dan(recordBytes(eightDan));
        lobby.hear(page);
    }
    // Count and bytes are separate arguments so that a test can make them disagree.
    void hearMoneyGames(int count, const std::string& bytes) {
        RES_SV_FINALBATTLEBET_INFO answer;
        answer.set_bat_info_count(count);
        answer.set_final_battle_info_list(bytes);
        lobby.hear(answer);
    }
    /// The page and the kinds of each request since the last call.
    std::vector<std::pair<int, int>> pagesAskedAt(float progress) {
        recordList().setScrollPos(progress);
        lobby.runFor(0.5, 0.1);
        std::vector<std::pair<int, int>> pages;
        for (const auto& request : lobby.sent<REQ_SV_FINALBET_INFO>())
            pages.emplace_back(request.page_num(), request.betinfo_flag());
        return pages;
    }

    StagedLobby lobby;
};

TEST_F(RecordLists, ASettledBetUnfoldsInItsPlaceAndExplainsItsPayout) {
    // Amounts are cut after the arithmetic, not before: the product 2,524,997 appears as
    // 2,520,000, where the stake as shown, 1,000,000, would give 2,500,000. Extra gold keeps its
    // last digit, but a lost bet shows 0G although its record carries 12,345.
    const struct {
        S_FINALBET_INFO bet;
        std::vector<const char*> words;
    } cases[] = {
        {betOf(BetResult::Won, 7'537'342, 512, 12'345),
         {"|Won|", "|25.01.01 03:05|", "|1,000,000G (× 2.5)|", "|7,530,000G|", "|Black · round 3 · bet 2|",
          "|2,520,000|", "|12,345G|", "|Items|Bonus +5,000,000|"}},
        {betOf(BetResult::Lost, 0, 0, 12'345), {"|Lost|", "|Stake × odds|0|", "|Extra gold|0G|", "|Items|-|"}},
        {betOf(BetResult::Void, 1'009'999, 1 + 8),
         {"|Cancelled|", "|Bonus +5,000,000 / Shield +10,000,000 (returned)|"}},
    };
    open(&MessageInterfaceManager::ShowBettingRecordPopup);
    hearBets({cases[0].bet, cases[1].bet, cases[2].bet});
    for (int index = 0; const auto& [bet, words] : cases) {
        const std::string folded = wordsOfRecord(index);
        press(onRecord(index));
        for (const char* word : words)
            EXPECT_THAT(wordsOfRecord(index), HasSubstr(word));
        if (index == 0)
            lobby.shot("records_bets_unfolded");
        press(onRecord(index));
        // Folding must restore the exact text from before the tap, so that no detail stays behind
        // in the row.
        EXPECT_EQ(wordsOfRecord(index++), folded);
    }
    EXPECT_EQ(recordList().getItemCount(), 3);
}

TEST_F(RecordLists, OlderPagesComePastAnOpenBetAndLeaveTheTabAndThePlaceAlone) {
    using Pages = std::vector<std::pair<int, int>>;
    // Thirty records make a full page. One of the first page is open and belongs to the first tab,
    // which leaves 29 settled rows, and 59 once page 2 is in.
    const Bets settled(30, betOf(BetResult::Lost));
    Bets first = settled;
    first[0] = betOf(BetResult::Open);
    open(&MessageInterfaceManager::ShowBettingRecordPopup);
    hearBets(first);
    EXPECT_EQ(recordList().getItemCount(), 1) << "an open bet chooses the first tab";
    EXPECT_EQ(pagesAskedAt(0), (Pages{{1, kAllBetLists}}));

    press("<btn>tab2");
    // The point from which the next page is asked for lies between 0.75 and 0.85 of the way down.
    EXPECT_EQ(pagesAskedAt(0.75f), Pages{});
    EXPECT_EQ(pagesAskedAt(0.85f), (Pages{{2, kBetListPro}}));
    // Read before the answer arrives. With twice as many rows the same scroll fraction is another
    // place, so the list has to hold on to the row and not to the fraction.
    const float place = Stage::boundsOf(recordRow(22)).origin.y;
    hearBets(settled);
    EXPECT_EQ(recordList().getItemCount(), 59);
    EXPECT_NEAR(Stage::boundsOf(recordRow(22)).origin.y, place, 0.5);

    EXPECT_EQ(pagesAskedAt(1), (Pages{{3, kBetListPro}}));
    // An empty answer does not end the paging for good: page 3 is asked for again, but only after
    // the list has left its end and come back.
    hearBets({});
    EXPECT_EQ(pagesAskedAt(1), Pages{}) << "not again and again";
    EXPECT_EQ(pagesAskedAt(0.5f), Pages{});
    EXPECT_EQ(pagesAskedAt(1), (Pages{{3, kBetListPro}}));
    hearBets({settled[0]});
    EXPECT_EQ(pagesAskedAt(1), Pages{}) << "a short page is the last";
}

TEST_F(RecordLists, TheFilterShowsEachKindWithItsOwnPages) {
    open(&MessageInterfaceManager::ShowBettingRecordPopup);
    EXPECT_TRUE(lobby.shows("Loading") && !Stage::find("<scene>no_betting"));
    // The 8 dan list is full and the pro list empty, so the notice has to go by the kind that is
    // chosen and not by the message as a whole.
    hearBets({}, Bets(30, betOf(BetResult::Open)));
    EXPECT_TRUE(!lobby.shows("Loading") && Stage::find("<scene>no_betting"));
    lobby.shot("records_bets_empty");

    press("<btn>select0");
    // This entry holds the kind that is not chosen at the moment. It switches to the 30 bets of 8
    // dan here, and when the filter is opened again it reads "Pro games".
    press("<btn>select3");
    EXPECT_EQ(recordList().getItemCount(), 30);
    press(onRecord(2));
    press("<btn>select0");
    EXPECT_EQ(lobby.textOf("<_text>select1") + lobby.textOf("<_text>select3"), "8 dan gamesPro games");
    lobby.shot("records_bets_filter");
    press("<btn>select1");
    EXPECT_EQ(pagesAskedAt(0).size(), 1u) << "only that of the opening";

    press("<btn>tab2");
    EXPECT_THAT(pagesAskedAt(0), testing::ElementsAre(std::pair(2, int{kBetListEightDan})))
        << "the settled ones lie behind a whole page of open ones";
}

TEST_F(RecordLists, AGameForGoldIsWonLostOrNeither) {
    // At 20 percent a won stake of 1,000,000 brings 800,000. For 99 the fee of 19.8 counts as 19,
    // which leaves 80. A loss costs the whole stake.
    CPremiumData::GetInstance()->GetPremiumData(CPremiumData::kNoPremium)->feePercent = 20;
    open(&MessageInterfaceManager::ShowMoneyRecrodPopup);
    hearMoneyGames(1, recordBytes(moneyGameOf(2, 1'000'000)).substr(0, 199));
    EXPECT_TRUE(Stage::find("<scene>no_betting")) << "less than one record";
    lobby.shot("records_money_empty");

    const std::vector games{moneyGameOf(2, 1'000'000), moneyGameOf(2, 99), moneyGameOf(1, 1'000'000),
                            moneyGameOf(0, 200'000), moneyGameOf(3, 200'000)};
    // The count claims 1000 and three loose bytes trail the five records. Rows come from the whole
    // records in the bytes, as the later count of 5 confirms.
    hearMoneyGames(1000, recordBytes(games) + "cut");
    const char* const game = "Haneul|Mirae|Date|25.01.01 03:05|Stake";
    EXPECT_EQ(wordsOfRecord(0), formatText("|Won|%s|1,000,000G|Payout|+800,000G|", game));
    EXPECT_EQ(wordsOfRecord(1), formatText("|Won|%s|99G|Payout|+80G|", game));
    EXPECT_EQ(wordsOfRecord(2), formatText("|Lost|%s|1,000,000G|Payout|-1,000,000G|", game));
    for (const int index : {3, 4})
        EXPECT_EQ(wordsOfRecord(index), formatText("|%s|200,000G|Payout||", game));
    lobby.shot("records_money");

    hearMoneyGames(1, recordBytes(moneyGameOf(1, 50'000, 9)));
    EXPECT_EQ(recordList().getItemCount(), 5) << "the small board has a list of its own";
    // Discards the requests made so far, so that the next look finds just those of the two tabs.
    // The tab that is already open asks for nothing.
    lobby.sent<REQ_SV_FINALBATTLEBET_INFO>();
    press("<btn>tab1");
    press("<btn>tab2");
    const auto requests = lobby.sent<REQ_SV_FINALBATTLEBET_INFO>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].line_num(), 9);
    // The empty answer must not remove the game that came in before this tab was opened.
    hearMoneyGames(0, "");
    EXPECT_THAT(wordsOfRecord(0), HasSubstr("|-50,000G|"));
}

TEST_F(RecordLists, TheLargestAmountsFitAndNonsenseStaysInItsRow) {
    // The first argument only lends its type, from which Record is deduced. Bytes of 7f make huge
    // positive numbers, bytes of ff make -1 in signed fields.
    const auto nonsense = []<class Record>(Record, char byte) {
        return readRecord<Record>(std::string(sizeof(Record), byte)).value();
    };
    auto bet = betOf(BetResult::Won, kVastAmount, 4096, 999'990'000);
    bet.playerNickname[0].set(Utf8View(kWidestName));
    bet.playerNickname[1] = bet.playerNickname[0];
    bet.stake = kVastAmount / 10;
    bet.rateHundredths = 990;
    open(&MessageInterfaceManager::ShowBettingRecordPopup);
    hearBets({bet, nonsense(bet, '\x7f'), nonsense(bet, '\xff')});
    press(onRecord(1));
    press(onRecord(0));
    EXPECT_THAT(wordsOfRecord(0), HasSubstr("|9,999,990,000G (× 9.9)|Payout|99,999,990,000G|"));
    lobby.shot("records_bets_largest");
    press("<btn>close_center");

    auto entry = recordOf<S_JOIN_LOTTO_INFO>(kWidestName, kWidestName);
    entry.result = BetResult::Won;
    entry.firstNumber = 10;
    entry.secondNumber = 4;
    entry.textChoice = 1;
    entry.payout = kVastAmount;
    open(&MessageInterfaceManager::ShowBettingLottoRecordPopup);
    RES_SV_JOIN_LOTTO_INFO page;
    // The same message is heard twice with its count left at 1000: first with too few bytes for a
    // record, then with three whole ones.
    page.set_join_lotto_info_count_pro(1000);
    page.set_join_lotto_info_pro("cut");
    lobby.hear(page);
    lobby.shot("records_lotto_empty");
    page.set_join_lotto_info_pro(recordBytes(std::vector{entry, nonsense(entry, '\x7f'), nonsense(entry, '\xff')}));
    lobby.hear(page);
    EXPECT_THAT(wordsOfRecord(0), HasSubstr("|No. 10 · round 4 · bought|Prize|99,999,990,000G|"));
    lobby.shot("records_lotto_largest");
    press("<btn>close");

    open(&MessageInterfaceManager::ShowMoneyRecrodPopup);
    // Both extremes are wins, so they take the path with the fee, while the ordinary loss in row 0
    // has to stay right beside them.
    hearMoneyGames(3, recordBytes(std::vector{moneyGameOf(1, kVastAmount), moneyGameOf(2, INT64_MAX),
                                              moneyGameOf(2, INT64_MIN)}));
    EXPECT_THAT(wordsOfRecord(0), HasSubstr("|-99,999,990,000G|"));
    lobby.shot("records_money_largest");
}

} // namespace
