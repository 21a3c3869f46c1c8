/*
 * Works on UTF-8 byte by byte: measures a character, cuts a text at delimiters and strips spaces
 * from its ends.
 */
#include "UTF8Text.h"

#include "MFlexibilityBuffer.h"

#include <algorithm>

int GetUTF8CharByte(Utf8View text) {
    const unsigned char first = text.empty() ? 0 : text.front();
    // An empty text or a continuation byte such as 0x80 gives 1, so the result is never 0.
    return first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 1;
}

bool UTF8IsSpace(Utf8View text) {
    return text.starts_with(' ');
}

void UTF8Split(std::list<std::string>& out, Utf8View text, Utf8View delimiters) {
    std::size_t start = text.find_first_not_of(delimiters);
    while (start != text.npos) {
        const std::size_t end = text.find_first_of(delimiters, start);
        out.emplace_back(text.substr(start, end - start));
        start = text.find_first_not_of(delimiters, end);
    }
}

void UTF8TrimLeft(MFlexibilityBuffer& out, Utf8View text) {
    // In a text of spaces alone the search gives npos, where substr would throw; the size yields
    // an empty text.
    out.assign(text.substr(std::min(text.find_first_not_of(' '), text.size())));
}

void UTF8TrimRight(MFlexibilityBuffer& out, Utf8View text) {
    // When only spaces are found, npos + 1 wraps to 0 and nothing is kept.
    out.assign(text.substr(0, text.find_last_not_of(' ') + 1));
}

void UTF8TrimBoth(MFlexibilityBuffer& out, Utf8View text) {
    UTF8TrimLeft(out, text);
    UTF8TrimRight(out, out.c_str());
}
