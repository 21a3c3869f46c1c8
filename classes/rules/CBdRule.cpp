/*
 * Runs a game on one board: checks and plays moves, takes them back, and passes questions of
 * territory on to an optional count. A move goes through `put` to `playOnEmptyPoint`, which
 * records what `undo` and `takeBack` need to reverse it. The history and the kibo grow and shrink
 * together, and each history entry owns the last `capturedCount` captured stones at the time it is
 * undone. The count exists only while counting is on and does not follow later moves by itself.
 */
#include "rules/CBdRule.h"

#include <algorithm>

namespace {

/// The value of the emptied point among the points that an undo changed.
constexpr int kTakenBack = 4;

} // namespace

void CBdRule::Init(int lines, float komi, int handicap) {
    m_board.Init(std::min(lines, kMaxBoardLines), handicap);
    m_komi = toHalfPoints(komi);
    m_countHouse.reset();
    m_lastError = RULE_OK;
    m_lastMove = kNoBoardPoint;
    m_ko = kNoKoPoint;
    m_capturedByBlack = m_capturedByWhite = 0;
    m_turn = m_board.GetHandy() > 0 ? STONE_WHITE : STONE_BLACK;
    m_modified.clear();
    ClearBoard();
}

// The lists go together because `undo` pairs their last entries. Prisoner totals, turn and ko
// stay, and the next move is number 1 again.
void CBdRule::ClearBoard() {
    m_history.clear();
    m_kibo.clear();
    m_capturedStones.clear();
}

void CBdRule::SetBoard(const ByteGrid& stones) {
    const ByteGrid wanted = stones; // they may be this board's own
    // `Init` also places handicap stones, which the grid set afterwards replaces.
    Init(GetBoardSize(), GetDum(), m_board.GetHandy());
    m_board.SetStones(wanted);
}

bool CBdRule::refuse(RuleError error) {
    m_lastError = error;
    return false;
}

bool CBdRule::put(int x, int y, int colour, bool force) {
    m_lastError = RULE_OK;
    if (colour < 0)
        colour = m_turn;
    if (!m_board.Contains(x, y))
        return refuse(RULE_OFF_BOARD);
    if (!isPlayer(colour))
        return refuse(RULE_BAD_COLOUR);
    const int occupant = m_board.GetStone(x, y);
    if (occupant != STONE_EMPTY && !force)
        return refuse(RULE_OCCUPIED);
    // This holds for both colours and is not waived by `force`.
    if (m_ko == tagPOINTTTYPE{x, y})
        return refuse(RULE_KO);
    if (occupant == STONE_EMPTY)
        return playOnEmptyPoint(x, y, colour);

    // The old stone goes first so that captures and suicide are judged as on an empty point. After
    // a suicide it returns with its own move number.
    const int occupantNumber = m_board.GetMoveNum(x, y);
    m_board.SetStone(x, y, STONE_EMPTY, kNoMoveNumber);
    const bool played = playOnEmptyPoint(x, y, colour);
    if (!played)
        m_board.SetStone(x, y, occupant, occupantNumber);
    return played;
}

bool CBdRule::playOnEmptyPoint(int x, int y, int colour) {
    const int opponent = opponentOf(colour);
    const auto takePrisoner = [&](int capturedX, int capturedY, int moveNumber) {
        m_modified.push_back({capturedX, capturedY, opponent});
        m_capturedStones.push_back({capturedX, capturedY, moveNumber});
    };
    // Emptied before the play because the callback fills it, and its size then gives the number of
    // captures.
    m_modified.clear();
    if (!m_board.Play(x, y, colour, m_kibo.size() + 1, takePrisoner))
        return refuse(RULE_SUICIDE);

    const int captured = m_modified.size();
    // Ko and turn are stored before the lines below change them. The turn is needed because a
    // colour may play out of turn: if White was to move and Black plays, undo gives White the move
    // again.
    m_history.push_back({x, y, colour, m_ko, 0, m_turn, captured});
    m_kibo.push_back({x, y, colour});
    m_ko = kNoKoPoint;
    // A lone stone that took one stone and has one liberty can be retaken only on the point it
    // just emptied, which would repeat the position. Taking two stones, or joining a friend,
    // closes nothing.
    if (captured == 1 && m_board.IsLoneStoneInAtari(x, y))
        m_ko = {m_modified[0].x, m_modified[0].y};
    prisonersOf(colour) += captured;
    m_lastMove = {x, y};
    m_turn = opponent;
    return true;
}

void CBdRule::pass() {
    m_lastError = RULE_OK;
    m_turn = opponentOf(m_turn);
    // The entry keeps the ko that the pass lifts, so that undoing the pass closes the point again.
    m_history.push_back({kNoBoardPoint.x, kNoBoardPoint.y, STONE_PASS, m_ko, 0, m_turn, 0});
    m_kibo.push_back({kNoBoardPoint.x, kNoBoardPoint.y, STONE_PASS});
    m_ko = kNoKoPoint;
}

bool CBdRule::undo() {
    m_lastError = RULE_OK;
    if (m_history.empty())
        return refuse(RULE_NOTHING_TO_UNDO);
    const gpnt move = m_history.back();
    m_history.pop_back();
    m_kibo.erase(m_kibo.size() - 1);
    m_modified.clear();

    if (!move.isPass())
        takeBack(move);
    // A pass stored the turn after the switch, so it is undone by switching back; a move stored
    // the turn before it.
    m_turn = move.isPass() ? opponentOf(m_turn) : move.turn;
    m_ko = move.ko;
    // Passes are skipped: after a stone, a pass and a second stone, undoing the second makes the
    // first the last move again.
    const auto last = std::find_if(m_history.rbegin(), m_history.rend(), [](const gpnt& m) { return !m.isPass(); });
    m_lastMove = last == m_history.rend() ? kNoBoardPoint : tagPOINTTTYPE{last->x, last->y};
    return true;
}

