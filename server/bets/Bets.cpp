/*
 * Takes bets on running games, keeps each betting room's book in step with the moves, and pays out
 * when the game ends. A request to bet goes through bettingRoom and judge to enter, which writes
 * the wager and takes the stake in one transaction before the book in memory changes. Started and
 * moved games drive followSections, and ended ones settleGame. The ledger holds the wagers
 * themselves, while m_books holds the odds and totals of a room's latest game, and
 * room.hasOpenBets says whether there is something to settle.
 */
#include "server/bets/Bets.h"

#include "platform_common/money/BetPayouts.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/SectionBetItem.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/bets/Forecasts.h"
#include "server/bets/Lotto.h"
#include "server/games/GameMessages.h"
#include "server/records/ProRecords.h"
#include "server/shop/Benefits.h"
#include "server/shop/Items.h"
#include "server/shop/Refills.h"

#include <bit>
#include <set>

namespace server {
namespace {

/// Until bets that could not be settled, as on a full disk, are tried again.
constexpr double kSettlingPauseSeconds = 5;
// The bounds of the random number that goes to the book with each new section.
constexpr int kSmallestCrowd = 8;
constexpr int kLargestCrowd = 24;

int64_t stakedIn(const std::vector<Wager>& bets) {
    int64_t sum = 0;
    for (const Wager& bet : bets)
        sum += bet.stake;
    return sum;
}

std::vector<int> itemsOf(int flags) {
    return SBItem()->GetItemCodeListFromFlags(flags);
}

/// A bet takes one plus item and one protect item at most.
bool goTogether(int flags) {
    const std::vector<int> items = itemsOf(flags);
    // A set bit without an item behind it makes the two counts differ: three bits but two codes
    // means refusal. No flags at all gives zero on both sides and passes.
    return std::ssize(items) == std::popcount(static_cast<unsigned>(flags)) &&
           std::ranges::count_if(items, SectionBetItem::IsPlusItem) <= 1 &&
           std::ranges::count_if(items, SectionBetItem::IsProtectItem) <= 1;
}

// Reads the section from room.billing, so followSections has to update that before it sends this.
Frame sectionNews(const Room& room) {
    BETROOM_INFO betting{};
    betting.roomNum = room.number;
    betting.bettingValue = 1;
    betting.bettingOption = static_cast<uint8_t>(room.billing.section);
    betting.isLiveMatch = room.billing.isLiveMatch;
    betting.matchKind = static_cast<uint8_t>(room.billing.matchKind);
    return {MsgId::RES_TO_SERVER_SEND_BETROOM_INFO, recordBytes(betting)};
}

std::string playersOf(const Wager& wager) {
    return wager.black + " vs " + wager.white;
}

/// How a sentence about these settled bets ends.
std::string outcomeOf(const std::vector<Wager>& bets) {
    int64_t paid = 0;
    for (const Wager& bet : bets)
        paid += bet.payout;
    const auto count = [&](BetResult result) { return std::ranges::count(bets, result, &Wager::result); };
    const std::string gold = goldText(paid);
    // A single winning bet decides the wording, even if bets in other sections lost, and the sum
    // covers them all.
    if (count(BetResult::Won) > 0)
        return "paid " + gold + ".";
    // Without a winner among them, one lost bet outweighs cancelled ones. A lost bet can still
    // have paid something through a protect item, hence the second half of the sentence.
    return (count(BetResult::Lost) > 0 ? "lost" : "were cancelled") +
           (paid > 0 ? "; " + gold + " came back." : ".");
}

void tellOfClosedSide(const Account& player, int colour) {
    const std::string name = colour == STONE_BLACK ? "Black" : "White";
    player.send(newsMessage("No bets on " + name + " for now: its chances have risen since this round began."));
}

} // namespace

Bets::Bets(Server& server)
    : m_server(server), m_accounts(server.service<Accounts>()), m_items(server.service<Items>()),
      m_rooms(server.service<Rooms>()), m_ledger(server.service<Ledger>()),
      m_forecasts(server.service<Forecasts>()), m_lotto(server.service<Lotto>()) {
    server.store().define(
        "CREATE TABLE IF NOT EXISTS missed_payouts (account INTEGER REFERENCES accounts ON DELETE "
        "CASCADE, text TEXT); CREATE INDEX IF NOT EXISTS missed_payouts_of_account ON missed_payouts (account)");
    // Bets still open at start belong to games that ended with the last run, so they are cancelled
    // and refunded. The table above must exist by now, because bettors without a session are told
    // through it.
    server.store().transaction(
        [this] { settle(m_ledger.open(Wager::Kind::Bet), [](const Wager&) { return BetResult::Void; }); });

    server.on(this, &Bets::check);
    server.on(this, &Bets::place, From::Members);
    server.on(this, &Bets::listOwnBets);
    server.on(this, &Bets::tellMissedPayouts, From::Members);
    server.on<REQ_BETTING_BASIC_INFO>([this](Account& player, const auto& request) {
        if (const Room* room = bettingRoom(player, request.room_num()))
            sendTotals(player, *room, totalsOf(*room));
    });

    Games& games = server.service<Games>();
    // The old book goes first; otherwise the new game would carry on from the section and totals
    // of the game before it.
    games.started.subscribe([this](Game& game) {
        m_books.erase(&game.room());
        followSections(game.room());
    });
    games.moved.subscribe([this](Game& game) { followSections(game.room()); });
    games.ended.subscribe([this](Game& game) { settleGame(game); });
    // Looks with contains, as the index operator would create a book for a room that takes no
    // bets.
    m_rooms.entered.subscribe([this](Room& room, Account& player) {
        if (m_books.contains(&room))
            sendState(player, room, totalsOf(room));
    });
    // Both maps are keyed by the room's address, so neither may keep an entry once the room is
    // gone. The timer in m_unsettled also refers to the room's game.
    m_rooms.closing.subscribe([this](Room& room) {
        m_books.erase(&room);
        m_unsettled.erase(&room);
    });
    server.service<SignIn>().signingIn.subscribe([this](Account& player) { remindOfOpenBets(player); });
    // Stakes in open bets have already left the balance, so a player may look poorer than the
    // outcome will show. The refill is refused until those bets are settled.
    server.service<Refills>().asking.subscribe(
        [this](const Account& player, std::optional<RefillRefusal>& refusal) {
            if (!m_ledger.openOf(player, Wager::Kind::Bet).empty())
                refusal = kRefillWithBet;
        });
}

// Betting

Room* Bets::bettingRoom(const Account& player, int number) {
    // Handlers go through this before they index m_books, so a room number sent by a client cannot
    // create a book there.
    Room* room = m_rooms.find(number);
    return room && room->holds(player) && m_books.contains(room) ? room : nullptr;
}

// Goes by the move count and not by the book. The room must have a game.
bool Bets::isOpen(const Room& room) const {
    return room.game->phase() == Game::Phase::Playing &&
           GetSectionByTotalMove(room.game->moveCount()) < kBettingClosedSection;
}

// One side can be closed while the other stays open, when its present chance of winning would make
// the book's odds overpay. The room must have a book, or at() throws.
bool Bets::isOpenFor(const Room& room, int colour) const {
    return isOpen(room) && !m_books.at(&room).overpays(colour, m_forecasts.winPercent(room, colour));
}

// Reads the ledger afresh, so the number and sum of the result can serve for the limits and for
// the next ordinal.
std::vector<Wager> Bets::betsIn(const Account& player, const Room& room, int section) const {
    std::vector<Wager> bets = m_ledger.of(player, *room.game, Wager::Kind::Bet);
    std::erase_if(bets, [&](const Wager& bet) { return bet.section != section; });
    return bets;
}

void Bets::check(Account& player, const REQ_SV_MYBET_OK_CHECK& request) {
    RES_SV_MYBET_OK_CHECK answer;
    answer.set_room_num(request.room_num());
    answer.set_where(request.where());
    // Refusal is the starting value, so the early return below already carries the right answer.
    answer.set_ret_flag(kMayNotBet);
    const Room* room = bettingRoom(player, request.room_num());
    if (!room)
        return player.send(answer);

    const Game& game = *room->game;
    const std::vector<Wager> made = betsIn(player, *room, m_books[room].section());
    // Whoever has a bet stays with that side.
    const bool hasOpenSide = made.empty() ? isOpen(*room) : isOpenFor(*room, made.front().colour);
    // Zero means that the player may bet. The number of bets allowed in a section depends on the
    // player's premium code.
    if (hasOpenSide && made.size() < benefitsOf(player.premiumCode).betsPerSection)
        answer.set_ret_flag(0);
    answer.set_ret_color(made.empty() ? STONE_EMPTY : made.front().colour);
    answer.set_bet_money(stakedIn(made));
    if (request.where() == kAskedByOverview)
        answer.set_power_info(recordBytes(BET_POWER_INFO{powerOf(game, STONE_BLACK), powerOf(game, STONE_WHITE)}));
    player.send(answer);
    if (request.where() == kAskedByOverview)
        return m_lotto.offerMore(player, game);
    // Speaks only of a side closed by its odds. When betting is over for both sides, isOpen is
    // false and nothing is said.
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        if (isOpen(*room) && !isOpenFor(*room, colour))
            tellOfClosedSide(player, colour);
    }
}

