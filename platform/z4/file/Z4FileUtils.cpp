/*
 * Looks paths up in an ordered list of folders and reads whole files. The list is built anew for
 * each look-up, so a changed folder counts from the next call on. One mutex guards the folder
 * strings, which are copied out under it, so the disk is accessed without holding the lock. The
 * message box switch stands apart as an atomic.
 */
#include "z4/file/Z4FileUtils.h"

#include "mirel2d/base/Paths.h"
#include "z4/system/Z4MessageBox.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <vector>

namespace Z4FileUtils {
namespace {

namespace fs = std::filesystem;

struct Folders {
    std::mutex lock;
    std::string data;
    std::string downloaded;
    std::vector<std::string> added;
};

// Created on first use, which C++ makes thread-safe, so it is ready even for calls during static
// initialisation.
Folders& folders() {
    static Folders instance;
    return instance;
}

std::atomic<bool> s_popupNotify = false;

// Takes the lock itself, and the mutex is not recursive, so no caller may hold it. After adding A
// and then B, the order is downloaded, B, A, packaged.
std::vector<std::string> searchOrder(bool withPatched) {
    const std::lock_guard guard(folders().lock);
    std::vector<std::string> order;
    if (withPatched && !folders().downloaded.empty())
        order.push_back(folders().downloaded);
    order.insert(order.end(), folders().added.rbegin(), folders().added.rend());
    order.push_back(mirel2d::Paths::packagedFolder());
    return order;
}

std::optional<std::string> readWhole(const std::string& fullPath) {
    std::error_code error;
    // An empty path, the sign of a file not found, fails here and so gives nothing.
    const auto size = fs::file_size(fullPath, error);
    if (error)
        return std::nullopt;
    std::string data(size, '\0');
    // Fails if fewer bytes arrive than the size promised, so a file that shrank meanwhile gives
    // nothing rather than a tail of zeros. An empty file gives an empty string.
    if (!std::ifstream(fullPath, std::ios::binary).read(data.data(), static_cast<std::streamsize>(size)))
        return std::nullopt;
    return data;
}

} // namespace

std::string FindFileBySearchPath(Utf8View path, bool patchedFirst) {
    for (const fs::path folder : searchOrder(patchedFirst)) {
        const fs::path candidate = folder / std::string_view(path); // an absolute path replaces the folder
        // With the error code, a folder that is missing or unreadable counts as having no such
        // file and does not throw.
        if (std::error_code error; fs::is_regular_file(candidate, error))
            return candidate;
    }
    return {};
}

bool IsFileExist(Utf8View path) {
    return !FindFileBySearchPath(path).empty();
}

std::optional<std::string> GetFileData(Utf8View path) {
    auto data = readWhole(FindFileBySearchPath(path));
    if (!data && s_popupNotify)
        Z4MessageBox("Get data from file(" + std::string(path) + ") failed!", "Notification");
    return data;
}

std::string ExtractFileName(Utf8View path) {
    return std::string(path.substr(path.find_last_of("/\\") + 1));
}

void AddSearchPath(Utf8View folder) {
    const std::lock_guard guard(folders().lock);
    // Adding a known folder again moves it to the front of the added ones instead of listing it
    // twice.
    std::erase(folders().added, std::string(folder));
    folders().added.emplace_back(folder);
}

void RemoveSearchPath(Utf8View folder) {
    const std::lock_guard guard(folders().lock);
    std::erase(folders().added, std::string(folder));
}

void updateCDNDataPath(Utf8View server) {
    const fs::path folder = fs::path(mirel2d::Paths::writableFolder()) / "patch" / std::string_view(server);
    const std::lock_guard guard(folders().lock);
    // Only remembers the folder. It is not searched until SetDownloadedCachePath or AddSearchPath
    // names it.
    folders().data = folder / "current/files/";
}

std::string GetCDNDataPath() {
    const std::lock_guard guard(folders().lock);
    return folders().data;
}

void SetDownloadedCachePath(Utf8View folder) {
    const std::lock_guard guard(folders().lock);
    folders().downloaded = folder;
}

bool HasDownloadedCachePath() {
    const std::lock_guard guard(folders().lock);
    return !folders().downloaded.empty();
}

void SetIsPopupNotify(bool notify) {
    s_popupNotify = notify;
}
bool GetIsPopupNotify() {
    return s_popupNotify;
}

} // namespace Z4FileUtils
