/*
 * Reads the number at the start of a text with std::from_chars, which ignores the locale.
 */
#include "LeadingNumber.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

template <class Number>
Number leading(std::string_view text) {
    // A text of nothing but blanks gives npos, which min turns into the full length, leaving an
    // empty text.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    // from_chars accepts a minus sign but no plus.
    if (text.starts_with('+'))
        text.remove_prefix(1);
    // Stays 0 when from_chars finds no number or one out of range, as it then leaves the variable
    // alone.
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

} // namespace

int leadingInt(std::string_view text) {
    return leading<int>(text);
}

float leadingFloat(std::string_view text) {
    const float number = leading<float>(text);
    // from_chars also reads "inf" and "nan", which become 0 here.
    return std::isfinite(number) ? number : 0;
}
