#pragma once

#include "rules/CMyMemPool.h"
#include "rules/SgfElement.h"

#include <string>
#include <string_view>
#include <vector>

/// Where a new element goes. It always becomes its parent's active child and, unless appended, the current element.
enum SgfInsertMode : int {
    SGF_INSERT_FIRST = 0,   ///< As the current element's first child.
    SGF_INSERT_LAST = 1,    ///< As its last child.
    SGF_INSERT_BETWEEN = 2, ///< Between it and its children.
    SGF_INSERT_APPEND = 3,  ///< At the end of the main line.
};

/// In a record, one stone is no handicap.
constexpr int recordedHandicap(int stones) {
    return stones == 1 ? 0 : stones;
}

/// A game record ("gibo", "kibo") with its variations.
///
/// Properties are not grouped under their node: each element is the child of the one before it, so a line of play
/// is a chain, and a variation is a further child of a node's last element. The first node has no node element; its
/// properties hang right below the root. First children make the main line, active children the line being
/// followed.
///
/// A record is as deep as it is long, so nothing here recurses.
class CSgf {
public:
    CSgf() = default;
    CSgf(const CSgf&) = delete;
    CSgf& operator=(const CSgf&) = delete;

    void Clear();

    /// Reads the first game of a text into the record. On an error, which is logged, what was read so far stays.
    /// Afterwards the end of the main line is current.
    bool InputSgf(std::string_view text);
    /// Replaces `out` with the record as text.
    void WriteString(std::string& out) const;

    tagSGF_ELEM* GetRoot() { return &m_root; }
    const tagSGF_ELEM* GetRoot() const { return &m_root; }
    tagSGF_ELEM* GetCurrent() const { return m_current; }
    void SetCurrent(tagSGF_ELEM* element) { m_current = element; }
    void SetInsertMode(SgfInsertMode mode) { m_insertMode = mode; }
    /// The root is not counted.
    std::size_t GetElementCount() const { return m_pool.inUse(); }

    /// Makes the active line run through an element.
    static void Activate(tagSGF_ELEM* element);
    /// A record that sets up black stones says where the handicap stands, and that need not be on our star points.
    /// So does one in which black moves first: its handicap is in the moves.
    bool PlacesOwnHandicap() const;
    /// The node elements that are the `depth`-th on their line, from the first variation to the last.
    std::vector<tagSGF_ELEM*> NodesAtDepth(int depth) const;

    tagSGF_ELEM* ElemCreate(SgfType type);
    /// Removes one element; its children take its place, and the active line stays as it was.
    void ElemDelete(tagSGF_ELEM* element);
    /// Removes an element with all that follows it.
    void ElemDestroy(tagSGF_ELEM* element);
    /// As `ElemDelete` and `ElemDestroy`; afterwards the parent's first child is active.
    void ElemDeleteActiveChild(tagSGF_ELEM* parent);
    void ElemDestroyActiveChild(tagSGF_ELEM* parent);
    /// Copies all that follows `source` to follow `destination`, which must not be part of it.
    void ElemCopy(tagSGF_ELEM* destination, const tagSGF_ELEM* source);

    // Added in the insert mode.

    tagSGF_ELEM* addNode() { return ElemCreate(SGF_NODE); }
    tagSGF_ELEM* move(int colour, SgfLetters point) { return addCLElem(SGF_MOVE, colour, point); }
    tagSGF_ELEM* addCElem(SgfType type, int value);
    tagSGF_ELEM* addCIElem(SgfType type, int value, int secondValue);
    tagSGF_ELEM* addCLElem(SgfType type, int value, SgfLetters point);
    tagSGF_ELEM* addCLSElem(SgfType type, int value, SgfLetters point, std::string_view text);
    /// A second comment in one node is joined to the first.
    tagSGF_ELEM* addCSElem(SgfType type, int value, std::string_view text);
    static void joinComment(tagSGF_ELEM& comment, std::string_view text) {
        comment.text.append("\r\n").append(text);
    }

    // Appended to the main line. Here and below the insert mode is `SGF_INSERT_FIRST` afterwards.

    tagSGF_ELEM* appendNode() { return insert(SGF_INSERT_APPEND, SGF_NODE); }
    tagSGF_ELEM* appendMove(int colour, SgfLetters point) {
        return insert(SGF_INSERT_APPEND, SGF_MOVE, colour, point);
    }
    tagSGF_ELEM* appendTimeLeft(int colour, int seconds);

    // Added to the current node.

