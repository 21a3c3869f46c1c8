#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "rules/GameInfo.h"
#include "rules/MarkInfo.h"
#include "rules/Navigation.h"
#include "rules/Rank.h"
#include "rules/RecordResult.h"
#include "rules/RuleBoardId.h"
#include "rules/RuleError.h"
#include "rules/Stone.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>

class CKWBdRule;
class Spoint;
class Vpoint;

/// Owns every board of every screen. A screen names its board by an id, a room's number or a `RuleBoardId`, and so
/// can never hold one that is gone. See `CKWBdRule` and `CBdRule` for what the operations do.
///
/// An id without a board is harmless: nothing changes, out-parameters stay as they were, and the answer is false,
/// null or -1 (0 where the answer is a kind, a place or what `GetTimeInfo` read).
class KWBDRuleExMgr : public mirel2d::Ref, public cRefSingleton<KWBDRuleExMgr> {
public:
    KWBDRuleExMgr();
    ~KWBDRuleExMgr() override;

    /// Gives the id an empty 19-line board, in place of any that it had. Always true.
    bool Open(int id);
    void Close(int id);
    bool IsValid(int id) const { return m_boards.contains(id); }
    void Clear(int id);

    static int ParseSGFRankString(Utf8View text) { return StrtoIRank(text); }
    static void ParseSGFResultString(Utf8View text, unsigned& winner, unsigned& reason, unsigned& score) {
        GetResultFromStr(text, winner, reason, score);
    }

    // The record as text, the blob and the turn data.

    bool SetSgf(int id, std::string_view text);
    bool GetSgf(int id, std::string& out);
    /// No record is ever given as a number.
    bool GetSgf(int /*id*/, int& /*out*/) const { return false; }
    /// These two point into buffers that all boards share: use one before asking any board for another.
    const std::uint8_t* GetBDData(int id, int& length);
    const std::uint8_t* GetTurnData(int id, int& length);
    bool SetBDData(int id, const void* data, int length);
    /// Empties `out` even without a board.
    bool GetCalcDataString(int id, std::string& out);

    // Game information.

    void StartGame(int id, Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick, int kind,
                   int lines, int handicap, float komi, int extra1, int extra2, int blackRank, int whiteRank,
                   int mainTime, int overtimeFirst, int overtimeSecond);
    void ModifyGameInfo(int id, Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick,
                        int kind, int handicap, float komi, int extra1, int extra2, int blackRank, int whiteRank,
                        int mainTime, int overtimeFirst, int overtimeSecond);
    void SgfInit(int id, const tagSGFINIT_INFO* info);
    bool GetGameInfo(int id, tagGAME_INFO& out);
    int GetTimeInfo(int id, tagTIME_INFO& out);
    int GetTimeLeft(int id, int colour);
    void SetResult(int id, unsigned winner, unsigned reason, unsigned score);
    bool GetResult(int id, unsigned& winner, unsigned& reason, unsigned& score);
    bool IsSetOK(int id);
    DaegukKind GetDaegukKind(int id);

    // What belongs to the node shown.

    const char* GetComment(int id);
    bool GetComment(int id, char* out, int size);
    bool SetComment(int id, Utf8View text);
    const char* GetGameComment(int id);
    bool GetGameComment(int id, char* out, int size);
    bool GetNodeName(int id, char* out, int size);
    bool SetNodename(int id, Utf8View text);
    void GetMark(int id, MarkGrid& out);
    void SetMark(int id, int x, int y, MarkMode mode);
    bool DelMark(int id, int x, int y, int kind);
    bool SetLetter(int id, int x, int y, Utf8View text);
    bool SetTempLetter(int id, int x, int y, Utf8View text);
    bool DelAllTempLetter(int id);
    bool DelLetter(int id, int x, int y);
    bool IsLetter(int id, int x, int y);
    bool SetAutoLetterMode(int id, int mode);
    bool SetStone(int id, int x, int y, int colour);
    bool DelStone(int id, int x, int y);
    bool GetHiddenMove(int id, ByteGrid& stones, BoardGrid<int>& numbers, BoardGrid<tagMINSTONE_INFO>& hidden,
                       BoardGrid<int>& hiddenNumbers, int upTo);

