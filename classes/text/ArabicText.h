#pragma once

#include <span>
#include <string>
#include <string_view>

struct stLetterInfo;

/// Joins Arabic letters and orders a line from right to left. It is a compact scheme for names and short messages,
/// not the whole bidirectional algorithm.
namespace ArabicText {

bool checkNumber(char32_t character);
bool checkArabic(char32_t character);
/// Whether any character is Arabic, which makes the whole text right-to-left.
bool checkArabic(std::u32string_view text);

/// The text as UTF-8, with every joinable letter in the form that its neighbours ask for.
std::string replaceArabicGraphic(std::u32string_view text);
/// The form for a letter whose word is broken after it: initial becomes isolated, and medial final.
char32_t arabicEndGraphicLetter(char32_t form);
/// Swaps opening and closing brackets.
char32_t arabicBracketGraphicLetter(char32_t character);

/// Puts a line from reading order into the order in which it is seen from the left. Numbers and left-to-right words
/// stay readable; the brackets outside them are mirrored, and have to be measured again.
void relocationArabic(std::span<stLetterInfo> line);

} // namespace ArabicText