// The professionals of a replay have played nothing here; theirs is the score of the records.
BET_POWER_INFO::Player Bets::powerOf(const Game& game, eStone colour) const {
    const Account& player = game.player(colour);
    const auto [wins, losses] = game.room().billing.isLiveMatch
                                    ? m_server.service<ProRecords>().scoreOf(player.nickname)
                                    : std::pair<int, int>(player.games.wins, player.games.losses);
    return {static_cast<uint16_t>(wins), static_cast<uint16_t>(losses), {}};
}

// Changes nothing but the answer's limits, which stay as the caller set them if one of the first
// four refusals applies. The order matters: isPlaying comes before the checks that use the game,
// and the colour is checked before odds are looked up for it.
BetAnswer Bets::judge(const Account& player, const Room& room, const S_MY_BET_INFO& bet,
                      BETTING_ERROR_INFO& answer) {
    if (!room.isPlaying())
        return BetAnswer::NoBetsHere;
    // The client names the section it meant. If a move has opened the next one in the meantime,
    // the bet is refused and not carried over to other odds.
    if (!isOpen(room) || bet.section != m_books[&room].section())
        return BetAnswer::SectionClosed;
    if (!isPlayer(bet.colour) || bet.stake <= 0)
        return BetAnswer::BadBet;
    if (!isOpenFor(room, bet.colour))
        return BetAnswer::SideClosed;

    const PremiumInfo& benefits = benefitsOf(player.premiumCode);
    const std::vector<Wager> made = betsIn(player, room, bet.section);
    answer.limit = sectionBetLimitOf(benefits, room.billing.matchKind);
    // With a limit of 1000 and 700 already staked in this section, 300 is left and a bet of 400 is
    // over the limit. What is left never goes below zero, even if the stakes exceed the present
    // limit.
    answer.limitLeft = std::max<int64_t>(answer.limit - stakedIn(made), 0);
    if (made.size() >= benefits.betsPerSection)
        return BetAnswer::BetsUsedUp;
    // The side is fixed for one section only; a bet in a later section may go to the other colour.
    if (!made.empty() && made.front().colour != bet.colour)
        return BetAnswer::OtherSideTaken;
    if (bet.stake > answer.limitLeft)
        return BetAnswer::OverLimit;
    if (bet.stake > player.money().gold)
        return BetAnswer::TooPoor;
    if (!goTogether(bet.itemFlags))
        return BetAnswer::ItemsClash;
    if (!std::ranges::all_of(itemsOf(bet.itemFlags), [&](int item) { return m_items.holds(player, item); }))
        return BetAnswer::ItemNotHeld;
    return BetAnswer::Accepted;
}

