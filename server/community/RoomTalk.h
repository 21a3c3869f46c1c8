#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

#include <string>

namespace server {

class Rooms;

/// The chat of the rooms, and what players tell the administrators. There are none here, so reports and calls are
/// written down in the table `reports`, for whoever runs the server.
class RoomTalk {
public:
    explicit RoomTalk(Server& server);

private:
    void say(Account& player, const MSG_SV_ROOM_CHATDATA& line);
    void reportGame(Account& player, const REQ_SV_GIBO112& report);
    void reportUser(Account& player, const REQ_SV_BADUSER& report);
    void callAdministrator(Account& player, const REQ_CM_CALL_ADMIN_TO_GAMESERVER& call);

    /// `subject` is a game's identity or a user's id.
    void writeDown(const Account& reporter, const std::string& kind, const std::string& subject,
                   const std::string& reason, const std::string& evidence = {});

    Store& m_store;
    Rooms& m_rooms;
};

} // namespace server
