#pragma once

#include "z4/text/TextView.h"

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <variant>

/// One argument of a format, together with its type.
class FormatArgument {
public:
    struct Integer {
        std::uint64_t magnitude;
        bool negative;
        /// The value as its own type stores it, which is what "%u" and "%x" show.
        std::uint64_t bits;
    };
    using Value = std::variant<Integer, double, Utf8View, Utf16View, const void*>;

    template <class T>
    FormatArgument(const T& argument) : m_value(valueOf(argument)) {}

    const Value& value() const { return m_value; }

private:
    template <class T>
    static Value valueOf(const T& argument) {
        if constexpr (std::is_enum_v<T>) {
            return valueOf(static_cast<std::underlying_type_t<T>>(argument));
        } else if constexpr (std::integral<T>) {
            const auto promoted = +argument;
            const bool negative = std::is_signed_v<decltype(promoted)> && static_cast<std::int64_t>(promoted) < 0;
            const auto wide = static_cast<std::uint64_t>(promoted);
            return Integer{negative ? 0 - wide : wide, negative,
                           std::make_unsigned_t<decltype(+argument)>(promoted)};
        } else if constexpr (std::floating_point<T>) {
            return static_cast<double>(argument);
        } else if constexpr (std::convertible_to<const T&, Utf8View>) {
            return Utf8View(argument);
        } else if constexpr (std::convertible_to<const T&, Utf16View>) {
            return Utf16View(argument);
        } else {
            static_assert(std::is_pointer_v<T>, "a format takes numbers, texts and pointers");
            return static_cast<const void*>(argument);
        }
    }

    Value m_value;
};

std::string formatArguments(Utf8View format, std::initializer_list<FormatArgument> arguments);

/// printf for formats that cannot be trusted, such as the texts of the string table.
///
/// "%d", "%i", "%u", "%x", "%o" and "%c" take any integer or enumeration (length letters are ignored: the whole
/// value is shown), "%f", "%e" and "%g" a floating-point number, "%s" any UTF-8 or UTF-16 text, "%p" a pointer;
/// "%2$s" names its argument. A conversion whose argument is missing or of another kind stays in the result as
/// plain text, and so does a percent sign that starts no conversion ("50% off").
template <class... Arguments>
std::string formatText(Utf8View format, const Arguments&... arguments) {
    return formatArguments(format, {FormatArgument(arguments)...});
}

/// Writes a text into a buffer of `size` bytes, terminated and cut at a whole character; returns its length.
int storeText(char* buffer, int size, Utf8View text);

template <class... Arguments>
int format_message(char* buffer, int size, Utf8View format, const Arguments&... arguments) {
    return storeText(buffer, size, formatText(format, arguments...));
}
