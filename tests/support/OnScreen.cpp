/*
 * Answers questions about labels and buttons by searching the nodes that Stage finds.
 */
#include "tests/support/OnScreen.h"

#include "mirel2d/scene/MenuItem.h"
#include "tests/support/Stage.h"
#include "z4render/label/CCZ4Font.h"

#include <algorithm>
#include <stdexcept>

using namespace mirel2d;

bool screenSays(std::string_view words, Node* root) {
    return std::ranges::any_of(Stage::findAll<CCZ4Font>(root), [&](const CCZ4Font* label) {
        // Empty words are found in every label, so they merely ask whether there is one.
        return label->getText().find(words) != std::string::npos;
    });
}

bool isOffered(std::string_view button) {
    // The cast gives null for a missing node and for one that is no menu item; both count as not
    // offered.
    const auto* item = dynamic_cast<MenuItem*>(Stage::find(button));
    return item && item->isEnabled();
}

bool isEnabled(const Node* button) {
    if (const auto* item = dynamic_cast<const MenuItem*>(button))
        return item->isEnabled();
    throw std::runtime_error("no such button is shown");
}
