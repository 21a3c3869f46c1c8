/*
 * Keeps the notes of the current node in step between the record, the table of marks that is drawn
 * and, for setup stones, the board. ShowFrom rebuilds the table from a node's elements; edits
 * change the record and the table together, while temporary labels go into the table alone.
 * Automatic labels take their text from one counter per kind, which placing a label raises and
 * deleting one lowers, and later labels in the node are relabelled to close the gap. ShowFrom also
 * restarts these counters, so labelling begins anew at each node shown.
 */
#include "rules/NodeNotes.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "rules/Board.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <optional>

namespace {

/// A label that comes from the record is cut shorter than one that was just placed.
constexpr std::size_t kMaxRecordedLabelBytes = 31;

// The position in this list is the value of the Korean counter, 0 to 13, so the order matters to
// both labelAt and counterAt.
constexpr std::string_view g_KoAlpha[] = {"가", "나", "다", "라", "마", "바", "사",
                                          "아", "자", "차", "카", "타", "파", "하"};

struct MarkElement {
    MarkMode mode;
    SgfType type;
};

constexpr MarkElement kMarkElements[] = {{MARK_CIRCLE, SGF_CIRCLE},
                                         {MARK_TRIANGLE, SGF_TRIANGLE},
                                         {MARK_SQUARE, SGF_SQUARE},
                                         {MARK_CROSS, SGF_CROSS},
                                         {MARK_LABEL, SGF_LABEL}};

std::optional<SgfType> elementTypeOf(int mode) {
    for (const MarkElement& mark : kMarkElements)
        if (mark.mode == mode)
            return mark.type;
    return std::nullopt;
}

/// The automatic label for a value of its kind's counter; empty when the Korean letters have run out.
std::string labelAt(LabelKind kind, int counter) {
    std::string label;
    if (kind == LABEL_LATIN)
        Z4StringConvert::AppendCharacter(label, counter);
    else if (kind == LABEL_NUMBER)
        label = std::to_string(counter);
    else if (counter >= 0 && counter < std::ssize(g_KoAlpha))
        label = g_KoAlpha[counter];
    return label;
}

/// The reverse.
std::optional<int> counterAt(LabelKind kind, std::string_view label) {
    if (kind == LABEL_NUMBER)
        return leadingInt(label);
    if (std::size_t start = 0; kind == LABEL_LATIN && !label.empty())
        return Z4StringConvert::NextCharacter(label, start);
    // An empty Latin label ends up here as well and is not found, so it has no counter value.
    const auto* letter = std::ranges::find(g_KoAlpha, label);
    return letter == std::end(g_KoAlpha) ? std::nullopt : std::optional<int>(letter - g_KoAlpha);
}

} // namespace

// Marks must be written through here: DelAllTempLetter skips the wipe while the flag is false, so
// an entry written directly could outlive its node.
tagMARK_INFO& NodeNotes::editMark(int x, int y) {
    m_hasMarks = true;
    return m_markInfo[x][y];
}

// Leaves the automatic counters alone, unlike ClearMark, so the next automatic label continues the
// sequence.
void NodeNotes::DelAllTempLetter() {
    if (!m_hasMarks)
        return;
    for (auto& column : m_markInfo)
        column.fill({});
    m_hasMarks = false;
}

void NodeNotes::ClearMark() {
    DelAllTempLetter();
    m_nextLetter = 'A';
    m_nextKoLetter = 0;
    m_nextNumber = 1;
}

void NodeNotes::ShowFrom(const tagSGF_ELEM* first) {
    ClearMark();
    // The elements of a node hang in one chain that ends where the next node starts. An element
    // that is itself a node stops the loop at once, so `first` has to lie behind the node's own
    // element.
    for (const tagSGF_ELEM* element = first; element && !element->isNode(); element = element->activeChild)
        ProcessNodeMarks(*element);
}

void NodeNotes::ProcessNodeMarks(const tagSGF_ELEM& element) {
    const MarkElement* mark = std::ranges::find(kMarkElements, element.type, &MarkElement::type);
    const auto [x, y] = element.letters.point();
    if (mark == std::end(kMarkElements) || !isInGrid(x, y))
        return;
    // Recorded labels are shown as plain text even if they were once placed automatically, so
    // deleting one later renumbers nothing. The cut falls between whole characters, so no UTF-8
    // sequence is split.
    if (mark->mode == MARK_LABEL)
        showLabel(x, y, LABEL_TEXT, Z4StringConvert::WholeCharacters(element.text, kMaxRecordedLabelBytes));
    else
        editMark(x, y).type = mark->mode;
}

// Replaces the whole entry, whereas setting a shape changes just the type and keeps the text
// beneath it.
void NodeNotes::showLabel(int x, int y, LabelKind kind, std::string_view text) {
    tagMARK_INFO label{MARK_LABEL, kind};
    storeText(label.text, sizeof label.text, text);
    editMark(x, y) = label;
}

SgfLetters NodeNotes::xy2Sgf(int x, int y) const {
    return m_board.Contains(x, y) ? SgfLetters(x, y) : SgfLetters();
}

tagSGF_ELEM* NodeNotes::findInNode(SgfType type, int x, int y) const {
    tagSGF_ELEM* element = CSgf::FindTypeInNode(m_sgf.GetCurrent(), type);
    // A hit on another point resumes the search from that element's parent, going back through the
    // node until the letters match or nothing is left.
    while (element && element->letters != xy2Sgf(x, y))
        element = CSgf::FindTypeInNode(element->parent, type);
    return element;
}

