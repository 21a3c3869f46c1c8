#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

/// The folder of patched files, and the version of the data in it. The game reads whatever lies there, so archives
/// arrive and are unpacked in a folder beside it, "NAME.work". May be used on any thread; what changes the folder
/// is done by one game at a time, which holds `lockFile`.
class PatchFolder {
public:
    /// The version of the data that come with the program.
    static constexpr int kPackagedVersion = 2;
    /// What one archive may take up, packed and unpacked.
    static constexpr std::int64_t kLargestArchive = 512 << 20;
    /// What the archives of a version are known by, wherever they are fetched from.
    using Archives = std::set<std::string>;

    explicit PatchFolder(const std::filesystem::path& root);

    /// At the start of the program, before anything is read: finishes what a crash broke off. `leaveAside` leaves
    /// only what came with the program, so that the patches are fetched anew. False when they are still there.
    bool makeReady(bool leaveAside) const;
    /// Removes the patched files and what is known about them.
    bool clear() const;
    /// What they take up; a patch that was broken off has brought some too.
    std::int64_t patchedBytes() const;
    bool isPatched() const;

    /// From "VersionInfo.ini"; that of the packaged data without the file, and never below 0.
    int GetVersion() const;
    /// These archives have brought it. False when that cannot be written.
    bool SetVersion(int version, const Archives& archives) const;
    /// The version to go on from, when the server has these. It is that of the packaged data if one of them has
    /// never been here, or was another one, although it is no newer than the folder's: that one is then not the
    /// server's, and would keep out what the server has and all that is still to come.
    int versionAmong(const std::map<int, Archives>& listed) const;

    /// Where an archive from that address belongs until it is unpacked. No other address has the same place, so a
    /// part is only ever continued from where it came.
    std::filesystem::path downloadOf(std::string_view address) const;
    /// What downloading and unpacking have left when they were broken off.
    std::int64_t leftoverBytes() const;
    void forgetDownloadsExcept(const std::set<std::filesystem::path>& needed) const;

    /// By how much a zip archive makes the folder grow, once it is unpacked and gone.
    std::int64_t growthBy(const std::filesystem::path& archive, const std::function<bool()>& isCancelled) const;
    /// Unpacks a zip archive into the folder. Only when every entry has been read and found sound do they take
    /// their places, and the place of what stands there; else the archive is deleted, unless it was a cancel.
    /// `authentic` says that nobody on the way can have changed it: its files may run as scripts.
    bool ExtractFile(const std::filesystem::path& archive, bool authentic,
                     const std::function<bool()>& isCancelled) const;

    /// Whether the last authentic archive that had a file of this name had it with this content.
    bool mayRun(const std::filesystem::path& file, std::string_view content) const;

    std::filesystem::path lockFile() const { return m_work / "lock"; }
    /// See PatchTrial.
    std::filesystem::path trialFile() const { return m_work / "trial"; }

private:
    bool takeDraftOver(const std::function<bool()>& isCancelled) const;
    bool finishUnpacking(const std::function<bool()>& isCancelled) const;
    void convertOldList() const;

    std::filesystem::path m_root;
    std::filesystem::path m_work;
    std::filesystem::path m_downloads;
    std::filesystem::path m_draft; ///< files of an archive that is being unpacked
    std::filesystem::path m_whole; ///< the same folder, once nothing is missing
    std::filesystem::path m_history;
    std::filesystem::path m_runnable;
};

/// Makes the folders that a file of this path needs.
void MkPath(const std::filesystem::path& file);
