/*
 * Plays, passes, takes back and counts on one board while keeping a game record in step with it.
 * Put, Pass and Undo go to the base rules first and touch the record only after that, so a refused
 * move leaves no trace there. Dead stones and point strengths are kept in two lists of their own,
 * so that SetSafety can repeat a count from them later. Loading a record parses the text before
 * the position is restarted from the size, komi and handicap found in it.
 */
#include "rules/CKWBdRule.h"

#include "mirel2d/base/Clock.h"

#include <algorithm>

namespace {

/// The strength, for either side, of a point that the server has settled.
constexpr int kSettledStrength = 100;
constexpr int kMinHandicap = 2;

} // namespace

void CKWBdRule::Clear() {
    Init(kMaxBoardLines, kDefaultKomi, 0);
    m_curNode = 0;
    m_sgf.Clear();
    m_sgfInsertMode = SGF_INSERT_FIRST;
    m_notes.ClearMark();
    m_notes.SetAutoLetterMode(LABEL_TEXT);
    m_bdHeader = {};
    m_startTime = 0;
    m_pointDeadStoneMode = m_calcHouseMode = false;
    m_deadStones.clear();
    m_safetyList.clear();
}

void CKWBdRule::StartGame(tagSGFINIT_INFO game) {
    // The argument is a copy, so the corrected value reaches both the board and the record. A
    // handicap of 1, for example, becomes 0.
    if (game.handicap < kMinHandicap || game.handicap > kMaxHandicap)
        game.handicap = 0;
    // Drops what an earlier blob left, since GetBDData starts from this header. SetBDData
    // therefore assigns its own header only after calling StartGame.
    m_bdHeader = {};
    m_startTime = mirel2d::Clock::wallSeconds();
    Init(game.lines, game.komi, game.handicap);
    SgfInit(game);
}

void CKWBdRule::ModifyGameInfo(tagSGFINIT_INFO game) {
    game.date = m_startTime = mirel2d::Clock::wallSeconds();
    m_komi = toHalfPoints(game.komi);
    ChangeGameInfo(m_sgf, game);
}

void CKWBdRule::SgfInit(const tagSGFINIT_INFO& info) {
    StartRecord(m_sgf, info);
    m_curNode = 0;
    m_notes.ClearMark();
}

void CKWBdRule::GetGameInfo(tagGAME_INFO& out) const {
    out.komi = GetDum();
    out.handicap = m_board.GetHandy();
    ReadGameInfo(m_sgf, out);
}

void CKWBdRule::SetResult(unsigned winner, unsigned reason, unsigned score) {
    if (reason == RESULT_UNDECIDED)
        return;
    m_pointDeadStoneMode = false;
    const std::string text = GetStrFromResult({winner, reason, score});
    // An existing result is overwritten in place, so that a second call does not add a second
    // result element.
    if (tagSGF_ELEM* result = m_sgf.FindType(SGF_RESULT))
        result->text = text;
    else
        m_sgf.setResult(text);
}

bool CKWBdRule::Put(int x, int y, int colour, int timeLeft, bool record) {
    if (!put(x, y, colour))
        return false;
    // An accepted put has just added this move to the history. The record gets the colour stored
    // there, because the argument may be STONE_TO_MOVE.
    gpnt& move = m_history.back();
    move.timeLeft = timeLeft;
    if (record) {
        // The node comes first, so that the move and its time left both land in it.
        AddEmptyNode();
        m_sgf.SetInsertMode(m_sgfInsertMode);
        m_sgf.move(move.colour, {x, y});
        recordTimeLeft(move.colour, timeLeft);
    }
    m_notes.ClearMark();
    return true;
}

void CKWBdRule::recordTimeLeft(int colour, int timeLeft) {
    // Only -1 is held back; a time left of 0 is a real value and is recorded.
    if (timeLeft != kNoTime)
        m_sgf.addCIElem(SGF_TIME_LEFT, colour, timeLeft);
}

bool CKWBdRule::PutLast(int x, int y, int colour, int timeLeft) {
    // Only the colour and the board edges are checked. A taken point or a ko is let through, as no
    // rules run here.
    if (!isPlayer(colour) || !m_board.Contains(x, y))
        return false;
    m_sgf.appendNode();
    m_sgf.appendMove(colour, {x, y});
    if (timeLeft != kNoTime)
        m_sgf.appendTimeLeft(colour, timeLeft);
    return true;
}

bool CKWBdRule::IsPutable(int x, int y, int colour) {
    if (m_board.GetStone(x, y) != STONE_EMPTY || GetKo() == tagPOINTTTYPE{x, y})
        return false;
    m_modified.clear();
    if (m_board.getEmpty(x, y) > 0)
        return true;

    // Tries the stone on a copy, so the real board stays as it is. A stone without a liberty is
    // still legal if it leaves a neighbouring opponent's group with none; a suicide fails both
    // tests.
    Board trial = m_board;
    trial.SetStone(x, y, colour, kSetupMoveNumber);
    const auto isCaptured = [&](tagPOINTTTYPE next) {
        return trial.GetStone(next.x, next.y) == opponentOf(colour) && trial.LibertyCnt(next.x, next.y) == 0;
    };
    return trial.LibertyCnt(x, y) > 0 || std::ranges::any_of(neighboursOf(x, y), isCaptured);
}