    // The position. Nothing here touches the record.

    bool Init(int id, int lines, float komi, int handicap);
    void SetBoard(int id, const ByteGrid& stones);
    void GetBoard(int id, ByteGrid& out);
    void GetMoveNum(int id, BoardGrid<int>& out);
    int GetMoveNum(int id, int x, int y);
    /// -1 off the board, but empty without a board.
    int GetStone(int id, int x, int y);
    void GetString(int id, int x, int y, BoardGrid<int>& out);
    int GetBoardSize(int id);
    int GetHandy(int id);
    float GetDum(int id);
    int GetGameTurn(int id);
    int GetCaptured(int id, int colour);
    /// (-1, -1) when there is none, also without a board.
    void GetLastMove(int id, int& x, int& y);
    RuleError GetLastError(int id);
    const Vpoint* GetKibo(int id);
    const Spoint* ModifiedPosition(int id);
    int GetCurrMove(int id);
    int GetGameCount(int id) { return GetCurrMove(id); }
    int GetLastCaptureCount(int id);

    // Moves, and going through the record.

    bool Put(int id, int x, int y, int colour, int timeLeft, bool record);
    bool PutLast(int id, int x, int y, int colour, int timeLeft);
    bool IsPutable(int id, int x, int y, int colour);
    /// Always recorded, whatever the last argument says.
    bool Pass(int id, int colour, int timeLeft, bool record);
    bool Undo(int id, int colour, bool record);
    bool AddEmptyNode(int id);
    void SetSgfInsertMode(int id, int mode);
    /// A negative node is the last. False when the first node is the one reached; `GetCurrNode` tells which it was.
    bool Play(int id, int node);
    static bool MoveN(int id, int node) { return sharedClass()->Play(id, node); }
    bool Prev(int id);
    bool Next(int id);
    bool IsLastMove(int id);
    bool GoinSibling(int id, int x, int y);
    bool SetMapActive(int id, int node, int branch);
    NodeAddress GetCurrMap(int id);
    int GetCurrNode(int id);
    int GetTotalMove(int id);
    int GetNextTurn(int id, int& x, int& y);
    ViewPart GetViewPart(int id);
    void GetMinMaxCoordinates(int id, tagPOINTTTYPE& min, tagPOINTTTYPE& max);

    // Counting and dead stones.

    bool CountHouse(int id, int& white, int& black);
    bool IsCountHouse(int id);
    bool CountHouseOff(int id);
    bool PointDeadStone(int id, int x, int y);
    void SetPointDeadStoneMode(int id, bool on);
    bool IsPointDeadStoneMode(int id);
    void SetCalcHouseMode(int id, bool on);
    bool IsCalcHouseMode(int id);
    /// Switches counting on and counts by an ownership map; `SetSafety` counts only while it is on already.
    bool CalcPowerHouse(int id, const ByteGrid& ownership);
    /// 1 when stones were removed, else 0.
    int RemoveDStone(int id, int x, int y);
    bool SetSafety(int id, const ByteGrid& strengths);
    bool SetSafety(int id, const Spoint& dead);
    bool SetSafety(int id);
    int Safety(int id, int x, int y);
    bool Safety(int id, ByteGrid& out);
    int Who(int id, int x, int y);
    bool Who(int id, ByteGrid& out);
    int GetHouse(int id, int colour);
    int GetDead(int id, int colour);
    void GetDStones(int id, ByteGrid& out);
    int SetBig(int id, int owner, int x, int y);

private:
    CKWBdRule* find(int id);

    std::map<int, std::unique_ptr<CKWBdRule>> m_boards;
};

inline KWBDRuleExMgr* GetRuleMgr() {
    return KWBDRuleExMgr::sharedClass();
}
