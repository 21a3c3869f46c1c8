/*
 * Searches the screen for mistakes of layout and describes each in a sentence. Labels are checked
 * for running out of their box, being cut off by the screen and lying over each other; buttons for
 * their size, for being off the screen and for being buried. Both checks compare a piece with
 * those found before it, so a pair is looked at once and the order of the search decides which is
 * named as the upper one. What a modal popup covers is passed over.
 */
#include "tests/support/ScreenFlaws.h"

#include "TextFormat.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/TextField.h"
#include "mirel2d/scene/MenuItem.h"
#include "tests/support/Stage.h"
#include "text/CCScrollText.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/popup/CCZ4Popup.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr float kSmallestButton = 44;
/// A text is measured by its lines, which are a little larger than its ink.
constexpr float kSlack = 2.5f;

struct Piece {
    std::string name;
    const CCZ4UILayer* layer; ///< Pieces of different layers may well lie over each other.
    Rect place;               ///< In the world.
    bool scrolls;
};

template <class T>
bool liesIn(const Node* node) {
    // The node itself counts too. The climb ends with false above the root.
    return node && (dynamic_cast<const T*>(node) || liesIn<T>(node->getParent()));
}

Piece pieceOf(const Node& node, const std::string& content, const Rect& place) {
    const CCZ4UILayer* layer = ccz4GetCCZ4UILayerFromAncestor(&node);
    const std::string name =
        layer ? layer->getCommand(&node) + content + " of " + layer->getMultiSceneName() : content;
    // Whatever lies in a list may be beyond the screen's edge, as scrolling can bring it in.
    return {name, layer, place, liesIn<CCZ4ClippingLayer>(&node)};
}

bool isOffScreen(const Piece& piece) {
    const Size seen = piece.place.intersection(Director::getInstance()->getLogicalRect()).size;
    // A label 100 wide that loses 3 at the edge shows 97, less than 97.5, and is reported; one
    // that loses 2 is not.
    return !piece.scrolls &&
           (seen.width < piece.place.size.width - kSlack || seen.height < piece.place.size.height - kSlack);
}

/// Where the text lies, in the label's space.
Rect inkOf(CCZ4Font& label) {
    const Size text = label.getTextBounding().size;
    // Without a layout there is no spare room to share out, and the text begins at the label's
    // origin.
    if (!label.isLayoutEnabled())
        return {{}, text};
    const auto horizontal = label.getLayoutAlignment();
    const auto vertical = label.getVertAlignment();
    const float across = horizontal == CCZ4Font::kAlignCenter ? 0.5f : horizontal == CCZ4Font::kAlignRight ? 1 : 0;
    const float upwards = vertical == CCZ4Font::kVertCenter ? 0.5f : vertical == CCZ4Font::kVertTop ? 1 : 0;
    // The alignment decides how much of the spare room comes before the text: 120 in a width of
    // 200 begins at 0, 40 or 80. Text that is too large gives a negative start, so that centred
    // text sticks out equally on both sides.
    return {{(label.getLayoutWidth() - text.width) * across, (label.getLayoutHeight() - text.height) * upwards},
            text};
}

void checkLabels(std::vector<std::string>& flaws) {
    std::vector<std::pair<Piece, std::string>> earlier;
    for (CCZ4Font* label : Stage::findAll<CCZ4Font>()) {
        const std::string& text = label->getText();
        // Skips what nobody can read now, and texts inside scrolling texts and input fields, which
        // may be longer than their place.
        if (text.empty() || label->getOpacity() == 0 || CCZ4Popup::isUnderModalPopup(label) ||
            liesIn<CCScrollText>(label) || liesIn<TextField>(label))
            continue;
        const Rect ink = inkOf(*label);
        // The ink is kept in the label's own units for comparison with its box, and turned into
        // world units for the screen and the other labels.
        const Piece piece = pieceOf(*label, " \"" + text + '"', label->getNodeToWorldTransform().transform(ink));
        const bool hasBox = label->isLayoutEnabled() && label->getVertAlignment() != CCZ4Font::kVertNone;
        if (hasBox && (ink.size.width > label->getLayoutWidth() + kSlack ||
                       ink.size.height > label->getLayoutHeight() + kSlack)) {
            flaws.push_back(formatText("%s runs out of its box: %.0f x %.0f in %.0f x %.0f", piece.name,
                                       ink.size.width, ink.size.height, label->getLayoutWidth(),
                                       label->getLayoutHeight()));
        }
        if (isOffScreen(piece))
            flaws.push_back(piece.name + " is cut off by the edge of the screen");
        for (const auto& [other, otherText] : earlier) {
            // A chosen tab repeats its caption on top of the plain one.
            const Size shared = piece.place.intersection(other.place).size;
            // Labels without a layer are not compared. The overlap must exceed the slack both
            // ways, so lines that merely touch are no flaw.
            if (piece.layer && other.layer == piece.layer && otherText != text && shared.width > kSlack &&
                shared.height > kSlack)
                flaws.push_back(piece.name + " lies over " + other.name);
        }
        // Added after the comparison, or the label would meet itself.
        earlier.emplace_back(piece, text);
    }
}

void checkButtons(std::vector<std::string>& flaws) {
    const auto area = [](const Rect& rect) { return rect.isEmpty() ? 0 : rect.size.width * rect.size.height; };
    std::vector<Piece> earlier;
    for (const MenuItem* button : Stage::findAll<MenuItem>()) {
        if (CCZ4Popup::isUnderModalPopup(button))
            continue;
        const Piece piece = pieceOf(*button, "", Stage::boundsOf(button));
        // The smaller side decides, in the button's own units: 120 x 43 is reported, 120 x 43.5 is
        // not.
        if (const Size size = button->getContentSize(); std::min(size.width, size.height) < kSmallestButton - 0.5f)
            flaws.push_back(formatText("%s is too small to hit: %.0f x %.0f", piece.name, size.width, size.height));
        if (isOffScreen(piece))
            flaws.push_back(piece.name + " is off the screen");
        for (const Piece& lower : earlier) {
            // A small button may stand on a row that is a button itself.
            if (lower.layer == piece.layer && area(lower.place.intersection(piece.place)) > area(lower.place) / 2)
                flaws.push_back(lower.name + " lies under " + piece.name);
        }
        earlier.push_back(piece);
    }
}

} // namespace

std::vector<std::string> screenFlaws() {
    std::vector<std::string> flaws;
    checkLabels(flaws);
    checkButtons(flaws);
    return flaws;
}
