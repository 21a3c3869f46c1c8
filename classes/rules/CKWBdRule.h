#pragma once

#include "rules/BDData.h"
#include "rules/CBdRule.h"
#include "rules/CSgf.h"
#include "rules/GameInfo.h"
#include "rules/Navigation.h"
#include "rules/NodeNotes.h"
#include "rules/RecordResult.h"

#include <cstdint>
#include <string>
#include <string_view>

/// One board of the game: the rules, kept in step with a record that has variations. Screens reach it through
/// `KWBDRuleExMgr`.
///
/// Nodes, played moves and recorded moves are three counts. They agree only while every node holds one legal move,
/// so step through a record by `GetCurrNode`.
class CKWBdRule : public CBdRule {
public:
    /// In place of a time left: none is known, and none is recorded.
    static constexpr int kNoTime = -1;
    /// In place of a node number or a move count: all there are.
    static constexpr int kToEnd = -1;

    /// Back to an empty 19-line game with an empty record.
    void Clear();

    const CSgf& GetRecord() const { return m_sgf; }
    /// Loads a record; `Play` then shows it. A text that is refused leaves the position, but the old record is
    /// gone.
    bool SetSgf(std::string_view text);
    void GetSgf(std::string& out) const { m_sgf.WriteString(out); }

    /// Marks, labels, setup stones and comments.
    NodeNotes& GetNotes() { return m_notes; }
    const NodeNotes& GetNotes() const { return m_notes; }

    // The game.

    void StartGame(tagSGFINIT_INFO game);
    /// Changes the players and the terms of the game in progress, and dates it today. Moves and position stay.
    void ModifyGameInfo(tagSGFINIT_INFO game);
    /// Starts a new record; the position is not touched.
    void SgfInit(const tagSGFINIT_INFO& info);
    void GetGameInfo(tagGAME_INFO& out) const;
    /// Ends the marking of dead stones. `RESULT_UNDECIDED` changes nothing.
    void SetResult(unsigned winner, unsigned reason, unsigned score);
    /// See `GetResultFromStr`.
    void GetResult(unsigned& winner, unsigned& reason, unsigned& score) const {
        GetResultFromStr(m_sgf.FindResult(), winner, reason, score);
    }

    // Moves.

    /// With `record`, the move starts a new line after the node shown.
    bool Put(int x, int y, int colour, int timeLeft, bool record);
    /// Appends a move to the main line, unjudged, while the position shown stays.
    bool PutLast(int x, int y, int colour, int timeLeft);
    /// `colour` must be a player's; `STONE_TO_MOVE` is not looked up.
    bool IsPutable(int x, int y, int colour);
    /// Leaves the node number and the marks as they are.
    void Pass(int colour, int timeLeft, bool record);
    /// Takes the last move back if `colour` is to move. With `record`, its node and all that follows leave the
    /// record. Leaves the node number and the marks as they are.
    bool Undo(int colour, bool record);
    void AddEmptyNode();
    /// Where `Put` puts its elements: any `SgfInsertMode` but appending. Other values are ignored.
    void SetSgfInsertMode(int mode);

    // Counting and dead stones. The lists are kept even while counting is off.

    /// Marks the group at a stone dead, or alive again.
    bool PointDeadStone(int x, int y);
    void SetPointDeadStoneMode(bool on) { m_pointDeadStoneMode = on; }
    bool IsPointDeadStoneMode() const { return m_pointDeadStoneMode; }
    void SetCalcHouseMode(bool on) { m_calcHouseMode = on; }
    bool IsCalcHouseMode() const { return m_calcHouseMode; }
    /// As the rules' own, then recounts by the strengths.
    int RemoveDStone(int x, int y);
    /// Makes both lists from the server's map and counts by it. To switch counting on as well, use
    /// `CalcPowerHouse`.
    bool SetSafety(const ByteGrid& strengths);
    bool SetSafety(const Spoint& dead);
    bool SetSafety2(const Spoint& strengths);
    /// These count again by the lists that were kept.
    bool SetSafety();
    bool SetSafety2() { return setSafety2(m_safetyList); }
    const Spoint& GetDeadStones() const { return m_deadStones; }
    /// `SAFETY_DEAD` at the points of that list, `SAFETY_ALIVE` elsewhere.
    void GetDStones(ByteGrid& out) const;
    /// These two are -1 for no colour, and while counting is off.
    int GetHouse(int colour);
    int GetDead(int colour);

    // Going through the record (CKWBdRuleReplay.cpp). Moves that the rules refuse are skipped.

    /// Replays the active line up to a node, or no further than `target`; returns the node reached. Counting goes
    /// off.
    int Play(int node, const tagSGF_ELEM* target = nullptr);
    bool Prev();
    bool Next();
    bool IsLastMove() const;
    /// The colour and point of the next stone on the active line; 0 when there is none.
    int GetNextTurn(int& x, int& y) const;
    /// Switches, at the next branching, to a later variation that starts at (x, y). `Next` then steps into it.
    bool GoinSibling(int x, int y);
    bool SetMapActive(int node, int branch);
    NodeAddress GetCurrMap() const;
    int GetCurrNode() const { return m_curNode; }
    /// The moves and passes played to reach the position shown.
    int GetCurrMove() const { return static_cast<int>(m_history.size()); }
    /// The moves and passes recorded on the main line.
    int GetTotalMove() const;
    /// How many stones the last of the moves played took.
    int GetLastCaptureCount() const { return m_history.empty() ? 0 : m_history.back().capturedCount; }
    ViewPart GetViewPart() const;
    /// The box around the stones and marks of the active line.
    void GetMinMaxCoordinates(tagPOINTTTYPE& min, tagPOINTTTYPE& max) const;

    // The forms of BDData.h (CKWBdRuleBlob.cpp). Both give the moves played to reach the position shown.

    std::string GetBDData() const;
    std::string GetTurnData() const;
    /// Reads as far as the data goes. A blob that is refused changes nothing.
    bool SetBDData(std::string_view blob);
    /// Appends three bytes for each stone: its colour, its column and its row, counted from 1.
    void GetCalcDataString(std::string& out) const;

private:
    void recordTimeLeft(int colour, int timeLeft);
    void cutMoveFromRecord(int ordinal);

    void restart(int lines, float komi, int handicap);
    void apply(const tagSGF_ELEM& element);

    void describeGame(BDHeader& header) const;
    void describeResult(BDHeader& header) const;
    void readBlobMoves(std::string_view& body);
    void readBlobCounting(std::string_view body);

    int m_curNode = 0;
    CSgf m_sgf;
    SgfInsertMode m_sgfInsertMode = SGF_INSERT_FIRST;
    NodeNotes m_notes{m_sgf, m_board};

    BDHeader m_bdHeader{};        ///< Of the last blob that was read.
    std::int64_t m_startTime = 0; ///< Seconds since 1970; 0 when unknown.

    bool m_pointDeadStoneMode = false;
    bool m_calcHouseMode = false;
    Spoint m_deadStones; ///< With their colours.
    Spoint m_safetyList; ///< With their strengths.
};
