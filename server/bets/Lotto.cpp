/*
 * Runs the lotto on top of the ledger, where each entry is a wager numbered by its ordinal within
 * the player's entries for that game. The first is granted free, later ones cost diamonds, and
 * offerMore and buyEntry tell the player the new counts. At the end draw either refunds the
 * entries or settles them all and pays one winner, and announces the result once the transaction
 * has committed. Entries found open at construction are refunded.
 */
#include "server/bets/Lotto.h"

#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/Prices.h"
#include "platform_common/records/SectionBetRecords.h"
#include "server/accounts/Accounts.h"
#include "server/house/HousePlayers.h"

#include <set>

namespace server {

Lotto::Lotto(Server& server)
    : m_server(server), m_accounts(server.service<Accounts>()), m_rooms(server.service<Rooms>()),
      m_ledger(server.service<Ledger>()) {
    // One transaction covers all the refunds, so an entry is not marked void without its diamonds
    // being returned.
    server.store().transaction([this] { refund(m_ledger.open(Wager::Kind::LottoEntry)); });
    server.on(this, &Lotto::buyEntry, From::Members);
}

int Lotto::entryCount(const Account& player, const Game& game) const {
    return static_cast<int>(m_ledger.of(player, game, Wager::Kind::LottoEntry).size());
}

int Lotto::entrantCount(const Game& game) const {
    // Counts people, not entries: everyone who takes part has just one entry with ordinal 1. Three
    // players with five entries between them make 23 with the house's 20.
    const auto people = std::ranges::count(m_ledger.openOn(game, Wager::Kind::LottoEntry), 1, &Wager::ordinal);
    return kHouseEntries + static_cast<int>(people);
}

void Lotto::grantFirstEntry(const Account& player, const Game& game) {
    // Makes repeated calls harmless, so a later bet on the same game earns nothing more.
    if (entryCount(player, game) > 0)
        return;
    // The stake stays 0, so a refund of this entry returns no diamonds.
    Wager entry = Wager::on(game, player, Wager::Kind::LottoEntry);
    entry.ordinal = 1;
    m_ledger.add(entry);
}

void Lotto::offerMore(const Account& player, const Game& game) {
    const int count = entryCount(player, game);
    constexpr int kMovesBetweenBanners = 50;
    const int moves = game.moveCount();
    // The second part changes when the game passes a multiple of 50 moves: 49 / 50 gives 0 and 50
    // / 50 gives 1.
    const std::pair occasion(game.room().gameIdentity(),
                             GetSectionByTotalMove(moves) + moves / kMovesBetweenBanners);
    // The exchange comes last so that an occasion is used up only when the count is really sent. A
    // player who gets a first entry later in the same section is still told.
    if (!game.isOver() && count > 0 && count < kMostLottoEntries &&
        std::exchange(m_lastOffers[&player], occasion) != occasion)
        sendCount(player, game);
}

// A client takes every answer for a success, so a refusal is silence.
void Lotto::buyEntry(Account& player, const REQ_SV_JOIN_STEPBET_LOTTO& request) {
    const Room* room = m_rooms.find(request.rnum());
    if (!room || !room->isPlaying())
        return;
    Wager entry = Wager::on(*room->game, player, Wager::Kind::LottoEntry);
    entry.ordinal = entryCount(player, *room->game) + 1;
    entry.stake = kLottoEntryDiamonds;
    // Ordinal 1 means that the player has no entry yet, and the first one can only be granted, not
    // bought.
    if (entry.ordinal == 1 || entry.ordinal > kMostLottoEntries)
        return;
    // The row and the payment share a transaction, whose outcome is whether the diamonds could be
    // taken.
    const bool isPaid = m_server.store().transaction([&] {
        m_ledger.add(entry);
        return m_accounts.take(player, {.diamonds = entry.stake});
    });
    if (isPaid)
        sendCount(player, *room->game);
}

void Lotto::sendCount(const Account& player, const Game& game) const {
    RES_SV_JOIN_STEPBET_LOTTO count;
    count.set_rnum(game.room().number);
    count.set_ret(entryCount(player, game));
    count.set_total_join_count(entrantCount(game));
    player.send(count);
}

void Lotto::refund(std::vector<Wager> entries) {
    for (Wager& entry : entries) {
        entry.result = BetResult::Void;
        m_ledger.close(entry);
        m_accounts.give(*m_accounts.byKey(entry.account), {.diamonds = entry.stake});
    }
}

std::optional<Wager> Lotto::draw(const Game& game, int64_t jackpot) {
    std::vector<Wager> entries = m_ledger.openOn(game, Wager::Kind::LottoEntry);
    if (jackpot <= 0) {
        refund(entries);
        return std::nullopt;
    }
    // The players' entries take the first numbers and the house the 20 after them. With 5 entries
    // the draw runs from 0 to 24, and 5 to 24 fall to the house.
    const int drawn = m_server.random(0, static_cast<int>(entries.size()) + kHouseEntries - 1);
    const auto& clubs = m_server.service<HousePlayers>().clubs();
    // A house player is the winner unless the loop below finds a player's entry at the drawn
    // place. The remainder maps any number onto a club.
    Account* winner = clubs[drawn % clubs.size()].reluctant;
    for (int place = 0; place < std::ssize(entries); ++place) {
        Wager& entry = entries[place];
        entry.result = place == drawn ? BetResult::Won : BetResult::Lost;
        entry.payout = place == drawn ? jackpot : 0;
        m_ledger.close(entry);
        if (place == drawn)
            winner = m_accounts.byKey(entry.account);
    }
    m_accounts.give(*winner, {.gold = jackpot});
    // Waits for the commit so that nobody hears of a draw that was not stored. The entries are
    // copied into the callback but the game is held by reference, so it must still exist then.
    m_server.store().afterCommit([this, &game, winner, entries] { announce(game, *winner, entries); });
    return drawn < std::ssize(entries) ? std::optional(entries[drawn]) : std::nullopt;
}

void Lotto::announce(const Game& game, const Account& winner, const std::vector<Wager>& entries) {
    // A client shows these ids as they stand, so they are the names that the players go by.
    BETTING_LOTTO_INFO win{};
    win.winnerId.set(Utf8View(winner.nickname));
    win.winnerCode.set(Utf8View(winner.code));
    win.money = winner.money().gold;
    win.channelGroup = static_cast<uint16_t>(winner.channel.group);
    win.channel = static_cast<uint16_t>(winner.channel.number);
    win.playerId[0].set(Utf8View(game.player(STONE_BLACK).nickname));
    win.playerId[1].set(Utf8View(game.player(STONE_WHITE).nickname));
    PROTO_MSG_BETEVENT_LOTTO_OK news;
    news.set_lotto_info(recordBytes(win));
    // A set, so that somebody who is in the room and also holds several entries gets the news
    // once.
    std::set<const Account*> audience;
    for (const auto& [slot, user] : game.room().users)
        audience.insert(user);
    // Adds those who hold entries but have left the room.
    for (const Wager& entry : entries)
        audience.insert(m_accounts.byKey(entry.account));
    for (const Account* account : audience) {
        // For a winner on the way to another channel, `Bets` has kept a line of its own.
        if (account != &winner || account->session)
            account->send(news);
    }
}

} // namespace server
