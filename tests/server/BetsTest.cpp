/*
 * Plays a bettor against a whole test server over its wire messages and checks how bets and lotto
 * entries are refused, taken, settled, voided and announced. Each test starts with Mirae in the
 * live match's room, holding one item that can back a bet. The helpers send one request for the
 * room in the shared field that holds its number, so a test that moves to another room changes
 * that field first. Money is checked as the difference from the starting purse, in which an open
 * stake already counts as spent.
 */
#include "server/bets/Bets.h"

#include "platform_common/ShopCodes.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/records/GiboRecords.h"
#include "server/accounts/Accounts.h"
#include "server/bets/LiveMatch.h"
#include "server/house/HousePlayers.h"
#include "server/rankings/Seasons.h"
#include "server/shop/Benefits.h"
#include "server/shop/Items.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>

namespace server {
namespace {

constexpr int kSmallItem = 10003;
constexpr int kSmallItemFlag = 512;
// Comes on top of the payout when a bet that carried the item wins.
constexpr int64_t kSmallItemValue = 5'000'000;
constexpr int kAllLists = 7;

/// While it lasts this process can write to no file, as on a disk without room.
struct FullDisk {
    // The signal has to be ignored before the limit falls: a write beyond RLIMIT_FSIZE raises
    // SIGXFSZ, which by default ends the process. Ignored, it lets the write fail with an error
    // that the server can handle.
    FullDisk() {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        // The hard limit stays as it was. An unprivileged process could not raise it again, and
        // the destructor could then not restore the soft one.
        const rlimit none{0, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

    rlimit before;
};

/// Mirae watches the live match, with the limits of a game that is being played.
struct Betting : testing::Test {
    // The kind has to be set before any bet, as it chooses the stake limit that applies. The
    // fields are complete by now, so the live match's room exists and can be entered.
    Betting() {
        server.service<LiveMatch>().room()->billing.matchKind = kNormalMatch;
        server.service<Items>().give(mirae.account(), kSmallItem, 1);
        mirae.enterRoom(number);
    }

    // Gives the server's verdict, which comes in the same message for an accepted bet as for a
    // refused one. Without further arguments the bet is on section 0 and carries no item.
    BetAnswer bet(int colour, int64_t stake, int section = 0, int itemFlags = 0) {
        REQ_SV_BETTING_MYBETTING_SEND request;
        request.set_bet_info(recordBytes(S_MY_BET_INFO{static_cast<uint16_t>(number),
                                                       0,
                                                       static_cast<uint8_t>(colour),
                                                       static_cast<uint8_t>(section),
                                                       {},
                                                       stake,
                                                       itemFlags}));
        return readRecord<BETTING_ERROR_INFO>(mirae.ask<RES_SV_BETTING_ERROR_INFO>(request).error_info())->answer;
    }
    S_BET_BASIC_INFO totals() {
        REQ_BETTING_BASIC_INFO request;
        request.set_room_num(number);
        return readRecord<S_BET_BASIC_INFO>(mirae.ask<RES_SV_BETTING_BASIC_INFO>(request).basic_info()).value();
    }
    // The latest bet comes first.
    std::vector<S_FINALBET_INFO> records() {
        REQ_SV_FINALBET_INFO request;
        request.set_betinfo_flag(kAllLists);
        return readRecords<S_FINALBET_INFO>(mirae.ask<RES_SV_FINALBET_INFO>(request).bet_info_pro());
    }
    // Waits for no particular answer, so a refused purchase shows in the records and the diamonds
    // and not here.
    void buyLottoEntry() {
        REQ_SV_JOIN_STEPBET_LOTTO request;
        request.set_rnum(number);
        mirae.act(request);
    }
    /// So often that one of the entries is drawn.
    void enterLottoToWin() {
        // Writes to the ledger directly, past the purchase with its ten entries at most and its
        // price. One transaction keeps a thousand inserts quick.
        server.core().store().transaction([&] {
            for (int entry = 0; entry < 1000; ++entry)
                server.service<Ledger>().add(Wager::on(mirae.game(), mirae.account(), Wager::Kind::LottoEntry));
        });
    }
    std::vector<S_JOIN_LOTTO_INFO> lottoRecords() {
        REQ_SV_JOIN_LOTTO_INFO request;
        request.set_info_flag(kAllLists);
        return readRecords<S_JOIN_LOTTO_INFO>(mirae.ask<RES_SV_JOIN_LOTTO_INFO>(request).join_lotto_info_pro());
    }
    /// Less what the lotto may have brought.
    int64_t gain() {
        // SQLite's total() gives 0 where sum() would give NULL, so there is a number to subtract
        // even when no entry was made. A test can thus fill the lotto without knowing whether or
        // how much it won.
        const auto prize =
            server.core().store().value("SELECT total(payout) FROM wagers WHERE kind = ?", Wager::Kind::LottoEntry);
        return mirae.account().money().gold - Accounts::kStartingMoney.gold - *prize;
    }
    // Moves on in steps of one move's time and does nothing if the match is there already.
    void runToMove(int move) {
        while (mirae.game().moveCount() < move)
            server.runFor(LiveMatch::kMoveSeconds, LiveMatch::kMoveSeconds);
    }
    /// In the engine's eyes, with the stones to come.
    void killWhite() {
        // Lists each point without a black stone, empty ones included, so white stones that are
        // played there later count as dead too. Point 40, for example, is row 40 / 19 = 2 and
        // column 40 % 19 = 2. Call it once the stones that matter are on the board.
        const Board& board = mirae.game().board().GetBoard();
        for (int point = 0; point < 19 * 19; ++point) {
            if (board.GetStone(point / 19, point % 19) != STONE_BLACK)
                server.quickEngine().dead.push_back({point / 19, point % 19});
        }
    }
    int64_t items() { return server.service<Items>().count(mirae.account(), kSmallItem); }

    // The order of these fields matters: the player and the room number are both taken from the
    // server, and the player is destroyed before it.
    TestServer server;
    WireGamer mirae{server, "Mirae"};
    // The room that the helpers ask about. It does not follow the live match when the next one
    // opens in another room.
    int number = server.service<LiveMatch>().room()->number;
};

TEST_F(Betting, ABetPaysWhatWasShownWhenItWasMade) {
    server.quickEngine().holding = true;
    // Read before the bet, since the payout has to follow these odds and not those of a later
    // moment.
    const int64_t rate = totals().sections[0].whiteMultiplier;
    ASSERT_EQ(bet(STONE_WHITE, 1'000'000, 0, kSmallItemFlag), BetAnswer::Accepted);
    // Section 0 is closed by move 51 and section 1 is open.
    runToMove(51);
    EXPECT_EQ(bet(STONE_BLACK, 300'000, 0), BetAnswer::SectionClosed);
    // The other colour is allowed here because a player is bound to one side within a section, not
    // for the whole match.
    ASSERT_EQ(bet(STONE_BLACK, 300'000, 1), BetAnswer::Accepted);
    // Stakes leave the purse when the bet is accepted: 1,000,000 and 300,000. The refused one took
    // nothing.
    EXPECT_EQ(gain(), -1'300'000);

    mirae.game().finish({STONE_WHITE, RESULT_RESIGNATION});
    // The multiplier is in hundredths, so a stake of 1,000,000 pays rate * 10,000. With a rate of
    // 185 that is 1,850,000, and with the item's 5,000,000 less both stakes the gain is 5,550,000.
    EXPECT_EQ(gain(), rate * 10'000 + kSmallItemValue - 1'300'000);
    EXPECT_EQ(items(), 0);
    const auto result = readRecord<BETTING_RESULT_INFO>(mirae.expect(MsgId::RES_BETTING_RESULT_INFO).body);
    // The message carries the new balance, not the amount won.
    EXPECT_EQ(int64_t{result->money}, mirae.account().money().gold);
    const auto rows = records();
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].result, BetResult::Lost);
    EXPECT_EQ(rows[1].result, BetResult::Won);
    EXPECT_EQ(bet(STONE_WHITE, 100'000, 1), BetAnswer::NoBetsHere);
}

// The first half collects refusals on an untouched purse, which one look at the gain then covers.
// The second half needs accepted bets, because its limits depend on what is already staked.
TEST_F(Betting, EachLimitRefusesAndTakesNothing) {
    const int64_t limit = benefitsOf(0).sectionBetLimitKind1;
    EXPECT_EQ(bet(STONE_BLACK, -5), BetAnswer::BadBet);
    EXPECT_EQ(bet(STONE_PASS, 5), BetAnswer::BadBet);
    // A section number out of range is answered like a closed section and must not be used as an
    // index.
    EXPECT_EQ(bet(STONE_BLACK, 5, 200), BetAnswer::SectionClosed);
    // The largest stake there is must be seen as too high, not wrap around in a sum and pass.
    EXPECT_EQ(bet(STONE_BLACK, INT64_MAX), BetAnswer::OverLimit);
    EXPECT_EQ(bet(STONE_BLACK, 5, 0, 1024), BetAnswer::ItemNotHeld);
    // One item of the two is held, yet the bet is refused as a whole and the held one is not used.
    EXPECT_EQ(bet(STONE_BLACK, 5, 0, kSmallItemFlag | 2), BetAnswer::ItemNotHeld);
    EXPECT_EQ(bet(STONE_BLACK, 5, 0, kSmallItemFlag | 4096), BetAnswer::ItemsClash);
    EXPECT_EQ(bet(STONE_BLACK, 5, 0, 256), BetAnswer::ItemsClash);
    EXPECT_EQ(gain(), 0);

    // The limit is for the sum of the stakes, not for each bet. With 100 left below it, 101 more
    // is refused.
    ASSERT_EQ(bet(STONE_BLACK, limit - 100), BetAnswer::Accepted);
    // This stake would still fit below the limit, so the answer is about the side alone.
    EXPECT_EQ(bet(STONE_WHITE, 100), BetAnswer::OtherSideTaken);
    EXPECT_EQ(bet(STONE_BLACK, 101), BetAnswer::OverLimit);
    // With 50 gold a stake of 51 is within the 100 that the limit leaves but beyond the purse,
    // which separates the two refusals.
    server.setMoney(mirae.account(), {.gold = 50});
    EXPECT_EQ(bet(STONE_BLACK, 51), BetAnswer::TooPoor);
    // An open stake still belongs to the player in a sense, so being poor because of a bet earns
    // no refill.
    EXPECT_EQ(mirae.ask<RES_SV_FREEREFILL_MONEY>(REQ_SV_FREEREFILL_MONEY()).flag(), kRefillWithBet);
    ASSERT_EQ(bet(STONE_BLACK, 25), BetAnswer::Accepted);
    // The purse holds 25 and the limit has room for 75, so it is the number of bets that refuses
    // this one after two were accepted.
    EXPECT_EQ(bet(STONE_BLACK, 25), BetAnswer::BetsUsedUp);

    server.quickEngine().holding = true;
    // Counting on in steps of fifty moves would make this section 3, but betting is over by then.
    runToMove(151);
    EXPECT_EQ(bet(STONE_BLACK, 25, 3), BetAnswer::SectionClosed);
}

TEST_F(Betting, ASectionWithAHopelessSideIsCancelled) {
    // The stones have to be dead before move 51, when section 1 opens, so that it starts with a
    // side that cannot win.
    runToMove(50);
    killWhite();
    runToMove(51);
    const S_BET_BASIC_INFO_SUB section = totals().sections[1];
    ASSERT_FALSE(IsValidBetStepInfo(&section));
    // A bet on such a section is still taken, with its item. It is the settlement that treats it
    // as void.
    ASSERT_EQ(bet(STONE_WHITE, 100'000, 1, kSmallItemFlag), BetAnswer::Accepted);

    mirae.game().finish({STONE_BLACK, RESULT_RESIGNATION});
    // White has lost, but the stake comes back all the same, and so does the item.
    EXPECT_EQ(gain(), 0);
    EXPECT_EQ(items(), 1);
    EXPECT_EQ(records().at(0).result, BetResult::Void);
}

TEST_F(Betting, ARoundClosesForASideThatHasOutgrownItsOdds) {
    // The colour to which the player's bets are bound, STONE_EMPTY when there is none yet, or -1
    // when the server answers with an error.
    const auto fixedSide = [&]() -> int {
        REQ_SV_MYBET_OK_CHECK check;
        check.set_room_num(number);
        const auto answer = mirae.ask<RES_SV_MYBET_OK_CHECK>(check);
        return answer.ret_flag() == 0 ? answer.ret_color() : -1;
    };
    // Section 1 is open by now with both sides alive. Unlike in the test before, the section stays
    // valid and just one side of it closes.
    runToMove(60);
    EXPECT_EQ(fixedSide(), STONE_EMPTY);
    killWhite();
    runToMove(70);
    EXPECT_EQ(fixedSide(), STONE_EMPTY) << "only a bet fixes the side";
    // Black is the side that now can hardly lose. A bet on white, at long odds, is still welcome.
    EXPECT_EQ(bet(STONE_BLACK, 100'000, 1), BetAnswer::SideClosed);
    EXPECT_EQ(gain(), 0);
    EXPECT_EQ(bet(STONE_WHITE, 100'000, 1), BetAnswer::Accepted);
    EXPECT_EQ(fixedSide(), STONE_WHITE);
}

// The live match replays a recorded game, so its result could be looked up. The record stays out
// of the lists until the match is over, and a match marked as a replay has a lower class of stake
// limit and adds nothing to a streak.
TEST_F(Betting, WhoeverKnowsTheRecordsFindsNeitherTheLiveMatchNorALargeBetOnIt) {
    const auto recordsOf = [&](const std::string& name) {
        REQ_SV_PROGIBOLIST request;
        request.set_key_kind(1);
        request.set_id(wireText(name));
        std::vector<PROGIBOLIST> records;
        // The number of pages is known from the first answer on, so the loop starts with one page
        // and corrects its end each time round.
        for (int page = 1, last = 1; page <= last; ++page) {
            request.set_page(page);
            const auto answer = mirae.ask<RES_SV_PROGIBOLIST>(request);
            last = answer.total_page();
            std::ranges::copy(readRecords<PROGIBOLIST>(answer.gl()), std::back_inserter(records));
        }
        return records;
    };
    LiveMatch& live = server.service<LiveMatch>();
    const std::string black = live.room()->seats[0]->nickname;
    const size_t before = recordsOf(black).size();
    live.room()->billing.matchKind = kReplayMatch;
    // The limit itself may still be staked, one gold more may not.
    EXPECT_EQ(bet(STONE_BLACK, benefitsOf(0).sectionBetLimitKind2 + 1), BetAnswer::OverLimit);
    EXPECT_EQ(bet(STONE_BLACK, benefitsOf(0).sectionBetLimitKind2), BetAnswer::Accepted);

    mirae.game().finish({STONE_BLACK, RESULT_RESIGNATION});
    EXPECT_EQ(recordsOf(black).size(), before + 1);
    const Seasons& seasons = server.service<Seasons>();
    // The bet on black has won, yet it leaves the streak at 0.
    EXPECT_EQ(seasons.recordOf(mirae.account(), seasons.current()).longestStreak, 0);
}

TEST_F(Betting, TheMatchGoesOnForABettorWhoHasSignedOutAndTheNextOneFollows) {
    // Eight seconds are enough for a move, a winning rate and the reference guide to reach the
    // room.
    server.runFor(8, 1);
    EXPECT_TRUE(mirae.take<RES_SV_LIVEMATCH_GAMEMSG_MOVE>());
    EXPECT_TRUE(mirae.take<MSG_SV_WINNING_RATE>());
    mirae.expect(MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE);
    EXPECT_THAT(mirae.room().listRow().title.utf8(), testing::StartsWith("Replay: "));
    ASSERT_EQ(bet(STONE_BLACK, 100'000), BetAnswer::Accepted);
    server.quickEngine().holding = true;
    // With a thousand entries she is sure to be among the winners, so the second piece of news
    // below can be expected.
    enterLottoToWin();
    mirae.hangUp();
    server.runFor(1600, LiveMatch::kMoveSeconds);

    mirae.connect();
    mirae.signIn("Mirae");
    // Each call takes the next piece of news, here the bets before the lotto.
    EXPECT_THAT(mirae.newsInTheLobby(), testing::HasSubstr("Your bets on "));
    EXPECT_THAT(mirae.newsInTheLobby(), testing::HasSubstr("You have won the lotto of "));
    const S_FINALBET_INFO row = records().at(0);
    EXPECT_NE(row.result, BetResult::Open);
    // The match runs to its own end, so either side may have won. A lost bet has a payout of 0,
    // and the sum holds for both.
    EXPECT_EQ(gain(), row.payout - 100'000);
    // The field still names the room of the finished match, which must be gone.
    EXPECT_EQ(server.service<Rooms>().find(number), nullptr);
    EXPECT_LT(server.service<LiveMatch>().room()->game->moveCount(), 10) << "and waits for a watcher";
}

// The match ends between leaving one channel and arriving in the next, when the player has no
// connection to be told on. In the second round she signs in afresh instead of arriving, and the
// news must still wait for her.
TEST_F(Betting, AGameThatEndsOnTheWayToAnotherChannelIsToldOnceAlsoToWhoeverNeverArrives) {
    for (const bool arrives : {true, false}) {
        // The match of the round before is over, and the next one has its own room.
        number = server.service<LiveMatch>().room()->number;
        mirae.enterRoom(number);
        ASSERT_EQ(bet(STONE_BLACK, 100'000), BetAnswer::Accepted);
        enterLottoToWin();
        // Taken while she is in the room, as the match has to be ended after she has left it.
        Game& match = mirae.game();
        mirae.leaveRoom();
        REQ_SV_ENTERCHAN move;
        move.set_group_num(arrives ? 2 : 1);
        move.set_channel_num(1);
        REQ_SV_CONNECT_MOVECHAN arrival;
        // The arrival has to show what the server handed out for the move.
        arrival.set_mi(mirae.ask<MSG_SV_DESTCHANNELINFO>(move).mi());
        match.finish({STONE_BLACK, RESULT_RESIGNATION});

        mirae.connect();
        if (arrives)
            mirae.ask<RES_SV_ENTERCHAN_ACCEPT>(arrival);
        else
            mirae.signIn("Mirae");
        EXPECT_THAT(mirae.newsInTheLobby(), testing::HasSubstr("Your bets on ")) << arrives;
        EXPECT_THAT(mirae.newsInTheLobby(), testing::HasSubstr("You have won the lotto of ")) << arrives;
        // The lotto is told as news, so the message that a bettor in the room would get must not
        // come as well.
        EXPECT_FALSE(mirae.take<PROTO_MSG_BETEVENT_LOTTO_OK>()) << arrives;
        // Time for the next live match to open before the next round looks for it.
        server.runFor(60, 1);
    }
}

TEST_F(Betting, AChampionsGameRemembersTheBetAndIsPlayedOutWithoutTheBettor) {
    number = server.service<Rooms>().roomOf(*server.service<HousePlayers>().champions()[0][0])->number;
    mirae.enterRoom(number);
    ASSERT_EQ(bet(STONE_WHITE, 100'000), BetAnswer::Accepted);

    REQ_SV_MYBET_OK_CHECK check;
    check.set_room_num(number);
    // Asked from the overview, the server names the stake as well and adds a message about the
    // lotto.
    check.set_where(kAskedByOverview);
    const auto answer = mirae.ask<RES_SV_MYBET_OK_CHECK>(check);
    EXPECT_EQ(answer.ret_color(), STONE_WHITE);
    EXPECT_EQ(answer.bet_money(), 100'000);
    EXPECT_EQ(mirae.expect<RES_SV_JOIN_STEPBET_LOTTO>().ret(), 1);
    REQ_BETTING_PLAYER_INFO own;
    own.set_room_num(number);
    const auto rows = readRecords<S_USERBET_LIST>(mirae.ask<RES_BETTING_PLAYER_INFO>(own).bet_list());
    EXPECT_EQ(rows.at(0).userId.utf8(), mirae.account().id);

    // The engine plays for both champions, so these passes bring the game to its count soon after
    // she has left.
    server.quickEngine().script = {{Choice::Kind::Pass}, {Choice::Kind::Pass}, {Choice::Kind::Pass}};
    mirae.leaveRoom();
    // She gets the result although she is no longer in the room.
    mirae.expect(MsgId::RES_BETTING_RESULT_INFO, 30);
    REQ_SV_FINALBET_INFO lists;
    lists.set_betinfo_flag(kAllLists);
    EXPECT_EQ(mirae.ask<RES_SV_FINALBET_INFO>(lists).bet_info_count(), 1);
}

TEST_F(Betting, AServerThatWasStoppedGivesStakesItemsAndDiamondsBack) {
    ASSERT_EQ(bet(STONE_BLACK, 100'000, 0, kSmallItemFlag), BetAnswer::Accepted);
    buyLottoEntry();
    server.restart();
    mirae.connect();
    mirae.signIn("Mirae");
    // The stake is back at once at the restart, so the news reports it as done.
    EXPECT_THAT(mirae.newsInTheLobby(), testing::EndsWith("were cancelled; 100,000 gold came back."));
    EXPECT_EQ(mirae.newsInTheLobby(), "");
    // Compares gold and diamonds together, so the price of the lotto entry has to be back too.
    EXPECT_EQ(mirae.account().money(), Accounts::kStartingMoney);
    EXPECT_EQ(items(), 1);
    EXPECT_EQ(records().at(0).result, BetResult::Void);
}

TEST_F(Betting, WithRoomOnTheDiskAgainBetsAreSettledAndTheGamesGoOn) {
    server.quickEngine().holding = true;
    const int64_t rate = totals().sections[0].blackMultiplier;
    ASSERT_EQ(bet(STONE_BLACK, 100'000), BetAnswer::Accepted);
    // Kept because the field is about to name the champions' room, and both games are ended later.
    const int live = number;
    number = server.service<Rooms>().roomOf(*server.service<HousePlayers>().champions()[0][0])->number;
    mirae.enterRoom(number);
    ASSERT_EQ(bet(STONE_WHITE, 100'000), BetAnswer::Accepted);
    const std::string championGame = mirae.room().gameIdentity();
    mirae.leaveRoom();
    {
        // The block is the time for which the disk is full. Both games end within it, and fifty
        // seconds of retries must neither settle a bet nor cut anybody off.
        const FullDisk disk;
        server.service<Rooms>().find(live)->game->finish({STONE_BLACK, RESULT_RESIGNATION});
        server.service<Rooms>().find(number)->game->finish({STONE_WHITE, RESULT_RESIGNATION});
        server.runFor(50, 1);
    }
    EXPECT_FALSE(mirae.isCutOff());
    // Neither bet is paid or returned while nothing can be written: two stakes of 100,000 are
    // still out.
    EXPECT_EQ(gain(), -200'000);
    server.runFor(80, 1);
    // The live match pays 100,000 at its rate in hundredths, which is rate * 1,000, less its
    // stake. The bet on the champions' game is simply returned.
    EXPECT_EQ(gain(), rate * 1'000 - 100'000) << "the champions' game has no result, as none could be kept";
    ASSERT_TRUE(server.service<LiveMatch>().room());
    EXPECT_NE(server.service<LiveMatch>().room()->number, live);
    EXPECT_EQ(server.service<Rooms>().find(live), nullptr);
    // The champions keep their room, so the new game is recognised by its identity and not by the
    // room's number.
    EXPECT_TRUE(server.service<Rooms>().find(number)->isPlaying());
    EXPECT_NE(server.service<Rooms>().find(number)->gameIdentity(), championGame);
}

TEST_F(Betting, TheLottoIsForBettorsHasTenEntriesAtMostAndPaysTheJackpotShown) {
    // Without a bet on the match this buys nothing and, as the diamonds show below, costs nothing.
    buyLottoEntry();
    EXPECT_TRUE(lottoRecords().empty());
    bet(STONE_BLACK, 100'000);
    for (int more = 0; more < 12; ++more)
        buyLottoEntry();
    EXPECT_EQ(std::ssize(lottoRecords()), kMostLottoEntries);
    // Ten entries have cost 90 diamonds in all. The three refused attempts are free.
    EXPECT_EQ(mirae.account().money().diamonds, Accounts::kStartingMoney.diamonds - 90);

    // The winner may be anyone with an entry, so each purse is noted before the draw.
    std::map<std::string, int64_t> gold;
    for (const Account* account : server.service<Accounts>().all())
        gold[account->code] = account->money().gold;
    const S_BET_BASIC_INFO pool = totals();
    // White wins, so Mirae's bet on black pays nothing that could mix with the jackpot if she is
    // drawn.
    mirae.game().finish({STONE_WHITE, RESULT_RESIGNATION});
    const auto win = readRecord<BETTING_LOTTO_INFO>(mirae.expect<PROTO_MSG_BETEVENT_LOTTO_OK>().lotto_info());
    // The message names the winner's new balance. Less the gold held before, it must be the
    // jackpot worked out from the totals shown before the end.
    EXPECT_EQ(win->money - gold.at(win->winnerCode.utf8()), CalcStepBettingJackpotMoney(&pool));
    EXPECT_EQ(std::ranges::count(lottoRecords(), BetResult::Open, &S_JOIN_LOTTO_INFO::result), 0);
}

} // namespace
} // namespace server
