#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "rules/CKWBdRule.h"
#include "rules/HiddenMoves.h"
#include "rules/Rank.h"
#include "rules/RecordResult.h"
#include "rules/RuleBoardId.h"

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

/// Owns every board of every screen. A screen names its board by an id, a room's number or a `RuleBoardId`, and so
/// can never hold one that is gone. See `CKWBdRule` and `CBdRule` for what the operations do.
///
/// An id without a board is harmless: nothing changes, out-parameters stay as they were, and the answer is the one
/// that each operation names below, or false.
class KWBDRuleExMgr : public mirel2d::Ref, public cRefSingleton<KWBDRuleExMgr> {
public:
    /// Gives the id an empty 19-line board, in place of any that it had. Always true.
    bool Open(int id) {
        m_boards.erase(id);
        return m_boards.try_emplace(id).second;
    }
    void Close(int id) { m_boards.erase(id); }
    bool IsValid(int id) const { return m_boards.contains(id); }
    void Clear(int id) { tell(boardOf(id), &CKWBdRule::Clear); }

    static int ParseSGFRankString(Utf8View text) { return StrtoIRank(text); }
    static void ParseSGFResultString(Utf8View text, unsigned& winner, unsigned& reason, unsigned& score) {
        GetResultFromStr(text, winner, reason, score);
    }

    // The record as text, the blob and the turn data.

    bool SetSgf(int id, std::string_view text) { return tell(boardOf(id), &CKWBdRule::SetSgf, text); }
    bool GetSgf(int id, std::string& out) { return tell(boardOf(id), &CKWBdRule::GetSgf, out); }
    /// No record is ever given as a number.
    bool GetSgf(int /*id*/, int& /*out*/) const { return false; }
    std::string GetBDData(int id) { return ask(boardOf(id), "", &CKWBdRule::GetBDData); }
    std::string GetTurnData(int id) { return ask(boardOf(id), "", &CKWBdRule::GetTurnData); }
    bool SetBDData(int id, std::string_view blob) { return tell(boardOf(id), &CKWBdRule::SetBDData, blob); }
    /// Empties `out` even without a board.
    bool GetCalcDataString(int id, std::string& out) {
        out.clear();
        return tell(boardOf(id), &CKWBdRule::GetCalcDataString, out);
    }

    // Game information.

    void StartGame(int id, const tagSGFINIT_INFO& game) { tell(boardOf(id), &CKWBdRule::StartGame, game); }
    void ModifyGameInfo(int id, const tagSGFINIT_INFO& game) {
        tell(boardOf(id), &CKWBdRule::ModifyGameInfo, game);
    }
    void SgfInit(int id, const tagSGFINIT_INFO& info) { tell(boardOf(id), &CKWBdRule::SgfInit, info); }
    bool GetGameInfo(int id, tagGAME_INFO& out) { return tell(boardOf(id), &CKWBdRule::GetGameInfo, out); }
    eStone GetColourOf(int id, Utf8View nickname) {
        return ask(recordOf(id), STONE_EMPTY, &::GetColourOf, nickname);
    }
    int GetTimeInfo(int id, tagTIME_INFO& out) { return ask(recordOf(id), 0, &::GetTimeInfo, out); }
    /// The rooms keep the clocks, not the board.
    int GetTimeLeft(int id, int /*colour*/) const { return IsValid(id) ? 0 : -1; }
    void SetResult(int id, unsigned winner, unsigned reason, unsigned score) {
        tell(boardOf(id), &CKWBdRule::SetResult, winner, reason, score);
    }
    bool GetResult(int id, unsigned& winner, unsigned& reason, unsigned& score) {
        return tell(boardOf(id), &CKWBdRule::GetResult, winner, reason, score);
    }
    /// Whether the record has a date.
    bool IsSetOK(int id) { return tell(recordOf(id), &CSgf::HasDate); }
    DaegukKind GetDaegukKind(int id) { return ask(recordOf(id), DAEGUK_REGULAR, &::GetDaegukKind); }

    // What belongs to the node shown. Texts are null when there is none.

