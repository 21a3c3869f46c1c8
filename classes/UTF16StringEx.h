#pragma once

#include "z4/text/TextView.h"

#include <compare>
#include <string>
#include <string_view>

class MFlexibilityBuffer;

/// An owned UTF-16 text, as nicknames, chat and the servers' texts are. Positions and lengths count 16-bit units.
/// Every operation takes the object itself as its argument too.
class UTF16StringEx {
public:
    UTF16StringEx() = default;
    /// An empty text with room for `count` units.
    explicit UTF16StringEx(int count);
    UTF16StringEx(const char* utf8) { Copy(utf8); }
    UTF16StringEx(const char16_t* text) { Copy(text); }
    explicit UTF16StringEx(std::string_view utf8) { Copy(utf8); }
    explicit UTF16StringEx(std::u16string_view text) { Copy(text); }

    /// A null text changes nothing.
    void Copy(Utf8View text);
    void Copy(Utf16View text);
    UTF16StringEx& operator=(const char16_t* text);

    void Append(Utf16View text);
    /// At most `count` units from `start`; empty when `start` lies outside the text.
    UTF16StringEx Mid(int start, int count) const;

    int GetLength() const { return static_cast<int>(m_text.size()); }
    const char16_t* c_str() const { return m_text.c_str(); }
    operator std::u16string_view() const { return m_text; }

    void GetUTF8String(MFlexibilityBuffer& out) const;
    std::string GetUTF8String() const;

    /// -1, 0 or 1, unit by unit.
    int Compare(Utf16View other) const;
    bool operator==(const UTF16StringEx&) const = default;
    std::strong_ordering operator<=>(const UTF16StringEx&) const = default;

private:
    std::u16string m_text;
};
