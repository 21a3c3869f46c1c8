/*
 * Cuts option texts into tokens or into key and value pairs. Both readers hand out copies and
 * share no state, so they can be called in any order.
 */
#include "text/SCRIPTPARSINGUTIL.h"

#include "STRINGUTIL.h"
#include "z4/text/Z4StringUtil.h"

#include <algorithm>

std::deque<std::string> SCRIPTPARSINGUTIL::scriptParser(Utf8View text, bool padZero, Utf8View delimiters,
                                                        Utf8View trimCharacters) {
    constexpr std::size_t kGroup = 4;
    std::deque<std::string> tokens;
    if (!delimiters.isGiven() || !trimCharacters.isGiven())
        return tokens;

    // True when the token just read was "text". The next one then ends only at a line feed, so
    // "text=Hi, you" gives "text" and "Hi, you".
    bool isText = false;
    for (std::size_t end = 0, next = 0; next < text.size(); next = end + 1) {
        const Utf8View active = isText ? Utf8View("\n") : delimiters;
        const std::size_t start = text.find_first_not_of(active, next);
        if (start == text.npos)
            break;
        end = std::min(text.find_first_of(active, start), text.size());

        std::string token(text.substr(start, end - start));
        if (!isText)
            STRINGUTIL::trim(token, trimCharacters);
        isText = z4stricmp(token, "text") == 0;
        // One token before the "0" grows to four, and four grow to eight: a full group still gains
        // another.
        if (padZero && token == "0")
            tokens.resize((tokens.size() / kGroup + 1) * kGroup);
        else
            tokens.push_back(std::move(token));
    }
    return tokens;
}

void SCRIPTPARSINGUTIL::getTextParsingData(Utf8View text, std::map<std::string, std::string>& entries) {
    std::string line(text);
    // Line feeds are dropped, not taken as separators: "a:1" and "b:2" on two lines join to
    // "a:1b:2", which has two colons and is left out.
    std::erase(line, '\n');
    entries.clear();
    for (const std::string& piece : STRINGUTIL::Split(line, ",")) {
        std::vector<std::string> parts = STRINGUTIL::Split(piece, ":");
        if (parts.size() != 2)
            continue;
        for (std::string& part : parts)
            STRINGUTIL::trim(part, " ");
        entries.try_emplace(parts[0], parts[1]);
    }
}