void Bets::place(Account& player, const REQ_SV_BETTING_MYBETTING_SEND& request) {
    const auto bet = readRecord<S_MY_BET_INFO>(request.bet_info());
    // Without a readable record there is no room or stake to answer about, so nothing is sent.
    if (!bet)
        return;
    Room* room = bettingRoom(player, bet->roomNum);
    BETTING_ERROR_INFO answer{};
    answer.answer = room ? judge(player, *room, *bet, answer) : BetAnswer::NoBetsHere;
    // Any failure to pay, be it the gold or an item, is reported as TooPoor.
    if (answer.answer == BetAnswer::Accepted && !enter(player, *room, *bet))
        answer.answer = BetAnswer::TooPoor;
    answer.roomNum = bet->roomNum;
    answer.colour = bet->colour;
    answer.section = bet->section;
    answer.stake = bet->stake;
    // Read after enter, so an accepted bet shows the balance without the stake: 1000 less a stake
    // of 300 gives 700.
    answer.money = player.money().gold;

    RES_SV_BETTING_ERROR_INFO message;
    message.set_error_info(recordBytes(answer));
    player.send(message);
    if (answer.answer == BetAnswer::SideClosed)
        tellOfClosedSide(player, bet->colour);
    if (answer.answer != BetAnswer::Accepted)
        return;
    // The bet counts concern the bettor alone, but the new totals go to everyone in the room.
    sendCounts(player, *room);
    const RES_SV_BETTING_BASIC_INFO totals = totalsOf(*room);
    for (const auto& [slot, watcher] : room->users)
        sendTotals(*watcher, *room, totals);
}

