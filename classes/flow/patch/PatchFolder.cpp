#include "flow/patch/PatchFolder.h"

#include "LeadingNumber.h"
#include "mirel2d/base/Log.h"

#include <fcntl.h>
#include <mbedtls/md.h>
#include <minizip/unzip.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <optional>
#include <sstream>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr const char* kVersionFile = "VersionInfo.ini";
constexpr std::size_t kLongestEntryName = 259;
constexpr std::size_t kUnzipBlockBytes = 4096;

void removeAll(const fs::path& path) {
    std::error_code ignored; // whoever needs the place notices
    fs::remove_all(path, ignored);
}

// Digests

using Digest = std::array<unsigned char, 32>;

const mbedtls_md_info_t* sha256() {
    return mbedtls_md_info_from_type(MBEDTLS_MD_SHA256);
}

std::string textOf(const Digest& digest) {
    std::string text;
    for (const unsigned char byte : digest) {
        for (const int half : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[half];
    }
    return text;
}

std::string digestOf(std::string_view bytes) {
    Digest digest{};
    mbedtls_md(sha256(), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest.data());
    return textOf(digest);
}

// Files

/// Whether `take` succeeds for each name below the folder, where a folder comes before what is in it.
template <class Take>
bool forAllBelow(const fs::path& folder, const Take& take) {
    std::error_code error;
    std::vector<fs::path> names; // first, because the files may move away
    for (fs::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
        names.push_back(entry->path().lexically_relative(folder));
    return !error && std::ranges::all_of(names, take);
}

/// Adds the digest of every file below the folder to the list.
bool listDigests(const fs::path& folder, const fs::path& list) {
    std::ofstream out(list, std::ios::app);
    const auto add = [&](const fs::path& name) {
        std::error_code ignored;
        Digest digest{};
        if (fs::is_directory(folder / name, ignored))
            return true;
        out << (mbedtls_md_file(sha256(), (folder / name).c_str(), digest.data()) == 0 ? textOf(digest) + '\n'
                                                                                       : "");
        return out.good();
    };
    return forAllBelow(folder, add) && out.flush();
}

/// Names come from the network, so this is the one place that turns them into paths. Nothing for one that leads out
/// of the folder, or to the version.
std::optional<fs::path> pathOf(std::string_view name) {
    std::string withSlashes(name);
    std::ranges::replace(withSlashes, '\\', '/');
    const fs::path given = withSlashes;
    if (name.empty() || name.find('\0') != name.npos || given.is_absolute() ||
        std::find(given.begin(), given.end(), "..") != given.end())
        return std::nullopt;
    const fs::path plain = given.lexically_normal();
    if (strcasecmp(plain.begin()->c_str(), kVersionFile) == 0)
        return std::nullopt;
    return plain;
}

/// Until it is on the disk, a power cut could leave names without their content.
void flushToDisk(const fs::path& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY);
    syncfs(handle);
    close(handle);
}

/// Moves one entry of a tree, whose folder is there already. A file makes room for a folder, and the other way
/// round.
bool moveEntry(const fs::path& from, const fs::path& to) {
    std::error_code error;
    const bool isFolder = fs::is_directory(from, error);
    if (fs::exists(fs::symlink_status(to, error)) && fs::is_directory(to, error) != isFolder)
        removeAll(to);
    error.clear();
    if (isFolder)
        fs::create_directory(to, error);
    else
        fs::rename(from, to, error);
    return !error;
}

// Entries of an archive

/// Empty for one that is too long.
std::string currentEntryName(unzFile zip) {
    unz_file_info64 info{};
    std::array<char, kLongestEntryName> name{};
    if (unzGetCurrentFileInfo64(zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
        info.size_filename > name.size())
        return {};
    return {name.data(), info.size_filename};
}

bool copyCurrentEntry(unzFile zip, const fs::path& path, const std::function<bool()>& isCancelled) {
    MkPath(path);
    std::ofstream file(path, std::ios::binary);
    if (unzOpenCurrentFile(zip) != UNZ_OK)
        return false;
    std::array<char, kUnzipBlockBytes> block;
    int count = 0;
    while ((count = unzReadCurrentFile(zip, block.data(), block.size())) > 0 && file && !isCancelled())
        file.write(block.data(), count);
    file.close();
    // An entry that ends before its stated size is not checked at all; a wrong checksum shows only at the close.
    const bool whole = count == 0 && unzeof(zip) == 1;
    return unzCloseCurrentFile(zip) == UNZ_OK && whole && file;
}

bool unpack(const fs::path& archive, const fs::path& folder, const std::function<bool()>& isCancelled) {
    const unzFile zip = unzOpen64(archive.c_str());
    const auto takeEntry = [&] {
        const auto path = pathOf(currentEntryName(zip));
        const bool isFolder = path && (!path->has_filename() || *path == ".");
        return path && (isFolder || copyCurrentEntry(zip, folder / *path, isCancelled));
    };
    int step = unzGoToFirstFile(zip);
    while (step == UNZ_OK && takeEntry())
        step = unzGoToNextFile(zip);
    unzClose(zip);
    return step == UNZ_END_OF_LIST_OF_FILE;
}

} // namespace

void MkPath(const fs::path& file) {
    std::error_code ignored; // whoever writes the file notices
    fs::create_directories(file.parent_path(), ignored);
}

PatchFolder::PatchFolder(const fs::path& root) : m_root(root / "") {
    const fs::path work = m_root.parent_path() += ".work";
    m_downloads = work / "downloads";
    m_draft = work / "draft";
    m_whole = work / "whole";
    m_runnable = work / "runnable.txt";
}

// The version

int PatchFolder::GetVersion() const {
    std::ifstream file(m_root / kVersionFile);
    if (!file)
        return kPackagedVersion;
    std::string line;
    std::getline(file, line);
    return std::max(leadingInt(line), 0);
}

bool PatchFolder::SetVersion(int version) const {
    removeAll(m_draft);
    MkPath(m_draft / kVersionFile);
    std::ofstream file(m_draft / kVersionFile);
    file << std::to_string(version);
    file.close();
    return file && takeDraftOver();
}

// Archives

fs::path PatchFolder::downloadOf(std::string_view address) const {
    return m_downloads / digestOf(address);
}

void PatchFolder::forgetDownloads() const {
    removeAll(m_downloads);
}

bool PatchFolder::ExtractFile(const fs::path& archive, bool authentic,
                              const std::function<bool()>& isCancelled) const {
    removeAll(m_draft);
    MkPath(m_draft / "");
    const bool whole = unpack(archive, m_draft, isCancelled);
    const bool takenOver = whole && (!authentic || listDigests(m_draft, m_runnable)) && takeDraftOver();
    removeAll(m_draft);
    if (!whole && isCancelled())
        return false;
    removeAll(archive);
    if (!takenOver)
        mirel2d::log("patch: %s is damaged or unsafe, or there is no room for its files", archive.c_str());
    return takenOver;
}

/// The new name says that nothing is missing. From there on a crash delays the files, but loses none.
bool PatchFolder::takeDraftOver() const {
    std::error_code error;
    if (!finishUnpacking())
        return false;
    flushToDisk(m_draft);
    fs::rename(m_draft, m_whole, error);
    return !error && finishUnpacking();
}

bool PatchFolder::finishUnpacking() const {
    std::error_code error;
    if (!fs::exists(m_whole, error))
        return true;
    MkPath(m_root);
    if (!forAllBelow(m_whole, [&](const fs::path& name) { return moveEntry(m_whole / name, m_root / name); }))
        return false;
    removeAll(m_whole);
    return true;
}

// Scripts

bool PatchFolder::mayRun(std::string_view file) const {
    std::ostringstream list;
    list << std::ifstream(m_runnable).rdbuf();
    return list.view().find(digestOf(file)) != std::string_view::npos;
}
