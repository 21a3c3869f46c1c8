#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class GameArchive;

/// Lists a player's finished games, and hands their records to those who played them.
class OwnRecords {
public:
    explicit OwnRecords(Server& server);

private:
    void list(Account& player, const REQ_SV_GIBOLIST& request);
    void fetch(Account& player, const REQ_SV_GIBOLIST_DOWN& request);

    const GameArchive& m_archive;
};

} // namespace server
