#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

/// The master server: it tells a client where the game server is.
class Master {
public:
    explicit Master(Server& server);

private:
    void nameGameServer(Session& session, const REQ_MS_DESTSERVERINFO& request);

    Server& m_server;
};

} // namespace server