bool Bets::enter(Account& player, Room& room, const S_MY_BET_INFO& bet) {
    Book& book = m_books[&room];
    Wager wager = Wager::on(*room.game, player, Wager::Kind::Bet);
    // Counted before the wager is added, so the first bet in a section gets 1 and the second gets
    // 2.
    wager.ordinal = static_cast<int>(betsIn(player, room, bet.section).size()) + 1;
    wager.colour = bet.colour;
    wager.stake = bet.stake;
    wager.itemFlags = bet.itemFlags;
    // The odds are fixed now, before this stake enters the book, and later changes do not touch
    // them.
    wager.rate = book.rate(bet.section, bet.colour);
    // The wager is written before the payment is tried, so a false result has to undo the ledger
    // and lotto entries as well as what was already taken.
    const bool isPaid = m_server.store().transaction([&] {
        m_ledger.add(wager);
        m_lotto.grantFirstEntry(player, *room.game);
        return m_accounts.take(player, {.gold = wager.stake}) &&
               std::ranges::all_of(itemsOf(wager.itemFlags), [&](int item) { return m_items.use(player, item); });
    });
    // The book lives in memory, outside the transaction, and therefore changes only after the
    // payment has succeeded. Ordinal 1 marks a bettor who is new to this section.
    if (isPaid) {
        book.add(wager.colour, wager.stake, wager.ordinal == 1);
        room.hasOpenBets = true;
    }
    return isPaid;
}

void Bets::followSections(Room& room) {
    if (!room.billing.takesBets())
        return;
    Book& book = m_books[&room];
    const int section = std::min(GetSectionByTotalMove(room.game->moveCount()), Book::kSections);
    // The number from the move count is one higher than the book's section, which counts from 0.
    // At 3 with the book at 2 there is nothing to do; at 3 with the book at 1 the next section
    // opens. The cap above stops this at the last section.
    if (section == book.section() + 1)
        return;
    book.openNextSection(m_forecasts.winPercent(room, STONE_BLACK), m_server.random(kSmallestCrowd, kLargestCrowd));
    // Must precede the loop, as sendState passes this number on to the watchers.
    room.billing.section = section;
    const RES_SV_BETTING_BASIC_INFO totals = totalsOf(room);
    for (const auto& [slot, watcher] : room.users)
        sendState(*watcher, room, totals);
}

