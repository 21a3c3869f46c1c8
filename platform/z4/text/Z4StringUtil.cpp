/*
 * Helpers for UTF-8 text: a comparison that folds only ASCII letters, and counting and stepping by
 * character, for which Z4StringConvert does the decoding.
 */
#include "z4/text/Z4StringUtil.h"

#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <compare>

int z4stricmp(Utf8View a, Utf8View b) {
    const auto lower = [](unsigned char byte) { return byte >= 'A' && byte <= 'Z' ? byte + ('a' - 'A') : byte; };
    const auto order = std::lexicographical_compare_three_way(
        a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return lower(x) <=> lower(y); });
    // Any order becomes exactly -1, 0 or 1; a text that is a prefix of the other sorts first.
    return (order > 0) - (order < 0);
}

int z4UTF8CharNum(Utf8View text) {
    return Z4StringConvert::Utf8CharCount(text);
}

int z4UTF8CharNextIndex(Utf8View text, int byteIndex) {
    // NextCharacter needs a position inside the text, so -3 becomes 0 and an index past the end
    // gives the length.
    std::size_t position = std::min<std::size_t>(std::max(byteIndex, 0), text.size());
    if (position < text.size())
        Z4StringConvert::NextCharacter(text, position);
    return static_cast<int>(position);
}
