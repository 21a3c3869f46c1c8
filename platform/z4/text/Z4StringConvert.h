#pragma once

#include "z4/text/TextView.h"

#include <cstddef>
#include <string>
#include <string_view>

/// Conversions between UTF-8, UTF-16 and the Korean code page. Malformed input becomes U+FFFD, so a result is
/// always well formed. All of it may be used on any thread.
namespace Z4StringConvert {

inline constexpr char32_t kReplacementCharacter = 0xFFFD;

std::u16string Utf8ToUtf16(Utf8View text);
std::u32string Utf8ToUtf32(Utf8View text);
std::string Utf16ToUtf8(Utf16View text);
/// The code page is "euc-kr" or any other name that the system knows; an unknown one gives the empty text.
std::string MbsToUtf8(const char* codePage, Utf8View text);
/// A character that the code page lacks becomes '?'.
std::string Utf8ToMbs(const char* codePage, Utf8View text);

// The same into a buffer. The capacity counts the terminator, which is always written; a text that is too long is
// cut at a whole character. The result is the number of units or bytes before the terminator.
int Utf8ToUtf16(char16_t* destination, int capacity, Utf8View text);

/// With one character for a letter and its accent, which may have been typed as two.
std::string Composed(Utf8View text);

/// Characters, not UTF-16 units: an emoji is one character and needs two units.
int Utf8CharCount(Utf8View text);
/// The byte at which character `n` (from 0) starts; the text's length when it has no such character.
int Utf8CharIndex(Utf8View text, int n);

/// Decodes the character at `position`, which must lie inside the text, and moves `position` behind it.
char32_t NextCharacter(std::string_view text, std::size_t& position);
char32_t NextCharacter(std::u16string_view text, std::size_t& position);
void AppendCharacter(std::string& text, char32_t character);
void AppendCharacter(std::u16string& text, char32_t character);

/// The front of the text, at most `limit` bytes or units long, without a last character that is not all there.
std::string_view WholeCharacters(std::string_view text, std::size_t limit);
std::u16string_view WholeCharacters(std::u16string_view text, std::size_t limit);

} // namespace Z4StringConvert