    const char* GetComment(int id) { return ask(notesOf(id), nullptr, &NodeNotes::GetComment); }
    bool GetComment(int id, char* out, int size) { return copyWhole(GetComment(id), out, size); }
    bool SetComment(int id, Utf8View text) { return tell(notesOf(id), &NodeNotes::SetComment, text); }
    const char* GetGameComment(int id) { return ask(recordOf(id), nullptr, &CSgf::FindGameComment); }
    bool GetGameComment(int id, char* out, int size) { return copyWhole(GetGameComment(id), out, size); }
    bool GetNodeName(int id, char* out, int size) {
        return copyWhole(ask(notesOf(id), nullptr, &NodeNotes::GetNodeName), out, size);
    }
    bool SetNodename(int id, Utf8View text) { return tell(notesOf(id), &NodeNotes::SetNodename, text); }
    void GetMark(int id, MarkGrid& out) {
        tell(notesOf(id), [&](const NodeNotes& notes) { out = notes.GetMark(); });
    }
    void SetMark(int id, int x, int y, MarkMode mode) { tell(notesOf(id), &NodeNotes::SetMark, x, y, mode); }
    bool DelMark(int id, int x, int y, int kind) { return tell(notesOf(id), &NodeNotes::DelMark, x, y, kind); }
    bool SetLetter(int id, int x, int y, Utf8View text) {
        return tell(notesOf(id), &NodeNotes::SetLetter, x, y, text);
    }
    bool SetTempLetter(int id, int x, int y, Utf8View text) {
        return tell(notesOf(id), &NodeNotes::SetTempLetter, x, y, text);
    }
    bool DelAllTempLetter(int id) { return tell(notesOf(id), &NodeNotes::DelAllTempLetter); }
    bool DelLetter(int id, int x, int y) { return tell(notesOf(id), &NodeNotes::DelLetter, x, y); }
    bool IsLetter(int id, int x, int y) { return tell(notesOf(id), &NodeNotes::IsLetter, x, y); }
    bool SetAutoLetterMode(int id, int mode) { return tell(notesOf(id), &NodeNotes::SetAutoLetterMode, mode); }
    bool SetStone(int id, int x, int y, int colour) {
        return tell(notesOf(id), &NodeNotes::SetStone, x, y, colour);
    }
    bool DelStone(int id, int x, int y) { return tell(notesOf(id), &NodeNotes::DelStone, x, y); }
    bool GetHiddenMove(int id, ByteGrid& stones, BoardGrid<int>& numbers, BoardGrid<tagMINSTONE_INFO>& hidden,
                       BoardGrid<int>& hiddenNumbers, int upTo) {
        return tell(boardOf(id), &::GetHiddenMove, stones, numbers, hidden, hiddenNumbers, upTo);
    }

    // The position. Nothing here touches the record.

    bool Init(int id, int lines, float komi, int handicap) {
        return tell(boardOf(id), &CKWBdRule::Init, lines, komi, handicap);
    }
    void SetBoard(int id, const ByteGrid& stones) { tell(boardOf(id), &CKWBdRule::SetBoard, stones); }
    void GetBoard(int id, ByteGrid& out) {
        tell(positionOf(id), [&](const Board& board) { out = board.GetStones(); });
    }
    void GetMoveNum(int id, BoardGrid<int>& out) {
        tell(positionOf(id), [&](const Board& board) { out = board.GetMoveNums(); });
    }
    int GetMoveNum(int id, int x, int y) { return ask(positionOf(id), kNoMoveNumber, &Board::GetMoveNum, x, y); }
    /// -1 off the board, but empty without a board.
    int GetStone(int id, int x, int y) { return ask(positionOf(id), STONE_EMPTY, &Board::GetStone, x, y); }
    void GetString(int id, int x, int y, BoardGrid<int>& out) {
        tell(positionOf(id), [&](const Board& board) { board.String(x, y, out); });
    }
    int GetBoardSize(int id) { return ask(positionOf(id), -1, &Board::GetBoardSize); }
    int GetHandy(int id) { return ask(positionOf(id), -1, &Board::GetHandy); }
    float GetDum(int id) { return ask(boardOf(id), -1, &CKWBdRule::GetDum); }
    int GetGameTurn(int id) { return ask(boardOf(id), -1, &CKWBdRule::GetGameTurn); }
    int GetCaptured(int id, int colour) { return ask(boardOf(id), -1, &CKWBdRule::GetCaptured, colour); }
    /// The last stone, which a pass leaves as it was; (-1, -1) when there is none, also without a board.
    void GetLastMove(int id, int& x, int& y) {
        const tagPOINTTTYPE last = ask(boardOf(id), kNoBoardPoint, &CKWBdRule::GetLastMove);
        x = last.x;
        y = last.y;
    }
    RuleError GetLastError(int id) { return ask(boardOf(id), RULE_NO_RECORD, &CKWBdRule::GetLastError); }
    const Vpoint* GetKibo(int id) {
        return ask(boardOf(id), nullptr, [](const CKWBdRule& board) { return &board.GetKibo(); });
    }
    const Spoint* ModifiedPosition(int id) {
        return ask(boardOf(id), nullptr, [](const CKWBdRule& board) { return &board.ModifiedPosition(); });
    }
    int GetCurrMove(int id) { return ask(boardOf(id), -1, &CKWBdRule::GetCurrMove); }
    int GetGameCount(int id) { return GetCurrMove(id); }
    int GetLastCaptureCount(int id) { return ask(boardOf(id), -1, &CKWBdRule::GetLastCaptureCount); }

