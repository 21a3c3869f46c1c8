#pragma once

namespace mirel2d {
class Node;
}

/// A board as busy as a game ever gets: 300 sprites from one animation file, and 100 labels in one font that are
/// drawn in between them. With `moving`, every stone plays its animation in a loop. Throws when art or font is
/// missing.
mirel2d::Node* createBusyScreen(bool moving);
