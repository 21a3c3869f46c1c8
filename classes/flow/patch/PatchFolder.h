#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <set>
#include <string_view>
#include <vector>

/// The patched files of one server, and the version of the data in them.
///
///     current -> a      what the game reads; its "files" are the data path
///     a, b              one is in use, and a version is put together in the other
///     downloads         archives that have yet to be unpacked, and versions that have yet to be removed
///
/// A version begins with links to the files that are here, which its archives replace. When all of it is there,
/// `current` is led to it. So whenever the program ends, a version is here whole, or not at all.
///
/// May be used on any thread; what changes the folder is done by one game at a time, which holds `lockFile`.
class PatchFolder {
public:
    /// The version of the data that come with the program.
    static constexpr int kPackagedVersion = 2;
    /// What one archive may take up, packed and unpacked.
    static constexpr std::int64_t kLargestArchive = 512 << 20;
    /// What stays free of the storage, in bytes. The start of the game goes no further with less.
    static constexpr std::int64_t kLeftFree = 200 << 20;

    explicit PatchFolder(const std::filesystem::path& dataPath);

    /// At the start of the program, before anything is read. `withoutPatches` leaves only what came with the
    /// program, so that the patches are fetched anew. False when they are still there.
    bool makeReady(bool withoutPatches) const;
    /// Removes what is neither in use nor needed. Broken off, it leaves the rest to the next time.
    void tidy(const std::set<std::filesystem::path>& neededDownloads,
              const std::function<bool()>& isCancelled) const;

    /// From "VersionInfo.ini"; that of the packaged data without the file, and never below 0.
    int GetVersion() const;
    /// Whether the last authentic archive that had a file of this name had it with this content.
    bool mayRun(const std::filesystem::path& file, std::string_view content) const;

    /// Where an archive from that address belongs until it is unpacked. No other address has the same place, so a
    /// part is only ever continued from where it came.
    std::filesystem::path downloadOf(std::string_view address) const;
    /// What lies among the downloads. All of it will be free again.
    std::int64_t downloadedBytes() const;
    std::int64_t freeBytes() const;

    // The next version: its archives, and then its number.

    /// How much must be free before these archives are unpacked.
    std::int64_t storageFor(const std::vector<std::filesystem::path>& archives,
                            const std::function<bool()>& isCancelled) const;
    /// Adds a zip archive to the next version. One that is damaged or unsafe is deleted, and the text says what is
    /// wrong with it. `authentic` says that nobody on the way can have changed it: its files may run as scripts.
    std::string ExtractFile(const std::filesystem::path& archive, bool authentic,
                            const std::function<bool()>& isCancelled) const;
    /// Puts the next version in its place, free of the mark of a game that died with another one.
    bool SetVersion(int version) const;

    std::filesystem::path lockFile() const { return m_home / "lock"; }
    /// See PatchTrial.
    std::filesystem::path trialFile() const { return m_home / "trial"; }

private:
    std::filesystem::path draft() const;
    bool openDraft() const;
    void putAsideUnused() const;

    std::filesystem::path m_files;
    std::filesystem::path m_current;
    std::filesystem::path m_home;
    std::filesystem::path m_downloads;
};

/// Makes the folders that a file of this path needs.
void MkPath(const std::filesystem::path& file);
/// The size of a file; 0 when there is none.
std::int64_t bytesIn(const std::filesystem::path& file);
