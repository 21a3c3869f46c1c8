#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// The folder of patched files, and the version of the data in it. Names come from the network, so this is the one
/// place that turns them into paths. May be used on any thread.
class PatchFolder {
public:
    /// The version of the data that come with the program.
    static constexpr int kPackagedVersion = 2;

    explicit PatchFolder(std::filesystem::path root) : m_root(std::move(root)) {}

    /// From "VersionInfo.ini"; that of the packaged data without the file, and never below 0.
    int GetVersion() const;
    /// False, with the old version left, when it cannot be written.
    bool SetVersion(int version) const;

    /// Where a file of that name belongs. Nothing for a name that leads out of the folder, or to the version.
    std::optional<std::filesystem::path> pathOf(std::string_view name) const;

    /// Unpacks a zip archive into the folder and deletes it, whatever the outcome. Only when every entry has been
    /// read and found sound does any of them take its place. Scripts are left out unless they are `authentic`. A
    /// cancel keeps the archive.
    bool ExtractFile(const std::filesystem::path& archive, bool authentic,
                     const std::function<bool()>& isCancelled) const;

private:
    std::filesystem::path m_root;
};

/// Makes the folders that a file of this path needs.
void MkPath(const std::filesystem::path& file);
