#pragma once

#include "z4/text/TextView.h"

#include <list>
#include <string>

class MFlexibilityBuffer;

/// The length of the text's first character, judged by its first byte alone.
int GetUTF8CharByte(Utf8View text);
/// Whether the text starts with a space.
bool UTF8IsSpace(Utf8View text);

/// Appends the non-empty pieces between the bytes that occur in `delimiters`.
void UTF8Split(std::list<std::string>& out, Utf8View text, Utf8View delimiters);

// Only the space is trimmed, no other blank. The text may lie in `out`.
void UTF8TrimLeft(MFlexibilityBuffer& out, Utf8View text);
void UTF8TrimRight(MFlexibilityBuffer& out, Utf8View text);
void UTF8TrimBoth(MFlexibilityBuffer& out, Utf8View text);
