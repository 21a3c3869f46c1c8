#pragma once

#include "z4/text/TextView.h"

#include <string>

// What other people write is text and nothing else. Any label's text may carry mark-up, so everything that comes
// from another player goes through here on its way to a label or into a text of the game's own: names (by
// shownName), words (by maskedText) and titles.

/// The mark-up that shows the text letter for letter, on one line.
std::string asWritten(Utf8View text);

/// The text itself with spaces in place of line breaks and other control characters, so that it cannot look like
/// two lines.
std::string onOneLine(Utf8View text);
