#include "flow/patch/PatchFolder.h"

#include "LeadingNumber.h"
#include "flow/patch/FileLock.h"
#include "mirel2d/base/Log.h"

#include <fcntl.h>
#include <mbedtls/md.h>
#include <minizip/unzip.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <limits>
#include <map>
#include <optional>
#include <sstream>
#include <vector>

namespace fs = std::filesystem;

namespace {

using Cancellation = std::function<bool()>;

constexpr const char* kVersionFile = "VersionInfo.ini";
/// The contents' digests alone, as earlier versions of the program kept them.
constexpr const char* kOldRunnableFile = "runnable.txt";
constexpr std::size_t kLongestEntryName = 259;
constexpr std::size_t kUnzipBlockBytes = 4096;
/// What an entry takes up at least, so that their number has a limit too.
constexpr std::uint64_t kSmallestEntry = 16 << 10;

void removeAll(const fs::path& path) {
    std::error_code ignored; // whoever needs the place notices
    fs::remove_all(path, ignored);
}

std::string textOf(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return std::move(text).str();
}

/// A crash leaves the old text or the new one.
bool replaceText(const fs::path& file, const std::string& text) {
    const fs::path next = fs::path(file) += ".new";
    std::ofstream out(next);
    out << text;
    out.close();
    std::error_code error;
    if (out)
        fs::rename(next, file, error);
    return out && !error;
}

// Digests

class Digest {
public:
    Digest() {
        mbedtls_md_init(&m_context);
        mbedtls_md_setup(&m_context, mbedtls_md_info_from_type(MBEDTLS_MD_SHA256), 0);
        mbedtls_md_starts(&m_context);
    }
    Digest(const Digest&) = delete;
    ~Digest() { mbedtls_md_free(&m_context); }

    void add(std::string_view bytes) {
        mbedtls_md_update(&m_context, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    }

    std::string text() {
        std::array<unsigned char, 32> digest{};
        mbedtls_md_finish(&m_context, digest.data());
        std::string text;
        for (const unsigned char byte : digest) {
            for (const int half : {byte >> 4, byte & 15})
                text += "0123456789abcdef"[half];
        }
        return text;
    }

private:
    mbedtls_md_context_t m_context;
};

std::string digestOf(std::string_view bytes) {
    Digest digest;
    digest.add(bytes);
    return digest.text();
}

std::string digestOf(const PatchFolder::Archives& archives) {
    Digest digest;
    for (const std::string& archive : archives)
        digest.add(archive + '\n');
    return digest.text();
}

/// What has been here: all versions up to `start`, and later ones with the digest of what each brought. Earlier
/// versions of the program kept the numbers alone, or nothing.
struct History {
    int start;
    std::map<int, std::string> brought = {};

