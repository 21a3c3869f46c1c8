// A full channel: 300 rooms and 400 users that arrive in pages, and then 20 changes a second while the list is
// dragged. Aim: no frame above 8 ms, without the GPU driver.

#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "platform_common/MatchKind.h"
#include "state/PlayerMgr.h"
#include "tests/support/StagedLobby.h"

#include <benchmark/benchmark.h>

#include <ctime>

namespace {

constexpr int kRooms = 300;
constexpr int kUsers = 400;
constexpr int kPerPage = 100;

/// Every third is bet on, and so has a title.
ROOM_MOD_INFO numberedRoom(int number) {
    ROOM_MOD_INFO room =
        StagedLobby::room(number, "black" + std::to_string(number), "white" + std::to_string(number));
    room.nation[0] = number % ROOM_MOD_INFO::kNationCount;
    room.bettingRoom = number % 3 == 0;
    room.matchKind = room.bettingRoom ? kNormalMatch : 0;
    return room;
}

/// Keeps the processor time of the dearest frame.
struct WorstFrame {
    void of(const std::function<void()>& frame) {
        const double start = threadMillis();
        frame();
        millis = std::max(millis, threadMillis() - start);
    }
    static double threadMillis() {
        timespec now{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
        return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
    }

    double millis = 0;
};

void hearFullChannel(StagedLobby& lobby, WorstFrame& worst) {
    for (int first = 1; first <= kUsers; first += kPerPage) {
        std::vector<ROOM_MOD_INFO> rooms;
        std::vector<SMALLUSERINFO> users;
        for (int number = first; number < first + kPerPage; ++number) {
            rooms.push_back(numberedRoom(number));
            users.push_back(StagedLobby::user(number + 1, "player" + std::to_string(number)));
        }
        if (first <= kRooms)
            worst.of([&] { lobby.hearRooms(rooms, first + kPerPage > kRooms); });
        worst.of([&] { lobby.hearUsers(users, first + kPerPage > kUsers); });
    }
    for (int frame = 0; frame < 30; ++frame)
        worst.of([&] { lobby.step(); });
}

void enterFullChannel(benchmark::State& state) {
    StagedLobby lobby;
    WorstFrame first, later;
    hearFullChannel(lobby, first);
    for (auto _ : state) {
        GetPlayerMgr()->channelJustEntered = true;
        later.of([&] { LobbyScene::current()->EnterLobbyLogic(); });
        hearFullChannel(lobby, later);
    }
    state.counters["worst ms, first time"] = first.millis;
    state.counters["worst ms"] = later.millis;
}
BENCHMARK(enterFullChannel)->Unit(benchmark::kMillisecond)->Iterations(10);

/// Three frames, with a change in one of them: the oldest room closes, or a new one opens at the top of its group.
void dragWhileRoomsChange(benchmark::State& state) {
    StagedLobby lobby;
    WorstFrame arrival, worst;
    hearFullChannel(lobby, arrival);
    int changes = 0;
    float finger = 0;
    lobby.press({200, 100});
    for (auto _ : state) {
        const int turn = ++changes / 2;
        worst.of([&] {
            if (changes % 2)
                lobby.hearChange(eListModAction::Add, numberedRoom(kRooms + 1 + turn));
            else
                lobby.hearChange(eListModAction::Delete, numberedRoom(turn));
        });
        for (int frame = 0; frame < 2; ++frame)
            worst.of([&] { lobby.moveTo({200, 100 + (finger += 20)}); });
        if (finger >= 480) {
            lobby.release();
            lobby.press({200, 100 + (finger = 0)});
        }
    }
    state.counters["worst ms"] = worst.millis;
    state.counters["draw calls"] = lobby.drawCalls();
}
BENCHMARK(dragWhileRoomsChange)->Unit(benchmark::kMillisecond)->Iterations(400);

} // namespace
