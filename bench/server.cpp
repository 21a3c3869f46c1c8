// What the practice server's work costs, and how soon the client has what it is sent.

#include "net/NetworkManager.h"
#include "state/PlayerMgr.h"
#include "tests/support/Journey.h"
#include "tests/support/WirePlayer.h"

#include <benchmark/benchmark.h>

namespace {

using namespace ProtoMSG;

using Players = std::vector<std::unique_ptr<WirePlayer>>;

/// All at once, as the turns of a full server are dear.
Players openLobbies(TestServer& server, int64_t count) {
    Players players;
    for (int64_t number = 0; number < count; ++number) {
        const std::string name = "Player" + std::to_string(number);
        server.member(name, name);
        players.push_back(std::make_unique<WirePlayer>(server));
        players.back()->askToSignIn(name);
    }
    server.step();
    for (const auto& player : players) {
        player->send(REQ_SV_ALLROOMINFO());
        player->send(REQ_SV_ALLUSERINFO());
    }
    server.step();
    return players;
}

void askForOneChange(const Players& players, bool refusesInvitations) {
    for (const auto& player : players)
        player->clear();
    MSG_SV_NOINVITE change;
    change.set_is_no_invite(refusesInvitations);
    players.front()->send(change);
}

/// One change in the lobby, with so many players who have its lists open. Nobody else is served until all of them
/// have been told. Aim: 4 ms for 100 players, 20 ms for 400.
void tellOfOneChange(benchmark::State& state) {
    TestServer server;
    const Players players = openLobbies(server, state.range(0));
    bool refuses = true;
    askForOneChange(players, refuses);
    server.step(); // brings the rest of both lists too
    for (auto _ : state) {
        state.PauseTiming();
        server.runFor(1, 1); // the clients catch up
        askForOneChange(players, refuses = !refuses);
        state.ResumeTiming();
        server.core().step();
    }
    if (!players.back()->take<MSG_SV_MODIFYUSER>())
        state.SkipWithError("nobody was told");
}
BENCHMARK(tellOfOneChange)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond)->Iterations(20);

/// From the launch to a lobby with all that it shows: the frames from the wire, of which the client handles one in
/// each of its own.
void signIn(benchmark::State& state) {
    for (auto _ : state) {
        const Journey game;
        state.counters["frames"] = static_cast<double>(GetNetworkMgr()->GetDispatchedCount());
    }
}
BENCHMARK(signIn)->Unit(benchmark::kMillisecond)->Iterations(1);

/// A burst of 100 messages a second, twice as many as the client draws frames. Each comes up in a turn of its own
/// of the server's loop, as what many players do does. Aim: the last is shown at once.
void showBurst(benchmark::State& state) {
    constexpr int kMessages = 1000;
    constexpr double kClientFrameSeconds = 0.02;
    Journey game;
    ProtoMSG::PROTO_RES_MONEY_DATA news;
    news.set_user_cn(server::wireText(game.account().code));
    double lateness = 0;
    for (auto _ : state) {
        for (int number = 1; number <= kMessages; ++number) {
            news.set_money(number);
            game.account().send(news);
            if (number % 2)
                game.server.core().step();
            else
                game.runFor(kClientFrameSeconds, kClientFrameSeconds);
        }
        for (; GetPlayerMgr()->GetUserInfo().money != kMessages; lateness += kClientFrameSeconds)
            game.runFor(kClientFrameSeconds, kClientFrameSeconds);
    }
    state.counters["seconds late"] = lateness;
}
BENCHMARK(showBurst)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
