/*
 * Works out a formula by recursive descent: a sum is made of products, a product of factors, and a
 * factor may be a whole sum in brackets, so * and / bind tighter than + and -. Each step takes its
 * characters off the front of `rest`. Names are handed to the caller's `valueOf`.
 */
#include "z4/anim/read/ArtArithmetic.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

namespace {

/// Also bounds how deep brackets can nest.
constexpr size_t kLongestFormula = 200;

/// A slip gives "not a number", which no later step can turn into a number again.
struct Formula {
    std::string_view rest;
    const std::function<double(std::string_view)>& valueOf;

    // Works from left to right, so "7-2-1" gives 4.
    double sum() {
        double value = product();
        while (const char sign = take("+-"))
            value += sign == '+' ? product() : -product();
        return value;
    }

    double product() {
        double value = factor();
        while (const char sign = take("*/"))
            value = sign == '*' ? value * factor() : value / factor();
        return value;
    }

    double factor() {
        if (take("-"))
            return -factor();
        if (take("(")) {
            const double value = sum();
            return take(")") ? value : NAN;
        }
        // A sign ends a word, so "1e-3" is not read as one number: "1e" fails by itself.
        const auto isInWord = [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '_'; };
        const std::string_view word(rest.begin(), std::ranges::find_if_not(rest, isInWord));
        rest.remove_prefix(word.size());
        if (!word.empty() && std::isalpha(static_cast<unsigned char>(word.front())))
            return valueOf(word);
        // Stays "not a number" when the word is empty or its number is out of range, as from_chars
        // then leaves it alone.
        double value = NAN;
        const char* end = word.data() + word.size();
        return std::from_chars(word.data(), end, value).ptr == end ? value : NAN;
    }

    /// Skips blanks, then takes the next character when it is one of `signs`; else gives 0.
    char take(std::string_view signs) {
        // When nothing but blanks is left, the search gives npos, and the minimum removes them
        // all.
        rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size()));
        if (rest.empty() || signs.find(rest.front()) == signs.npos)
            return 0;
        const char sign = rest.front();
        rest.remove_prefix(1);
        return sign;
    }
};

} // namespace

std::optional<double> artEvaluate(std::string_view text, const std::function<double(std::string_view)>& valueOf) {
    if (text.size() > kLongestFormula)
        return std::nullopt;
    Formula formula{text, valueOf};
    const double value = formula.sum();
    // Text left over means a slip such as "2 3"; a result of 1/0 is infinite and refused too.
    return formula.rest.empty() && std::isfinite(value) ? std::optional(value) : std::nullopt;
}
