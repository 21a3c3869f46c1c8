#pragma once

#include "z4/text/TextView.h"

/// Compares without regard to the case of ASCII letters: -1, 0 or 1.
int z4stricmp(Utf8View a, Utf8View b);

/// The number of characters of a UTF-8 text.
int z4UTF8CharNum(Utf8View text);
/// The byte behind the character that starts at `byteIndex`; the text's length from its end on.
int z4UTF8CharNextIndex(Utf8View text, int byteIndex);
