#pragma once

namespace server {

class Server;

/// Makes a bare server the practice server.
void startServices(Server& server);

} // namespace server
