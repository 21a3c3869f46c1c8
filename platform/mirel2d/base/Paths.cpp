/*
 * Works out the folders from environment variables, with fixed places to fall back on, and makes
 * the writable ones when they are asked for. `setWritableFolder` and `setFreeBytes` override what
 * would be found; both values are shared between threads under `s_lock`.
 */
#include "mirel2d/base/Paths.h"

#include <cstdlib>
#include <filesystem>
#include <mutex>

namespace mirel2d::Paths {
namespace {

namespace fs = std::filesystem;

std::mutex s_lock;
std::string s_writableFolder;
std::optional<std::int64_t> s_freeBytes;

fs::path fromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

fs::path usersFolder() {
    // A relative path would depend on the working directory, so it is passed over.
    if (const fs::path userData = fromEnvironment("XDG_DATA_HOME"); userData.is_absolute())
        return userData / "zuriv";
    return fromEnvironment("HOME") / ".local/share/zuriv";
}

std::string made(const fs::path& folder, bool isChosen) {
    std::error_code ignored; // Whoever writes there reports the failure, with the file's name.
    // A chosen folder that was there before may be anything, and keeps its rights.
    if (fs::create_directories(folder, ignored) || !isChosen)
        fs::permissions(folder, fs::perms::owner_all, ignored);
    // Joining an empty name adds the final '/', so callers can append a file name directly.
    return folder / "";
}

} // namespace

std::string packagedFolder() {
    if (const fs::path chosen = fromEnvironment("ZURIV_DATA"); !chosen.empty())
        return chosen / "";
    static const std::string besideProgram = [] {
        std::error_code ignored;
        // A program at /opt/game/bin/zuriv gives /opt/game/data/. The link is read once, whereas
        // the variable above is looked at on every call.
        return (fs::read_symlink("/proc/self/exe", ignored).parent_path().parent_path() / "data/").string();
    }();
    return besideProgram;
}

std::string writableFolder() {
    const std::lock_guard guard(s_lock);
    const fs::path chosen = s_writableFolder.empty() ? fromEnvironment("ZURIV_HOME") : fs::path(s_writableFolder);
    // `commonFolder` is called with `s_lock` held, so it must not take that lock itself.
    return chosen.empty() ? commonFolder() : made(chosen, true);
}

std::string commonFolder() {
    return made(usersFolder(), false);
}

void setWritableFolder(const std::string& folder) {
    const std::lock_guard guard(s_lock);
    s_writableFolder = folder;
}

std::int64_t freeBytes(const std::string& folder) {
    {
        // Held just to read the override; the file system is asked without it.
        const std::lock_guard guard(s_lock);
        if (s_freeBytes)
            return *s_freeBytes;
    }
    std::error_code error;
    fs::path path = folder;
    // Climbs to the nearest folder that exists. The root has no relative part, which ends the loop
    // there.
    while (path.has_relative_path() && !fs::exists(path, error))
        path = path.parent_path();
    const auto space = fs::space(path, error);
    // `space` clears `error` when it succeeds, so a failed `exists` on the way up does not count.
    return error ? 0 : static_cast<std::int64_t>(space.available);
}

void setFreeBytes(std::optional<std::int64_t> bytes) {
    const std::lock_guard guard(s_lock);
    s_freeBytes = bytes;
}

} // namespace mirel2d::Paths
