#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class GameArchive;
class Ledger;

/// A player's three lists: bets, lotto entries, and games that were played for a stake.
class BetRecords {
public:
    explicit BetRecords(Server& server);

private:
    void listBets(Account& player, const REQ_SV_FINALBET_INFO& request);
    void listLottoEntries(Account& player, const REQ_SV_JOIN_LOTTO_INFO& request);
    void listMoneyGames(Account& player, const REQ_SV_FINALBATTLEBET_INFO& request);

    const Ledger& m_ledger;
    const GameArchive& m_archive;
};

} // namespace server
