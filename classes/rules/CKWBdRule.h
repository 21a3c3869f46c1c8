#pragma once

#include "rules/BDData.h"
#include "rules/CBdRule.h"
#include "rules/CSgf.h"
#include "rules/GameInfo.h"
#include "rules/MarkInfo.h"
#include "rules/Navigation.h"
#include "rules/RecordResult.h"

#include <cstdint>
#include <string>
#include <string_view>

/// One board of the game: the rules, kept in step with a record that has variations, marks and game information.
/// Screens reach it through `KWBDRuleExMgr`.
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

    // Moves and the record's text (CKWBdRule.cpp).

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

    /// Loads a record; `Play` then shows it. A text that is refused leaves the position, but the old record is
    /// gone.
    bool SetSgf(std::string_view text);
    void GetSgf(std::string& out) const { m_sgf.WriteString(out); }

    // Counting and dead stones (CKWBdRule.cpp). The lists are kept even while counting is off.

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
    /// -1 for no colour, and while counting is off.
    int GetHouse(int colour);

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

    // What belongs to the node shown (CKWBdRuleMarks.cpp).

    const MarkGrid& GetMark() const { return m_markInfo; }
    /// Empties the table and restarts the automatic labels; the record is not touched.
    void ClearMark();
    bool SetMark(int x, int y, MarkMode mode);
    /// `kind` is a `MarkMode`; any other number means the triangle.
    bool DelMark(int x, int y, int kind);
    /// What `SetLetter` places: a `LabelKind`; any other number means numbers.
    void SetAutoLetterMode(int mode) { m_autoLetterMode = mode; }
    bool SetLetter(int x, int y, Utf8View text);
    /// Automatic labels that came after it move up.
    bool DelLetter(int x, int y);
    bool IsLetter(int x, int y) const;
    /// A label that is not recorded and goes with the next step.
    bool SetTempLetter(int x, int y, Utf8View text);
    /// Empties the whole table, recorded marks included.
    void DelAllTempLetter();
    /// A setup stone; `STONE_EMPTY` empties the point.
    bool SetStone(int x, int y, int colour);
    bool DelStone(int x, int y);

    bool SetComment(Utf8View text);
    void SetNodename(Utf8View text) { m_sgf.setNodename(text); }
    /// Null when there is none; valid until the record changes.
    const char* GetComment() const;
    const char* GetGameComment() const { return m_sgf.FindText(SGF_GAME_COMMENT); }
    /// False, with nothing copied, when there is none or it does not fit.
    bool GetComment(char* out, int size) const;
    bool GetGameComment(char* out, int size) const;
    bool GetNodeName(char* out, int size) const;

    /// The first `upTo` stones of the main line as one diagram: each point shows the first stone played there. Each
    /// column of `hidden` is a point that was played again: row 0 holds that first stone, the rows below the later
    /// ones. The last three tables must come zeroed.
    void GetHiddenMove(ByteGrid& stones, BoardGrid<int>& numbers, BoardGrid<tagMINSTONE_INFO>& hidden,
                       BoardGrid<int>& hiddenNumbers, int upTo) const;

    // Game information (CKWBdRuleInfo.cpp). It is read from the node shown back to the first.

    /// Does nothing when an id is null.
    void StartGame(Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick, int kind, int lines,
                   int handicap, float komi, int extra1, int extra2, int blackRank, int whiteRank, int mainTime,
                   int overtimeFirst, int overtimeSecond);
    /// The same for a game in progress: its moves and its position stay, and it is dated today.
    void ModifyGameInfo(Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick, int kind,
                        int handicap, float komi, int extra1, int extra2, int blackRank, int whiteRank,
                        int mainTime, int overtimeFirst, int overtimeSecond);
    /// Starts a new record; the position is not touched.
    void SgfInit(const tagSGFINIT_INFO* info);
    void GetGameInfo(tagGAME_INFO& out) const;
    /// Returns how many numbers the overtime had. Writes nothing unless the record gives main time and overtime.
    int GetTimeInfo(tagTIME_INFO& out) const;
    /// The rooms keep the clocks, not the board.
    int GetTimeLeft(int /*colour*/) const { return 0; }
    /// Ends the marking of dead stones. `RESULT_UNDECIDED` changes nothing.
    void SetResult(unsigned winner, unsigned reason, unsigned score);
    /// See `GetResultFromStr`.
    void GetResult(unsigned& winner, unsigned& reason, unsigned& score) const;
    /// Whether the record has a date.
    bool IsSetOK() const { return m_sgf.FindType(SGF_DATE) != nullptr; }
    DaegukKind GetDaegukKind() const;
    /// Appends three bytes for each stone: its colour, its column and its row, counted from 1.
    void GetCalcDataString(std::string& out) const;

    struct PlayerName {
        std::string_view id;
        std::string_view nick;
    };
    /// Splits a record's "id#N:nickname"; a plain name is both.
    static PlayerName GetIDName(Utf8View text);

    // The forms of BDData.h (CKWBdRuleBlob.cpp). Both writers give the moves played to reach the position shown, in
    // a buffer that all boards share: use it before asking any board for another.

    const std::uint8_t* GetBDData(int& length);
    const std::uint8_t* GetTurnData(int& length) const;
    /// Reads as far as the data goes. A blob that is refused changes nothing.
    bool SetBDData(const void* data, int length);

private:
    void recordTimeLeft(int colour, int timeLeft);
    void cutMoveFromRecord(int ordinal);

    void restart(int lines, float komi, int handicap);
    bool placesOwnHandicap() const;
    void apply(const tagSGF_ELEM& element);
    void showMarksFrom(const tagSGF_ELEM* first);

    /// No letters for a point off the board.
    SgfLetters xy2Sgf(int x, int y) const { return m_board.Contains(x, y) ? SgfLetters(x, y) : SgfLetters(); }
    tagSGF_ELEM* findInNode(SgfType type, int x, int y) const;
    const char* textInNode(SgfType type) const;
    tagMARK_INFO& editMark(int x, int y);
    void showLabel(int x, int y, LabelKind kind, std::string_view text);
    void ProcessNodeMarks(const tagSGF_ELEM& element);
    int& counterOf(LabelKind kind);
    void renumberLabels(tagSGF_ELEM* first, LabelKind kind, int freed);

    void notePlayers(Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick, int blackRank,
                     int whiteRank);
    void noteTerms(int kind, int handicap, float komi, int extra1, int extra2);
    tagSGFINIT_INFO infoFromHeader() const;
    void recordTerms(const tagSGFINIT_INFO& info);
    void recordRanks(const tagSGFINIT_INFO& info);

    void describeGameInHeader();
    void describeResultInHeader();
    void readBlobMoves(std::string_view& body);
    void readBlobCounting(std::string_view body);

    int m_curNode = 0;
    CSgf m_sgf;
    SgfInsertMode m_sgfInsertMode = SGF_INSERT_FIRST;

    MarkGrid m_markInfo;
    bool m_hasMarks = false; ///< The table is large and mostly empty; this spares wiping it at every move.
    int m_autoLetterMode = LABEL_TEXT;
    int m_nextLetter = 'A';
    int m_nextKoLetter = 0;
    int m_nextNumber = 1;

    BDHeader m_bdHeader{};
    std::int64_t m_startTime = 0; ///< Seconds since 1970; 0 when unknown.

    bool m_pointDeadStoneMode = false;
    bool m_calcHouseMode = false;
    Spoint m_deadStones; ///< With their colours.
    Spoint m_safetyList; ///< With their strengths.
};