// Settling

void Bets::settleGame(Game& game) {
    Room& room = game.room();
    // Cleared at the end of a successful settlement, so a further call pays nothing twice.
    if (!room.hasOpenBets)
        return;
    // The retry is set up before the attempt. If the transaction throws, the lines after it are
    // skipped, the timer stays and hasOpenBets remains true, so the same game is tried again.
    m_unsettled[&room] = m_server.timers().after(kSettlingPauseSeconds, [this, &game] { settleGame(game); });
    const Book& book = m_books[&room];
    const int winner = static_cast<int>(game.result().winner);
    m_server.store().transaction([&] {
        settle(m_ledger.openOn(game, Wager::Kind::Bet), [&](const Wager& bet) {
            // A game without a winner voids every bet, while a section that the book cancelled
            // voids just its own.
            const bool isVoid = !isPlayer(winner) || book.isCancelled(bet.section);
            return isVoid ? BetResult::Void : bet.colour == winner ? BetResult::Won : BetResult::Lost;
        });
        // After the bets, as the news take turns.
        if (const auto prize = m_lotto.draw(game, isPlayer(winner) ? book.jackpot() : 0))
            tellIfAway(*m_accounts.byKey(prize->account),
                       "You have won the lotto of " + playersOf(*prize) + ": " + goldText(prize->payout) + ".");
    });
    m_unsettled.erase(&room);
    room.hasOpenBets = false;
}

void Bets::settle(const std::vector<Wager>& bets, const std::function<BetResult(const Wager&)>& resultOf) {
    // Grouping gives a bettor one message per game, however many bets there were. At start the
    // list can span several games.
    std::map<std::pair<int64_t, std::string>, std::vector<Wager>> settledBets; // by account and game
    for (const Wager& bet : bets)
        settledBets[{bet.account, bet.game}].push_back(settle(bet, resultOf(bet)));
    for (const auto& [key, own] : settledBets)
        report(*m_accounts.byKey(key.first), own);
}

Wager Bets::settle(Wager bet, BetResult result) {
    Account& player = *m_accounts.byKey(bet.account);
    bet.result = result;
    // The stake comes back in full, along with one of each item that was used.
    if (result == BetResult::Void) {
        bet.payout = bet.stake;
        for (const int item : itemsOf(bet.itemFlags))
            m_items.give(player, item, 1);
    } else {
        bet.payout = result == BetResult::Won ? wonBetPayout(bet.stake, bet.rate, bet.itemFlags)
                                              : lostBetPayout(bet.stake, bet.itemFlags);
    }
    // Result and payout are filled in by now, as the ledger receives the finished wager.
    m_ledger.close(bet);
    m_accounts.give(player, {.gold = bet.payout});
    settled(player, bet);
    return bet;
}

void Bets::report(const Account& player, const std::vector<Wager>& bets) {
    const std::string text = "Your bets on " + playersOf(bets.front()) + " " + outcomeOf(bets);
    if (tellIfAway(player, text))
        return;
    // Waits for the commit, so that no one hears of a payout that is then rolled back. The text
    // and the game are copied because the list of bets is gone by the time this runs.
    m_server.store().afterCommit([&player, text, game = bets.front().game] {
        BETTING_RESULT_INFO result{};
        result.bettingId.set(Utf8View(game));
        result.money = player.money().gold;
        player.send(Frame(MsgId::RES_BETTING_RESULT_INFO, recordBytes(result)));
        player.send(newsMessage(text)); // as that message changes the balance without a word
    });
}

// Called inside the settling transaction, so the stored text stands or falls with the payout it
// describes.
bool Bets::tellIfAway(const Account& player, const std::string& text) {
    if (!player.session)
        m_server.store().run("INSERT INTO missed_payouts (account, text) VALUES (?, ?)", player.key, text);
    return !player.session;
}

