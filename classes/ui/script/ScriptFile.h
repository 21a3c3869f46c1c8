#pragma once

#include "z4/text/TextView.h"

#include <optional>
#include <string>

/// A script among the game's files; nothing when there is none. A patched one counts only if its archive came over
/// a connection on which nobody can have changed it: else the packaged one is read, as if there were no patch. What
/// the file is called has no say in that, since any file can be named as a script.
std::optional<std::string> readScriptFile(Utf8View path);
