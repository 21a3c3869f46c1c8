// What a request costs the practice server as it fills: the milliseconds in which nobody else is served. Aim: with
// sixteen times as many accounts, bets or games hardly more, and with as many watchers no more than telling them
// takes.

#include "platform_common/MatchKind.h"
#include "platform_common/records/GiboRecords.h"
#include "platform_common/records/SectionBetRecords.h"
#include "server/accounts/Accounts.h"
#include "server/bets/Ledger.h"
#include "server/bets/LiveMatch.h"
#include "server/games/GameArchive.h"
#include "server/rankings/Seasons.h"
#include "tests/support/WireGamer.h"

#include <benchmark/benchmark.h>

namespace {

using namespace ProtoMSG;
using namespace server;

// The common setting of these benchmarks: one server with a live match, Mirae, whose requests are
// timed, and a crowd whose size is the argument. A benchmark builds it, fills in what it needs and
// then calls time() with the request.
struct Evening {
    /// The members are away; the watchers follow the live match.
    explicit Evening(int64_t members, int64_t watcherCount = 0) {
        server.quickEngine().holding = true;
        match().billing.matchKind = kNormalMatch;
        // All members go into one transaction, so that the setup does not pay for a commit per
        // member.
        server.core().store().transaction([&] {
            for (int64_t number = 0; number < members; ++number)
                addRated("Member" + std::to_string(number));
        });
        // Each watcher's entry is dealt with and its messages are dropped before the next one
        // comes, so they do not pile up.
        for (int64_t number = 0; number < watcherCount; ++number) {
            const std::string name = "Watcher" + std::to_string(number);
            addRated(name);
            watchers.push_back(std::make_unique<WireGamer>(server, name));
            watchers.back()->enterRoom(match().number);
            catchUp();
        }
    }

    Room& match() { return *server.service<LiveMatch>().room(); }
    /// Members with a place in this month's rating ranking.
    void addRated(const std::string& name) {
        const Account& account = server.member(name, name);
        server.service<Seasons>().edit(account, Seasons::current(), [&](SeasonRecord& record) {
            // Spreads the ratings over 1000 to 1999: key 2345 gives 1345. From a thousand accounts
            // on, ratings repeat.
            record.rating = 1000 + static_cast<int>(account.key % 1000);
        });
    }
    void addWager(const Account& player, Wager::Kind kind, const std::string& game = {}) {
        Wager wager = Wager::on(*match().game, player, kind);
        wager.ordinal = 1;
        // Without a game the wager stays on the live match. With one it moves to that game and
        // counts as lost, which makes it a bet of the past.
        if (!game.empty()) {
            wager.game = game;
            wager.result = BetResult::Lost;
        }
        server.service<Ledger>().add(wager);
    }
    // The step comes first, because it may send messages itself. Clearing afterwards keeps an old
    // message from passing for the answer to the next request.
    void catchUp() {
        server.step();
        mirae.clear();
        for (const auto& watcher : watchers)
            watcher->clear();
    }

    /// Times the turn of the loop that deals with what `ask` sends. `undo` makes ready for the next time.
    template <class Answer>
    void time(
        benchmark::State& state, const std::function<void()>& ask, const std::function<void()>& undo = [] {}) {
        for (auto _ : state) {
            // The library wants the loop entered and left with the clock running, so each pause
            // here has its resume.
            state.PauseTiming();
            catchUp();
            ask();
            state.ResumeTiming();
            // Only this turn is timed. Sending the request, looking for the answer and undoing it
            // all happen while the clock stands.
            server.core().step();
            state.PauseTiming();
            mirae.expect<Answer>();
            // Comes after the check, since an undo may talk through the same connection. What it
            // leaves behind is swept up by the catchUp of the next round.
            undo();
            state.ResumeTiming();
        }
    }

