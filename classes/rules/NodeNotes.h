#pragma once

#include "rules/CSgf.h"
#include "rules/MarkInfo.h"
#include "z4/text/TextView.h"

class Board;

/// What a record notes at the node shown: marks, labels, setup stones, a comment and a name. Marks and labels stand
/// in a table too, which the board views draw.
class NodeNotes {
public:
    /// Both must outlive this.
    NodeNotes(CSgf& record, Board& board) : m_sgf(record), m_board(board) {}

    const MarkGrid& GetMark() const { return m_markInfo; }
    /// Empties the table and restarts the automatic labels; the record is not touched.
    void ClearMark();
    /// Fills the table afresh from the elements of a node.
    void ShowFrom(const tagSGF_ELEM* first);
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

    /// `STONE_EMPTY` empties the point.
    bool SetStone(int x, int y, int colour);
    bool DelStone(int x, int y);

    /// These two are null when there is none, and valid until the record changes.
    const char* GetComment() const { return textInNode(SGF_COMMENT); }
    const char* GetNodeName() const { return textInNode(SGF_NODE_NAME); }
    /// False for no text; an old comment stays then.
    bool SetComment(Utf8View text);
    void SetNodename(Utf8View text) { m_sgf.setNodename(text); }

private:
    /// No letters for a point off the board.
    SgfLetters xy2Sgf(int x, int y) const;
    tagSGF_ELEM* findInNode(SgfType type, int x, int y) const;
    const char* textInNode(SgfType type) const;
    tagMARK_INFO& editMark(int x, int y);
    void showLabel(int x, int y, LabelKind kind, std::string_view text);
    void ProcessNodeMarks(const tagSGF_ELEM& element);
    int& counterOf(LabelKind kind);
    void renumberLabels(tagSGF_ELEM* first, LabelKind kind, int freed);

    CSgf& m_sgf;
    Board& m_board;
    MarkGrid m_markInfo;
    bool m_hasMarks = false; ///< The table is large and mostly empty; this spares wiping it at every move.
    int m_autoLetterMode = LABEL_TEXT;
    int m_nextLetter = 'A';
    int m_nextKoLetter = 0;
    int m_nextNumber = 1;
};