void CBdRule::takeBack(const gpnt& move) {
    const int opponent = opponentOf(move.colour);
    // The span looks into `m_capturedStones`, so the vector may shrink only after this loop. The
    // stones come back with the move numbers they had.
    for (const auto [x, y, moveNumber] : GetCapturedStones().last(move.capturedCount)) {
        m_board.SetStone(x, y, opponent, moveNumber);
        m_modified.push_back({x, y, opponent});
    }
    m_capturedStones.resize(m_capturedStones.size() - move.capturedCount);
    prisonersOf(move.colour) -= move.capturedCount;

    m_board.SetStone(move.x, move.y, STONE_EMPTY, kNoMoveNumber);
    m_modified.push_back({move.x, move.y, kTakenBack});
}

void CBdRule::StringDead(int x, int y, Spoint& out) const {
    // Cleared here because `String` leaves its output alone for a point off the board.
    out.clear();
    if (m_board.LibertyCnt(x, y) == 0)
        m_board.String(x, y, out);
}

int CBdRule::GetCaptured(int colour) const {
    if (!isPlayer(colour))
        return -1;
    return colour == STONE_BLACK ? m_capturedByBlack : m_capturedByWhite;
}

// Counting

bool CBdRule::requireCounting() {
    // The error is written only when counting is off; otherwise an earlier error stays.
    return IsCountHouse() || refuse(RULE_NOT_COUNTING);
}

void CBdRule::CountHouse(int& white, int& black) {
    if (!m_countHouse)
        m_countHouse.emplace(m_board);
    // Scores are in half points to keep komi whole. With komi 6.5, a total of 30 and 4 prisoners,
    // White gets 13 + 2 * 34 = 81, which is 40.5 points. An existing count is read as it stands.
    white = m_komi + 2 * (GetWhiteTotal() + m_capturedByWhite);
    black = 2 * (GetBlackTotal() + m_capturedByBlack);
}

void CBdRule::CalcPowerHouse(const ByteGrid& strengths) {
    if (!m_countHouse)
        m_countHouse.emplace(m_board);
    m_countHouse->setSafety(strengths);
}

int CBdRule::RemoveDStone(int x, int y) {
    Spoint string;
    m_board.String(x, y, string);
    // The colour must be read before the stones leave the board, as it decides who gets the
    // prisoners.
    prisonersOf(opponentOf(m_board.GetStone(x, y))) += string.size();
    return m_board.RemoveStone(string);
}

int CBdRule::setBig(int owner, int x, int y) {
    return m_countHouse ? m_countHouse->setBig(owner, x, y) : 0;
}

bool CBdRule::CountHouseOff() {
    if (!requireCounting())
        return false;
    m_countHouse.reset();
    return true;
}

int CBdRule::GetBlackTotal() {
    return requireCounting() ? m_countHouse->GetTally(STONE_BLACK).total : -1;
}
int CBdRule::GetWhiteTotal() {
    return requireCounting() ? m_countHouse->GetTally(STONE_WHITE).total : -1;
}
int CBdRule::GetBlackDead() {
    return requireCounting() ? m_countHouse->GetTally(STONE_BLACK).dead : -1;
}
int CBdRule::GetWhiteDead() {
    return requireCounting() ? m_countHouse->GetTally(STONE_WHITE).dead : -1;
}
int CBdRule::GetBlackHouse() {
    // With 4 empty points and 3 dead stones the total is 10 and the house 7, each dead stone's
    // point counted once.
    return requireCounting() ? m_countHouse->GetTally(STONE_BLACK).house() : -1;
}
int CBdRule::GetWhiteHouse() {
    return requireCounting() ? m_countHouse->GetTally(STONE_WHITE).house() : -1;
}

int CBdRule::Who(int x, int y) {
    // Off the board the answer is -1 too, but no error is noted; the test also guards the array
    // access.
    return requireCounting() && m_board.Contains(x, y) ? m_countHouse->GetOwners()[x][y] : -1;
}

bool CBdRule::Who(ByteGrid& out) {
    // While counting is off, `out` keeps its old contents.
    if (requireCounting())
        out = m_countHouse->GetOwners();
    return IsCountHouse();
}

int CBdRule::Safety(int x, int y) {
    return requireCounting() && m_board.Contains(x, y) ? m_countHouse->GetSafeties()[x][y] : -1;
}

bool CBdRule::Safety(ByteGrid& out) {
    if (requireCounting())
        out = m_countHouse->GetSafeties();
    return IsCountHouse();
}

bool CBdRule::SetSafety(const ByteGrid& strengths) {
    if (requireCounting())
        m_countHouse->setSafety(strengths);
    return IsCountHouse();
}

bool CBdRule::SetSafety(const Spoint& dead) {
    if (requireCounting())
        m_countHouse->setSafety(dead);
    return IsCountHouse();
}

bool CBdRule::setSafety2(const Spoint& strengths) {
    if (requireCounting())
        m_countHouse->setSafety2(strengths);
    return IsCountHouse();
}

bool CBdRule::SetEmpty(const Spoint& points) {
    // Owners read before the next recount show these points as `OWNER_UNDECIDED`, and the totals
    // are still the old ones.
    if (requireCounting())
        m_countHouse->setEmpty(points);
    return IsCountHouse();
}
