/*
 * Decodes the text one character at a time, puts a space for each control or line-breaking
 * character, and for mark-up follows every "<" with a zero-width space, so that no tag name
 * touches it.
 */
#include "text/AsWritten.h"

#include "z4/text/Z4StringConvert.h"

namespace {

/// Takes no room, and so parts a tag's "<" from its name.
constexpr char32_t kZeroWidthSpace = 0x200B;

bool breaksLine(char32_t c) {
    const bool control = c < U' ' || (c >= 0x7F && c < 0xA0);
    return control || c == 0x2028 || c == 0x2029;
}

} // namespace

std::string onOneLine(Utf8View text) {
    std::string line;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = Z4StringConvert::NextCharacter(text, position);
        Z4StringConvert::AppendCharacter(line, breaksLine(character) ? U' ' : character);
    }
    return line;
}

std::string asWritten(Utf8View text) {
    std::string markUp;
    // Single bytes will do, since in UTF-8 no longer character contains the byte of "<".
    for (const char byte : onOneLine(text)) {
        markUp += byte;
        if (byte == '<')
            Z4StringConvert::AppendCharacter(markUp, kZeroWidthSpace);
    }
    return markUp;
}
