#pragma once

#include <optional>
#include <span>
#include <string>

/// What the command line asks for.
struct Options {
    static const char* const kUsage;

    /// Nothing, and a line on the standard error stream, for arguments that make no sense.
    static std::optional<Options> parse(std::span<char* const> arguments);

    int width = 480;
    int height = 880;
    bool offscreen = false;
    bool help = false;
    std::string shot;
    std::string setting; ///< to print, in place of playing
    std::string agent;   ///< The path of the test agent's socket.
    std::optional<int> frames;
    std::optional<double> seconds;
};
