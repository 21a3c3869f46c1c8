/*
 * Converts text between UTF-8, UTF-16, UTF-32 and the code pages that iconv knows. The Unicode
 * conversions read with NextCharacter, which also moves the position on, and the UTF-8 and UTF-16
 * results are written with AppendCharacter. Malformed input becomes a replacement character
 * instead of stopping the work, and counting and indexing step through the text in the same way,
 * so their results agree with the conversions.
 */
#include "z4/text/Z4StringConvert.h"

#include "z4/text/Z4StringUtil.h"

#include <glib.h>
#include <iconv.h>

#include <algorithm>
#include <bit>
#include <cerrno>

namespace Z4StringConvert {
namespace {

constexpr char32_t kFirstPairCharacter = 0x10000;
constexpr char32_t kLastCharacter = 0x10FFFF;
constexpr char32_t kHighSurrogate = 0xD800;
constexpr char32_t kLowSurrogate = 0xDC00;

bool isHighSurrogate(char32_t unit) {
    // Clearing the low ten bits leaves the start of the range: 0xD83D becomes 0xD800.
    return (unit & ~0x3FFu) == kHighSurrogate;
}
bool isLowSurrogate(char32_t unit) {
    return (unit & ~0x3FFu) == kLowSurrogate;
}
bool isContinuation(char byte) {
    return (byte & 0xC0) == 0x80;
}

/// How many bytes a first byte announces; 1 for a byte that cannot start a longer sequence.
std::size_t announcedLength(char first) {
    // The leading one bits give the length: 0xE2 starts with three. A continuation byte has a
    // single one and falls under the 1 case.
    const int ones = std::countl_one(static_cast<unsigned char>(first));
    return ones >= 2 && ones <= 4 ? ones : 1;
}

template <class Result, class View>
Result transcode(View text) {
    Result result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
        AppendCharacter(result, NextCharacter(text, position));
    return result;
}

template <class Char>
int store(Char* destination, int capacity, const std::basic_string<Char>& text) {
    if (!destination || capacity < 1)
        return 0;
    // One unit is set aside for the terminator, which the returned length leaves out. With
    // capacity 3, a letter followed by a surrogate pair keeps only the letter.
    const auto kept = WholeCharacters(text, capacity - 1);
    *std::ranges::copy(kept, destination).out = Char{};
    return static_cast<int>(kept.size());
}

/// Korean data labelled EUC-KR freely uses the syllables of its superset.
const char* systemName(const char* codePage) {
    return z4stricmp(codePage, "euc-kr") == 0 ? "CP949" : codePage;
}

enum class Direction { ToUtf8, FromUtf8 };

std::string recode(const char* codePage, Direction direction, std::string_view text) {
    if (!codePage || text.empty())
        return {};
    const bool toUtf8 = direction == Direction::ToUtf8;
    const iconv_t converter =
        toUtf8 ? iconv_open("UTF-8", systemName(codePage)) : iconv_open(systemName(codePage), "UTF-8");
    // An unknown code page gives an empty text.
    if (converter == reinterpret_cast<iconv_t>(-1))
        return {};

    std::string result;
    for (std::size_t position = 0; position < text.size();) {
        char chunk[256];
        char* in = const_cast<char*>(text.data() + position);
        char* out = chunk;
        std::size_t inLeft = text.size() - position;
        std::size_t outLeft = sizeof chunk;
        // E2BIG only means that the chunk is full; the next round goes on from the first unread
        // byte. Other errors mean that the input at this place cannot be converted.
        const bool stuck =
            iconv(converter, &in, &inLeft, &out, &outLeft) == static_cast<std::size_t>(-1) && errno != E2BIG;
        // What was converted before the error must be added ahead of the substitute character.
        result.append(chunk, out);
        position = text.size() - inLeft;
        if (!stuck)
            continue;
        AppendCharacter(result, toUtf8 ? kReplacementCharacter : U'?');
        // In a foreign code page the length of a bad character is unknown, so one byte is skipped.
        // In UTF-8 the whole character is skipped, so a three-byte one leaves one question mark
        // and not three. The test for the end keeps NextCharacter from reading past the text.
        if (toUtf8 || position == text.size())
            ++position;
        else
            NextCharacter(text, position);
    }
    iconv_close(converter);
    return result;
}

} // namespace

char32_t NextCharacter(std::string_view text, std::size_t& position) {
    // `position` must lie inside the text. At least one byte is used up each time, so loops over a
    // text come to an end.
    const auto first = static_cast<unsigned char>(text[position++]);
    if (first < 0x80)
        return first;
    const std::size_t length = announcedLength(static_cast<char>(first));
    if (length == 1)
        return kReplacementCharacter;

    // The mask keeps the payload of the first byte, and each further byte adds six bits: E2 82 AC
    // gives 0x2, 0x82 and then 0x20AC.
    char32_t character = first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        // The byte that breaks a sequence is not used up, so a valid character right after a
        // truncated one is still read.
        if (position == text.size() || !isContinuation(text[position]))
            return kReplacementCharacter;
        character = character << 6 | (text[position++] & 0x3F);
    }
    // Indexed by length, this refuses characters written with more bytes than they need: C0 80
    // would give 0, below the 0x80 of two bytes.
    constexpr char32_t kSmallestOfLength[] = {0, 0, 0x80, 0x800, kFirstPairCharacter};
    const bool valid = character >= kSmallestOfLength[length] && character <= kLastCharacter &&
                       !isHighSurrogate(character) && !isLowSurrogate(character);
    return valid ? character : kReplacementCharacter;
}

