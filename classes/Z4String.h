#pragma once

#include "TextFormat.h"
#include "z4/text/TextView.h"

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

/// The program's UTF-8 text: a standard string that can also format, cut, search and replace. Positions and lengths
/// count bytes. A null pointer is the empty text.
class Z4String : public std::string {
public:
    Z4String() = default;
    Z4String(const char* text) : std::string(text ? text : "") {}
    Z4String(const char* text, std::size_t length) : std::string(text, length) {}
    Z4String(std::string text) : std::string(std::move(text)) {}
    explicit Z4String(std::string_view text) : std::string(text) {}

    /// Becomes the formatted text (see formatText). The value itself may be the format or an argument.
    template <class... Arguments>
    void Format(Utf8View format, const Arguments&... arguments) {
        assign(formatText(format, arguments...));
    }

    template <class... Arguments>
    void AppendFormat(Utf8View format, const Arguments&... arguments) {
        append(formatText(format, arguments...));
    }

    template <class Text>
    requires std::constructible_from<Z4String, Text> Z4String operator+(Text&& other) const {
        Z4String sum = *this;
        sum.append(Z4String(std::forward<Text>(other)));
        return sum;
    }

    static constexpr int kToEnd = -1;

    /// At most `count` bytes from `start`; empty when `start` lies outside the text.
    Z4String Mid(int start, int count = kToEnd) const;
    /// The position of the first occurrence at or after `start`, or -1.
    int FindString(Utf8View text, int start = 0) const;
    /// Replaces every occurrence, left to right, and returns how many. What a replacement brings in is not
    /// searched.
    int Replace(Utf8View find, Utf8View replacement);
};

template <>
struct std::hash<Z4String> : std::hash<std::string> {};
