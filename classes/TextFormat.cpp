/*
 * Formats text as printf does, but with arguments that know their own types. formatArguments goes
 * from one percent sign to the next, lets takeConversion read what follows, picks the argument and
 * hands it to the print overload for its type, which returns nothing when the letter does not fit.
 * Numbers go to snprintf with a format rebuilt from the parsed parts, while texts, characters and
 * pointers are padded here. storeText puts a finished text into a fixed buffer.
 */
#include "TextFormat.h"

#include "mirel2d/base/Missing.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <string_view>

namespace {

/// A larger width or precision is no conversion, so that a format cannot ask for gigabytes.
constexpr int kLargestNumber = 999;

struct Conversion {
    int position = 0; ///< of its argument, from 1; 0 for the next one
    std::string flags;
    int width = 0;
    // Stays -1 when the format gives none: snprintf takes a negative precision as left out, and
    // the text overload as no limit.
    int precision = -1;
    char letter = 0;

    bool isOneOf(std::string_view letters) const { return letters.find(letter) != letters.npos; }
};

std::string_view takeAll(std::string_view& rest, std::string_view characters) {
    const auto taken = rest.substr(0, rest.find_first_not_of(characters));
    rest.remove_prefix(taken.size());
    return taken;
}

bool take(std::string_view& rest, std::string_view expected) {
    const bool found = rest.starts_with(expected);
    rest.remove_prefix(found ? expected.size() : 0);
    return found;
}

int takeNumber(std::string_view& rest) {
    int number = 0;
    // The number stops at 1000, one above the limit, so a long run of digits cannot overflow and
    // is still refused later. Without digits the result is 0.
    for (const char digit : takeAll(rest, "0123456789"))
        number = std::min(number * 10 + (digit - '0'), kLargestNumber + 1);
    return number;
}

/// Reads what follows a percent sign; `text` moves on only when that is a conversion.
std::optional<Conversion> takeConversion(std::string_view& text) {
    Conversion conversion;
    std::string_view rest = text;
    conversion.position = takeNumber(rest);
    // The number is a position only when a dollar sign follows: "%2$s" gives position 2, while
    // "%12d" is read again from the start and gives width 12.
    if (!take(rest, "$")) {
        conversion.position = 0;
        rest = text;
    }
    conversion.flags = takeAll(rest, "-+0#");
    conversion.width = takeNumber(rest);
    if (take(rest, "."))
        conversion.precision = takeNumber(rest);
    // Length letters are skipped because the argument brings its own size.
    if (!take(rest, "I64"))
        takeAll(rest, "hlLjzt");
    // At the end of the format the percent sign stands in as the letter; it is not in the list
    // below, so the conversion is refused.
    conversion.letter = rest.empty() ? '%' : rest.front();
    if (!conversion.isOneOf("diuxXocfFeEgGsSp") ||
        std::max(conversion.width, conversion.precision) > kLargestNumber)
        return std::nullopt;
    text = rest.substr(1);
    return conversion;
}

template <class Number>
std::string printNumber(const Conversion& conversion, const std::string& type, Number number) {
    // Width and precision are passed as arguments: "%-8.3d" becomes "%-*.*lld" with 8 and 3.
    const std::string format = "%" + conversion.flags + "*.*" + type;
    char buffer[2 * kLargestNumber]; // the largest precision behind the 309 digits of the largest double
    std::snprintf(buffer, sizeof buffer, format.c_str(), conversion.width, conversion.precision, number);
    return buffer;
}

std::string padded(const Conversion& conversion, std::string_view text) {
    const std::string padding(std::max<std::size_t>(conversion.width, text.size()) - text.size(), ' ');
    const bool leftAligned = conversion.flags.find('-') != std::string::npos;
    return leftAligned ? std::string(text) + padding : padding + std::string(text);
}

using Printed = std::optional<std::string>;

Printed print(const Conversion& conversion, const FormatArgument::Integer& integer) {
    if (conversion.letter == 'c')
        return padded(conversion, std::string(1, static_cast<char>(integer.bits)));
    // The bits have the width of the promoted type, so an int of -1 shows as ffffffff with "%x",
    // not as sixteen digits.
    if (conversion.isOneOf("uxXo"))
        return printNumber(conversion, std::string("ll") + conversion.letter, 0ULL + integer.bits);
    if (!conversion.isOneOf("di"))
        return std::nullopt;
    // Such a value does not fit a long long and would come out negative.
    if (!integer.negative && integer.magnitude > INT64_MAX)
        return printNumber(conversion, "llu", 0ULL + integer.magnitude);
    // Negating the unsigned magnitude wraps to the right bit pattern, even for the smallest 64-bit
    // number, whose positive counterpart does not exist as a long long.
    return printNumber(conversion, "lld",
                       static_cast<long long>(integer.negative ? 0 - integer.magnitude : integer.magnitude));
}

Printed print(const Conversion& conversion, double number) {
    return conversion.isOneOf("fFeEgG") ? Printed(printNumber(conversion, {conversion.letter}, number))
                                        : std::nullopt;
}

Printed print(const Conversion& conversion, Utf8View text) {
    if (!conversion.isOneOf("sS"))
        return std::nullopt;
    if (conversion.precision < 0)
        return padded(conversion, text);
    // The precision limits the length of a text, and the cut does not split a character.
    return padded(conversion, Z4StringConvert::WholeCharacters(text, conversion.precision));
}

Printed print(const Conversion& conversion, Utf16View text) {
    return print(conversion, Utf8View(Z4StringConvert::Utf16ToUtf8(text)));
}

Printed print(const Conversion& conversion, const void* pointer) {
    if (conversion.letter != 'p')
        return std::nullopt;
    return padded(conversion, formatText("0x%x", reinterpret_cast<std::uintptr_t>(pointer)));
}

} // namespace

std::string formatArguments(Utf8View format, std::initializer_list<FormatArgument> arguments) {
    std::string result;
    // Only conversions without a position move this on, so "%2$s %s" shows the second argument and
    // then the first.
    std::size_t nextArgument = 0;
    std::string_view rest = format;
    for (std::size_t percent = rest.find('%'); percent != rest.npos; percent = rest.find('%')) {
        result += rest.substr(0, percent);
        // Kept so that a conversion that cannot be printed can be copied to the result exactly as
        // it was written.
        const char* const start = rest.data() + percent;
        rest.remove_prefix(percent + 1);
        const auto conversion = take(rest, "%") ? std::nullopt : takeConversion(rest);
        if (!conversion) {
            // Reached for "%%", of which both signs are used up, and for a sign that starts no
            // conversion, where the text after it is still in `rest` and is copied later.
            result += '%';
            continue;
        }
        // A conversion that does not fit still uses up its argument: the later ones stay in their places.
        const std::size_t index = conversion->position > 0 ? conversion->position - 1 : nextArgument++;
        Printed printed;
        if (index < arguments.size())
            printed =
                std::visit([&](auto value) { return print(*conversion, value); }, data(arguments)[index].value());
        if (!printed)
            mirel2d::reportMissing("fitting argument for the format", format);
        result += printed ? std::string_view(*printed) : std::string_view(start, rest.data());
    }
    return result += rest;
}

int storeText(char* buffer, int size, Utf8View text) {
    // There is no room even for the terminator, so nothing is written.
    if (!buffer || size < 1)
        return 0;
    // One byte is kept for the terminator: a buffer of 8 takes at most 7 bytes of text.
    const std::string_view kept = Z4StringConvert::WholeCharacters(text, size - 1);
    *std::ranges::copy(kept, buffer).out = '\0';
    return static_cast<int>(kept.size());
}
