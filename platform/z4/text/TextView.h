#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>

/// A text as an argument: whatever it is made from, it ends at the first terminator and never reaches past its
/// source. A null pointer is the empty text; an array without a terminator ends at its width.
template <class Char>
class TextView : public std::basic_string_view<Char> {
    using View = std::basic_string_view<Char>;

public:
    constexpr TextView() = default;
    constexpr TextView(std::nullptr_t) {}
    constexpr TextView(const Char* field, std::size_t width) : View(untilTerminator(View(field, width))) {}

    template <class Text>
    requires std::is_convertible_v<const Text&, View>
    constexpr TextView(const Text& text) : View(viewOf(text)) {}

    /// False for the view of a null pointer, which some operations tell from the empty text.
    constexpr bool isGiven() const { return this->data() != nullptr; }

private:
    static constexpr View untilTerminator(View text) { return text.substr(0, text.find(Char{})); }

    template <class Text>
    static constexpr View viewOf(const Text& text) {
        if constexpr (std::is_bounded_array_v<Text>)
            return untilTerminator(View(text, std::extent_v<Text>));
        else if constexpr (std::is_pointer_v<Text>)
            return text ? View(text) : View();
        else
            return untilTerminator(View(text));
    }
};

using Utf8View = TextView<char>;
using Utf16View = TextView<char16_t>;