void Bets::tellMissedPayouts(Account& player, const REQ_SV_ALLROOMINFO&) {
    for (const auto& [text] :
         m_server.store().rows<std::string>("SELECT text FROM missed_payouts WHERE account = ?", player.key))
        player.send(newsMessage(text));
    // Deleted once sent, so the next request for the rooms does not repeat the texts.
    m_server.store().run("DELETE FROM missed_payouts WHERE account = ?", player.key);
}

// Telling

void Bets::sendState(const Account& player, const Room& room, const RES_SV_BETTING_BASIC_INFO& totals) {
    if (!player.session)
        return;
    player.send(sectionNews(room));
    sendTotals(player, room, totals);
    if (room.isPlaying()) // a client takes any count for a bet that is still open
        sendCounts(player, room);
}

// Leaves out the player's own number of lotto entries, so one result can serve a whole room.
RES_SV_BETTING_BASIC_INFO Bets::totalsOf(const Room& room) {
    RES_SV_BETTING_BASIC_INFO totals;
    totals.set_room_num(room.number);
    totals.set_basic_info(recordBytes(m_books[&room].record()));
    totals.set_section(m_books[&room].section());
    totals.set_join_lotto_user_count(m_lotto.entrantCount(*room.game));
    return totals;
}

// Takes the totals by value: each watcher's lotto count goes into a copy and does not reach the
// next watcher.
void Bets::sendTotals(const Account& player, const Room& room, RES_SV_BETTING_BASIC_INFO totals) {
    if (!player.session)
        return;
    totals.set_my_join_lotto_count(m_lotto.entryCount(player, *room.game));
    player.send(totals);
}

void Bets::sendCounts(const Account& player, const Room& room) {
    BETCOUNT_INFO counts{};
    counts.roomNum = room.number;
    counts.section = static_cast<uint16_t>(m_books[&room].section());
    // Covers all sections of the game: two bets in section 0 and one in section 2 give 2, 0, 1.
    // Sections are valid indexes because judge accepts only the book's current one.
    for (const Wager& bet : m_ledger.of(player, *room.game, Wager::Kind::Bet))
        ++counts.counts[bet.section];
    MSG_SV_BETCOUNT_INFO message;
    message.set_count_info(recordBytes(counts));
    player.send(message);
}

void Bets::listOwnBets(Account& player, const REQ_BETTING_PLAYER_INFO& request) {
    const Room* room = bettingRoom(player, request.room_num());
    if (!room)
        return;
    // A section without bets, or one that does not exist, gives an empty list, which is still sent
    // with zero count and sum.
    const std::vector<Wager> bets = betsIn(player, *room, request.section());
    std::vector<S_USERBET_LIST> rows;
    for (const Wager& bet : bets) {
        S_USERBET_LIST& row = rows.emplace_back();
        row.userId.set(Utf8View(player.id));
        row.itemFlags = bet.itemFlags;
        row.stake = bet.stake;
        row.colour = static_cast<uint8_t>(bet.colour);
        row.section = static_cast<uint8_t>(bet.section);
    }
    RES_BETTING_PLAYER_INFO answer;
    answer.set_room_num(room->number);
    answer.set_section(request.section());
    answer.set_bet_money(stakedIn(bets));
    answer.set_bet_count(static_cast<int>(rows.size()));
    answer.set_bet_list(recordBytes(rows));
    player.send(answer);
}

void Bets::remindOfOpenBets(const Account& player) {
    std::set<std::string> games;
    for (const Wager& bet : m_ledger.openOf(player, Wager::Kind::Bet)) {
        // Three open bets on one game lead to a single reminder, as insert reports the second and
        // third as already there.
        if (!games.insert(bet.game).second)
            continue;
        RES_BETTING_PLAYER_ALL_INFO reminder;
        reminder.set_room_num(bet.room);
        reminder.set_identify(wireText(bet.game));
        player.send(reminder);
    }
}

} // namespace server
