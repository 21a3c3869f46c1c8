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
/// With so many eyes a small group lives wherever it stands.
constexpr int kEyesToLive = 2;
/// A group is taken for dead if that closes the board, or so many openings for each of its stones.
constexpr int kOpeningsForCaptive = 2;
/// So near to a fence there may be moves left, or cuts to mend.
constexpr int kStepsFromOwnFence = 1;
constexpr int kStepsFromOtherFence = 2;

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

Board withoutCaptives(const Board& board, int mostStones) {
    CCountHouse count(board);
    count.setSafety(Spoint());
    Board fences = board;
    ByteGrid seen{};
    forEachPoint(board, [&](tagPOINTTTYPE start) {
        if (seen[start.x][start.y] || board.GetStone(start.x, start.y) == STONE_EMPTY)
            return;
        const Group group = groupAt(board, count.GetOwners(), start, seen);
        if (std::ssize(group.stones) <= mostStones && std::ssize(group.eyes) < kEyesToLive)
            for (const auto [x, y] : group.stones)
                fences.SetStone(x, y, STONE_EMPTY, kNoMoveNumber);
    });
    return fences;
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
    int captives = 0;
    int openings = 0; ///< Points that are next to another area, or to nobody's.
};

std::vector<Area> areasBehind(const Board& fences, const Board& board) {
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
            area.captives += board.GetStone(x, y) == opponentOf(owner);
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

void fill(Board& board, const Board& fences, const Area& area) {
    const int other = opponentOf(area.owner);
    const auto isAtFence = [&](tagPOINTTTYPE point) {
        return isNear(fences, area.owner, point, kStepsFromOwnFence) ||
               isNear(fences, other, point, kStepsFromOtherFence);
    };
    // A captive there may have some use yet, and keeps its liberties.
    BoardGrid<int> kept{};
    for (const auto point : area.points)
        if (board.GetStone(point.x, point.y) == other && isAtFence(point))
            board.String(point.x, point.y, kept);
    const auto isKept = [&](tagPOINTTTYPE point) {
        return board.Contains(point.x, point.y) && kept[point.x][point.y] == other;
    };
    for (const auto point : area.points) {
        if (isAtFence(point) || isKept(point) || std::ranges::any_of(neighboursOf(point.x, point.y), isKept))
            continue;
        // Nothing can live or die any more among many eyes. They need few strings, as GNU Go has room for 288.
        const bool isEye = point.x % 2 == 0 && point.y % 2 == 0;
        board.SetStone(point.x, point.y, isEye ? STONE_EMPTY : area.owner,
                       isEye ? kNoMoveNumber : kSetupMoveNumber);
    }
}

bool hasStones(const Board& board, int colour) {
    return std::ranges::any_of(board.GetStones(),
                               [&](const auto& column) { return std::ranges::count(column, colour) > 0; });
}

} // namespace

Board withFencedAreasFilled(const Board& board) {
    Board best = board;
    int leastDoubts = std::numeric_limits<int>::max();
    for (const int mostCaptives : {3, 4, 5, 6}) {
        const Board fences = withoutCaptives(board, mostCaptives);
        if (!hasStones(fences, STONE_BLACK) || !hasStones(fences, STONE_WHITE))
            break; // the game has hardly begun
        const std::vector<Area> areas = areasBehind(fences, board);
        int captives = 0, openings = 0;
        for (const Area& area : areas) {
            captives += area.captives;
            openings += area.openings;
        }
        const int doubts = openings == 0 ? 0 : openings + kOpeningsForCaptive * captives;
        if (std::exchange(leastDoubts, std::min(leastDoubts, doubts)) <= doubts)
            continue;
        best = board;
        for (const Area& area : areas)
            if (std::ssize(area.points) >=
                kLeastPoints + kPointsForCaptive * area.captives + kPointsForOpening * area.openings)
                fill(best, fences, area);
    }
    return best;
}

} // namespace server
