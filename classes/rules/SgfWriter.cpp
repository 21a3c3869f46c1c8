/*
 * Writes a record's tree as SGF text. Writer walks the elements along their links without
 * recursion, so even a very long line does not deepen the stack. For each element it looks up the
 * property, adds the name unless a list is running on, and then the value in brackets. m_openList
 * carries that list from one element to the next, and whatever goes through punctuate ends it.
 */
#include "mirel2d/base/Log.h"
#include "rules/CSgf.h"
#include "rules/SgfProperty.h"

#include <cstdlib>

namespace {

// Colons stay as they are: the reader splits a label at its third character, so later ones do no
// harm.
std::string escaped(std::string_view text) {
    std::string value;
    for (const char c : text) {
        if (c == '[' || c == ']' || c == '\\')
            value += '\\';
        value += c;
    }
    return value;
}

// The sign is written apart because -1 / 2 is 0 and would lose it: -1 gives "-0.5", -13 gives
// "-6.5" and 12 gives "6".
std::string komiText(int halfPoints) {
    return (halfPoints < 0 ? "-" : "") + std::to_string(std::abs(halfPoints / 2)) + (halfPoints % 2 ? ".5" : "");
}

std::string valueOf(const tagSGF_ELEM& element, SgfForm form) {
    using enum SgfForm;
    // A move may hold the letters of two points; only the first is written.
    std::string point(element.letters.view().substr(0, 2));
    switch (form) {
    case Move:
        return element.type == SGF_PASS ? "tt" : point;
    case Points:
        return point;
    case Letters:
    case Labels:
        return point + ':' + escaped(element.text);
    case Text:
    case Title:
    case GameText:
        return escaped(element.text);
    case Rules:
        return escaped(element.ruleName);
    case Size:
    case Handicap:
    case Seconds:
    case Count:
        return std::to_string(element.secondValue);
    case Komi:
        return komiText(element.secondValue);
    case Colour:
        return element.value == STONE_WHITE ? "W" : "B";
    case Flag:
        break;
    }
    return {};
}

class Writer {
public:
    explicit Writer(std::string& out) : m_out(out) {}

    /// Writes all that follows `root`, depth first, with each of several lines in parentheses.
    void WriteNodeString(const tagSGF_ELEM* root) {
        for (const tagSGF_ELEM* element = root->firstChild; element;) {
            if (isVariation(element))
                punctuate("(");
            write(*element);
            element = element->firstChild ? element->firstChild : closeLine(element, root);
        }
    }

private:
    static bool isVariation(const tagSGF_ELEM* element) { return !element->parent->onlyChild(); }

    /// Closes the variations that end at `last`; returns where the next one starts, if one does.
    const tagSGF_ELEM* closeLine(const tagSGF_ELEM* last, const tagSGF_ELEM* root) {
        // With two lines below the root, the first gets its ")" and its sibling is returned. After
        // the second the climb arrives at the root, and null ends the walk.
        for (const tagSGF_ELEM* element = last; element != root; element = element->parent) {
            if (isVariation(element))
                punctuate(")");
            if (element->nextSibling)
                return element->nextSibling;
        }
        return nullptr;
    }

    // Without the reset, "AB[aa];AB[bb]" would come out as "AB[aa];[bb]".
    void punctuate(std::string_view text) {
        m_out += text;
        m_openList = nullptr;
    }

    void write(const tagSGF_ELEM& element) {
        if (element.isNode() || element.type == SGF_RAW)
            return punctuate(element.isNode() ? std::string_view(";") : element.text);
        // No reader takes a label without a point; it was set beside a small board.
        if (element.type == SGF_LABEL && element.letters.empty())
            return;
        const SgfProperty* property = SgfProperty::of(element);
        if (!property)
            return mirel2d::log("기보저장 에러!\n");

        // Neighbours of one property share its name, as in "AB[aa][bb]". Crosses are kept out of
        // this below and repeat it: "MA[aa]MA[bb]".
        if (property != m_openList)
            m_out += property->name;
        m_out.append("[").append(valueOf(element, property->form)).append("]");
        const bool isList = property->form == SgfForm::Points || property->form == SgfForm::Labels;
        m_openList = isList && element.type != SGF_CROSS ? property : nullptr;
    }

    std::string& m_out;
    /// The property just written, when more values may follow it without its name.
    const SgfProperty* m_openList = nullptr;
};

} // namespace

// The root stands for the first node, whose ";" is in the opening text, so only what lies below it
// is walked.
void CSgf::WriteString(std::string& out) const {
    out = "(;GM[1]FF[4]";
    Writer(out).WriteNodeString(&m_root);
    out += ')';
}
