#pragma once

#include <string>

/// Why an animation file is refused. Thrown inside the reader and caught at its door.
struct ArtError {
    std::string item;   ///< The way to what is wrong, from the top of the file; empty for the file as a whole.
    std::string reason; ///< Empty when another reader has logged it already.
};
