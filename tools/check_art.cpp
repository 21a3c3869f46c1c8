// check_art FOLDER...: reads every animation file below the folders, each of which is a "spr" folder, as the game
// would. Fails when the game would refuse one.

#include "z4/anim/read/ArtReader.h"
#include "z4/file/Z4FileUtils.h"

#include <cstdio>
#include <filesystem>
#include <span>

namespace fs = std::filesystem;

namespace {

bool checkFolder(const fs::path& folder) {
    const fs::path root = folder.parent_path();
    Z4FileUtils::AddSearchPath(root.string());
    bool sound = true;
    for (const fs::path& file : fs::recursive_directory_iterator(folder)) {
        if (file.extension() == ".z4spr" && !z4ReadArtFile(file.lexically_relative(root)))
            sound = false;
    }
    return sound;
}

} // namespace

int main(int argc, char** argv) try {
    if (argc < 2) {
        std::fputs("usage: check_art FOLDER...\n", stderr);
        return 2;
    }
    bool sound = true;
    for (const char* folder : std::span(argv + 1, argv + argc))
        sound = checkFolder(fs::canonical(folder)) && sound;
    return sound ? 0 : 1;
} catch (const fs::filesystem_error& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
