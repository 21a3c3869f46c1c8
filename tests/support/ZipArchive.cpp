/*
 * Writes the entries with minizip to a file in a temporary folder, and gives back the bytes of
 * that file.
 */
#include "tests/support/ZipArchive.h"

#include "tests/support/TempDir.h"

#include <minizip/zip.h>

std::string zipOf(const std::vector<std::pair<std::string, std::string>>& entries) {
    const TempDir folder;
    const zipFile zip = zipOpen((folder.path() + "a.zip").c_str(), APPEND_STATUS_CREATE);
    for (const auto& [name, content] : entries) {
        zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, 0, 0);
        zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size()));
        zipCloseFileInZip(zip);
    }
    // Closing writes the central directory, without which the file is no complete archive.
    zipClose(zip, nullptr);
    return folder.read("a.zip");
}