char32_t NextCharacter(std::u16string_view text, std::size_t& position) {
    const char32_t unit = text[position++];
    // Each half brings ten bits: D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600. A half
    // without its partner is replaced alone.
    if (isHighSurrogate(unit) && position < text.size() && isLowSurrogate(text[position]))
        return kFirstPairCharacter + ((unit - kHighSurrogate) << 10) + (text[position++] - kLowSurrogate);
    return isHighSurrogate(unit) || isLowSurrogate(unit) ? kReplacementCharacter : unit;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    int following = character < 0x800 ? 1 : character < kFirstPairCharacter ? 2 : 3;
    // The shifted constant supplies the length bits, and the cast keeps the low byte: 0x20AC has
    // two following bytes, so 0xE0 | 0x2 gives 0xE2.
    text += static_cast<char>(0xFF80 >> following | character >> 6 * following);
    while (following-- > 0)
        text += static_cast<char>(0x80 | (character >> 6 * following & 0x3F));
}

void AppendCharacter(std::u16string& text, char32_t character) {
    if (character < kFirstPairCharacter) {
        text += static_cast<char16_t>(character);
        return;
    }
    character -= kFirstPairCharacter;
    text += static_cast<char16_t>(kHighSurrogate + (character >> 10));
    text += static_cast<char16_t>(kLowSurrogate + (character & 0x3FF));
}

std::string_view WholeCharacters(std::string_view text, std::size_t limit) {
    text = text.substr(0, limit);
    // Looks back for the first byte of the last character; three steps suffice, because a cut
    // four-byte sequence has at most three bytes left. If "ab" and E2 82 AC are cut to four bytes,
    // E2 announces three but two are present, so "ab" remains.
    for (std::size_t present = 1; present <= std::min<std::size_t>(3, text.size()); ++present) {
        const char byte = text[text.size() - present];
        if (!isContinuation(byte))
            return announcedLength(byte) > present ? text.substr(0, text.size() - present) : text;
    }
    return text;
}

std::u16string_view WholeCharacters(std::u16string_view text, std::size_t limit) {
    text = text.substr(0, limit);
    if (!text.empty() && isHighSurrogate(text.back()))
        text.remove_suffix(1);
    return text;
}

std::u16string Utf8ToUtf16(Utf8View text) {
    return transcode<std::u16string, std::string_view>(text);
}
std::u32string Utf8ToUtf32(Utf8View text) {
    std::u32string characters;
    for (std::size_t position = 0; position < text.size();)
        characters += NextCharacter(text, position);
    return characters;
}
std::string Utf16ToUtf8(Utf16View text) {
    return transcode<std::string, std::u16string_view>(text);
}
std::string MbsToUtf8(const char* codePage, Utf8View text) {
    return recode(codePage, Direction::ToUtf8, text);
}
std::string Utf8ToMbs(const char* codePage, Utf8View text) {
    return recode(codePage, Direction::FromUtf8, text);
}

int Utf8ToUtf16(char16_t* destination, int capacity, Utf8View text) {
    return store(destination, capacity, Utf8ToUtf16(text));
}

std::string Composed(Utf8View text) {
    // GLib returns null for invalid UTF-8, and the text is then handed back unchanged.
    gchar* composed = g_utf8_normalize(text.data(), static_cast<gssize>(text.size()), G_NORMALIZE_NFC);
    const std::string result = composed ? composed : std::string(text);
    g_free(composed);
    return result;
}

int Utf8CharCount(Utf8View text) {
    int count = 0;
    for (std::size_t position = 0; position < text.size(); ++count)
        NextCharacter(text, position);
    return count;
}

int Utf8CharIndex(Utf8View text, int n) {
    std::size_t position = 0;
    // Gives a byte offset: 0 when `n` is not positive, and the text's size when it has fewer than
    // `n` characters.
    for (; n > 0 && position < text.size(); --n)
        NextCharacter(text, position);
    return static_cast<int>(position);
}

} // namespace Z4StringConvert
