#pragma once

#include "platform_common/records/GiboRecords.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

#include <filesystem>

namespace server {

class Files;

/// Lists and serves the professional games of Debian's package goban-original-games, from where it is installed.
/// Without the package the list is empty.
class ProRecords {
public:
    static constexpr const char* kFolder = "/usr/share/goban";

    explicit ProRecords(Server& server);

    /// A record's number is its place here.
    const std::vector<std::filesystem::path>& files() const { return m_files; }
    /// Keeps one record to itself, in place of any other: that of a game whose end nobody should know yet.
    void withhold(std::optional<size_t> number);
    /// How many of these games the player of that name has won, and how many lost.
    std::pair<int, int> scoreOf(const std::string& name);

private:
    void list(Account& player, const REQ_SV_PROGIBOLIST& request);
    /// All of them, the latest first. The files are read when somebody first asks.
    const std::vector<PROGIBOLIST>& games();
    bool isPublic(const PROGIBOLIST& game) const { return static_cast<size_t>(game.number) != m_withheld; }

    Files& m_web;
    std::vector<std::filesystem::path> m_files;
    std::optional<std::vector<PROGIBOLIST>> m_games;
    std::optional<size_t> m_withheld;
};

} // namespace server
