#pragma once

#include <string>
#include <vector>

/// What a player would find cut off, crowded or hard to hit on the running scene, one line for each: a label out of
/// its box, off the screen or over another; a button off the screen, under another or smaller than 44 units. What
/// lies under a modal popup does not count.
std::vector<std::string> screenFlaws();
