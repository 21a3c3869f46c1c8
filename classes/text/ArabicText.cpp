#include "text/ArabicText.h"

#include "text/cLetterList.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <array>

namespace ArabicText {
namespace {

constexpr bool isWithin(char32_t character, char32_t first, char32_t last) {
    return character >= first && character <= last;
}

// Shaping

constexpr char32_t kFirstJoinable = 0x0622;
constexpr char32_t kLastJoinable = 0x064A;
constexpr char32_t kLam = 0x0644;
/// The letters that never join the one after them, and so have two forms only.
constexpr std::u32string_view kRightJoining =
    U"\u0622\u0623\u0624\u0625\u0627\u0629\u062F\u0630\u0631\u0632\u0648\u0649";
/// Each of them makes one character with a lam before it.
constexpr std::u32string_view kAlefs = U"\u0622\u0623\u0625\u0627";
constexpr char32_t kFirstForm = 0xFE81;
constexpr char32_t kFirstLigature = 0xFEF5;

/// A letter's forms follow its isolated one: this much further when it joins ...
constexpr char32_t kJoinsPrevious = 1;
constexpr char32_t kJoinsNext = 2;

constexpr bool checkReplaceArabic(char32_t character) {
    return isWithin(character, kFirstJoinable, 0x063A) || isWithin(character, 0x0641, kLastJoinable);
}

constexpr bool isDualJoining(char32_t letter) {
    return checkReplaceArabic(letter) && kRightJoining.find(letter) == kRightJoining.npos;
}

/// The presentation forms stand in the order of their letters, four or two for each.
constexpr auto kIsolatedForms = [] {
    std::array<char32_t, kLastJoinable - kFirstJoinable + 1> forms{};
    char32_t next = kFirstForm;
    for (char32_t letter = kFirstJoinable; letter <= kLastJoinable; ++letter) {
        forms[letter - kFirstJoinable] = next;
        next += isDualJoining(letter) ? 4 : checkReplaceArabic(letter) ? 2 : 0;
    }
    return forms;
}();

char32_t isolatedForm(char32_t letter) {
    return kIsolatedForms[letter - kFirstJoinable];
}

/// The run of characters that are shaped together. It reaches over a single vowel mark between two letters.
size_t replaceArabicGraphicSectionLength(std::u32string_view text) {
    const auto joinable = [&](size_t index) { return index < text.size() && checkReplaceArabic(text[index]); };
    size_t length = 1;
    while (length < text.size() && checkArabic(text[length]) && (joinable(length) || joinable(length + 1)))
        ++length;
    return length;
}

void appendShaped(std::string& shaped, std::u32string_view run) {
    bool previousJoins = false;
    for (size_t index = 0; index < run.size(); ++index) {
        const char32_t letter = run[index];
        char32_t form = letter;
        if (checkReplaceArabic(letter)) {
            const bool hasNext = index + 1 < run.size();
            const size_t alef = letter == kLam && hasNext ? kAlefs.find(run[index + 1]) : kAlefs.npos;
            const bool ligature = alef != kAlefs.npos;
            const bool joinsNext = hasNext && !ligature && isDualJoining(letter);
            form = ligature ? kFirstLigature + 2 * static_cast<char32_t>(alef) : isolatedForm(letter);
            form += (previousJoins ? kJoinsPrevious : 0) + (joinsNext ? kJoinsNext : 0);
            previousJoins = joinsNext;
            index += ligature ? 1 : 0;
        }
        Z4StringConvert::AppendCharacter(shaped, form);
    }
}

// Ordering

enum eType { kOther, kDigit, kSymbol, kArabic };

bool checkSymbol(char32_t c) {
    return isWithin(c, U' ', U'/') || isWithin(c, U':', U'@') || isWithin(c, U'[', U'`') || isWithin(c, U'{', U'~');
}

/// A separator inside a number, as in "1,250", "6.5" or "12:30".
bool checkNumberSymbol(char32_t c) {
    return c == U',' || c == U'.' || c == U'/' || c == U':';
}

eType letterType(const stLetterInfo& letter) {
    return checkNumber(letter.code)   ? kDigit
           : checkSymbol(letter.code) ? kSymbol
           : checkArabic(letter.code) ? kArabic
                                      : kOther;
}

/// Up to the last letter or digit before anything Arabic.
size_t leftToRightLength(std::span<const stLetterInfo> rest) {
    size_t length = 0;
    for (size_t index = 0; index < rest.size() && letterType(rest[index]) != kArabic; ++index) {
        if (letterType(rest[index]) != kSymbol)
            length = index + 1;
    }
    return length;
}

/// A number, with the left-to-right text that follows it directly.
size_t numberLength(std::span<const stLetterInfo> rest) {
    const auto isDigit = [&](size_t index) { return index < rest.size() && letterType(rest[index]) == kDigit; };
    size_t length = 0;
    while (isDigit(length) || (isDigit(length + 1) && checkNumberSymbol(rest[length].code)))
        ++length;
    const bool goesOn = length < rest.size() && letterType(rest[length]) == kOther;
    return goesOn ? length + leftToRightLength(rest.subspan(length)) : length;
}

} // namespace

bool checkNumber(char32_t character) {
    return isWithin(character, U'0', U'9');
}

bool checkArabic(char32_t c) {
    // Among the letters stand two invisible marks, one of which may begin any text. They must not turn a line.
    constexpr char32_t kLetterMark = 0x061C, kByteOrderMark = 0xFEFF;
    return (isWithin(c, 0x0600, 0x06FF) || isWithin(c, 0x0750, 0x077F) || isWithin(c, 0x08A0, 0x08FF) ||
            isWithin(c, 0xFB50, 0xFDFF) || isWithin(c, 0xFE70, 0xFEFF)) &&
           c != kLetterMark && c != kByteOrderMark;
}

bool checkArabic(std::u32string_view text) {
    return std::ranges::any_of(text, [](char32_t character) { return checkArabic(character); });
}

std::string replaceArabicGraphic(std::u32string_view text) {
    std::string shaped;
    while (!text.empty()) {
        const size_t length = checkArabic(text.front()) ? replaceArabicGraphicSectionLength(text) : 1;
        appendShaped(shaped, text.substr(0, length));
        text.remove_prefix(length);
    }
    return shaped;
}

char32_t arabicEndGraphicLetter(char32_t form) {
    for (char32_t letter = kFirstJoinable; letter <= kLastJoinable; ++letter) {
        const char32_t initial = isolatedForm(letter) + kJoinsNext;
        if (isDualJoining(letter) && isWithin(form, initial, initial + kJoinsPrevious))
            return form - kJoinsNext;
    }
    return form;
}

char32_t arabicBracketGraphicLetter(char32_t character) {
    constexpr std::u32string_view kBrackets = U"()<>[]{}";
    const size_t index = kBrackets.find(character);
    return index == kBrackets.npos ? character : kBrackets[index ^ 1];
}

void relocationArabic(std::span<stLetterInfo> line) {
    // What is to stay readable is turned twice.
    for (std::span<stLetterInfo> rest = line; !rest.empty();) {
        const eType type = letterType(rest.front());
        const size_t length = type == kDigit ? numberLength(rest) : type == kOther ? leftToRightLength(rest) : 1;
        rest.front().code = arabicBracketGraphicLetter(rest.front().code);
        std::ranges::reverse(rest.first(length));
        rest = rest.subspan(length);
    }
    std::ranges::reverse(line);
}

} // namespace ArabicText
