#pragma once

#include "platform_common/records/SectionBetRecords.h"
#include "server/bets/Book.h"
#include "server/bets/Ledger.h"
#include "server/games/Games.h"

namespace server {

class Forecasts;
class Items;
class Lotto;

/// The watchers' bets on a game's winner, section by section. A stake is taken when the bet is made. A bet that
/// wins pays the stake times its odds, and the face value of its plus item on top; one that loses pays what its
/// protect item covers. Stake and items come back from a cancelled section, from a game without a winner, and from
/// one that the server did not live to finish.
class Bets {
public:
    explicit Bets(Server& server);

    /// Inside the transaction that pays it.
    Event<Account&, const Wager&> settled;

private:
    void check(Account& player, const REQ_SV_MYBET_OK_CHECK& request);
    void place(Account& player, const REQ_SV_BETTING_MYBETTING_SEND& request);
    void listOwnBets(Account& player, const REQ_BETTING_PLAYER_INFO& request);
    BET_POWER_INFO::Player powerOf(const Game& game, eStone colour) const;
    /// Fills in the limit and what is left of it.
    BetAnswer judge(const Account& player, const Room& room, const S_MY_BET_INFO& bet, BETTING_ERROR_INFO& answer);
    bool enter(Account& player, Room& room, const S_MY_BET_INFO& bet);

    void followSections(Room& room);
    void settleGame(Game& game);
    /// Inside a transaction. The bettors are told of it, also if they are away.
    void settle(const std::vector<Wager>& bets, const std::function<BetResult(const Wager&)>& resultOf);
    Wager settle(Wager bet, BetResult result);
    void report(const Account& player, const std::vector<Wager>& bets);
    /// Whoever is away reads it at the next sign-in. False for a player who is there, and is told nothing here.
    bool tellIfAway(const Account& player, const std::string& text);
    /// To a client that comes into the lobby, which asks for the rooms.
    void tellMissedPayouts(Account& player, const REQ_SV_ALLROOMINFO& request);

    /// The room of that number, if the player is in it and it has a book.
    Room* bettingRoom(const Account& player, int number);
    bool isOpen(const Room& room) const;
    bool isOpenFor(const Room& room, int colour) const;
    std::vector<Wager> betsIn(const Account& player, const Room& room, int section) const;
    /// As everybody in the room is told them.
    RES_SV_BETTING_BASIC_INFO totalsOf(const Room& room);
    void sendState(const Account& player, const Room& room, const RES_SV_BETTING_BASIC_INFO& totals);
    /// With the player's own part.
    void sendTotals(const Account& player, const Room& room, RES_SV_BETTING_BASIC_INFO totals);
    void sendCounts(const Account& player, const Room& room);
    void remindOfOpenBets(const Account& player);

    Server& m_server;
    Accounts& m_accounts;
    Items& m_items;
    Rooms& m_rooms;
    Ledger& m_ledger;
    Forecasts& m_forecasts;
    Lotto& m_lotto;
    std::map<const Room*, Book> m_books;      ///< Of each room's latest game.
    std::map<const Room*, Timer> m_unsettled; ///< The next attempt to settle the bets on it.
};

} // namespace server
