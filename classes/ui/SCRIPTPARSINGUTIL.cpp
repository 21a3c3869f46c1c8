/*
 * Cuts an option text at its commas and each piece at its colon, and stores the two trimmed halves
 * as key and value.
 */
#include "ui/SCRIPTPARSINGUTIL.h"

#include "STRINGUTIL.h"

void SCRIPTPARSINGUTIL::getTextParsingData(Utf8View text, std::map<std::string, std::string>& entries) {
    std::string line(text);
    std::erase(line, '\n');
    entries.clear();
    for (const std::string& piece : STRINGUTIL::Split(line, ",")) {
        std::vector<std::string> parts = STRINGUTIL::Split(piece, ":");
        if (parts.size() != 2)
            continue;
        // In "dir:u, speed:30" the second key arrives as " speed" and would not be found under
        // "speed" untrimmed.
        for (std::string& part : parts)
            STRINGUTIL::trim(part, " ");
        entries.try_emplace(parts[0], parts[1]);
    }
}
