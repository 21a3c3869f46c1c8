#pragma once

#include "platform_common/Protocol.h"

#include <cstdint>
#include <string>

namespace server {

struct Options {
    /// Where everything listens: an address of 127.0.0.0/8.
    std::string address = "127.0.0.1";
    /// The port of the client's base address; 0 takes any free one.
    uint16_t webPort = kWebPort;
    /// The SQLite file; with none, nothing lasts.
    std::string database = {};
    /// The folder of the game's built data files, for the tables that client and server share.
    std::string gameData = {};
    uint32_t seed = 1;
    /// Whether a house player invites a person who has been sitting in the lobby for a while.
    bool houseInvites = false;
};

} // namespace server
