#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

/// The folder of patched files, and the version of the data in it. The game reads whatever lies there, so archives
/// arrive and are unpacked in a folder beside it, "NAME.work". May be used on any thread.
class PatchFolder {
public:
    /// The version of the data that come with the program.
    static constexpr int kPackagedVersion = 2;

    explicit PatchFolder(const std::filesystem::path& root);

    /// From "VersionInfo.ini"; that of the packaged data without the file, and never below 0.
    int GetVersion() const;
    /// False when it cannot be written.
    bool SetVersion(int version) const;

    /// Where an archive from that address belongs until it is unpacked. No other address has the same place, so a
    /// part is only ever continued from where it came.
    std::filesystem::path downloadOf(std::string_view address) const;
    void forgetDownloads() const;

    /// Unpacks a zip archive into the folder and deletes it, whatever the outcome. Only when every entry has been
    /// read and found sound do they take their places, and the place of what stands there. A cancel keeps the
    /// archive. `authentic` says that nobody on the way can have changed it: its files may run as scripts.
    bool ExtractFile(const std::filesystem::path& archive, bool authentic,
                     const std::function<bool()>& isCancelled) const;
    /// Finishes what a crash broke off while the files of a sound archive took their places.
    bool finishUnpacking() const;

    /// Whether a file with this content came in an authentic archive.
    bool mayRun(std::string_view file) const;

private:
    bool takeDraftOver() const;

    std::filesystem::path m_root;
    std::filesystem::path m_downloads;
    std::filesystem::path m_draft; ///< files of an archive that is being unpacked
    std::filesystem::path m_whole; ///< the same folder, once nothing is missing
    std::filesystem::path m_runnable;
};

/// Makes the folders that a file of this path needs.
void MkPath(const std::filesystem::path& file);
