#pragma once

#include "z4/anim/Z4Sprite.h"

#include <string>

/// Reads an animation file (docs/animation-files.md) from the search paths. Whatever is wrong with it gives null
/// and one log line that names file, item and reason; but what a patch has spoilt is then read as it came with the
/// game.
Z4Ptr<Z4Sprite> z4ReadArtFile(const std::string& path);