    // Moves, and going through the record.

    bool Put(int id, int x, int y, int colour, int timeLeft, bool record) {
        return tell(boardOf(id), &CKWBdRule::Put, x, y, colour, timeLeft, record);
    }
    bool PutLast(int id, int x, int y, int colour, int timeLeft) {
        return tell(boardOf(id), &CKWBdRule::PutLast, x, y, colour, timeLeft);
    }
    bool IsPutable(int id, int x, int y, int colour) {
        return tell(boardOf(id), &CKWBdRule::IsPutable, x, y, colour);
    }
    /// Always recorded, whatever the last argument says.
    bool Pass(int id, int colour, int timeLeft, bool /*record*/) {
        return tell(boardOf(id), &CKWBdRule::Pass, colour, timeLeft, true);
    }
    bool Undo(int id, int colour, bool record) { return tell(boardOf(id), &CKWBdRule::Undo, colour, record); }
    bool AddEmptyNode(int id) { return tell(boardOf(id), &CKWBdRule::AddEmptyNode); }
    void SetSgfInsertMode(int id, int mode) { tell(boardOf(id), &CKWBdRule::SetSgfInsertMode, mode); }
    /// A negative node is the last. False when the first node is the one reached; `GetCurrNode` tells which it was.
    bool Play(int id, int node) { return ask(boardOf(id), 0, &CKWBdRule::Play, node, nullptr) != 0; }
    static bool MoveN(int id, int node) { return sharedClass()->Play(id, node); }
    bool Prev(int id) { return tell(boardOf(id), &CKWBdRule::Prev); }
    bool Next(int id) { return tell(boardOf(id), &CKWBdRule::Next); }
    bool IsLastMove(int id) { return tell(boardOf(id), &CKWBdRule::IsLastMove); }
    bool GoinSibling(int id, int x, int y) { return tell(boardOf(id), &CKWBdRule::GoinSibling, x, y); }
    bool SetMapActive(int id, int node, int branch) {
        return tell(boardOf(id), &CKWBdRule::SetMapActive, node, branch);
    }
    NodeAddress GetCurrMap(int id) { return ask(boardOf(id), NodeAddress(), &CKWBdRule::GetCurrMap); }
    int GetCurrNode(int id) { return ask(boardOf(id), -1, &CKWBdRule::GetCurrNode); }
    int GetTotalMove(int id) { return ask(boardOf(id), -1, &CKWBdRule::GetTotalMove); }
    int GetNextTurn(int id, int& x, int& y) { return ask(boardOf(id), -1, &CKWBdRule::GetNextTurn, x, y); }
    ViewPart GetViewPart(int id) { return ask(boardOf(id), ViewPart(), &CKWBdRule::GetViewPart); }
    void GetMinMaxCoordinates(int id, tagPOINTTTYPE& min, tagPOINTTTYPE& max) {
        tell(boardOf(id), &CKWBdRule::GetMinMaxCoordinates, min, max);
    }

    // Counting and dead stones.

