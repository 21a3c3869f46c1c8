/*
 * Looks up one entry in a file of the player's folder, reading the file afresh at each call and
 * refusing it when its permissions reach beyond the owner.
 */
#include "login/CredentialStore.h"

#include "mirel2d/base/KeyValueFile.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Paths.h"

#include <filesystem>

std::string CredentialStore::get(std::string_view entry) {
    using std::filesystem::perms;
    const std::string path = mirel2d::Paths::writableFolder() + "credentials.ini";
    std::error_code error;
    const perms access = std::filesystem::status(path, error).permissions();
    if (error)
        return {};
    // A single shared bit is enough: mode 640 is refused, while 600 and 400 pass.
    if ((access & (perms::group_all | perms::others_all)) != perms::none) {
        mirel2d::log("%s: ignored, because others than its owner have access to it", path.c_str());
        return {};
    }
    return mirel2d::KeyValueFile::read(path)[std::string(entry)];
}
