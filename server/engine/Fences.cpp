#include "server/engine/Fences.h"

#include "rules/CCountHouse.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <utility>
#include <vector>

namespace server {
namespace {

/// A smaller or more crowded area is for an engine to read: it cannot invade there, and there may be a fight.
constexpr int kLeastPoints = 6;
constexpr int kPointsForCaptive = 2;
constexpr int kPointsForOpening = 4;
/// Of a large area. A small one may have more: one that fits on the board six times, six.
constexpr int kMostOpenings = 2;
/// A fence has so many stones at least. A group with more can also be dead, or live by its own eyes, behind
/// another.
constexpr int kFewestStonesOfFence = 4;
constexpr int kMostCaptives = 6;
/// Who would lose more than these few, and more than one in so many of the own stones, still plays on.
constexpr int kStonesForCaptive = 3;
constexpr int kMostStonesBehind = 20;
constexpr int kEyesToLive = 2;
/// So near to the other side's fence, and next to any other stone, there may be moves left, or cuts to mend.
constexpr int kStepsFromFence = 2;

using Points = std::vector<tagPOINTTTYPE>;

void forEachPoint(const Board& board, auto use) {
    for (int x = 0; x < board.GetBoardSize(); ++x)
        for (int y = 0; y < board.GetBoardSize(); ++y)
            use(tagPOINTTTYPE{x, y});
}

/// Stones that hang together, be it across an empty point, and the points that only their colour surrounds.
struct Group {
    Points stones;
    Points eyes;
};

Group groupAt(const Board& board, const ByteGrid& owners, tagPOINTTTYPE start, ByteGrid& seen) {
    const int colour = board.GetStone(start.x, start.y);
    Group group;
    const auto addStone = [&](tagPOINTTTYPE point) {
        if (board.GetStone(point.x, point.y) == colour && !std::exchange(seen[point.x][point.y], true))
            group.stones.push_back(point);
    };
    addStone(start);
    for (size_t i = 0; i < group.stones.size(); ++i)
        for (const auto next : neighboursOf(group.stones[i].x, group.stones[i].y)) {
            addStone(next);
            if (board.GetStone(next.x, next.y) != STONE_EMPTY)
                continue;
            std::ranges::for_each(neighboursOf(next.x, next.y), addStone);
            if (owners[next.x][next.y] == colour && !std::ranges::count(group.eyes, next))
                group.eyes.push_back(next);
        }
    return group;
}

/// One way to see a board: which groups are fences, which live behind one, and which are dead there.
struct Reading {
    Board fences;
    Board living;    ///< The fences too.
    ByteGrid owners; ///< Of what they enclose, whoever lives around it.
};

Reading readingOf(const Board& board, int mostStonesBehind) {
    CCountHouse count(board);
    count.setSafety(Spoint());
    Reading reading{board, board, {}};
    ByteGrid seen{};
    forEachPoint(board, [&](tagPOINTTTYPE start) {
        if (seen[start.x][start.y] || board.GetStone(start.x, start.y) == STONE_EMPTY)
            return;
        const Group group = groupAt(board, count.GetOwners(), start, seen);
        const bool lives = std::ssize(group.eyes) >= kEyesToLive;
        if (std::ssize(group.stones) > (lives ? mostStonesBehind : std::min(mostStonesBehind, kMostCaptives)))
            return;
        for (const auto [x, y] : group.stones) {
            reading.fences.SetStone(x, y, STONE_EMPTY, kNoMoveNumber);
            if (!lives)
                reading.living.SetStone(x, y, STONE_EMPTY, kNoMoveNumber);
        }
    });
    count.SetBoard(reading.living);
    count.setSafety(Spoint());
    reading.owners = count.GetOwners();
    return reading;
}

/// The colour of the fence that is nearest to each point; no player's where two meet, and on a fence.
ByteGrid ownersBehind(const Board& fences) {
    ByteGrid nearest = fences.GetStones();
    for (bool changed = true; std::exchange(changed, false);) {
        const ByteGrid before = nearest;
        forEachPoint(fences, [&](tagPOINTTTYPE point) {
            for (const auto next : neighboursOf(point.x, point.y))
                if (before[point.x][point.y] == STONE_EMPTY && fences.Contains(next.x, next.y) &&
                    isPlayer(before[next.x][next.y])) {
                    nearest[point.x][point.y] |= before[next.x][next.y];
                    changed = true;
                }
        });
    }
    forEachPoint(fences, [&](tagPOINTTTYPE point) {
        if (fences.GetStone(point.x, point.y) != STONE_EMPTY)
            nearest[point.x][point.y] = STONE_EMPTY;
    });
    return nearest;
}

struct Area {
    int owner;
    Points points;
    int stonesBehind = 0; ///< The other side's.
    int captives = 0;     ///< Those of them that are dead.
    int openings = 0;     ///< Points that are next to another area, or to nobody's.
};

std::vector<Area> areasOf(const Reading& reading, const Board& board) {
    const Board& fences = reading.fences;
    const ByteGrid owners = ownersBehind(fences);
    const auto ownerOf = [&](tagPOINTTTYPE point) {
        return fences.Contains(point.x, point.y) ? int{owners[point.x][point.y]} : int{STONE_EMPTY};
    };
    std::vector<Area> areas;
    ByteGrid seen{};
    forEachPoint(board, [&](tagPOINTTTYPE start) {
        const int owner = ownerOf(start);
        if (seen[start.x][start.y] || !isPlayer(owner))
            return;
        Area area{owner, {start}};
        seen[start.x][start.y] = true;
        for (size_t i = 0; i < area.points.size(); ++i) {
            const auto [x, y] = area.points[i];
            if (board.GetStone(x, y) == opponentOf(owner)) {
                ++area.stonesBehind;
                area.captives += reading.living.GetStone(x, y) == STONE_EMPTY;
            }
            bool isOpening = false;
            for (const auto next : neighboursOf(x, y)) {
                if (ownerOf(next) != owner)
                    isOpening |= ownerOf(next) != STONE_EMPTY;
                else if (!std::exchange(seen[next.x][next.y], true))
                    area.points.push_back(next);
            }
            area.openings += isOpening;
        }
        areas.push_back(std::move(area));
    });
    return areas;
}

bool isNear(const Board& board, int colour, tagPOINTTTYPE point, int steps) {
    for (int dx = -steps; dx <= steps; ++dx)
        for (int dy = std::abs(dx) - steps; dy <= steps - std::abs(dx); ++dy)
            if (board.GetStone(point.x + dx, point.y + dy) == colour)
                return true;
    return false;
}

void fill(Board& board, const Reading& reading, const Area& area) {
    const int other = opponentOf(area.owner);
    const auto isOpen = [&](tagPOINTTTYPE point) {
        return reading.owners[point.x][point.y] == other || isNear(reading.fences, area.owner, point, 1) ||
               isNear(reading.living, other, point, 1) || isNear(reading.fences, other, point, kStepsFromFence);
    };
    // A captive there may have some use yet, and keeps its liberties.
    BoardGrid<int> kept{};
    for (const auto point : area.points)
        if (board.GetStone(point.x, point.y) == other && isOpen(point))
            board.String(point.x, point.y, kept);
    const auto isKept = [&](tagPOINTTTYPE point) {
        return board.Contains(point.x, point.y) && kept[point.x][point.y] == other;
    };
    for (const auto point : area.points) {
        if (isOpen(point) || isKept(point) || std::ranges::any_of(neighboursOf(point.x, point.y), isKept))
            continue;
        // Nothing can live or die any more among many eyes. They need few strings, as GNU Go has room for 288.
        const bool isEye = point.x % 2 == 0 && point.y % 2 == 0;
        board.SetStone(point.x, point.y, isEye ? STONE_EMPTY : area.owner,
                       isEye ? kNoMoveNumber : kSetupMoveNumber);
    }
}

int stonesOf(const Board& board, int colour) {
    int stones = 0;
    for (const auto& column : board.GetStones())
        stones += static_cast<int>(std::ranges::count(column, colour));
    return stones;
}

/// Whether nothing is left to play for there.
bool isFencedIn(const Area& area, const Board& board) {
    const int points = static_cast<int>(area.points.size());
    return points >= kLeastPoints + kPointsForCaptive * area.captives + kPointsForOpening * area.openings &&
           area.openings <= std::max(kMostOpenings, board.GetBoardSize() * board.GetBoardSize() / points) &&
           area.captives <= std::max(kMostCaptives, stonesOf(board, opponentOf(area.owner)) / kStonesForCaptive);
}

} // namespace

Board withFencedAreasFilled(const Board& board) {
    Board best = board;
    int leastDoubts = std::numeric_limits<int>::max();
    for (int mostStonesBehind = kFewestStonesOfFence - 1; mostStonesBehind <= kMostStonesBehind;
         ++mostStonesBehind) {
        const Reading reading = readingOf(board, mostStonesBehind);
        if (stonesOf(reading.fences, STONE_BLACK) == 0 || stonesOf(reading.fences, STONE_WHITE) == 0)
            break; // the game has hardly begun
        const std::vector<Area> areas = areasOf(reading, board);
        const bool isClosed = std::ranges::none_of(areas, &Area::openings);
        int doubts = 0;
        for (const Area& area : areas)
            doubts += isClosed ? 0 : area.openings + area.stonesBehind + area.captives;
        if (std::exchange(leastDoubts, std::min(leastDoubts, doubts)) <= doubts)
            continue;
        best = board;
        for (const Area& area : areas)
            if (isFencedIn(area, board))
                fill(best, reading, area);
    }
    return best;
}

} // namespace server
