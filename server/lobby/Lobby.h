#pragma once

#include "platform_common/MatchBoard.h"
#include "server/games/Rooms.h"

#include <unordered_set>

namespace server {

/// The lists of rooms and users, and who can be asked for a game. Each client is sent what differs from what it was
/// sent before, once at the end of a turn.
class Lobby {
public:
    explicit Lobby(Server& server);

    /// In a room, expected back in one, or playing against the AI.
    bool isBusy(const Account& account) const;
    bool takesInvitations(const Account& account, MatchBoard board) const;
    /// Whether the two are in each other's lobby.
    static bool meet(const Account& one, const Account& other);

private:
    template <class Row>
    using List = std::map<int, Row>; ///< By number.

    struct Visitor {
        bool refusesInvitations[2] = {}; ///< By MatchBoard.
        bool playsAi = false;
        /// What the client has, once it has asked. Those who have been told of the same changes share one list.
        std::shared_ptr<const List<ROOM_MOD_INFO>> rooms;
        std::shared_ptr<const List<SMALLUSERINFO>> users;
    };

    void listRooms(Account& player, const REQ_SV_ALLROOMINFO& request);
    void listUsers(Account& player, const REQ_SV_ALLUSERINFO& request);
    void switchInvitations(Account& player, const MSG_SV_NOINVITE& request);
    void noteAiGame(Account& player, const Frame& frame);
    void sendChanges();

    std::unordered_set<const Account*> busyPlayers() const;
    List<ROOM_MOD_INFO> roomList() const;
    /// The same for all who are in the viewer's channel.
    List<SMALLUSERINFO> userListFor(const Account& viewer) const;
    SMALLUSERINFO rowOf(const Account& account, bool isBusy) const;

    Accounts& m_accounts;
    Rooms& m_rooms;
    std::map<const Account*, Visitor> m_visitors;
    bool m_mayDiffer = false;
};

} // namespace server
