#pragma once

#include "TextFormat.h"
#include "z4/text/TextView.h"

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <vector>

/// Helpers on byte strings. Letter case is that of ASCII; formats are those of formatText.
class STRINGUTIL {
public:
    static constexpr char _touppercase(char c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; }
    static constexpr char _tolowercase(char c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; }
    static void make_upper(std::string& text);
    static void make_lower(std::string& text);

    template <class... Arguments>
    static void stringToPrintf(std::string& text, Utf8View format, const Arguments&... arguments) {
        text = formatText(format, arguments...);
    }
    static void stringToPrintV(std::string& text, Utf8View format,
                               std::initializer_list<FormatArgument> arguments) {
        text = formatArguments(format, arguments);
    }

    /// Replaces every occurrence; what a replacement brings in is not searched. A null replacement changes nothing.
    static void replace(std::string& text, Utf8View find, Utf8View replacement);
    static void replace(std::string& text, Utf8View find, std::integral auto value) {
        replacef(text, find, "%d", value);
    }
    static void replace(std::string& text, Utf8View find, float value, int decimals);
    template <class... Arguments>
    static void replacef(std::string& text, Utf8View find, Utf8View format, const Arguments&... arguments) {
        replace(text, find, formatText(format, arguments...));
    }

    static void removeAllChar(std::string& text, char c) { std::erase(text, c); }
    static void ltrim(std::string& text, Utf8View characters);
    static void rtrim(std::string& text, Utf8View characters);
    static void trim(std::string& text, Utf8View characters);

    /// The pieces between the occurrences of the whole delimiter, empty ones too.
    static std::vector<std::string> Split(const std::string& text, const std::string& delimiter);
    /// Splits at each delimiter in turn. With `keep`, every occurrence becomes a piece of its own.
    static std::vector<std::string> Split(const std::string& text, const std::vector<std::string>& delimiters,
                                          bool keep);

    /// Whether there are only digits; true for the empty text.
    static bool IsNumber(const std::string& text);
    static std::string ConvertString(Utf8View text) { return std::string(text); }

    /// The largest unit in which a span of time is shown.
    enum eTIMESHOW_SKIP_OVER { TIMESHOW_MINUTES, TIMESHOW_HOURS, TIMESHOW_DAYS };
    /// Days, hours and minutes in the words of the string table, without the units that count 0.
    static std::string GetTimeSpanStr(std::int64_t seconds, eTIMESHOW_SKIP_OVER largest);
    /// The same as time that is left.
    static std::string GetLeftTimeStr(std::int64_t seconds);
};

/// Appends the non-empty runs between the bytes that occur in `delimiters`.
void StringSplit(const std::string& text, const std::string& delimiters, std::vector<std::string>& out);
