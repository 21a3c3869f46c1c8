#pragma once

#include "flow/patch/PatchFolder.h"
#include "tests/support/TempDir.h"
#include "tests/support/ZipArchive.h"

/// Puts these files into the folder as a version that an earlier run has brought.
inline void takePatch(const PatchFolder& folder, int version,
                      const std::vector<std::pair<std::string, std::string>>& files) {
    const TempDir download;
    folder.ExtractFile(download.write("a.zip", zipOf(files)), true, [] { return false; });
    folder.SetVersion(version);
}
