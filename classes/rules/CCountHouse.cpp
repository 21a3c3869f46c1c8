/*
 * Gives every point of a board an owner and adds up both sides' territory. Strengths go through
 * `compute`, which applies a threshold point by point; marks of dead stones go through `compute2`,
 * which floods empty regions from the stones beside them. `compute2` works only on undecided
 * points, so callers must first reopen what they want judged again. Both paths end in
 * `CountHouse`, which makes leftover undecided points neutral. The stones are read from the live
 * board, but a change there starts no recount.
 */
#include "rules/CCountHouse.h"

#include "rules/Board.h"

namespace {

/// The owner mark of a point that the running flood has reached.
constexpr int kFlooded = 5;

// Strengths from -30 to 30 are neutral. The safety marks 0 to 3 fall in that range, which is why a
// fresh count, with `SAFETY_ALIVE` everywhere, has no territory.
HouseOwner ownerByStrength(int strength) {
    if (strength >= CCountHouse::kOwningStrength)
        return OWNER_BLACK;
    return strength <= -CCountHouse::kOwningStrength ? OWNER_WHITE : OWNER_NEUTRAL;
}

} // namespace

void CCountHouse::SetBoard(const Board& board) {
    m_board = &board;
    reset();
    compute();
}

void CCountHouse::reset() {
    fillGrid(m_owner, OWNER_UNDECIDED);
    fillGrid(m_safety, SAFETY_ALIVE);
}

void CCountHouse::setSafety(const Spoint& dead) {
    // The reset drops earlier marks and owners, so the list must name all the dead stones, not
    // just new ones.
    reset();
    setEmpty(dead);
    compute2();
}

int CCountHouse::ToggleSafety(int x, int y) {
    if (!isPlayer(m_board->GetStone(x, y)))
        return -1;
    const int safety = m_safety[x][y];
    if (safety == SAFETY_FIXED)
        return safety;

    Spoint group;
    // Stones of one colour linked through empty points change together, even when they are not
    // connected.
    m_board->StringWithEmpty(x, y, group);
    if (safety == SAFETY_ALIVE || safety == SAFETY_ALIVE_TOO)
        setSD(SAFETY_DEAD, group);
    else if (safety == SAFETY_DEAD)
        setSD(SAFETY_ALIVE, group);
    compute(x, y);
    return m_safety[x][y];
}

int CCountHouse::setBig(int owner, int x, int y) {
    // Off the board `GetStone` gives -1, so this also guards the grids below.
    if (m_board->GetStone(x, y) != STONE_EMPTY)
        return -1;
    if (m_safety[x][y] == SAFETY_FIXED)
        return SAFETY_FIXED;

    const auto isDecided = [](int mark) { return mark == OWNER_NEUTRAL || isPlayer(mark); };
    const int previous = m_owner[x][y];
    if (owner != previous && isDecided(owner) && isDecided(previous)) {
        Spoint region;
        m_board->LoopLoop(x, y, STONE_EMPTY, region, false);
        // The tallies are adjusted without a recount. The region holds only empty points, worth
        // one each: 5 points going from Black to White take 5 from one total and add 5 to the
        // other.
        const int points = setST(owner, region);
        if (isPlayer(previous))
            tallyOf(previous).total -= points;
        if (isPlayer(owner))
            tallyOf(owner).total += points;
    }
    return m_owner[x][y];
}

void CCountHouse::setSafety(const ByteGrid& strengths) {
    // `compute` covers only the board's own lines; on a smaller board the rest of the grid must
    // not keep old owners.
    fillGrid(m_owner, OWNER_UNDECIDED);
    m_safety = strengths;
    compute();
}

void CCountHouse::setSafety2(const Spoint& strengths) {
    reset();
    for (const auto [x, y, strength] : strengths)
        if (m_board->Contains(x, y))
            m_safety[x][y] = static_cast<std::int8_t>(strength);
    compute();
}

void CCountHouse::setEmpty(const Spoint& points) {
    for (const bpoint& point : points)
        if (m_board->Contains(point.x, point.y)) {
            m_owner[point.x][point.y] = OWNER_UNDECIDED;
            m_safety[point.x][point.y] = SAFETY_DEAD;
        }
}

int CCountHouse::setSD(int safety, const Spoint& points) {
    int changed = 0;
    for (const bpoint& point : points)
        if (isPlayer(m_board->GetStone(point.x, point.y))) {
            // Stones that already had this safety are counted as well.
            m_safety[point.x][point.y] = static_cast<std::int8_t>(safety);
            ++changed;
        }
    return changed;
}

