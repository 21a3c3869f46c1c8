#include "flow/patch/PatchTrial.h"

#include "flow/patch/FileLock.h"
#include "flow/patch/PatchFolder.h"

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

} // namespace

bool PatchTrial::wasLost(const PatchFolder& folder) {
    std::error_code error;
    const auto size = fs::file_size(folder.trialFile(), error);
    return !error && size > 0 && FileLock(folder.trialFile()).holdAlone();
}

void PatchTrial::begin(const PatchFolder& folder) {
    MkPath(folder.trialFile());
    s_mark.emplace(folder.trialFile());
    s_mark->lock.holdTogether();
    std::ofstream(s_mark->file) << "The game is on its way to the sign-in with these patches.\n";
}

void PatchTrial::end() {
    if (s_mark)
        std::ofstream(s_mark->file, std::ios::trunc);
    s_mark.reset();
}
