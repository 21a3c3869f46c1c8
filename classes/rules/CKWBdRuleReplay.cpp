// Going through the record: replaying, stepping, variations.

#include "rules/CKWBdRule.h"

#include <algorithm>
#include <utility>

namespace {

/// The first element of a type from `element` on along the active line.
const tagSGF_ELEM* firstOnLine(const tagSGF_ELEM* element, SgfType type) {
    while (element && element->type != type)
        element = element->activeChild;
    return element;
}

bool showsOnBoard(SgfType type) {
    constexpr SgfType shown[] = {SGF_MOVE, SGF_SETUP, SGF_TRIANGLE, SGF_SQUARE, SGF_CIRCLE, SGF_LABEL, SGF_CROSS};
    return std::ranges::find(shown, type) != std::end(shown);
}

/// The side on which the lines from `min` to `max` fit into a view of `span` lines.
ViewSide sideOf(int min, int max, int span) {
    constexpr int firstHighLine = 7;
    return max < span ? VIEW_LOW : min >= firstHighLine ? VIEW_HIGH : VIEW_WHOLE;
}

} // namespace

void CKWBdRule::restart(int lines, float komi, int handicap) {
    Init(lines, komi, handicap);
    if (m_board.GetHandy() > 0 && m_sgf.PlacesOwnHandicap())
        m_board.RemoveAllStones();
}

void CKWBdRule::apply(const tagSGF_ELEM& element) {
    const auto [x, y] = element.letters.point();
    switch (element.type) {
    case SGF_MOVE:
        put(x, y, element.value);
        break;
    case SGF_PASS:
        if (element.value == STONE_TO_MOVE || element.value == m_turn)
            pass();
        break;
    case SGF_SETUP:
        m_board.SetStone(x, y, element.value, kSetupMoveNumber);
        break;
    case SGF_TURN:
        m_turn = element.value;
        break;
    case SGF_TIME_LEFT:
        if (!m_history.empty())
            m_history.back().timeLeft = element.secondValue;
        break;
    default:
        break;
    }
}

int CKWBdRule::Play(int node, const tagSGF_ELEM* target) {
    restart(GetBoardSize(), GetDum(), m_board.GetHandy());
    m_curNode = 0;
    tagSGF_ELEM* reached = m_sgf.GetRoot();
    const tagSGF_ELEM* nodeStart = reached;
    for (; reached != target && reached->activeChild; reached = reached->activeChild) {
        const tagSGF_ELEM* next = reached->activeChild;
        if (!next->isNode()) {
            apply(*next);
        } else if (m_curNode == node) {
            break;
        } else {
            ++m_curNode;
            nodeStart = next;
        }
    }
    m_sgf.SetCurrent(reached);
    m_notes.ShowFrom(nodeStart->activeChild);
    return m_curNode;
}

bool CKWBdRule::Prev() {
    if (m_curNode == 0)
        return false;
    Play(m_curNode - 1);
    return true;
}

bool CKWBdRule::Next() {
    const auto finishNode = [this] {
        tagSGF_ELEM* next = m_sgf.GetCurrent()->activeChild;
        for (; next && !next->isNode(); next = next->activeChild) {
            m_sgf.SetCurrent(next);
            apply(*next);
        }
        return next;
    };
    tagSGF_ELEM* node = finishNode();
    if (!node)
        return false;
    m_sgf.SetCurrent(node);
    finishNode();
    m_notes.ShowFrom(node->activeChild);
    ++m_curNode;
    return true;
}

bool CKWBdRule::IsLastMove() const {
    return !firstOnLine(m_sgf.GetCurrent()->activeChild, SGF_NODE);
}

int CKWBdRule::GetNextTurn(int& x, int& y) const {
    const tagSGF_ELEM* move = firstOnLine(m_sgf.GetCurrent()->activeChild, SGF_MOVE);
    if (!move)
        return STONE_EMPTY;
    if (!move->letters.empty()) {
        x = move->letters.point().x;
        y = move->letters.point().y;
    }
    return move->value;
}

int CKWBdRule::GetTotalMove() const {
    int moves = 0;
    for (const tagSGF_ELEM* element = m_sgf.GetRoot()->activeChild; element; element = element->firstChild)
        moves += element->isMoveOrPass();
    return moves;
}

bool CKWBdRule::GoinSibling(int x, int y) {
    const tagSGF_ELEM* branch = m_sgf.GetCurrent();
    while (branch && !branch->nextSibling)
        branch = branch->activeChild;
    if (!branch)
        return false;

    for (const tagSGF_ELEM* variation = branch->nextSibling; variation; variation = variation->nextSibling) {
        tagSGF_ELEM* move = variation->firstChild;
        if (move && move->type == SGF_MOVE && !move->letters.empty() &&
            move->letters.point() == tagPOINTTTYPE{x, y}) {
            CSgf::Activate(move);
            return true;
        }
    }
    return false;
}

bool CKWBdRule::SetMapActive(int node, int branch) {
    if (node == 0 && branch == 0) {
        Play(0);
        return true;
    }
    const std::vector<tagSGF_ELEM*> nodes = m_sgf.NodesAtDepth(node);
    if (branch < 1 || branch > std::ssize(nodes))
        return false;

    tagSGF_ELEM* last = nodes[branch - 1];
    while (last->firstChild && !last->firstChild->isNode())
        last = last->firstChild;
    CSgf::Activate(last);
    Play(kToEnd, last);
    return true;
}

NodeAddress CKWBdRule::GetCurrMap() const {
    std::vector<const tagSGF_ELEM*> path; // the nodes, from the one shown back to the start
    for (const tagSGF_ELEM* element = m_sgf.GetCurrent(); element; element = element->parent)
        if (element->isNode())
            path.push_back(element);
    if (m_curNode == 0 || m_curNode > std::ssize(path))
        return {};

    const std::vector<tagSGF_ELEM*> nodes = m_sgf.NodesAtDepth(m_curNode);
    const auto found = std::find(nodes.begin(), nodes.end(), path[path.size() - m_curNode]);
    return {m_curNode, static_cast<int>(found - nodes.begin()) + 1};
}

ViewPart CKWBdRule::GetViewPart() const {
    constexpr int viewColumns = 12;
    constexpr int viewRows = 13;
    if (GetBoardSize() < kMaxBoardLines)
        return {};
    tagPOINTTTYPE min;
    tagPOINTTTYPE max;
    GetMinMaxCoordinates(min, max);
    const ViewPart part{sideOf(min.x, max.x, viewColumns), sideOf(min.y, max.y, viewRows)};
    return part.x == VIEW_WHOLE || part.y == VIEW_WHOLE ? ViewPart{} : part;
}

void CKWBdRule::GetMinMaxCoordinates(tagPOINTTTYPE& min, tagPOINTTTYPE& max) const {
    min = max = {};
    bool isFirst = true;
    for (const tagSGF_ELEM* element = m_sgf.GetRoot()->activeChild; element; element = element->activeChild) {
        if (!showsOnBoard(element->type))
            continue;
        const tagPOINTTTYPE point = element->letters.point();
        if (std::exchange(isFirst, false))
            min = max = point;
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
}
