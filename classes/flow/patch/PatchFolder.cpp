#include "flow/patch/PatchFolder.h"

#include "LeadingNumber.h"
#include "flow/patch/FileLock.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Paths.h"

#include <fcntl.h>
#include <mbedtls/md.h>
#include <minizip/unzip.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <map>
#include <optional>
#include <string>

namespace fs = std::filesystem;

namespace {

using Cancellation = std::function<bool()>;

constexpr std::array kPlaces{"a", "b"};
constexpr const char* kFiles = "files";
constexpr const char* kRunnableList = "runnable.txt";
constexpr const char* kVersionFile = "VersionInfo.ini";
constexpr std::size_t kLongestEntryName = 259;
constexpr std::size_t kUnzipBlockBytes = 4096;
/// What a file takes up beside its content, at most. So their number has a limit too.
constexpr std::int64_t kBesideContent = 16 << 10;

void removeAll(const fs::path& path) {
    std::error_code ignored; // whoever needs the place notices
    fs::remove_all(path, ignored);
}

/// Each folder after what is in it.
std::vector<fs::path> allIn(const fs::path& folder) {
    std::vector<fs::path> files;
    std::error_code error; // another game may be removing them
    for (fs::recursive_directory_iterator file(folder, error), end; !error && file != end; file.increment(error))
        files.push_back(file->path());
    std::ranges::reverse(files);
    return files;
}

/// The old text may have another name too, under which it stays.
bool replaceText(const fs::path& file, const std::string& text) {
    removeAll(file);
    std::ofstream out(file);
    out << text;
    out.close();
    return !!out;
}

/// Until it is on the disk, a power cut could leave names without their content.
void flushToDisk(const fs::path& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY);
    syncfs(handle);
    close(handle);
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

using Digest = std::array<unsigned char, 32>;

const mbedtls_md_info_t* sha256() {
    return mbedtls_md_info_from_type(MBEDTLS_MD_SHA256);
}

std::string inHex(const Digest& digest) {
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
    return inHex(digest);
}

std::string digestOfFile(const fs::path& file) {
    Digest digest{};
    return mbedtls_md_file(sha256(), file.c_str(), digest.data()) == 0 ? inHex(digest) : "";
}

/// The digests of the files that may run, by those of their names.
using Runnable = std::map<std::string, std::string>;

Runnable readRunnable(const fs::path& list) {
    std::ifstream in(list);
    Runnable files;
    for (std::string name, content; in >> name >> content;)
        files[name] = content;
    return files;
}

/// Reads the entries of one archive.
class Unpacking {
public:
    Unpacking(const fs::path& archive, const Cancellation& isCancelled)
        : m_zip(unzOpen64(archive.c_str())), m_isCancelled(isCancelled) {}
    Unpacking(const Unpacking&) = delete;
    ~Unpacking() { unzClose(m_zip); }

