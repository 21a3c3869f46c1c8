/*
 * Moves texts between strings and fixed-width fields by copying bytes, so the fields may lie at
 * any address. The writers share one template, which takes text already in the field's encoding.
 */
#include "FixedText.h"

#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <bit>
#include <string_view>

static_assert(std::endian::native == std::endian::little, "UTF-16 fields are copied as they lie in memory");

namespace {

using Z4StringConvert::WholeCharacters;

template <class Char>
void writeField(void* field, std::size_t bytes, std::basic_string_view<Char> text) {
    // Eight bytes of UTF-16 make 4 units, so at most 3 are text and the last is the terminator.
    const std::size_t units = bytes / sizeof(Char);
    // Built aside, because the text may lie in the field.
    std::basic_string<Char> content(WholeCharacters(text, units > 0 ? units - 1 : 0));
    // One unit more than the field holds, so an odd last byte is zeroed too: 9 bytes give 4 units,
    // and the 5 units built here supply all 9.
    content.resize(units + 1);
    std::copy_n(reinterpret_cast<const char*>(content.data()), bytes, static_cast<char*>(field));
}

} // namespace

std::u16string readUtf16Field(const void* field, std::size_t bytes) {
    // An odd last byte is ignored: 5 bytes are read as 2 units.
    std::u16string text(bytes / sizeof(char16_t), u'\0');
    std::copy_n(static_cast<const char*>(field), text.size() * sizeof(char16_t),
                reinterpret_cast<char*>(text.data()));
    // Without a terminator find gives npos, and the limit is then the field's own end.
    text.resize(WholeCharacters(text, text.find(u'\0')).size());
    return text;
}

std::string readUtf16FieldAsUtf8(const void* field, std::size_t bytes) {
    return Z4StringConvert::Utf16ToUtf8(readUtf16Field(field, bytes));
}

std::string readUtf8Field(const void* field, std::size_t bytes) {
    const std::string_view whole = WholeCharacters(Utf8View(static_cast<const char*>(field), bytes), bytes);
    std::string text;
    // NextCharacter moves the position on. Encoding each character anew is what turns malformed
    // input into valid UTF-8.
    for (std::size_t position = 0; position < whole.size();)
        Z4StringConvert::AppendCharacter(text, Z4StringConvert::NextCharacter(whole, position));
    return text;
}

void writeUtf16Field(void* field, std::size_t bytes, Utf16View text) {
    writeField<char16_t>(field, bytes, text);
}

void writeUtf16Field(void* field, std::size_t bytes, Utf8View text) {
    writeField<char16_t>(field, bytes, Z4StringConvert::Utf8ToUtf16(text));
}

void writeUtf8Field(void* field, std::size_t bytes, Utf8View text) {
    writeField<char>(field, bytes, text);
}
