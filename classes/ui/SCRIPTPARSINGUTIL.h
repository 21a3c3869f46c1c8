#pragma once

#include "z4/text/TextView.h"

#include <map>
#include <string>

/// Readers for the short option texts that the tracks of a screen carry.
class SCRIPTPARSINGUTIL {
public:
    /// Replaces `entries` with those of a text such as "dir:u, speed:30". A piece without exactly one colon is left
    /// out, and of two with the same key the first counts.
    static void getTextParsingData(Utf8View text, std::map<std::string, std::string>& entries);
};
