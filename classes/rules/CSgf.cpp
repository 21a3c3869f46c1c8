#include "rules/CSgf.h"

#include <utility>

namespace {

void adoptChildren(tagSGF_ELEM* parent, const tagSGF_ELEM* from) {
    for (tagSGF_ELEM* child = from->firstChild; child; child = child->nextSibling)
        child->parent = parent;
}

/// Puts the run of siblings from `first` to `last`, which may be empty, where `element` is among its parent's
/// children.
void replaceAmongSiblings(tagSGF_ELEM* element, tagSGF_ELEM* first, tagSGF_ELEM* last) {
    tagSGF_ELEM* parent = element->parent;
    tagSGF_ELEM* before = nullptr;
    for (tagSGF_ELEM* child = parent->firstChild; child != element; child = child->nextSibling)
        before = child;

    tagSGF_ELEM*& linkToElement = before ? before->nextSibling : parent->firstChild;
    linkToElement = first ? first : element->nextSibling;
    if (last)
        last->nextSibling = element->nextSibling;
    if (parent->lastChild == element)
        parent->lastChild = last ? last : before;
    if (parent->activeChild == element)
        parent->activeChild = first ? element->activeChild : parent->firstChild;
}

} // namespace

void CSgf::Clear() {
    while (m_root.firstChild)
        ElemDestroy(m_root.firstChild);
    m_insertMode = SGF_INSERT_FIRST;
}

void CSgf::Activate(tagSGF_ELEM* element) {
    for (; element->parent; element = element->parent)
        element->parent->activeChild = element;
}

bool CSgf::PlacesOwnHandicap() const {
    for (const tagSGF_ELEM* element = m_root.activeChild; element; element = element->activeChild) {
        if (element->type == SGF_MOVE)
            return element->value == STONE_BLACK;
        if (element->type == SGF_SETUP && element->value == STONE_BLACK)
            return true;
    }
    return false;
}

std::vector<tagSGF_ELEM*> CSgf::NodesAtDepth(int depth) const {
    std::vector<tagSGF_ELEM*> nodes;
    std::vector<std::pair<tagSGF_ELEM*, int>> lines{{m_root.firstChild, 0}}; // each with the nodes above it
    while (!lines.empty()) {
        auto [element, above] = lines.back();
        lines.pop_back();
        for (; element; element = element->firstChild) {
            if (element->nextSibling)
                lines.emplace_back(element->nextSibling, above);
            if (element->isNode() && ++above == depth) {
                nodes.push_back(element);
                break;
            }
        }
    }
    return nodes;
}

tagSGF_ELEM* CSgf::ElemCreate(SgfType type) {
    return link(m_insertMode, type);
}

tagSGF_ELEM* CSgf::link(SgfInsertMode mode, SgfType type) {
    tagSGF_ELEM* parent = m_current;
    if (mode == SGF_INSERT_APPEND) {
        parent = &m_root;
        while (parent->firstChild)
            parent = parent->firstChild;
    }

    tagSGF_ELEM* element = m_pool.take();
    element->type = type;
    element->parent = parent;
    if (!parent->firstChild) {
        parent->firstChild = parent->lastChild = element;
    } else if (mode == SGF_INSERT_FIRST) {
        element->nextSibling = parent->firstChild;
        parent->firstChild = element;
    } else if (mode == SGF_INSERT_LAST) {
        parent->lastChild->nextSibling = element;
        parent->lastChild = element;
    } else {
        adoptChildren(element, parent);
        element->firstChild = std::exchange(parent->firstChild, element);
        element->lastChild = std::exchange(parent->lastChild, element);
        element->activeChild = parent->activeChild;
    }
    parent->activeChild = element;
    if (mode != SGF_INSERT_APPEND)
        m_current = element;
    return element;
}

void CSgf::ElemDelete(tagSGF_ELEM* element) {
    adoptChildren(element->parent, element);
    replaceAmongSiblings(element, element->firstChild, element->lastChild);
    if (m_current == element)
        m_current = element->parent;
    m_pool.giveBack(element);
}

void CSgf::ElemDestroy(tagSGF_ELEM* element) {
    tagSGF_ELEM* parent = element->parent;
    replaceAmongSiblings(element, nullptr, nullptr);

    // The sibling links serve as the list of what is still to go.
    element->nextSibling = nullptr;
    while (element) {
        tagSGF_ELEM* next = element->nextSibling;
        if (element->firstChild)
            element->lastChild->nextSibling = std::exchange(next, element->firstChild);
        if (m_current == element)
            m_current = parent;
        m_pool.giveBack(element);
        element = next;
    }
}

void CSgf::ElemDeleteActiveChild(tagSGF_ELEM* parent) {
    if (parent->activeChild)
        ElemDelete(parent->activeChild);
    parent->activeChild = parent->firstChild;
}

void CSgf::ElemDestroyActiveChild(tagSGF_ELEM* parent) {
    if (parent->activeChild)
        ElemDestroy(parent->activeChild);
}