void CKWBdRule::Pass(int colour, int timeLeft, bool record) {
    // Settled before pass() runs, since that hands the turn on.
    const int passer = isPlayer(colour) ? colour : m_turn;
    pass();
    m_history.back().timeLeft = timeLeft;
    if (record) {
        // Calls addNode directly, because AddEmptyNode would also advance m_curNode.
        m_sgf.addNode();
        m_sgf.addCElem(SGF_PASS, passer);
        recordTimeLeft(passer, timeLeft);
    }
}

bool CKWBdRule::Undo(int colour, bool record) {
    // Read before undo() shortens the history: with five moves played, the fifth recorded move is
    // the one to cut.
    const int ordinal = GetCurrMove();
    if ((colour != STONE_TO_MOVE && colour != m_turn) || !undo())
        return false;
    if (record)
        cutMoveFromRecord(ordinal);
    return true;
}

/// Counts moves, not nodes: a node that holds only a comment must not cost the record a move that is still played.
void CKWBdRule::cutMoveFromRecord(int ordinal) {
    // The move's own node; null in the first node, or when it shares one with an earlier move.
    tagSGF_ELEM* node = nullptr;
    // For the nodes move, comment, move and an ordinal of 2, the comment node does not lower the
    // count, so the third node is cut.
    for (tagSGF_ELEM* element = m_sgf.GetRoot()->activeChild; element; element = element->activeChild) {
        if (element->isNode())
            node = element;
        if (!element->isMoveOrPass())
            continue;
        if (--ordinal == 0) {
            m_sgf.SetCurrent((node ? node : element)->parent);
            m_sgf.ElemDestroyActiveChild(m_sgf.GetCurrent());
            return;
        }
        // This node is now spent. A second move inside it must be cut from its own element, or the
        // first would go too.
        node = nullptr;
    }
}

void CKWBdRule::AddEmptyNode() {
    m_sgf.addNode();
    ++m_curNode;
}

void CKWBdRule::SetSgfInsertMode(int mode) {
    if (mode >= SGF_INSERT_FIRST && mode <= SGF_INSERT_BETWEEN)
        m_sgfInsertMode = static_cast<SgfInsertMode>(mode);
}

bool CKWBdRule::SetSgf(std::string_view text) {
    m_sgf.Clear();
    if (!m_sgf.InputSgf(text))
        return false;
    const int lines = m_sgf.FindBoardSize();
    // A komi of -1 is a komi, so ask for the element rather than trust the answer for "none".
    const float komi = m_sgf.FindType(SGF_KOMI) ? m_sgf.FindKomi() : kDefaultKomi;
    restart(lines > 0 ? lines : kMaxBoardLines, komi, std::max(m_sgf.FindHandy(), 0));
    return true;
}

bool CKWBdRule::PointDeadStone(int x, int y) {
    if (requireCounting())
        m_countHouse->ToggleSafety(x, y);
    return IsCountHouse();
}

int CKWBdRule::RemoveDStone(int x, int y) {
    const int removed = CBdRule::RemoveDStone(x, y);
    if (removed > 0 && IsCountHouse())
        m_countHouse->compute();
    return removed;
}

bool CKWBdRule::SetSafety(const ByteGrid& strengths) {
    m_deadStones.clear();
    m_safetyList.clear();
    for (int x = 0; x < GetBoardSize(); ++x)
        for (int y = 0; y < GetBoardSize(); ++y) {
            const int strength = strengths[x][y];
            const int stone = m_board.GetStone(x, y);
            // At -100 a point is listed even when it is empty, at 100 only when a stone stands on
            // it. A stone with a strength of 60 is not listed.
            if (strength == -kSettledStrength || (strength == kSettledStrength && stone != STONE_EMPTY))
                m_deadStones.push_back({x, y, stone});
            // Each point is listed, x by x. The blob stores only the strengths, so this order is
            // what lets readBlobCounting work out the points again.
            m_safetyList.push_back({x, y, strength});
        }
    return CBdRule::SetSafety(strengths);
}

bool CKWBdRule::SetSafety(const Spoint& dead) {
    // A caller may hand back the list from GetDeadStones. It needs no copy then, and the count
    // uses both kept lists.
    if (&dead == &m_deadStones)
        return SetSafety();
    m_deadStones = dead.withoutRepeats();
    return CBdRule::SetSafety(dead);
}

bool CKWBdRule::SetSafety() {
    CBdRule::SetSafety(m_deadStones);
    // Without strengths, the count by dead stones alone stands.
    if (!m_safetyList.empty())
        SetSafety2();
    return true;
}

bool CKWBdRule::SetSafety2(const Spoint& strengths) {
    m_safetyList = strengths.withoutRepeats();
    return setSafety2(strengths);
}

void CKWBdRule::GetDStones(ByteGrid& out) const {
    fillGrid(out, SAFETY_ALIVE);
    for (const bpoint& stone : m_deadStones)
        if (isInGrid(stone.x, stone.y))
            out[stone.x][stone.y] = SAFETY_DEAD;
}

int CKWBdRule::GetHouse(int colour) {
    if (!isPlayer(colour))
        return -1;
    return colour == STONE_BLACK ? GetBlackHouse() : GetWhiteHouse();
}

int CKWBdRule::GetDead(int colour) {
    if (!isPlayer(colour))
        return -1;
    return colour == STONE_BLACK ? GetBlackDead() : GetWhiteDead();
}
