/*
 * Runs the program through the shell and returns its exit status and its output.
 */
#include "tests/support/GameProcess.h"

#include "tests/support/TempDir.h"

#include <sys/wait.h>

#include <cstdlib>

GameRun runGameProcess(const TempDir& folder, const std::string& arguments) {
    // With exec the program takes the shell's place, so a signal that ends it shows in the result,
    // not as an exit status of the shell.
    const std::string command = "cd '" + folder.path() + "' && unset DISPLAY WAYLAND_DISPLAY && " +
                                "ZURIV_HOME=$PWD SDL_AUDIODRIVER=dummy exec '" ZURIV_PROGRAM "' " + arguments +
                                " >output.txt 2>&1";
    const int result = std::system(command.c_str());
    return {WIFEXITED(result) ? WEXITSTATUS(result) : -1, folder.read("output.txt")};
}
