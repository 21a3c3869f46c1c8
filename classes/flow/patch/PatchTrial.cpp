#include "flow/patch/PatchTrial.h"

#include "flow/patch/FileLock.h"
#include "flow/patch/PatchFolder.h"
#include "z4/file/Z4FileUtils.h"

#include <fstream>
#include <optional>

namespace fs = std::filesystem;

namespace {

/// Its file holds a text while the trial lasts.
struct Mark {
    explicit Mark(const fs::path& path) : file(path), lock(path) {}

    fs::path file;
    FileLock lock;
};

std::optional<Mark> s_mark;

/// One that is still on its way has not died.
bool hasGameDied(const fs::path& trialFile) {
    return bytesIn(trialFile) > 0 && FileLock(trialFile).holdAlone();
}

} // namespace

void PatchTrial::begin() {
    end();
    const PatchFolder folder(Z4FileUtils::GetCDNDataPath());
    const bool isReady = folder.makeReady(hasGameDied(folder.trialFile()));
    Z4FileUtils::SetDownloadedCachePath(isReady ? Z4FileUtils::GetCDNDataPath() : "");
    s_mark.emplace(folder.trialFile());
    s_mark->lock.holdTogether();
    std::ofstream(s_mark->file) << "The game is on its way to the sign-in with these patches.\n";
}

void PatchTrial::end() {
    if (s_mark)
        std::ofstream(s_mark->file, std::ios::trunc);
    s_mark.reset();
}
