#include "server/house/HouseGames.h"

#include "platform_common/MatchKind.h"
#include "server/house/HousePlayers.h"

namespace server {
namespace {

/// Long enough for a watcher to read the result.
constexpr double kBreakSeconds = 35;

/// Sequences in the upper left corner, two letters for a point as in SGF. The sides take turns, and none reaches
/// the middle lines, so the corners never get in each other's way.
constexpr std::string_view kCornerSequences[] = {
    "dd",
    "dc",
    "dd fc cf db cc ic",
    "dd fc cf ic",
    "dd cc cd dc ed fb",
    "dd cc dc cd de ce df cg",
    "dc de ce cf cd df fc di",
    "dc ce ed ch",
};

/// A corner sequence in one of the eight ways that it can lie on the full board.
std::vector<tagPOINTTTYPE> placed(std::string_view sequence, int corner, bool isMirrored) {
    constexpr int kLastLine = kMaxBoardLines - 1;
    std::vector<tagPOINTTTYPE> points;
    for (size_t i = 0; i < sequence.size(); i += 3) {
        const int x = sequence[i + isMirrored] - 'a';
        const int y = sequence[i + !isMirrored] - 'a';
        points.push_back({corner & 1 ? x : kLastLine - x, corner & 2 ? kLastLine - y : y});
    }
    return points;
}

} // namespace

HouseGames::HouseGames(Server& server)
    : m_server(server), m_rooms(server.service<Rooms>()), m_games(server.service<Games>()) {
    m_games.ended.subscribe([this](Game& game) {
        if (m_nextGames.contains(&game.room()))
            beginLater(game.room());
    });
    const HousePlayers& house = server.service<HousePlayers>();
    for (const HousePlayers::Club& club : house.clubs())
        open(club.pair, {});
    for (const auto& pair : house.champions())
        open(pair, {.matchKind = kNormalMatch});
}

void HouseGames::open(const std::array<Account*, 2>& pair, const Billing& billing) {
    Room& room = m_rooms.open(*pair[0], *pair[1]);
    room.billing = billing;
    room.isPermanent = true;
    m_nextGames[&room] = {};
    begin(room);
}

void HouseGames::beginLater(Room& room) {
    m_nextGames[&room] = m_server.timers().after(
        kBreakSeconds, [this, &room] { room.hasOpenBets ? beginLater(room) : begin(room); });
}

void HouseGames::begin(Room& room) {
    Game& game = m_games.start(room, m_games.usualBlack(room));
    if (room.hasPeople()) // they would rather see it from the first move
        return;
    for (const int corner : {0, 3, 2, 1}) {
        const std::string_view sequence = kCornerSequences[m_server.random(0, std::ssize(kCornerSequences) - 1)];
        for (const tagPOINTTTYPE point : placed(sequence, corner, m_server.random(0, 1)))
            game.play(game.toMove(), point);
    }
}

} // namespace server
