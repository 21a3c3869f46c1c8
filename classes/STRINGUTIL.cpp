/*
 * Edits strings in place, cuts them into pieces and puts spans of time into words from the string
 * table. The number forms of replace turn their value into text first and then share the text
 * form, which GetLeftTimeStr also uses to set a time span into its sentence. The split at several
 * delimiters is built on the split at one.
 */
#include "STRINGUTIL.h"

#include "UTF8Text.h"
#include "Z4String.h"
#include "text/cStringTable.h"

#include <algorithm>
#include <list>
#include <utility>

void STRINGUTIL::make_upper(std::string& text) {
    std::ranges::transform(text, text.begin(), _touppercase);
}

void STRINGUTIL::make_lower(std::string& text) {
    std::ranges::transform(text, text.begin(), _tolowercase);
}

void STRINGUTIL::replace(std::string& text, Utf8View find, Utf8View replacement) {
    // The work is done on a copy, which is moved back only when something was replaced.
    if (Z4String result = text; replacement.isGiven() && result.Replace(find, replacement) > 0)
        text = std::move(result);
}

void STRINGUTIL::replace(std::string& text, Utf8View find, float value, int decimals) {
    // The doubled percent sign comes out as a single one, so 2 decimals give the format "%.2f". A
    // negative count is taken as 0.
    replacef(text, find, formatText("%%.%df", std::max(decimals, 0)), value);
}

void STRINGUTIL::ltrim(std::string& text, Utf8View characters) {
    // When the text has no other characters, the search gives npos and the whole text is erased.
    text.erase(0, text.find_first_not_of(characters));
}

void STRINGUTIL::rtrim(std::string& text, Utf8View characters) {
    // For a text made up only of these characters, npos + 1 wraps to 0 and everything goes.
    text.erase(text.find_last_not_of(characters) + 1);
}

void STRINGUTIL::trim(std::string& text, Utf8View characters) {
    rtrim(text, characters);
    ltrim(text, characters);
}

std::vector<std::string> STRINGUTIL::Split(const std::string& text, const std::string& delimiter) {
    // An empty delimiter would be found at every start without moving it on, and the loop below
    // would never end.
    if (delimiter.empty())
        return {text};
    std::vector<std::string> pieces;
    std::size_t start = 0;
    for (std::size_t end = text.find(delimiter); end != text.npos; end = text.find(delimiter, start)) {
        pieces.push_back(text.substr(start, end - start));
        start = end + delimiter.size();
    }
    // The rest is added even when it is empty: "a,b," gives "a", "b" and "".
    pieces.push_back(text.substr(start));
    return pieces;
}

std::vector<std::string> STRINGUTIL::Split(const std::string& text, const std::vector<std::string>& delimiters,
                                           bool keep) {
    std::vector<std::string> pieces{text};
    for (const std::string& delimiter : delimiters) {
        // The exchange empties the list for the next round while the old pieces are read. With
        // `keep`, "a,b;c" split at "," and ";" becomes "a", ",", "b", ";", "c".
        for (const std::string& piece : std::exchange(pieces, {})) {
            for (std::string& part : Split(piece, delimiter)) {
                pieces.push_back(std::move(part));
                if (keep)
                    pieces.push_back(delimiter);
            }
            if (keep)
                pieces.pop_back(); // no delimiter follows the last part
        }
    }
    return pieces;
}

bool STRINGUTIL::IsNumber(const std::string& text) {
    return text.find_first_not_of("0123456789") == text.npos;
}

std::string STRINGUTIL::GetTimeSpanStr(std::int64_t seconds, eTIMESHOW_SKIP_OVER largest) {
    struct Unit {
        const char* textId;
        int inNextUnit;
    };
    constexpr Unit kUnits[] = {{"s1713", 60}, {"s1712", 24}, {"s1711", 31}};

    const cStringTable* table = cStringTable::sharedClass();
    // Zero and negative spans get this fixed text too.
    if (seconds < 60)
        return table->getText("s1714");

    std::string result;
    std::int64_t rest = seconds / 60;
    for (int index = TIMESHOW_MINUTES; index <= std::min(largest, TIMESHOW_DAYS); ++index) {
        const Unit& unit = kUnits[index];
        // The largest unit takes all that is left, the smaller ones only their remainder. 90061
        // seconds are 1501 minutes: up to days that is 1 minute, 1 hour and 1 day, up to hours 1
        // minute and 25 hours. Inserting at the front puts the larger units first.
        if (const std::int64_t count = index == largest ? rest : rest % unit.inNextUnit; count > 0)
            result.insert(0, formatText(table->getText(unit.textId), count));
        rest /= unit.inNextUnit;
    }
    return result;
}

std::string STRINGUTIL::GetLeftTimeStr(std::int64_t seconds) {
    std::string text = cStringTable::sharedClass()->getText("gs1610");
    replace(text, "##TIME##", GetTimeSpanStr(seconds, TIMESHOW_DAYS));
    return text;
}

void StringSplit(const std::string& text, const std::string& delimiters, std::vector<std::string>& out) {
    std::list<std::string> pieces;
    UTF8Split(pieces, text, delimiters);
    // The pieces go behind what `out` already holds.
    out.insert(out.end(), pieces.begin(), pieces.end());
}