    bool operator==(const History&) const = default;
};

History readHistory(const fs::path& file, int present) {
    std::ifstream in(file);
    std::string line;
    History history{std::getline(in, line) ? leadingInt(line) : present};
    while (std::getline(in, line)) {
        std::istringstream words(line);
        int number = 0;
        words >> number;
        words >> history.brought[number];
    }
    return history;
}

bool writeHistory(const fs::path& file, const History& history) {
    std::string text = std::to_string(history.start) + '\n';
    for (const auto& [number, digest] : history.brought)
        text.append(std::to_string(number)).append(" ").append(digest).append("\n");
    MkPath(file);
    return replaceText(file, text);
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

bool addRunnable(const fs::path& list, const Runnable& more) {
    Runnable files = more;
    files.merge(readRunnable(list));
    std::string text;
    for (const auto& [name, content] : files)
        text.append(name).append(" ").append(content).append("\n");
    return replaceText(list, text);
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

std::int64_t bytesBelow(const fs::path& folder) {
    std::int64_t bytes = 0;
    forAllBelow(folder, [&](const fs::path& name) {
        std::error_code error;
        const auto size = fs::file_size(folder / name, error);
        bytes += error ? 0 : static_cast<std::int64_t>(size);
        return true;
    });
    return bytes;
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

// Archives

/// Reads the entries of one archive into a folder.
class Unpacking {
public:
    Unpacking(const fs::path& archive, const fs::path& folder, const Cancellation& isCancelled)
        : m_zip(unzOpen64(archive.c_str())), m_folder(folder), m_isCancelled(isCancelled) {}
    Unpacking(const Unpacking&) = delete;
    ~Unpacking() { unzClose(m_zip); }

    bool run() {
        return walk([this](const fs::path& name, std::int64_t bytes) {
            m_room -= bytes;
            return m_room >= 0 && (isFolder(name) || copyEntry(name));
        });
    }

    /// What the entries take up, less what they replace in that folder.
    std::int64_t growthOf(const fs::path& root) {
        std::int64_t growth = 0;
        std::set<fs::path> replaced;
        walk([&](const fs::path& name, std::int64_t bytes) {
            std::error_code error;
            growth += isFolder(name) ? 0 : bytes;
            if (const auto old = fs::file_size(root / name, error); !error && replaced.insert(name).second)
                growth -= spaceFor(old);
            return true;
        });
        return growth;
    }

    const Runnable& files() const { return m_files; }

private:
    static bool isFolder(const fs::path& name) { return !name.has_filename() || name == "."; }

    /// An entry is never read beyond its stated size.
    static std::int64_t spaceFor(std::uint64_t bytes) {
        return std::clamp<std::uint64_t>(bytes, kSmallestEntry, PatchFolder::kLargestArchive + 1);
    }

    /// Whether `take` succeeds for the name and the size of each entry.
    template <class Take>
    bool walk(const Take& take) {
        int step = unzGoToFirstFile(m_zip);
        while (step == UNZ_OK && takeEntry(take))
            step = unzGoToNextFile(m_zip);
        return step == UNZ_END_OF_LIST_OF_FILE;
    }

    template <class Take>
    bool takeEntry(const Take& take) {
        unz_file_info64 info{};
        std::array<char, kLongestEntryName> name{};
        if (m_isCancelled() ||
            unzGetCurrentFileInfo64(m_zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
            info.size_filename > name.size())
            return false;
        const auto path = pathOf({name.data(), info.size_filename});
        return path && take(*path, spaceFor(info.uncompressed_size));
    }

    bool copyEntry(const fs::path& name) {
        MkPath(m_folder / name);
        std::ofstream file(m_folder / name, std::ios::binary);
        if (unzOpenCurrentFile(m_zip) != UNZ_OK)
            return false;
        Digest digest;
        std::array<char, kUnzipBlockBytes> block;
        int count = 0;
        while ((count = unzReadCurrentFile(m_zip, block.data(), block.size())) > 0 && file && !m_isCancelled()) {
            file.write(block.data(), count);
            digest.add({block.data(), static_cast<std::size_t>(count)});
        }
        file.close();
        m_files[digestOf(name.native())] = digest.text();
        // An entry that ends before its stated size is not checked at all; a wrong checksum shows only at the
        // close.
        const bool whole = count == 0 && unzeof(m_zip) == 1;
        return unzCloseCurrentFile(m_zip) == UNZ_OK && whole && file;
    }

    const unzFile m_zip;
    const fs::path& m_folder;
    const Cancellation& m_isCancelled;
    std::int64_t m_room = PatchFolder::kLargestArchive;
    Runnable m_files;
};

} // namespace

void MkPath(const fs::path& file) {
    std::error_code ignored; // whoever writes the file notices
    fs::create_directories(file.parent_path(), ignored);
}

PatchFolder::PatchFolder(const fs::path& root)
    : m_root((root / "").lexically_normal()), m_work(m_root.parent_path() += ".work"),
      m_downloads(m_work / "downloads"), m_draft(m_work / "draft"), m_whole(m_work / "whole"),
      m_history(m_work / "versions.txt"), m_runnable(m_work / "scripts.txt") {}

bool PatchFolder::makeReady(bool leaveAside) const {
    MkPath(lockFile());
    FileLock lock(lockFile());
    if (!lock.holdAlone())
        return true; // another game is patching, and leaves the folder in order
    if (leaveAside) {
        mirel2d::log("patch: the last game with these files died before the sign-in, so they are left aside");
        if (!clear())
            return false;
    }
    removeAll(m_draft);
    finishUnpacking([] { return false; });
    convertOldList();
    return true;
}

std::int64_t PatchFolder::patchedBytes() const {
    return bytesBelow(m_root);
}

bool PatchFolder::isPatched() const {
    std::error_code error;
    return GetVersion() > kPackagedVersion || fs::exists(m_history, error);
}

/// The version goes last of the files: until then, a crash leaves the reason to begin again.
bool PatchFolder::clear() const {
    removeAll(m_whole);
    std::error_code error;
    std::vector<fs::path> files;
    for (const auto& file : fs::directory_iterator(m_root, error)) {
        if (file.path().filename() != kVersionFile)
            files.push_back(file.path());
    }
    for (const fs::path& rest : {m_root / kVersionFile, m_history, m_runnable, m_work / kOldRunnableFile})
        files.push_back(rest);
    return std::ranges::all_of(files, [&](const fs::path& file) {
        fs::remove_all(file, error);
        return !error;
    });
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

bool PatchFolder::SetVersion(int version, const Archives& archives) const {
    removeAll(m_draft);
    MkPath(m_draft / kVersionFile);
    std::ofstream file(m_draft / kVersionFile);
    file << std::to_string(version);
    file.close();
    History history = readHistory(m_history, GetVersion());
    history.brought[version] = digestOf(archives);
    return file && writeHistory(m_history, history) && takeDraftOver([] { return false; });
}

int PatchFolder::versionAmong(const std::map<int, Archives>& listed) const {
    const int present = GetVersion();
    const int newest = listed.empty() ? kPackagedVersion : listed.rbegin()->first;
    if (std::min(present, newest) <= kPackagedVersion)
        return present;

    const History history = readHistory(m_history, present);
    const auto wasMissed = [&](const auto& version) {
        const auto& [number, archives] = version;
        if (number <= kPackagedVersion || number > present)
            return false;
        const auto past = history.brought.find(number);
        return past == history.brought.end() ? number > history.start && number < present
                                             : !past->second.empty() && past->second != digestOf(archives);
    };
    if (std::ranges::any_of(listed, wasMissed))
        return kPackagedVersion;

    // What an earlier program has left without a digest is taken for what is listed now. If it is newer than that,
    // it may be from another server, or the server has taken a version back: the next patch tells. After the
    // highest number there is no next one, so that is never right.
    if (history.start == std::numeric_limits<int>::max() && newest < present)
        return kPackagedVersion;
    History known = history;
    known.start = std::min(known.start, newest);
    std::erase_if(known.brought, [&](auto& past) { return past.second.empty() && past.first > newest; });
    for (const auto& [number, archives] : listed) {
        if (number > kPackagedVersion && number <= present)
            known.brought[number] = digestOf(archives);
    }
    if (known != history)
        writeHistory(m_history, known);
    return present;
}

// Archives

fs::path PatchFolder::downloadOf(std::string_view address) const {
    return m_downloads / digestOf(address);
}

std::int64_t PatchFolder::leftoverBytes() const {
    return bytesBelow(m_downloads) + bytesBelow(m_draft);
}

void PatchFolder::forgetDownloadsExcept(const std::set<fs::path>& needed) const {
    std::error_code error;
    std::vector<fs::path> files;
    for (const auto& file : fs::directory_iterator(m_downloads, error))
        files.push_back(file.path());
    for (const fs::path& file : files) {
        if (!needed.contains(file))
            removeAll(file);
    }
}

std::int64_t PatchFolder::growthBy(const fs::path& archive, const Cancellation& isCancelled) const {
    return Unpacking(archive, m_draft, isCancelled).growthOf(m_root);
}

bool PatchFolder::ExtractFile(const fs::path& archive, bool authentic, const Cancellation& isCancelled) const {
    removeAll(m_draft);
    MkPath(m_draft / "");
    Unpacking unpacking(archive, m_draft, isCancelled);
    const bool takenOver = unpacking.run() && (!authentic || addRunnable(m_runnable, unpacking.files())) &&
                           (isPatched() || writeHistory(m_history, {GetVersion()})) && takeDraftOver(isCancelled);
    if (takenOver || isCancelled())
        return takenOver; // what a cancel leaves behind goes later: it may be a lot
    mirel2d::log("patch: %s is damaged, unsafe or too large, or there is no room for its files", archive.c_str());
    removeAll(m_draft);
    removeAll(archive);
    return false;
}

/// The new name says that nothing is missing. From there on a crash delays the files, but loses none.
bool PatchFolder::takeDraftOver(const Cancellation& isCancelled) const {
    std::error_code error;
    if (!finishUnpacking(isCancelled))
        return false;
    flushToDisk(m_draft);
    fs::rename(m_draft, m_whole, error);
    return !error && finishUnpacking(isCancelled);
}

bool PatchFolder::finishUnpacking(const Cancellation& isCancelled) const {
    std::error_code error;
    if (!fs::exists(m_whole, error))
        return true;
    MkPath(m_root);
    const auto move = [&](const fs::path& name) {
        return !isCancelled() && moveEntry(m_whole / name, m_root / name);
    };
    if (!forAllBelow(m_whole, move))
        return false;
    removeAll(m_whole);
    return true;
}

// Scripts

bool PatchFolder::mayRun(const fs::path& file, std::string_view content) const {
    const Runnable files = readRunnable(m_runnable);
    const auto known = files.find(digestOf(file.lexically_normal().lexically_relative(m_root).native()));
    return known != files.end() && known->second == digestOf(content);
}

/// A file that was allowed to run is believed to have come with the name that it has.
void PatchFolder::convertOldList() const {
    const fs::path oldList = m_work / kOldRunnableFile;
    const std::string digests = textOf(oldList);
    Runnable files;
    const auto add = [&](const fs::path& name) {
        if (const std::string digest = digestOf(textOf(m_root / name)); digests.find(digest) != digests.npos)
            files[digestOf(name.native())] = digest;
        return true;
    };
    if (!digests.empty() && forAllBelow(m_root, add) && addRunnable(m_runnable, files))
        removeAll(oldList);
}
