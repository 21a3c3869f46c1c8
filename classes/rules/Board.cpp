/*
 * Holds the stones and move numbers of a board, sets up handicaps and finds connected groups.
 * Changes to the stones mark the cached strings as stale, so that they are worked out again. The
 * group queries all end in one flood fill, which starts at a point and spreads to neighbours of
 * the same colour and, on request, across empty points. Points already in the output list count as
 * visited there, which is why most callers empty the list first.
 */
#include "rules/Board.h"

namespace {

constexpr tagPOINTTTYPE kStars9[] = {{6, 2}, {2, 6}, {2, 2}, {6, 6}, {4, 4}};
constexpr tagPOINTTTYPE kStars11[] = {{8, 2}, {2, 8}, {2, 2}, {8, 8}, {5, 5}};
constexpr tagPOINTTTYPE kStars13[] = {{9, 3}, {3, 9}, {3, 3}, {9, 9}, {6, 6}};
// The order matters, because HandyPoints takes stones from the front. The centre is fifth, so a
// handicap of 5 includes it.
constexpr tagPOINTTTYPE kStars19[] = {{15, 3}, {3, 15}, {3, 3}, {15, 15}, {9, 9}, {3, 9}, {15, 9}, {9, 3}, {9, 15}};

struct Flood {
    const Board& board;
    int colour;
    bool withEmpty;
    Spoint& out;
    BoardGrid<bool> seen{};

    void from(int x, int y) {
        if (!board.Contains(x, y) || seen[x][y])
            return;
        const int stone = board.GetStones()[x][y];
        if (stone != colour && !(withEmpty && stone == STONE_EMPTY))
            return;
        // Marked before going on to the neighbours; otherwise two adjacent stones would call each
        // other without end.
        seen[x][y] = true;
        out.push_back({x, y, stone});
        for (const auto next : neighboursOf(x, y))
            from(next.x, next.y);
    }
};

} // namespace

void Board::Init(int lines, int handicap) {
    // The size has to be set first, since SetHandy takes its limit and its points from it.
    m_size = lines;
    SetHandy(handicap);
}

void Board::SetBoardSize(int lines) {
    m_size = lines;
    m_stringsAreStale = true;
}

void Board::SetHandy(int handicap) {
    const int lines = GetBoardSize();
    m_handy = std::clamp(handicap, 0, GetMaxHandy(lines));
    RemoveAllStones();

    for (const auto [x, y] : HandyPoints(lines, m_handy))
        write(x, y, STONE_BLACK, kSetupMoveNumber);
    // On 19 lines a handicap of 6 first gets seven stones, and the centre is then taken away
    // again.
    if (HandySkipsCentre(lines, m_handy))
        write(kCentre.x, kCentre.y, STONE_EMPTY, kNoMoveNumber);
}

std::span<const tagPOINTTTYPE> Board::StarPoints(int lines) {
    switch (lines) {
    case 9:
        return kStars9;
    case 11:
        return kStars11;
    case 13:
        return kStars13;
    case 19:
        return kStars19;
    default:
        return {};
    }
}

std::span<const tagPOINTTTYPE> Board::HandyPoints(int lines, int handicap) {
    // One point more is taken when the centre will be dropped: 7 for a handicap of 6, and 9 for 8.
    const int count = HandySkipsCentre(lines, handicap) ? handicap + 1 : handicap;
    return StarPoints(lines).first(std::clamp(count, 0, GetMaxHandy(lines)));
}

bool Board::HandySkipsCentre(int lines, int handicap) {
    return lines >= kMaxBoardLines && (handicap == 6 || handicap == 8);
}

bool Board::SetStone(int x, int y, int colour, int moveNumber) {
    if (!Contains(x, y))
        return false;
    write(x, y, colour, moveNumber);
    m_stringsAreStale = true;
    return true;
}

// Only the stones are replaced; the move numbers stay as they were.
void Board::SetStones(const ByteGrid& stones) {
    m_stone = stones;
    m_stringsAreStale = true;
}

void Board::RemoveAllStones() {
    fillGrid(m_stone, STONE_EMPTY);
    fillGrid(m_moveNum, kNoMoveNumber);
    m_stringsAreStale = true;
}

int Board::RemoveStone(const Spoint& points) {
    int removed = 0;
    // Each point on the board adds 1, even if it was empty already. Points outside add nothing.
    for (const bpoint& point : points)
        removed += SetStone(point.x, point.y, STONE_EMPTY, kNoMoveNumber);
    return removed;
}

int Board::getEmpty(int x, int y) const {
    // Off the board the answer is -1, which keeps it apart from 0 for a point with no empty
    // neighbour.
    if (!Contains(x, y))
        return -1;
    int empty = 0;
    for (const auto next : neighboursOf(x, y))
        empty += GetStone(next.x, next.y) == STONE_EMPTY;
    return empty;
}

void Board::String(int x, int y, Spoint& out) const {
    floodFromStone(x, y, out, false);
}

void Board::StringWithEmpty(int x, int y, Spoint& out) const {
    floodFromStone(x, y, out, true);
}

void Board::floodFromStone(int x, int y, Spoint& out, bool withEmpty) const {
    if (!Contains(x, y))
        return;
    // A point outside leaves the list untouched, while an empty point clears it and adds nothing.
    out.clear();
    if (m_stone[x][y] != STONE_EMPTY)
        LoopLoop(x, y, m_stone[x][y], out, withEmpty);
}

// Collects the stones of the string that touch an empty point, not the empty points themselves. A
// lone stone with four empty neighbours therefore gives 1 in LibertyCnt.
void Board::Liberty(int x, int y, Spoint& out) const {
    if (!Contains(x, y))
        return;
    Spoint string;
    String(x, y, string);
    out.clear();
    for (const bpoint& stone : string)
        if (getEmpty(stone.x, stone.y) > 0)
            out.push_back(stone);
}

int Board::LibertyCnt(int x, int y) const {
    Spoint breathing;
    Liberty(x, y, breathing);
    return breathing.size();
}

void Board::String(int x, int y, BoardGrid<int>& out) const {
    Spoint region;
    LoopLoop(x, y, GetStone(x, y), region, false);
    // Only the points of the region are written, so the rest of the grid keeps what the caller had
    // in it. An empty starting point yields the connected empty area.
    for (const bpoint& point : region)
        out[point.x][point.y] = point.value;
}

void Board::LoopLoop(int x, int y, int colour, Spoint& out, bool withEmpty) const {
    Flood flood{*this, colour, withEmpty, out};
    // Points from an earlier call are neither added twice nor crossed, so several regions can be
    // gathered in one list.
    for (const bpoint& held : out)
        if (Contains(held.x, held.y))
            flood.seen[held.x][held.y] = true;
    flood.from(x, y);
}
