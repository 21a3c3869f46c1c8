#pragma once

#include "z4/text/TextView.h"

#include <deque>
#include <map>
#include <string>

/// Readers for the short option texts that the tracks of a screen carry.
class SCRIPTPARSINGUTIL {
public:
    /// What the parameter texts of controls are cut at, and what is trimmed from their tokens.
    static constexpr const char* kDelimiters = "()=,\n<>";
    static constexpr const char* kBlanks = " \t\n\v";

    /// The tokens between runs of delimiters. The one after a token "text" is the rest of its line, untrimmed. With
    /// `padZero`, a token "0" stands for empty tokens up to the next multiple of four.
    static std::deque<std::string> scriptParser(Utf8View text, bool padZero = false,
                                                Utf8View delimiters = kDelimiters,
                                                Utf8View trimCharacters = kBlanks);

    /// Replaces `entries` with those of a text such as "dir:u, speed:30". A piece without exactly one colon is left
    /// out, and of two with the same key the first counts.
    static void getTextParsingData(Utf8View text, std::map<std::string, std::string>& entries);
};
