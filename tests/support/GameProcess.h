#pragma once

#include <string>

class TempDir;

struct GameRun {
    int status = -1;    ///< the exit status; -1 when a signal ended the program
    std::string output; ///< both streams
};

/// Runs the shipped program to its end in a process of its own, without a display. `folder` is its working folder
/// and the player's; `arguments` are written as for the shell.
GameRun runGameProcess(const TempDir& folder, const std::string& arguments);