bool NodeNotes::SetMark(int x, int y, MarkMode mode) {
    if (!isInGrid(x, y))
        return false;
    const SgfLetters point = xy2Sgf(x, y);
    if (mode == MARK_CIRCLE)
        m_sgf.addCircle(point);
    else if (mode == MARK_TRIANGLE)
        m_sgf.addTriangle(point);
    else if (mode == MARK_SQUARE)
        m_sgf.addSquare(point);
    else if (mode == MARK_CROSS)
        m_sgf.addMark(point);
    // Modes without a branch above, MARK_NONE and MARK_LABEL, change the table but record nothing.
    editMark(x, y).type = mode;
    return true;
}

bool NodeNotes::DelMark(int x, int y, int kind) {
    // The record decides: without a matching element the table stays as it is, so a temporary
    // label cannot be removed this way.
    tagSGF_ELEM* element = findInNode(elementTypeOf(kind).value_or(SGF_TRIANGLE), x, y);
    if (!element || !isInGrid(x, y))
        return false;
    m_sgf.ElemDelete(element);
    editMark(x, y) = {};
    return true;
}

int& NodeNotes::counterOf(LabelKind kind) {
    return kind == LABEL_LATIN ? m_nextLetter : kind == LABEL_KOREAN ? m_nextKoLetter : m_nextNumber;
}

bool NodeNotes::SetLetter(int x, int y, Utf8View text) {
    const bool isNamedKind = m_autoLetterMode >= LABEL_TEXT && m_autoLetterMode <= LABEL_NUMBER;
    const LabelKind kind = isNamedKind ? static_cast<LabelKind>(m_autoLetterMode) : LABEL_NUMBER;
    if (!isInGrid(x, y))
        return false;
    const std::string label = kind == LABEL_TEXT ? std::string(text) : labelAt(kind, counterOf(kind));
    if (label.empty())
        return kind == LABEL_KOREAN; // running out of letters is no refusal

    if (kind != LABEL_TEXT)
        ++counterOf(kind);
    showLabel(x, y, kind, label);
    // Records the text as the table holds it, after storeText has fitted it to the buffer, so that
    // both agree.
    m_sgf.addLabel(xy2Sgf(x, y), m_markInfo[x][y].text);
    return true;
}

bool NodeNotes::DelLetter(int x, int y) {
    if (!isInGrid(x, y) || m_markInfo[x][y].type != MARK_LABEL)
        return false;
    const LabelKind kind = m_markInfo[x][y].labelKind;
    if (kind == LABEL_TEXT)
        return DelMark(x, y, MARK_LABEL);
    // Read before DelMark empties the table entry, since the label's text is what tells which
    // counter value becomes free.
    const std::optional<int> freed = counterAt(kind, m_markInfo[x][y].text);
    if (!freed)
        return false;

    if (const tagSGF_ELEM* element = findInNode(SGF_LABEL, x, y)) {
        // The successor is fetched first because DelMark takes this element out of the record.
        tagSGF_ELEM* later = element->activeChild;
        DelMark(x, y, MARK_LABEL);
        --counterOf(kind);
        renumberLabels(later, kind, *freed);
    }
    return true;
}

// With A, B and C placed and B deleted, `freed` is 66: C has the value 67, becomes B, and `freed`
// moves on to 67 to look for a D. The counter has dropped from 68 to 67, so the next new label is
// C.
void NodeNotes::renumberLabels(tagSGF_ELEM* first, LabelKind kind, int freed) {
    for (tagSGF_ELEM* element = first; element && !element->isNode(); element = element->activeChild) {
        const auto [x, y] = element->letters.point();
        if (element->type != SGF_LABEL || !isInGrid(x, y) || m_markInfo[x][y].labelKind != kind ||
            counterAt(kind, element->text) != freed + 1)
            continue;
        element->text = labelAt(kind, freed++);
        storeText(editMark(x, y).text, sizeof(tagMARK_INFO::text), element->text);
    }
}

bool NodeNotes::IsLetter(int x, int y) const {
    return isInGrid(x, y) && m_markInfo[x][y].type != MARK_NONE && m_markInfo[x][y].text[0] != '\0';
}

bool NodeNotes::SetTempLetter(int x, int y, Utf8View text) {
    if (text.empty() || !isInGrid(x, y))
        return false;
    showLabel(x, y, LABEL_TEXT, text);
    return true;
}

bool NodeNotes::SetStone(int x, int y, int colour) {
    // The board goes first, so a stone that it refuses never reaches the record.
    if (!m_board.SetStone(x, y, colour, kSetupMoveNumber))
        return false;
    m_sgf.addStone(colour, {x, y});
    return true;
}

bool NodeNotes::DelStone(int x, int y) {
    tagSGF_ELEM* element = findInNode(SGF_SETUP, x, y);
    if (!element)
        return false;
    m_sgf.ElemDelete(element);
    m_board.SetStone(x, y, STONE_EMPTY, kSetupMoveNumber);
    return true;
}

bool NodeNotes::SetComment(Utf8View text) {
    if (text.empty())
        return false;
    m_sgf.setComment(text);
    return true;
}

const char* NodeNotes::textInNode(SgfType type) const {
    const tagSGF_ELEM* element = CSgf::FindTypeInNode(m_sgf.GetCurrent(), type);
    return element ? element->text.c_str() : nullptr;
}
