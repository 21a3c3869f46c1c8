// What belongs to the node shown: marks, labels, setup stones, its comment and name; and the hidden moves.

#include "rules/CKWBdRule.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <optional>

namespace {

/// A label that comes from the record is cut shorter than one that was just placed.
constexpr std::size_t kMaxRecordedLabelBytes = 31;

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
    const auto* letter = std::ranges::find(g_KoAlpha, label);
    return letter == std::end(g_KoAlpha) ? std::nullopt : std::optional<int>(letter - g_KoAlpha);
}

bool copyWhole(Utf8View text, char* out, int size) {
    if (!text.isGiven() || std::ssize(text) >= size)
        return false;
    out[text.copy(out, text.size())] = '\0';
    return true;
}

/// Files moves under the points on which a diagram shows an earlier stone. What finds no room is left out.
struct HiddenMoveTable {
    BoardGrid<tagMINSTONE_INFO>& moves;
    BoardGrid<int>& numbers;

    void add(tagMINSTONE_INFO shown, int shownNumber, int colour, int number) {
        const auto& points = moves[0];
        const auto* point = std::ranges::find_if(points, [&](const tagMINSTONE_INFO& listed) {
            return listed.colour == STONE_EMPTY || (listed.x == shown.x && listed.y == shown.y);
        });
        if (point == points.end())
            return;
        const auto column = point - points.begin();
        moves[0][column] = shown;
        numbers[0][column] = shownNumber;

        for (int row = 1; row < kMaxBoardLines; ++row)
            if (moves[row][column].colour == STONE_EMPTY) {
                moves[row][column] = {shown.x, shown.y, static_cast<std::int8_t>(colour)};
                numbers[row][column] = number;
                return;
            }
    }
};

} // namespace

tagMARK_INFO& CKWBdRule::editMark(int x, int y) {
    m_hasMarks = true;
    return m_markInfo[x][y];
}

void CKWBdRule::DelAllTempLetter() {
    if (!m_hasMarks)
        return;
    for (auto& column : m_markInfo)
        column.fill({});
    m_hasMarks = false;
}

void CKWBdRule::ClearMark() {
    DelAllTempLetter();
    m_nextLetter = 'A';
    m_nextKoLetter = 0;
    m_nextNumber = 1;
}

void CKWBdRule::showMarksFrom(const tagSGF_ELEM* first) {
    ClearMark();
    for (const tagSGF_ELEM* element = first; element && !element->isNode(); element = element->activeChild)
        ProcessNodeMarks(*element);
}

void CKWBdRule::ProcessNodeMarks(const tagSGF_ELEM& element) {
    const MarkElement* mark = std::ranges::find(kMarkElements, element.type, &MarkElement::type);
    const auto [x, y] = element.letters.point();
    if (mark == std::end(kMarkElements) || !isInGrid(x, y))
        return;
    if (mark->mode == MARK_LABEL)
        showLabel(x, y, LABEL_TEXT, Z4StringConvert::WholeCharacters(element.text, kMaxRecordedLabelBytes));
    else
        editMark(x, y).type = mark->mode;
}

void CKWBdRule::showLabel(int x, int y, LabelKind kind, std::string_view text) {
    tagMARK_INFO label{MARK_LABEL, kind};
    storeText(label.text, sizeof label.text, text);
    editMark(x, y) = label;
}

tagSGF_ELEM* CKWBdRule::findInNode(SgfType type, int x, int y) const {
    tagSGF_ELEM* element = CSgf::FindTypeInNode(m_sgf.GetCurrent(), type);
    while (element && element->letters != xy2Sgf(x, y))
        element = CSgf::FindTypeInNode(element->parent, type);
    return element;
}

bool CKWBdRule::SetMark(int x, int y, MarkMode mode) {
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
    editMark(x, y).type = mode;
    return true;
}

bool CKWBdRule::DelMark(int x, int y, int kind) {
    tagSGF_ELEM* element = findInNode(elementTypeOf(kind).value_or(SGF_TRIANGLE), x, y);
    if (!element || !isInGrid(x, y))
        return false;
    m_sgf.ElemDelete(element);
    editMark(x, y) = {};
    return true;
}

int& CKWBdRule::counterOf(LabelKind kind) {
    return kind == LABEL_LATIN ? m_nextLetter : kind == LABEL_KOREAN ? m_nextKoLetter : m_nextNumber;
}

bool CKWBdRule::SetLetter(int x, int y, Utf8View text) {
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
    m_sgf.addLabel(xy2Sgf(x, y), m_markInfo[x][y].text);
    return true;
}

