/*
 * Answers a player's requests for past wagers and money games with packed rows. Bets and lotto
 * entries come from the ledger a page at a time, through one shared path: wagerRows picks the page
 * and betRow or lottoRow fills in what differs between the two kinds. Both kinds are listed
 * separately for the nine-dan and the professional class, in a single answer. Money games come
 * from the game archive instead and have no pages. Nothing here changes the ledger or the archive.
 */
#include "server/bets/BetRecords.h"

#include "server/bets/Ledger.h"
#include "server/games/GameArchive.h"

namespace server {
namespace {

// The limit handed to the archive for one answer.
constexpr int kMostMoneyGames = 100;
/// A client explains the payout as stake times odds, also that of a cancelled bet.
constexpr int kStakeReturnedRate = 100;

/// What the rows of both kinds of wager have in common. The game can be watched from the player's own channel.
template <class Row>
Row wagerRow(const Wager& wager, const Account& player) {
    // Starts zeroed, so fields that neither this function nor its caller fills go out as zero.
    Row row{};
    row.time = calendarTime(wager.time);
    row.playerNickname[0].set(Utf8View(wager.black));
    row.playerNickname[1].set(Utf8View(wager.white));
    row.result = wager.result;
    row.payout = wager.payout;
    row.channelGroup = static_cast<uint8_t>(player.channel.group);
    row.channel = static_cast<uint8_t>(player.channel.number);
    row.roomNum = static_cast<uint16_t>(wager.room);
    return row;
}

S_FINALBET_INFO betRow(const Wager& bet, const Account& player) {
    auto row = wagerRow<S_FINALBET_INFO>(bet, player);
    row.colour = static_cast<uint8_t>(bet.colour);
    // Sections are kept from 0 and shown from 1, so section 0 appears as 1. The ordinal already
    // starts at 1.
    row.detail[0] = static_cast<uint8_t>(bet.section + 1);
    row.detail[1] = static_cast<uint8_t>(bet.ordinal);
    row.itemFlags = bet.itemFlags;
    row.stake = bet.stake;
    // Rates are in hundredths. A cancelled bet of 500 is shown at 100, and 500 times 1.00 is the
    // 500 that was paid back, whatever odds it was made at.
    row.rateHundredths = bet.result == BetResult::Void ? kStakeReturnedRate : bet.rate;
    return row;
}

S_JOIN_LOTTO_INFO lottoRow(const Wager& entry, const Account& player) {
    auto row = wagerRow<S_JOIN_LOTTO_INFO>(entry, player);
    // Here the ordinal comes first and the section second, the reverse of the detail fields in
    // betRow.
    row.firstNumber = entry.ordinal;
    row.secondNumber = static_cast<uint8_t>(entry.section + 1);
    row.textChoice = entry.stake > 0;
    return row;
}

/// A page of one list, if it is among those wanted.
template <class Row>
std::vector<Row> wagerRows(const Ledger& ledger, const Account& player, Wager::Kind kind, GameClass gameClass,
                           int wantedClasses, int page, Row (*rowOf)(const Wager&, const Account&)) {
    std::vector<Row> rows;
    // The game classes serve as bits of the client's mask. A class that is not asked for gives an
    // empty list, and so a count of zero, without a query.
    if (wantedClasses & static_cast<int>(gameClass)) {
        // Pages count from 1, and zero or a negative number is read as page 1. Page 3 skips two
        // pages' worth of rows. The 64-bit one makes the whole product 64-bit, so a huge page
        // number does not overflow an int.
        const int64_t skipped = (std::max(page, 1) - int64_t{1}) * kWagersPerPage;
        for (const Wager& wager : ledger.page(player, kind, gameClass, skipped, kWagersPerPage))
            rows.push_back(rowOf(wager, player));
    }
    return rows;
}

} // namespace

BetRecords::BetRecords(Server& server)
    : m_ledger(server.service<Ledger>()), m_archive(server.service<GameArchive>()) {
    server.on(this, &BetRecords::listBets);
    server.on(this, &BetRecords::listLottoEntries);
    server.on(this, &BetRecords::listMoneyGames);
}

void BetRecords::listBets(Account& player, const REQ_SV_FINALBET_INFO& request) {
    const auto rowsOf = [&](GameClass gameClass) {
        return wagerRows(m_ledger, player, Wager::Kind::Bet, gameClass, request.betinfo_flag(), request.page_num(),
                         betRow);
    };
    // The one page number applies to both classes: page 2 brings the second page of each, and
    // either may be empty while the other is not.
    const auto nineDan = rowsOf(GameClass::NineDan), professional = rowsOf(GameClass::Professional);
    RES_SV_FINALBET_INFO answer;
    answer.set_bet_info_count(static_cast<int>(nineDan.size()));
    answer.set_bet_info_9dan(recordBytes(nineDan));
    answer.set_bet_info_count_pro(static_cast<int>(professional.size()));
    answer.set_bet_info_pro(recordBytes(professional));
    player.send(answer);
}

// Works as listBets does, but on the ledger's lotto entries and with this request's own mask.
void BetRecords::listLottoEntries(Account& player, const REQ_SV_JOIN_LOTTO_INFO& request) {
    const auto rowsOf = [&](GameClass gameClass) {
        return wagerRows(m_ledger, player, Wager::Kind::LottoEntry, gameClass, request.info_flag(),
                         request.page_num(), lottoRow);
    };
    const auto nineDan = rowsOf(GameClass::NineDan), professional = rowsOf(GameClass::Professional);
    RES_SV_JOIN_LOTTO_INFO answer;
    answer.set_join_lotto_info_count(static_cast<int>(nineDan.size()));
    answer.set_join_lotto_info_9dan(recordBytes(nineDan));
    answer.set_join_lotto_info_count_pro(static_cast<int>(professional.size()));
    answer.set_join_lotto_info_pro(recordBytes(professional));
    player.send(answer);
}

void BetRecords::listMoneyGames(Account& player, const REQ_SV_FINALBATTLEBET_INFO& request) {
    std::vector<S_FINALBATTLE_INFO> rows;
    for (const KeptGame& game : m_archive.moneyGamesOf(player, request.line_num(), kMostMoneyGames)) {
        // The reference is used only until the next row is added, which may move the vector's
        // contents.
        S_FINALBATTLE_INFO& row = rows.emplace_back();
        row.time = calendarTime(game.endTime);
        row.playerId[0].set(Utf8View(game.black.id));
        row.playerId[1].set(Utf8View(game.white.id));
        row.playerNickname[0].set(Utf8View(game.black.nickname));
        row.playerNickname[1].set(Utf8View(game.white.nickname));
        row.winner = static_cast<uint8_t>(game.result.winner);
        row.stake = game.stake;
        row.boardLines = game.lines;
    }
    RES_SV_FINALBATTLEBET_INFO answer;
    // A player without such games still gets an answer, with a count of zero and no rows.
    answer.set_bat_info_count(static_cast<int>(rows.size()));
    answer.set_final_battle_info_list(recordBytes(rows));
    player.send(answer);
}

} // namespace server
