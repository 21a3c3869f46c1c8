#pragma once

#include "platform_common/records/GiboRecords.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

#include <filesystem>

namespace server {

/// Lists and serves the professional games of Debian's package goban-original-games, from where it is installed.
/// Without the package the list is empty.
class ProRecords {
public:
    static constexpr const char* kFolder = "/usr/share/goban";
    /// A record's address is this, its number and ".sgf".
    static constexpr const char* kAddressStart = "/Sgf_UploadFiles/Chongbo/chong";

    explicit ProRecords(Server& server);

    const std::vector<std::filesystem::path>& files() const { return m_files; }
    /// How many of these games the player of that name has won, and how many lost.
    std::pair<int, int> scoreOf(const std::string& name);

private:
    void list(Account& player, const REQ_SV_PROGIBOLIST& request);
    /// The latest first. The files are read when somebody first asks.
    const std::vector<PROGIBOLIST>& games();

    std::vector<std::filesystem::path> m_files; ///< A record's number is its place here.
    std::optional<std::vector<PROGIBOLIST>> m_games;
};

} // namespace server
