/*
 * Acts as a bettor on the live match: taps work the client's screen, while the match itself is
 * moved directly on the server object that the test holds. The room number stored by
 * followLiveMatch joins the two sides, so match, playToMove and endMatch still work after the room
 * is left. Entering, leaving and choosing end in a rest, so that the next tap meets a settled
 * screen.
 */
#include "tests/betting/Watcher.h"

#include "facade/GameSystemMgr.h"
#include "server/bets/LiveMatch.h"
#include "state/PlayerMgr.h"

Watcher::Watcher(JourneyOptions options) : Journey(std::move(options)) {
    followLiveMatch();
}

void Watcher::rest() {
    settle();
    runFor(0.6, 0.1);
}

void Watcher::choose(Spot spot) {
    tap(spot);
    rest();
}

void Watcher::followLiveMatch(int matchKind) {
    server::Room& room = *server.service<server::LiveMatch>().room();
    room.billing.matchKind = matchKind;
    m_roomNum = room.number;
}

void Watcher::watchLiveMatch(int matchKind) {
    followLiveMatch(matchKind);
    GameSystem()->RoomIn(m_roomNum);
    if (!reach(SCENE_GAME))
        throw std::runtime_error("watcher: the live match is not reached");
    rest();
}

void Watcher::leaveRoom() {
    GameSystem()->RequestOutRoom();
    if (!reach(SCENE_LOBBY))
        throw std::runtime_error("watcher: the lobby is not reached");
    rest();
}

void Watcher::stake(eStone side, int64_t amount) {
    choose("<btn>betting");
    tap(side == STONE_BLACK ? "<btn>win_black" : "<btn>win_white");
    // The value falls tenfold from chip to chip, from 100,000,000 down to 100,000. For 2,300,000
    // the first two chips are skipped, chip5 is tapped twice and chip6 three times.
    int64_t worth = 100'000'000;
    for (const char* chip : {"<btn>chip3", "<btn>chip4", "<btn>chip5", "<btn>chip6"}) {
        for (; amount >= worth; amount -= worth)
            tap(chip);
        worth /= 10;
    }
}

void Watcher::confirmBet() {
    choose("<btn>betting");
    choose("<btn>yes");
}

void Watcher::bet(eStone side, int64_t amount) {
    stake(side, amount);
    confirmBet();
}

server::Game& Watcher::match() {
    return *server.service<server::Rooms>().find(m_roomNum)->game;
}

void Watcher::playToMove(int move) {
    // The second condition ends the loop when the match finishes before that move.
    while (match().moveCount() < move && !match().isOver())
        server.service<server::LiveMatch>().advance();
    rest();
}

void Watcher::endMatch(eStone winner) {
    match().finish({static_cast<unsigned>(winner), isPlayer(winner) ? RESULT_RESIGNATION : RESULT_ENDING_I});
    rest();
}

int64_t Watcher::gold() {
    return GetPlayerMgr()->GetUserInfo().money;
}