void CSgf::ElemCopy(tagSGF_ELEM* destination, const tagSGF_ELEM* source) {
    std::vector<std::pair<const tagSGF_ELEM*, tagSGF_ELEM*>> lines{{source->firstChild, destination}};
    while (!lines.empty()) {
        auto [original, parent] = lines.back();
        lines.pop_back();
        for (; original; original = original->firstChild) {
            if (original->nextSibling)
                lines.emplace_back(original->nextSibling, parent);
            m_current = parent;
            tagSGF_ELEM* copy = link(SGF_INSERT_LAST, original->type);
            copy->value = original->value;
            copy->secondValue = original->secondValue;
            copy->letters = original->letters;
            copy->text = original->text;
            copy->ruleName = original->ruleName;
            parent->activeChild = parent->firstChild;
            parent = copy;
        }
    }
}

tagSGF_ELEM* CSgf::addCElem(SgfType type, int value) {
    tagSGF_ELEM* element = ElemCreate(type);
    element->value = value;
    return element;
}

tagSGF_ELEM* CSgf::addCIElem(SgfType type, int value, int secondValue) {
    tagSGF_ELEM* element = addCElem(type, value);
    element->secondValue = secondValue;
    return element;
}

tagSGF_ELEM* CSgf::addCLElem(SgfType type, int value, SgfLetters point) {
    tagSGF_ELEM* element = addCElem(type, value);
    element->letters = point;
    return element;
}

tagSGF_ELEM* CSgf::addCLSElem(SgfType type, int value, SgfLetters point, std::string_view text) {
    tagSGF_ELEM* element = addCLElem(type, value, point);
    element->text = text;
    return element;
}

tagSGF_ELEM* CSgf::addCSElem(SgfType type, int value, std::string_view text) {
    if (tagSGF_ELEM* comment = type == SGF_COMMENT ? FindTypeInNode(m_current, SGF_COMMENT) : nullptr) {
        joinComment(*comment, text);
        return comment;
    }
    return addCLSElem(type, value, {}, text);
}

tagSGF_ELEM* CSgf::insert(SgfInsertMode mode, SgfType type, int value, SgfLetters point) {
    m_insertMode = mode;
    tagSGF_ELEM* element = addCLElem(type, value, point);
    m_insertMode = SGF_INSERT_FIRST;
    return element;
}

tagSGF_ELEM* CSgf::appendTimeLeft(int colour, int seconds) {
    tagSGF_ELEM* element = insert(SGF_INSERT_APPEND, SGF_TIME_LEFT, colour);
    element->secondValue = seconds;
    return element;
}

tagSGF_ELEM* CSgf::addLabel(SgfLetters point, std::string_view text) {
    tagSGF_ELEM* element = insert(SGF_INSERT_BETWEEN, SGF_LABEL, 0, point);
    element->text = text;
    return element;
}

void CSgf::setNodeText(SgfType type, std::string_view text) {
    if (tagSGF_ELEM* element = FindTypeInNode(m_current, type))
        element->text = text;
    else if (!text.empty())
        insert(SGF_INSERT_BETWEEN, type)->text = text;
}

tagSGF_ELEM& CSgf::gameInfo(SgfType type, int colour) {
    for (tagSGF_ELEM* element = m_root.activeChild; element; element = element->activeChild) {
        if (element->type == type && element->value == colour)
            return *element;
        if (!element->isNode())
            continue;
        tagSGF_ELEM* wasCurrent = std::exchange(m_current, element->parent);
        tagSGF_ELEM* added = insert(SGF_INSERT_BETWEEN, type, colour);
        // Who stood at the end of the first node still does; else the next move would branch off above the new
        // element.
        m_current = wasCurrent == added->parent ? added : wasCurrent;
        return *added;
    }
    return *addCElem(type, colour);
}

tagSGF_ELEM* CSgf::FindType(SgfType type, int colour) const {
    for (tagSGF_ELEM* element = m_current; element->parent; element = element->parent)
        if (element->type == type && (colour == 0 || element->value == colour))
            return element;
    return nullptr;
}

const char* CSgf::FindText(SgfType type, int colour) const {
    const tagSGF_ELEM* element = FindType(type, colour);
    return element ? element->text.c_str() : nullptr;
}

int CSgf::findNumber(SgfType type) const {
    const tagSGF_ELEM* element = FindType(type);
    return element ? element->secondValue : -1;
}

float CSgf::FindKomi() const {
    const tagSGF_ELEM* element = FindType(SGF_KOMI);
    return element ? static_cast<float>(element->secondValue) / 2 : -1;
}

tagSGF_ELEM* CSgf::FindTypeInNode(tagSGF_ELEM* element, SgfType type) {
    for (; element->parent && !element->isNode(); element = element->parent)
        if (element->type == type)
            return element;
    return nullptr;
}

std::string arg_Loc2Disp(SgfLetters letters) {
    return letters.empty() ? "PASS" : letters.view()[0] + std::to_string(letters.point().y + 1);
}
