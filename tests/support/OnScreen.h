#pragma once

// What a player reads off any screen.

#include <string_view>

namespace mirel2d {
class Node;
}

/// Whether a visible label holds these words, in the running scene or below `root`.
bool screenSays(std::string_view words, mirel2d::Node* root = nullptr);

/// Whether the button is shown and can be pressed.
bool isOffered(std::string_view button);
/// The same for a button that must be shown: throws for null.
bool isEnabled(const mirel2d::Node* button);
