/*
 * Looks a name up in one source after another and stops at the first that has it, so an empty
 * value there hides the later ones.
 */
#include "mirel2d/base/Settings.h"

#include "mirel2d/base/KeyValueFile.h"
#include "mirel2d/base/Paths.h"

#include <cctype>
#include <cstdlib>

namespace mirel2d::Settings {

std::string get(std::string_view name) {
    std::string variable = "ZURIV_";
    // "log_level" becomes ZURIV_LOG_LEVEL. The letters are unsigned because `toupper` is undefined
    // for negative values.
    for (const unsigned char letter : name)
        variable += static_cast<char>(std::toupper(letter));
    if (const char* value = std::getenv(variable.c_str()))
        return value;

    for (const std::string& folder : {Paths::writableFolder(), Paths::packagedFolder()}) {
        const KeyValueFile::Entries entries = KeyValueFile::read(folder + "settings.ini");
        if (const auto entry = entries.find(name); entry != entries.end())
            return entry->second;
    }
    return {};
}

} // namespace mirel2d::Settings