    tagSGF_ELEM* addStone(int colour, SgfLetters point) {
        return insert(SGF_INSERT_BETWEEN, SGF_SETUP, colour, point);
    }
    tagSGF_ELEM* addTriangle(SgfLetters point) { return insert(SGF_INSERT_BETWEEN, SGF_TRIANGLE, 0, point); }
    tagSGF_ELEM* addSquare(SgfLetters point) { return insert(SGF_INSERT_BETWEEN, SGF_SQUARE, 0, point); }
    tagSGF_ELEM* addCircle(SgfLetters point) { return insert(SGF_INSERT_BETWEEN, SGF_CIRCLE, 0, point); }
    tagSGF_ELEM* addMark(SgfLetters point) { return insert(SGF_INSERT_BETWEEN, SGF_CROSS, 0, point); }
    tagSGF_ELEM* addLabel(SgfLetters point, std::string_view text);
    /// These replace the node's text, or add one unless it is empty.
    void setComment(std::string_view text) { setNodeText(SGF_COMMENT, text); }
    void setNodename(std::string_view text) { setNodeText(SGF_NODE_NAME, text); }

    // Game information: replaced in, or added to, the first node, wherever the record stands.

    /// The element itself, made when there is none yet. Finding it takes a walk through the first node.
    tagSGF_ELEM& gameInfo(SgfType type, int colour);
    void setGameText(SgfType type, int colour, std::string_view text) { gameInfo(type, colour).text = text; }
    void setTitle(std::string_view text) { setGameText(SGF_TITLE, 0, text); }
    void setPlayerName(int colour, std::string_view text) { setGameText(SGF_PLAYER, colour, text); }
    void setPlayerRank(int colour, std::string_view text) { setGameText(SGF_RANK, colour, text); }
    void setResult(std::string_view text) { setGameText(SGF_RESULT, 0, text); }
    void setTimeFormat(std::string_view text) { setGameText(SGF_TIME_LIMIT, 0, text); }
    void setOverTime(std::string_view text) { setGameText(SGF_OVERTIME, 0, text); }
    void setCopyright(std::string_view text) { setGameText(SGF_COPYRIGHT, 0, text); }
    void setEvent(std::string_view text) { setGameText(SGF_EVENT, 0, text); }
    void setSource(std::string_view text) { setGameText(SGF_SOURCE, 0, text); }
    void setGameComment(std::string_view text) { setGameText(SGF_GAME_COMMENT, 0, text); }
    void setPlace(std::string_view text) { setGameText(SGF_PLACE, 0, text); }
    void setUser(std::string_view text) { setGameText(SGF_USER, 0, text); }
    void setDate(std::string_view text) { setGameText(SGF_DATE, 0, text); }
    void setSize(int lines) { gameInfo(SGF_SIZE, 0).secondValue = lines; }
    void setHandicap(int stones) { gameInfo(SGF_HANDICAP, 0).secondValue = recordedHandicap(stones); }
    void setKomi(float komi) { gameInfo(SGF_KOMI, 0).secondValue = toHalfPoints(komi); }

    // The nearest one from the current element toward the root; null or -1 when there is none.

    tagSGF_ELEM* FindType(SgfType type, int colour = 0) const;
    const char* FindText(SgfType type, int colour = 0) const;
    int FindBoardSize() const { return findNumber(SGF_SIZE); }
    int FindHandy() const { return findNumber(SGF_HANDICAP); }
    float FindKomi() const;
    const char* FindGameComment() const { return FindText(SGF_GAME_COMMENT); }
    const char* FindResult() const { return FindText(SGF_RESULT); }
    const char* FindTimeLimit() const { return FindText(SGF_TIME_LIMIT); }
    const char* FindOverTime() const { return FindText(SGF_OVERTIME); }
    const char* FindPlayer(int colour) const { return FindText(SGF_PLAYER, colour); }
    const char* FindRank(int colour) const { return FindText(SGF_RANK, colour); }
    bool HasDate() const { return FindType(SGF_DATE) != nullptr; }
    bool FindKO() const { return FindType(SGF_KO) != nullptr; }
    /// The first value of a property that we do not know; empty when there is none.
    std::string FindRaw(std::string_view name) const;
    /// The nearest one from `element` back to the start of its node.
    static tagSGF_ELEM* FindTypeInNode(tagSGF_ELEM* element, SgfType type);

private:
    tagSGF_ELEM* link(SgfInsertMode mode, SgfType type);
    tagSGF_ELEM* insert(SgfInsertMode mode, SgfType type, int value = 0, SgfLetters point = {});
    void setNodeText(SgfType type, std::string_view text);
    int findNumber(SgfType type) const;

    tagSGF_ELEM m_root;
    tagSGF_ELEM* m_current = &m_root;
    SgfInsertMode m_insertMode = SGF_INSERT_FIRST;
    CMyMemPool<tagSGF_ELEM> m_pool;
};

/// A point for people: "d4", counting rows from the top; "PASS" for no point.
std::string arg_Loc2Disp(SgfLetters letters);
