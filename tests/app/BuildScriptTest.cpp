/*
 * Runs the real build script in a temporary folder and checks from its output whether it goes on
 * with an earlier build, begins anew or refuses. Shell functions stand in for cmake and sync. The
 * one for cmake leaves behind the few files that the script judges a build by, and it complains if
 * the build is not marked with the current boot. The cases share one folder, so each starts from
 * what the one before has left.
 */
#include "tests/support/TempDir.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

/// In place of what the script calls. Nothing is built, and no disk is waited for.
constexpr char kStandIns[] = R"(
cmake() {
    readlink build/test/begun | grep -qxf /proc/sys/kernel/random/boot_id || echo "not marked as begun"
    [ "$1" = --preset ] || return 0
    echo "begins anew"
    mkdir build/test/data
    ln -s "$PWD/assets/settings.ini" build/test/data/
    echo "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" >build/test/CMakeCache.txt
    touch build/test/build.ninja
}
sync() { :; }
)";

TEST(BuildScript, GoesOnWithABuildThatIsStillGood) {
    const TempDir folder;
    // The script's messages contain the folder's path, so links in it are resolved to make the
    // texts comparable.
    const std::string here = std::filesystem::canonical(folder.path());
    folder.write("scripts/build", readFile(ZURIV_BUILD_SCRIPT));
    folder.write("scripts/as-caller", kStandIns);
    folder.write("scripts/install-packages", "");
    folder.write("scripts/jobs", "echo 1");
    folder.write("assets/settings.ini", "");
    // The output of the script goes to a file, errors included, but that of the happening does
    // not. As "echo refused" follows a failure of the script, a status other than 0 means that the
    // happening itself failed.
    const auto buildAfter = [&](const std::string& happening) {
        const std::string command =
            "cd '" + here + "' && " + happening + " && { bash scripts/build test || echo refused; } >said 2>&1";
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
        return folder.read("said");
    };
    const std::string goesOn;
    const std::string anew = "begins anew\n";
    const std::string refused = "Copy the game's folder to a place of your own, and start it there.\nrefused\n";
    EXPECT_EQ(buildAfter("true"), anew) << "the first build";

    const struct {
        const char* what;
        const char* happening;
        std::string said;
    } cases[] = {
        {"finished", "true", goesOn},
        {"broken off by hand", "ln -s $(cat /proc/sys/kernel/random/boot_id) build/test/begun", goesOn},
        {"broken off by a power cut", "ln -s an-earlier-boot build/test/begun", anew},
        {"moved", "sed -i 's,=.*,=/,' build/test/CMakeCache.txt", anew},
        {"another system's", "echo debian 1 >build/test/made-on", anew},
        {"made while the clock was ahead", "touch -d tomorrow build/test/build.ninja", anew},
        {"copied without its links", "cp --remove-destination assets/settings.ini build/test/data/", anew},
        {"with files that get another owner",
         "rm build/test/build.ninja && echo 'chmod() { echo Operation not permitted; }' >>scripts/as-caller",
         "The files that you make in " + here + " are another user's.\n" + refused},
        {"where no folder can be made", "rm -r build && touch build",
         "You may not write in " + here + "/build/test, and no finished game is there.\n" + refused},
    };
    for (const auto& [what, happening, said] : cases)
        EXPECT_EQ(buildAfter(happening), said) << what;
}

} // namespace
