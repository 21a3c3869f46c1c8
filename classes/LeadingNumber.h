#pragma once

#include <string_view>

// Records are lax about numbers ("13h", "3.5 points", "9 dan"): these read the decimal number that a text starts
// with, in any locale, and give 0 when there is none or it is out of range.

int leadingInt(std::string_view text);
float leadingFloat(std::string_view text);