    /// Whether `take` succeeds for the name of each file, and what it takes up. Folders come with their files.
    bool walk(const std::function<bool(const fs::path& name, std::int64_t bytes)>& take) {
        std::int64_t room = PatchFolder::kLargestArchive;
        int step = unzGoToFirstFile(m_zip);
        m_fault = "it is no whole zip archive";
        while (step == UNZ_OK && !m_isCancelled()) {
            unz_file_info64 info{};
            std::array<char, kLongestEntryName> name{};
            if (unzGetCurrentFileInfo64(m_zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
                info.size_filename > name.size())
                return false;
            const auto path = pathOf({name.data(), info.size_filename});
            const auto content = std::min<std::uint64_t>(info.uncompressed_size, PatchFolder::kLargestArchive);
            const std::int64_t bytes = static_cast<std::int64_t>(content) + kBesideContent;
            const bool isFolder = path && (!path->has_filename() || *path == ".");
            const bool fits = (room -= bytes) >= 0;
            if (!path || !fits || !(isFolder || take(*path, bytes))) {
                m_fault = "\"" + std::string(name.data(), info.size_filename) + "\" " +
                          (!path  ? "is no safe name"
                           : fits ? "cannot be unpacked and written"
                                  : "is too large");
                return false;
            }
            step = unzGoToNextFile(m_zip);
        }
        return step == UNZ_END_OF_LIST_OF_FILE;
    }

    /// Why `walk` has given false.
    const std::string& fault() const { return m_fault; }

    /// Puts the current entry into a file, in the place of any file that stands in its way.
    bool copyTo(const fs::path& folder, const fs::path& name) {
        fs::path way = folder;
        for (const fs::path& part : name.parent_path()) {
            way /= part;
            if (std::error_code error; !fs::is_directory(way, error))
                removeAll(way);
        }
        removeAll(folder / name);
        MkPath(folder / name);
        std::ofstream file(folder / name, std::ios::binary);
        if (unzOpenCurrentFile(m_zip) != UNZ_OK)
            return false;
        std::array<char, kUnzipBlockBytes> block;
        int count = 0;
        while ((count = unzReadCurrentFile(m_zip, block.data(), block.size())) > 0 && file && !m_isCancelled())
            file.write(block.data(), count);
        file.close();
        // An entry that ends before its stated size is not checked at all; a wrong checksum shows only at the
        // close.
        const bool whole = count == 0 && unzeof(m_zip) == 1;
        return unzCloseCurrentFile(m_zip) == UNZ_OK && whole && file;
    }

private:
    const unzFile m_zip;
    const Cancellation& m_isCancelled;
    std::string m_fault;
};

} // namespace

void MkPath(const fs::path& file) {
    std::error_code ignored; // whoever writes the file notices
    fs::create_directories(file.parent_path(), ignored);
}

std::int64_t bytesIn(const fs::path& file) {
    std::error_code error;
    const auto size = fs::file_size(file, error);
    return error ? 0 : static_cast<std::int64_t>(size);
}

PatchFolder::PatchFolder(const fs::path& dataPath)
    : m_files((dataPath / "").lexically_normal().parent_path()), m_current(m_files.parent_path()),
      m_home(m_current.parent_path()), m_downloads(m_home / "downloads") {}

bool PatchFolder::makeReady(bool withoutPatches) const {
    MkPath(lockFile());
    FileLock lock(lockFile());
    if (!lock.holdAlone())
        return true; // another game is patching
    std::error_code error;
    if (withoutPatches) {
        mirel2d::log("patch: the last game with these files died before the sign-in, so they go");
        fs::remove(m_current, error);
    }
    putAsideUnused();
    return !error;
}

void PatchFolder::tidy(const std::set<fs::path>& neededDownloads, const Cancellation& isCancelled) const {
    putAsideUnused();
    for (const fs::path& file : allIn(m_downloads)) {
        if (isCancelled())
            return;
        if (std::error_code ignored; !neededDownloads.contains(file))
            fs::remove(file, ignored);
    }
}

/// To remove thousands of files can take long, and nobody is to wait for it. Only where they cannot be moved, as to
/// another disk, they go at once: the next version would begin with them.
void PatchFolder::putAsideUnused() const {
    std::error_code error;
    const fs::path used = fs::read_symlink(m_current, error);
    fs::create_directories(m_downloads, error);
    for (const char* place : kPlaces) {
        fs::path aside = m_downloads / place;
        while (fs::exists(aside, error))
            aside += place;
        if (used == place)
            continue;
        fs::rename(m_home / place, aside, error);
        if (error)
            removeAll(m_home / place);
    }
}

int PatchFolder::GetVersion() const {
    std::ifstream file(m_files / kVersionFile);
    if (!file)
        return kPackagedVersion;
    std::string line;
    std::getline(file, line);
    return std::max(leadingInt(line), 0);
}

bool PatchFolder::mayRun(const fs::path& file, std::string_view content) const {
    const Runnable files = readRunnable(m_current / kRunnableList);
    const auto known = files.find(digestOf(file.lexically_normal().lexically_relative(m_files).native()));
    return known != files.end() && known->second == digestOf(content);
}

// Downloads

fs::path PatchFolder::downloadOf(std::string_view address) const {
    return m_downloads / digestOf(address);
}

std::int64_t PatchFolder::downloadedBytes() const {
    std::int64_t bytes = 0;
    std::map<ino_t, nlink_t> links; // versions share their files
    for (const fs::path& path : allIn(m_downloads)) {
        struct stat file {};
        if (lstat(path.c_str(), &file) == 0 && S_ISREG(file.st_mode) && ++links[file.st_ino] == file.st_nlink)
            bytes += file.st_size;
    }
    return bytes;
}

std::int64_t PatchFolder::freeBytes() const {
    return mirel2d::Paths::freeBytes(m_home);
}

// The next version

std::int64_t PatchFolder::storageFor(const std::vector<fs::path>& archives, const Cancellation& isCancelled) const {
    std::int64_t comes = 0;
    std::int64_t replaced = 0;
    std::set<fs::path> names;
    for (const fs::path& archive : archives) {
        Unpacking(archive, isCancelled).walk([&](const fs::path& name, std::int64_t bytes) {
            comes += bytes;
            replaced += names.insert(name).second ? bytesIn(m_files / name) : 0;
            return true;
        });
    }
    return comes + std::max<std::int64_t>(kLeftFree - replaced - downloadedBytes(), 0);
}

fs::path PatchFolder::draft() const {
    std::error_code error;
    const auto [first, second] = kPlaces;
    return m_home / (fs::read_symlink(m_current, error) == first ? second : first);
}

bool PatchFolder::openDraft() const {
    const fs::path place = draft();
    std::error_code error;
    if (fs::exists(place, error))
        return true;
    if (fs::exists(m_current, error))
        fs::copy(m_current, place, fs::copy_options::recursive | fs::copy_options::create_hard_links, error);
    if (!error)
        fs::create_directories(place / kFiles, error);
    return !error;
}

std::string PatchFolder::ExtractFile(const fs::path& archive, bool authentic,
                                     const Cancellation& isCancelled) const {
    const std::string cannotWrite = "the folder for patches cannot be written";
    if (!openDraft())
        return cannotWrite;
    const fs::path place = draft();
    Runnable runnable = readRunnable(place / kRunnableList);
    Unpacking unpacking(archive, isCancelled);
    const bool whole = unpacking.walk([&](const fs::path& name, std::int64_t) {
        if (std::error_code error; fs::is_directory(place / kFiles / name, error))
            return true; // and the folder stays
        const bool copied = unpacking.copyTo(place / kFiles, name);
        if (authentic)
            runnable[digestOf(name.native())] = digestOfFile(place / kFiles / name);
        return copied;
    });
    std::string list;
    for (const auto& [name, content] : runnable)
        list.append(name).append(" ").append(content).append("\n");
    if (whole && replaceText(place / kRunnableList, list))
        return "";
    if (!isCancelled())
        removeAll(archive);
    return whole ? cannotWrite : unpacking.fault();
}

bool PatchFolder::SetVersion(int version) const {
    const fs::path place = draft();
    if (!openDraft() || !replaceText(place / kFiles / kVersionFile, std::to_string(version)))
        return false;
    flushToDisk(place);
    const fs::path next = m_home / "next";
    removeAll(next);
    std::error_code error;
    fs::resize_file(trialFile(), 0, error); // whoever has died, died with another version
    fs::create_directory_symlink(place.filename(), next, error);
    if (!error)
        fs::rename(next, m_current, error);
    return !error;
}
