// One change in the practice server's lobby, with so many players who have its lists open. Nobody else is served
// until all of them have been told. Aim: 4 ms for 100 players, 20 ms for 400.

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

void tellOfOneChange(benchmark::State& state) {
    TestServer server;
    const Players players = openLobbies(server, state.range(0));
    bool refuses = true;
    askForOneChange(players, refuses);
    server.step(); // brings the rest of both lists too
    for (auto _ : state) {
        state.PauseTiming();
        askForOneChange(players, refuses = !refuses);
        state.ResumeTiming();
        server.core().step();
    }
    if (!players.back()->take<MSG_SV_MODIFYUSER>())
        state.SkipWithError("nobody was told");
}
BENCHMARK(tellOfOneChange)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond)->Iterations(20);

} // namespace