    bool CountHouse(int id, int& white, int& black) {
        return tell(boardOf(id), &CKWBdRule::CountHouse, white, black);
    }
    bool IsCountHouse(int id) { return tell(boardOf(id), &CKWBdRule::IsCountHouse); }
    bool CountHouseOff(int id) { return tell(boardOf(id), &CKWBdRule::CountHouseOff); }
    bool PointDeadStone(int id, int x, int y) { return tell(boardOf(id), &CKWBdRule::PointDeadStone, x, y); }
    void SetPointDeadStoneMode(int id, bool on) { tell(boardOf(id), &CKWBdRule::SetPointDeadStoneMode, on); }
    bool IsPointDeadStoneMode(int id) { return tell(boardOf(id), &CKWBdRule::IsPointDeadStoneMode); }
    void SetCalcHouseMode(int id, bool on) { tell(boardOf(id), &CKWBdRule::SetCalcHouseMode, on); }
    bool IsCalcHouseMode(int id) { return tell(boardOf(id), &CKWBdRule::IsCalcHouseMode); }
    /// Switches counting on and counts by an ownership map; `SetSafety` counts only while it is on already.
    bool CalcPowerHouse(int id, const ByteGrid& ownership) {
        return tell(boardOf(id), &CKWBdRule::CalcPowerHouse, ownership);
    }
    /// 1 when stones were removed, else 0.
    int RemoveDStone(int id, int x, int y) {
        return std::min(ask(boardOf(id), -1, &CKWBdRule::RemoveDStone, x, y), 1);
    }
    bool SetSafety(int id, const ByteGrid& strengths) {
        return tell(boardOf(id), [&](CKWBdRule& board) { return board.SetSafety(strengths); });
    }
    bool SetSafety(int id, const Spoint& dead) {
        return tell(boardOf(id), [&](CKWBdRule& board) { return board.SetSafety(dead); });
    }
    bool SetSafety(int id) {
        return tell(boardOf(id), [](CKWBdRule& board) { return board.SetSafety(); });
    }
    int Safety(int id, int x, int y) {
        return ask(boardOf(id), -1, [=](CKWBdRule& board) { return board.Safety(x, y); });
    }
    bool Safety(int id, ByteGrid& out) {
        return tell(boardOf(id), [&](CKWBdRule& board) { return board.Safety(out); });
    }
    int Who(int id, int x, int y) {
        return ask(boardOf(id), -1, [=](CKWBdRule& board) { return board.Who(x, y); });
    }
    bool Who(int id, ByteGrid& out) {
        return tell(boardOf(id), [&](CKWBdRule& board) { return board.Who(out); });
    }
    int GetHouse(int id, int colour) { return ask(boardOf(id), -1, &CKWBdRule::GetHouse, colour); }
    int GetDead(int id, int colour) { return ask(boardOf(id), -1, &CKWBdRule::GetDead, colour); }
    void GetDStones(int id, ByteGrid& out) { tell(boardOf(id), &CKWBdRule::GetDStones, out); }
    int SetBig(int id, int owner, int x, int y) { return ask(boardOf(id), -1, &CKWBdRule::setBig, owner, x, y); }

private:
    /// False, with nothing copied, when there is no text or it does not fit.
    static bool copyWhole(Utf8View text, char* out, int size) {
        if (!text.isGiven() || std::ssize(text) >= size)
            return false;
        out[text.copy(out, text.size())] = '\0';
        return true;
    }

    /// What an operation of `part` answers; `otherwise` when that is null.
    template <class Part, class Answer, class Operation, class... Args>
    static std::invoke_result_t<Operation, Part&, Args...> ask(Part* part, Answer otherwise, Operation operation,
                                                               Args&&... args) {
        if (!part)
            return otherwise;
        return std::invoke(operation, *part, std::forward<Args>(args)...);
    }

    /// Carries out an operation of `part`. False when that is null, or when the operation says so.
    template <class Part, class Operation, class... Args>
    static bool tell(Part* part, Operation operation, Args&&... args) {
        if constexpr (std::is_same_v<std::invoke_result_t<Operation, Part&, Args...>, bool>)
            return part && std::invoke(operation, *part, std::forward<Args>(args)...);
        else if (part)
            std::invoke(operation, *part, std::forward<Args>(args)...);
        return part != nullptr;
    }

    // A board and its parts; null when the id has none.

    CKWBdRule* boardOf(int id) {
        const auto found = m_boards.find(id);
        return found == m_boards.end() ? nullptr : &found->second;
    }
    NodeNotes* notesOf(int id) {
        return ask(boardOf(id), nullptr, [](CKWBdRule& board) { return &board.GetNotes(); });
    }
    const CSgf* recordOf(int id) {
        return ask(boardOf(id), nullptr, [](CKWBdRule& board) { return &board.GetRecord(); });
    }
    const Board* positionOf(int id) {
        return ask(boardOf(id), nullptr, [](CKWBdRule& board) { return &board.GetBoard(); });
    }

    std::map<int, CKWBdRule> m_boards;
};

inline KWBDRuleExMgr* GetRuleMgr() {
    return KWBDRuleExMgr::sharedClass();
}
