#pragma once

#include "server/community/Buddies.h"

#include <array>
#include <map>

namespace server {

class Rooms;

/// One-to-one chats. A player has one at a time, and none at the board. Nothing of them is kept. A house player
/// accepts at once, and answers as a computer does.
class Chats {
public:
    explicit Chats(Server& server);

private:
    /// Whoever asked comes first.
    using Pair = std::array<Account*, 2>;

    void ask(Account& player, const REQ_CM_CHATTING_TO_GAMESERVER& request);
    void accept(Account& player, const RES_CM_CHATTING_YES& answer);
    void decline(Account& player, const MSG_CM_ERROR_TO_COMMUNITYSERVER& refusal);
    void say(Account& player, const REQ_CM_CHATTING_SEND& request);

    /// As one of the two players, also before and after the game.
    bool isAtBoard(const Account& player);
    /// Whether that question was still open. It is answered now.
    bool settle(const Pair& pair);
    void start(const Pair& pair);
    void relay(int index, int place, std::u16string_view text);
    /// Ends what chat the player has, and what the player has asked for.
    void withdraw(const Account& player);
    /// Ends the player's chat, if there is one, and tells the partner.
    void leave(const Account& player);
    std::map<int, Pair>::iterator chatOf(const Account& player);
    Account* named(std::string_view userRecord) const;

    Accounts& m_accounts;
    Buddies& m_buddies;
    Rooms& m_rooms;
    std::map<Pair, double> m_requests; ///< Unanswered, with the time of the question.
    /// With the time of the "No". It holds for a while, unless that player asks in turn.
    std::map<Pair, double> m_declined;
    std::map<int, Pair> m_chats;
    int m_lastIndex = 0;
};

} // namespace server