bool CKWBdRule::DelLetter(int x, int y) {
    if (!isInGrid(x, y) || m_markInfo[x][y].type != MARK_LABEL)
        return false;
    const LabelKind kind = m_markInfo[x][y].labelKind;
    if (kind == LABEL_TEXT)
        return DelMark(x, y, MARK_LABEL);
    const std::optional<int> freed = counterAt(kind, m_markInfo[x][y].text);
    if (!freed)
        return false;

    if (const tagSGF_ELEM* element = findInNode(SGF_LABEL, x, y)) {
        tagSGF_ELEM* later = element->activeChild;
        DelMark(x, y, MARK_LABEL);
        --counterOf(kind);
        renumberLabels(later, kind, *freed);
    }
    return true;
}

void CKWBdRule::renumberLabels(tagSGF_ELEM* first, LabelKind kind, int freed) {
    for (tagSGF_ELEM* element = first; element && !element->isNode(); element = element->activeChild) {
        const auto [x, y] = element->letters.point();
        if (element->type != SGF_LABEL || !isInGrid(x, y) || m_markInfo[x][y].labelKind != kind ||
            counterAt(kind, element->text) != freed + 1)
            continue;
        element->text = labelAt(kind, freed++);
        storeText(editMark(x, y).text, sizeof(tagMARK_INFO::text), element->text);
    }
}

bool CKWBdRule::IsLetter(int x, int y) const {
    return isInGrid(x, y) && m_markInfo[x][y].type != MARK_NONE && m_markInfo[x][y].text[0] != '\0';
}

bool CKWBdRule::SetTempLetter(int x, int y, Utf8View text) {
    if (text.empty() || !isInGrid(x, y))
        return false;
    showLabel(x, y, LABEL_TEXT, text);
    return true;
}

bool CKWBdRule::SetStone(int x, int y, int colour) {
    if (!m_board.SetStone(x, y, colour, kSetupMoveNumber))
        return false;
    m_sgf.addStone(colour, {x, y});
    return true;
}

bool CKWBdRule::DelStone(int x, int y) {
    tagSGF_ELEM* element = findInNode(SGF_SETUP, x, y);
    if (!element)
        return false;
    m_sgf.ElemDelete(element);
    m_board.SetStone(x, y, STONE_EMPTY, kSetupMoveNumber);
    return true;
}

bool CKWBdRule::SetComment(Utf8View text) {
    if (text.empty())
        return false;
    m_sgf.setComment(text);
    return true;
}

const char* CKWBdRule::textInNode(SgfType type) const {
    const tagSGF_ELEM* element = CSgf::FindTypeInNode(m_sgf.GetCurrent(), type);
    return element ? element->text.c_str() : nullptr;
}

const char* CKWBdRule::GetComment() const {
    return textInNode(SGF_COMMENT);
}
bool CKWBdRule::GetComment(char* out, int size) const {
    return copyWhole(GetComment(), out, size);
}
bool CKWBdRule::GetGameComment(char* out, int size) const {
    return copyWhole(GetGameComment(), out, size);
}
bool CKWBdRule::GetNodeName(char* out, int size) const {
    return copyWhole(textInNode(SGF_NODE_NAME), out, size);
}

void CKWBdRule::GetHiddenMove(ByteGrid& stones, BoardGrid<int>& numbers, BoardGrid<tagMINSTONE_INFO>& hidden,
                              BoardGrid<int>& hiddenNumbers, int upTo) const {
    Board start;
    start.Init(GetBoardSize(), placesOwnHandicap() ? 0 : m_board.GetHandy());
    stones = start.GetStones();

    HiddenMoveTable table{hidden, hiddenNumbers};
    int count = 0;
    for (const tagSGF_ELEM* element = m_sgf.GetRoot()->activeChild; element; element = element->firstChild) {
        if (element->type == SGF_MOVE && count++ == upTo)
            break;
        const auto [x, y] = element->letters.point();
        if (!isInGrid(x, y))
            continue;
        std::int8_t& stone = stones[x][y];
        const bool showsMove = stone != STONE_EMPTY && numbers[x][y] != 0;
        if (element->type == SGF_MOVE && showsMove) {
            table.add({static_cast<std::int8_t>(x), static_cast<std::int8_t>(y), stone}, numbers[x][y],
                      element->value, count);
        } else if (element->type == SGF_MOVE) {
            stone = static_cast<std::int8_t>(element->value);
            numbers[x][y] = count;
        } else if (element->type == SGF_SETUP && !showsMove &&
                   (stone == STONE_EMPTY || element->value == STONE_EMPTY)) {
            // Emptying counts too: six and eight handicap stones are recorded with the centre set and taken off
            // again.
            stone = static_cast<std::int8_t>(element->value);
        }
    }
}
