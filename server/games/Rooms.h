#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"
#include "server/games/Room.h"

namespace server {

class Accounts;

/// The open rooms and who is in them. A player is in one room at most. A room closes by itself once it has neither
/// people nor a running game.
class Rooms {
public:
    explicit Rooms(Server& server);

    /// Somebody has come in and has been sent the users; the board follows before other services hear of it.
    News<Room&, Account&> entered;
    /// Somebody who is in it wants the board and the clocks of now. In byo-yomi all who watch do, after most moves.
    News<Room&, Account&> lookedAgain;
    /// Somebody has asked to leave, and is still there.
    News<Room&, Account&> leaving;
    /// Somebody is gone, by choice or with the connection.
    News<Room&, Account&> left;
    /// What the lobby shows of the rooms, or of who is in one, may be different now.
    News<> changed;
    News<Room&> closing;

    /// With both of them in it. Telling them is the caller's part.
    Room& open(Account& owner, Account& opponent);

    std::map<int, Room>& all() { return m_rooms; }
    /// These give null when there is none.
    Room* find(int number);
    Room* roomOf(const Account& account);
    /// Where the account's game is running, even while the player is not there.
    Room* gameRoomOf(const Account& account);
    /// Whether a person's game is running, even while the player is not there.
    bool isAnybodyPlaying() const;

private:
    void enter(Account& player, const REQ_SV_ENTERROOM& request);
    void listUsers(Account& player, const REQ_SV_ALLROOMUSERINFO& request);
    void leave(Account& player, const REQ_SV_OUTROOM& request);
    void nameUnfinishedGame(const Account& player);

    void add(Room& room, Account& user, int slot);
    void remove(Account& user);
    void closeIdleRooms();
    RoomUserEntry entryOf(int slot, const Account& user) const;

    Accounts& m_accounts;
    std::map<int, Room> m_rooms;
    int m_lastNumber = 0;
};

} // namespace server
