#pragma once

#include "z4/text/TextView.h"

#include <cstdint>
#include <span>

class MFlexibilityBuffer;

// Terminated UTF-16 texts, counted in units. A destination is an array or a span, so its width is always known, and
// a source that is an array is read no further than its own width. Members of packed records: see FixedText.h.

int WStringLength(Utf16View text);

/// Copies as many whole characters as fit before the terminator and returns the units copied. An empty source
/// writes nothing: the destination keeps its old text.
int WStringCopy(std::span<char16_t> destination, Utf16View source);
int WStringCopyFromChar(std::span<char16_t> destination, Utf8View source);

/// Writes exactly `n` units (at most the destination's width): the text, then zeros. A text of `n` or more units is
/// left without a terminator.
char16_t* WStringNCopy(std::span<char16_t> destination, Utf16View source, std::uint32_t n);
char16_t* WStringNCopyFromChar(std::span<char16_t> destination, Utf8View source, std::uint32_t n);

/// Appends as many whole characters as fit before the terminator.
char16_t* WStringCat(std::span<char16_t> destination, Utf16View source);

/// -1, 0 or 1; a text is smaller than one it is the front of.
int WStringCompare(Utf16View a, Utf16View b);
/// The difference of the first two units that differ among the first `n`; 0 when none do.
int WStringCompareToCount(Utf16View a, Utf16View b, int n);

void WStringToUTF8(MFlexibilityBuffer& out, Utf16View text);
void UTF8ToWString(MFlexibilityBuffer& out, Utf8View text);
/// The user id as it is shown: without its partner site's prefix, as at most 63 bytes of UTF-8.
void WStringRemoveSitePrefix(MFlexibilityBuffer& out, Utf16View userId);

constexpr bool IsEnglish(char16_t unit) {
    return unit < 0x80;
}
constexpr bool IsHangulSyllables(char16_t unit) {
    return unit >= 0xAC00 && unit <= 0xD7A3;
}
/// Syllables, the two blocks of single letters, and the half- and full-width forms.
constexpr bool IsHangul(char16_t unit) {
    return IsHangulSyllables(unit) || (unit >= 0x1100 && unit <= 0x11F9) || (unit >= 0x3130 && unit <= 0x318E) ||
           (unit >= 0xFF00 && unit <= 0xFFEF);
}
/// Chinese characters.
constexpr bool IsJungMun(char16_t unit) {
    return unit >= 0x4E00 && unit <= 0x9FFF;
}
/// Hiragana and katakana.
constexpr bool IsJanpanLang(char16_t unit) {
    return unit >= 0x3040 && unit <= 0x30FF;
}
