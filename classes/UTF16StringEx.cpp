/*
 * Keeps the text as UTF-16 and converts it where UTF-8 comes in or goes out. Constructors and
 * assignment from a pointer go through Copy, so a null gives an empty new object and leaves an
 * existing one as it was.
 */
#include "UTF16StringEx.h"

#include "WString.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

UTF16StringEx::UTF16StringEx(int count) {
    // A negative count would turn into a huge size.
    m_text.reserve(std::max(count, 0));
}

void UTF16StringEx::Copy(Utf8View text) {
    if (text.isGiven())
        m_text = Z4StringConvert::Utf8ToUtf16(text);
}

void UTF16StringEx::Copy(Utf16View text) {
    if (text.isGiven())
        m_text.assign(text);
}

UTF16StringEx& UTF16StringEx::operator=(const char16_t* text) {
    Copy(text);
    return *this;
}

void UTF16StringEx::Append(Utf16View text) {
    m_text.append(text);
}

UTF16StringEx UTF16StringEx::Mid(int start, int count) const {
    // A start right at the end passes and gives an empty text; a count that is too large is cut,
    // so Mid(2, 10) of "abcd" is "cd".
    if (start < 0 || start > GetLength() || count < 1)
        return {};
    return UTF16StringEx(std::u16string_view(m_text).substr(start, count));
}

void UTF16StringEx::GetUTF8String(MFlexibilityBuffer& out) const {
    WStringToUTF8(out, m_text);
}

std::string UTF16StringEx::GetUTF8String() const {
    return Z4StringConvert::Utf16ToUtf8(m_text);
}

int UTF16StringEx::Compare(Utf16View other) const {
    return WStringCompare(m_text, other);
}