int CCountHouse::setST(int owner, const Spoint& points) {
    int changed = 0;
    for (const bpoint& point : points)
        if (m_board->Contains(point.x, point.y)) {
            m_owner[point.x][point.y] = static_cast<std::int8_t>(owner);
            ++changed;
        }
    return changed;
}

void CCountHouse::compute() {
    const int lines = m_board->GetBoardSize();
    for (int x = 0; x < lines; ++x)
        for (int y = 0; y < lines; ++y)
            m_owner[x][y] = ownerByStrength(m_safety[x][y]);
    CountHouse();
}

void CCountHouse::compute(int x, int y) {
    // This takes in every empty region that the group's stones touch.
    Spoint area;
    m_board->StringWithEmpty(x, y, area);
    setST(OWNER_UNDECIDED, area);
    compute2();
}

void CCountHouse::compute2() {
    const int lines = m_board->GetBoardSize();

    // A dead stone counts as its capturer's, so that it walls that side's area in instead of spoiling it.
    ByteGrid stones = m_board->GetStones();
    // Only the copy changes colour; the real stones are needed to tell dead ones apart in the
    // tally.
    for (int x = 0; x < lines; ++x)
        for (int y = 0; y < lines; ++y)
            if (isPlayer(stones[x][y]) && m_safety[x][y] == SAFETY_DEAD)
                stones[x][y] = opponentOf(stones[x][y]);

    Spoint region;
    for (int y = 0; y < lines; ++y)
        for (int x = 0; x < lines; ++x) {
            const std::int8_t colour = stones[x][y];
            if (!isPlayer(colour) || m_owner[x][y] != OWNER_UNDECIDED)
                continue;
            // A dead black stone is White here, so its point becomes White's.
            m_owner[x][y] = colour;
            for (const auto next : neighboursOf(x, y)) {
                // This also skips neighbours off the board, whose stone is -1, before the owner
                // grid is read.
                if (m_board->GetStone(next.x, next.y) != STONE_EMPTY || m_owner[next.x][next.y] != OWNER_UNDECIDED)
                    continue;
                region.clear();
                const bool isEnclosed = looploop(stones, next.x, next.y, opponentOf(colour), region);
                // This replaces every flood mark of the region. A mark left behind would pass for
                // the next flood's own.
                setST(isEnclosed ? int{colour} : OWNER_NEUTRAL, region);
            }
        }
    CountHouse();
}

/// Gathers the undecided empty region at a point. True when it touches neither the opponent nor a decided empty
/// point.
bool CCountHouse::looploop(const ByteGrid& stones, int x, int y, int opponent, Spoint& region) {
    // The edge of the board encloses like a friendly stone.
    if (!m_board->Contains(x, y))
        return true;
    if (stones[x][y] != STONE_EMPTY)
        return stones[x][y] != opponent;
    if (m_owner[x][y] != OWNER_UNDECIDED)
        return m_owner[x][y] == kFlooded;

    // Marked before the recursion, or neighbouring points would call each other without end.
    m_owner[x][y] = kFlooded;
    region.push_back({x, y, OWNER_UNDECIDED});
    bool isEnclosed = true;
    for (const auto next : neighboursOf(x, y)) // no early stop: the region is wanted whole
        isEnclosed &= looploop(stones, next.x, next.y, opponent, region);
    return isEnclosed;
}

void CCountHouse::CountHouse() {
    m_black = m_white = {};
    // The whole grid is visited so that unused lines become neutral too.
    for (int x = 0; x < kMaxBoardLines; ++x)
        for (int y = 0; y < kMaxBoardLines; ++y) {
            std::int8_t& owner = m_owner[x][y];
            if (owner == OWNER_UNDECIDED)
                owner = OWNER_NEUTRAL;
            if (!isPlayer(owner))
                continue;
            Tally& tally = tallyOf(owner);
            const int stone = m_board->GetStone(x, y);
            // A side's own living stones add nothing. Three empty points and one dead stone give a
            // total of 3 + 2 = 5, with 1 dead.
            if (stone == STONE_EMPTY) {
                ++tally.total;
            } else if (stone == opponentOf(owner)) {
                tally.total += 2;
                ++tally.dead;
            }
        }
}