    // Declared before the gamers that are built on it, so it is constructed first and destroyed
    // last.
    TestServer server;
    WireGamer mirae{server, "Mirae"};
    std::vector<std::unique_ptr<WireGamer>> watchers;
};

void signIn(benchmark::State& state) {
    Evening evening(state.range(0));
    // Gives her a place in the ranking like the members, before the first sign-in is timed.
    evening.addRated("Mirae");
    // There is no undo, as each round begins by connecting again.
    evening.time<RES_SV_LOGIN_ACCEPT>(state, [&] {
        evening.mirae.connect();
        evening.mirae.askToSignIn("Mirae");
    });
}

void enterRoomWith100Watchers(benchmark::State& state) {
    // The members vary and the watchers stay at 100, so a rise in time comes from the accounts.
    Evening evening(state.range(0), 100);
    REQ_SV_ENTERROOM entry;
    entry.set_room_num(evening.match().number);
    REQ_SV_ALLROOMUSERINFO users;
    users.set_room_num(evening.match().number);
    users.set_start_num(-1);
    // Both requests go out before the timed turn, so that their costs are measured together.
    const auto enter = [&] {
        evening.mirae.send(entry);
        evening.mirae.send(users);
    };
    // Leaving puts the room back to its 100 watchers, so each round is a new entry.
    evening.time<MSG_SV_ZURIV_DATA>(state, enter, [&] { evening.mirae.leaveRoom(); });
}

void betAmongBettors(benchmark::State& state) {
    Evening evening(0, state.range(0));
    // Two wagers for each watcher: 400 bettors make 800 rows.
    for (const auto& watcher : evening.watchers) {
        evening.addWager(watcher->account(), Wager::Kind::Bet);
        evening.addWager(watcher->account(), Wager::Kind::LottoEntry);
    }
    evening.mirae.enterRoom(evening.match().number);
    REQ_SV_BETTING_MYBETTING_SEND request;
    request.set_bet_info(recordBytes(S_MY_BET_INFO{evening.match().number, 0, STONE_BLACK, 0, {}, 1000, 0}));
    evening.time<RES_SV_BETTING_ERROR_INFO>(
        state, [&] { evening.mirae.send(request); },
        [&] {
            // Limited to Mirae's account, so the bettors' wagers stay and each round finds her
            // without a bet.
            evening.server.core().store().run("DELETE FROM wagers WHERE account = ?", evening.mirae.account().key);
        });
}

/// The others wait for somebody of their own grade.
void searchAmongSearchers(benchmark::State& state) {
    Evening evening(0);
    std::vector<std::unique_ptr<WireGamer>> searchers;
    for (int64_t number = 0; number < state.range(0); ++number) {
        searchers.push_back(std::make_unique<WireGamer>(evening.server, "Searcher" + std::to_string(number),
                                                        TestServer::kUsualRank + 10));
        // The catchUp that opens the first round gives the server a turn with these before the
        // clock runs.
        searchers.back()->send(REQ_SV_AUTO_MATCH_REGIST());
    }
    REQ_SV_AUTO_MATCH_REGIST request;
    request.set_is_direct(true);
    const auto search = [&] {
        evening.mirae.send(request);
        evening.mirae.send(PROTO_SV_NETWORK_CONDITION()); // as a search has no answer of its own
    };
    // Withdraws the search, or the next round would ask while one is still registered.
    evening.time<PROTO_SV_NETWORK_CONDITION>(state, search, [&] { evening.mirae.act(REQ_SV_AUTO_MATCH_DELETE()); });
}

void listLastBets(benchmark::State& state) {
    constexpr int kAllLists = 7, kBetsOnPage = 30;
    Evening evening(0);
    evening.server.core().store().transaction([&] {
        // The number serves as the name of the game, so each bet belongs to a game of its own.
        for (int64_t number = 0; number < state.range(0); ++number)
            evening.addWager(evening.mirae.account(), Wager::Kind::Bet, std::to_string(number));
    });
    REQ_SV_FINALBET_INFO request;
    request.set_betinfo_flag(kAllLists);
    // Asks for a page near the far end, where skipping rows would cost the most: 1,000 bets give
    // page 33, and 16,000 give page 533.
    request.set_page_num(static_cast<int>(state.range(0)) / kBetsOnPage);
    evening.time<RES_SV_FINALBET_INFO>(state, [&] { evening.mirae.send(request); });
}

void listLastGames(benchmark::State& state) {
    Evening evening(0);
    FinishedGame game{};
    game.black = KeptGame::Player::of(evening.mirae.account());
    // The moves are only default values; what counts is that each record has the length of a long
    // game.
    game.position.moves.resize(250);
    evening.server.core().store().transaction([&] {
        for (int64_t number = 0; number < state.range(0); ++number)
            evening.server.service<GameArchive>().keep(game);
    });
    REQ_SV_GIBOLIST request;
    request.set_board_size(game.position.lines);
    // Near the far end again, as with the bets.
    request.set_page(static_cast<int>(state.range(0)) / kGiboPageSize);
    evening.time<RES_SV_GIBOLIST>(state, [&] { evening.mirae.send(request); });
}

// The count is fixed because the library would otherwise call the function repeatedly to find one,
// and fill a server each time. Each argument is four times the one before, so a cost that grows
// with the crowd shows as a fourfold time.
BENCHMARK(signIn)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(enterRoomWith100Watchers)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(betAmongBettors)->Arg(25)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(searchAmongSearchers)->Arg(25)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(listLastBets)->Arg(1000)->Arg(4000)->Arg(16000)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(listLastGames)->Arg(1000)->Arg(4000)->Arg(16000)->Unit(benchmark::kMillisecond)->Iterations(10);

} // namespace
