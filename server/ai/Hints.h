#pragma once

#include "platform_common/AIMessageCodes.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"
#include "server/engine/Engine.h"

#include <map>

namespace server {

class AIGames;
class Accounts;
class Items;
class Receipts;
class Rooms;

/// The engine's best move for a player who is to move, online or against the AI. It costs a hint item or diamonds,
/// and only when there is a stone to show. Whoever moves before it is there needs none.
class Hints {
public:
    explicit Hints(Server& server);

private:
    void ask(Account& player, const REQ_SV_AI_STROKE& request);
    void answer(Account& player, const REQ_SV_AI_STROKE& request, const Position& asked, const Choice& choice);
    /// Nothing unless it is the player's turn in that room.
    std::optional<Position> positionOf(const Account& player, int roomNum) const;
    bool canPay(const Account& player, bool useMoney) const;
    bool charge(Account& player, bool useMoney, const Position& position);
    bool isOwed(const Account& player, const Position& position) const;

    Engine& m_engine;
    Accounts& m_accounts;
    Items& m_items;
    Receipts& m_receipts;
    Rooms& m_rooms;
    AIGames& m_aiGames;
    std::map<const Account*, Engine::Question> m_thinking;
    std::map<const Account*, int> m_usedOnline; ///< In the player's present game.
};

} // namespace server
