#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// Some 600 professional games in many dialects, from Debian's package goban-original-games.
inline const std::filesystem::path kRealGames = "/usr/share/goban";

/// The text of one of them; empty when it is not there.
inline std::string realGame(const std::filesystem::path& name) {
    std::ifstream file(kRealGames / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
