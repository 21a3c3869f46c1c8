#include "flow/patch/PatchFolder.h"

#include "LeadingNumber.h"
#include "mirel2d/base/Log.h"

#include <minizip/unzip.h>
#include <strings.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr const char* kVersionFile = "VersionInfo.ini";
/// Files are written here first, and moved to their places when they are whole.
constexpr const char* kDraftFolder = ".draft";
constexpr std::size_t kLongestEntryName = 259;
constexpr std::size_t kUnzipBlockBytes = 4096;

bool equalsIgnoringCase(const fs::path& name, const char* other) {
    return strcasecmp(name.c_str(), other) == 0;
}

/// Files that take their places together, or not at all.
class Drafts {
public:
    explicit Drafts(const fs::path& root) : m_folder(root / kDraftFolder) {}
    Drafts(const Drafts&) = delete;
    ~Drafts() {
        std::error_code ignored;
        fs::remove_all(m_folder, ignored);
    }

    std::ofstream open(fs::path destination) {
        const fs::path draft = draftOf(m_destinations.size());
        m_destinations.push_back(std::move(destination));
        MkPath(draft);
        return std::ofstream(draft, std::ios::binary);
    }

    bool commit() const {
        std::error_code error;
        for (std::size_t i = 0; i < m_destinations.size() && !error; ++i) {
            MkPath(m_destinations[i]);
            fs::rename(draftOf(i), m_destinations[i], error);
        }
        return !error;
    }

private:
    fs::path draftOf(std::size_t index) const { return m_folder / std::to_string(index); }

    fs::path m_folder;
    std::vector<fs::path> m_destinations;
};

/// Empty for one that is too long.
std::string currentEntryName(unzFile zip) {
    unz_file_info64 info{};
    std::array<char, kLongestEntryName> name{};
    if (unzGetCurrentFileInfo64(zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK ||
        info.size_filename > name.size())
        return {};
    return {name.data(), info.size_filename};
}

bool copyCurrentEntry(unzFile zip, std::ofstream file, const std::function<bool()>& isCancelled) {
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

} // namespace

void MkPath(const fs::path& file) {
    std::error_code ignored; // whoever writes the file notices
    fs::create_directories(file.parent_path(), ignored);
}

int PatchFolder::GetVersion() const {
    std::ifstream file(m_root / kVersionFile);
    if (!file)
        return kPackagedVersion;
    std::string line;
    std::getline(file, line);
    return std::max(leadingInt(line), 0);
}

bool PatchFolder::SetVersion(int version) const {
    Drafts drafts(m_root);
    std::ofstream file = drafts.open(m_root / kVersionFile);
    file << std::to_string(version);
    file.close();
    return file && drafts.commit();
}

std::optional<fs::path> PatchFolder::pathOf(std::string_view name) const {
    std::string withSlashes(name);
    std::ranges::replace(withSlashes, '\\', '/');
    const fs::path given = withSlashes;
    if (name.empty() || name.find('\0') != name.npos || given.is_absolute() ||
        std::find(given.begin(), given.end(), "..") != given.end())
        return std::nullopt;

    const fs::path plain = given.lexically_normal();
    if (equalsIgnoringCase(*plain.begin(), kVersionFile) || equalsIgnoringCase(*plain.begin(), kDraftFolder))
        return std::nullopt;
    return m_root / plain;
}

bool PatchFolder::ExtractFile(const fs::path& archive, bool authentic,
                              const std::function<bool()>& isCancelled) const {
    Drafts drafts(m_root);
    const unzFile zip = unzOpen64(archive.c_str());
    const auto takeEntry = [&] {
        const auto path = pathOf(currentEntryName(zip));
        if (!path)
            return false;
        if (std::error_code ignored; !path->has_filename() || fs::is_directory(*path, ignored))
            return true;
        if (!authentic && equalsIgnoringCase(path->extension(), ".lua")) {
            mirel2d::log("patch: a script that came over plain http is left out");
            return true;
        }
        return copyCurrentEntry(zip, drafts.open(*path), isCancelled);
    };

    int step = unzGoToFirstFile(zip);
    while (step == UNZ_OK && takeEntry())
        step = unzGoToNextFile(zip);
    unzClose(zip);

    const bool sound = step == UNZ_END_OF_LIST_OF_FILE;
    if (!sound && isCancelled())
        return false;
    std::error_code ignored;
    fs::remove(archive, ignored);
    if (sound && drafts.commit())
        return true;
    mirel2d::log("patch: %s is damaged or unsafe, or there is no room for its files", archive.filename().c_str());
    return false;
}
