/*
 * Brings the players' requests to their games and settles the games that have ended. A request
 * passes through onRequest, which finds the player's room, game and colour before a handler sees
 * it. A game begins with start, which checks nothing itself, so canStart should be asked first.
 * When it ends, settle works out the Outcome and, if it counts, archives the game, moves gold and
 * updates standings in one store transaction. The room hears the result only after the commit, or
 * hears of a void game after a rollback.
 */
#include "server/games/Games.h"

#include "platform_common/RoomCodes.h"
#include "rules/Rank.h"
#include "server/accounts/Accounts.h"
#include "server/games/GameArchive.h"
#include "server/games/GameMessages.h"
#include "server/games/Outcome.h"
#include "server/shop/Benefits.h"
#include "server/shop/Refills.h"

namespace server {
namespace {

// When the game takes up the request, nothing is sent from here. A refusal is made to look like
// the opponent's own "no".
void askToCount(Game& game, int colour, const REQ_SV_ZURIV_MARKDEAD&) {
    // The client has given up its turn and waits for an answer, whatever it is. An absent opponent's return gives
    // the turn back by itself.
    if (!game.askToCount(colour) && game.isTurnOf(colour) && !game.isAbsent(opponentOf(colour)))
        game.player(colour).send(countAnswerMessage(game, opponentOf(colour), false));
}

Frame rankMessage(const Room& room, const Account& player, int rank) {
    SPECIALMESS news{};
    news.nickname.set(Utf8View(player.nickname));
    news.rank = rank;
    // Compares with the rank that the account still has, so this must be built before the new
    // standing is applied.
    news.kind = rank > player.rank ? SPECIALMESS::kPromoted : SPECIALMESS::kDemoted;
    MSG_SV_ZURIV_SPECIALMSG message;
    message.set_room_num(room.number);
    message.set_bdspecial(recordBytes(news));
    return completeFrame(message);
}

} // namespace

// Requests from someone who has no room, whose room has no game, or who only watches are dropped
// without an answer. The colour comes from the game, never from the request.
template <class Request>
void Games::onRequest(std::function<void(Game&, int, const Request&)> act) {
    m_server.on<Request>([this, act](Account& player, const Request& request) {
        const Room* room = m_rooms.roomOf(player);
        if (room && room->game && isPlayer(room->game->colourOf(player)))
            act(*room->game, room->game->colourOf(player), request);
    });
}

Games::Games(Server& server)
    : m_server(server), m_accounts(server.service<Accounts>()), m_rooms(server.service<Rooms>()),
      m_archive(server.service<GameArchive>()) {
    onRequest<REQ_SV_ZURIV_MOVE>(std::bind_front(&Games::playStone, this));
    onRequest<REQ_SV_ZURIV_MARKDEAD>(askToCount);
    onRequest<REQ_SV_ZURIV_PASS>([](Game& game, int colour, const auto&) { game.pass(colour); });
    onRequest<REQ_SV_ZURIV_FOLD>([](Game& game, int colour, const auto&) { game.resign(colour); });
    onRequest<REQ_SV_ZURIV_DRAW>([](Game& game, int colour, const auto&) { game.offerDraw(colour); });
    onRequest<REQ_SV_ZURIV_PAUSEGAME>([](Game& game, int colour, const auto&) { game.stopWaiting(colour); });
    onRequest<REQ_SV_ZURIV_MARKDEADOK>(
        [](Game& game, int colour, const auto& answer) { game.answerCount(colour, answer.is_allow()); });
    onRequest<REQ_SV_ZURIV_DRAWOK>(
        [](Game& game, int colour, const auto& answer) { game.answerDraw(colour, answer.is_allow()); });
    // No undo is granted: the refusal goes straight back and the opponent is not asked.
    onRequest<REQ_SV_ZURIV_UNDO>(
        [](Game& game, int colour, const auto&) { game.player(colour).send(refusedUndoMessage(game, colour)); });

    m_rooms.entered.subscribe([this](Room& room, Account& user) { showBoard(room, user); });
    m_rooms.lookedAgain.subscribe([this](const Room& room, const Account& user) {
        if (room.game)
            user.send(boardMessage(*room.game, m_accounts));
    });
    // Here and in the next handler the colour is passed on unchecked, so abandon and leave are
    // also called for onlookers.
    m_rooms.leaving.subscribe([](Room& room, Account& user) {
        if (room.game)
            room.game->abandon(room.game->colourOf(user));
    });
    m_rooms.left.subscribe([](Room& room, Account& user) {
        if (room.game)
            room.game->leave(room.game->colourOf(user));
    });
    // The refusal is set only for a player with a game; otherwise it is left as an earlier
    // subscriber may have set it.
    server.service<Refills>().asking.subscribe(
        [this](const Account& player, std::optional<RefillRefusal>& refusal) {
            if (m_rooms.gameRoomOf(player))
                refusal = kRefillWhilePlaying;
        });
    ended.subscribe([this](Game& game) { settle(game); });
}

void Games::playStone(Game& game, int colour, const REQ_SV_ZURIV_MOVE& request) {
    // A record of the wrong size, one without a stone and a move that the game rejects all end in
    // the same refusal. Of the stone only the point is used; the colour is that of the player's
    // seat.
    const auto move = readExactRecord<BDSENDTURN>(request.bst());
    const auto stone = move ? move->stone() : std::nullopt;
    if (stone && game.play(colour, {stone->x, stone->y}))
        return;
    game.player(colour).send(refusedStoneMessage(game, colour));
    // Off turn that takes no stone back: the client has moved on a board that was no longer this one.
    if (!game.isTurnOf(colour))
        game.player(colour).send(boardMessage(game, m_accounts));
}

// Both seats must point to an account, even if its player has left the room. The check stops at
// the first seat with a hindrance, and whoever is still there is told of that one alone.
bool Games::canStart(const Room& room, const Terms& terms) const {
    for (const Account* player : room.seats) {
        if (room.holds(*player) && terms.isAffordableFor(*player))
            continue;
        const int64_t limit = benefitsOf(player->premiumCode).stakeLimit;
        const bool isTooHigh = terms.stake > limit;
        MSG_SV_ZURIV_PLAYNOUSER hindrance;
        // Absence goes before a stake that is too high, and that before too little gold. If a
        // player may stake 3000 at most and the terms say 5000, the flag is kStakeTooHigh and the
        // amount sent is 3000.
        hindrance.set_flag(!room.holds(*player) ? kOpponentHasLeft : isTooHigh ? kStakeTooHigh : kTooPoorToStart);
        hindrance.set_bet_money(isTooHigh ? limit : terms.neededBy(*player));
        for (const Account* seat : room.seats) {
            if (room.holds(*seat))
                seat->send(hindrance);
        }
        return false;
    }
    return true;
}

Game& Games::start(Room& room, Account& black) {
    // This destroys the room's last game, so no reference to it may be used from here on.
    room.game = std::make_unique<Game>(m_server, *this, room, black, *room.opponentOf(black), room.terms);
    // The stake stays set aside until settle puts the amount back to 0.
    for (Account* player : room.seats)
        m_accounts.setAside(*player, room.terms.stake);
    // Goes out before the game starts, so that the clients know the game before they hear of
    // anything that happens in it.
    room.send(startMessage(*room.game, m_accounts));
    m_rooms.changed();
    room.game->start();
    return *room.game;
}

Account& Games::usualBlack(const Room& room) {
    const int difference = gradeOf(room.seats[0]->rank) - gradeOf(room.seats[1]->rank);
    if (difference == 0 || room.terms.isForRating())
        return *room.seats[m_server.random(0, 1)];
    // With grades 5 and 3 in seats 0 and 1 the difference is 2, the comparison gives 1, and the
    // lower grade in seat 1 takes Black.
    return *room.seats[difference > 0];
}

void Games::showBoard(Room& room, Account& user) {
    if (!room.game)
        return;
    Game& game = *room.game;
    // Has to come before the loop below, or players who return could be told of their own absence.
    game.comeBack(game.colourOf(user));
    user.send(boardMessage(game, m_accounts));
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        if (!game.isOver() && game.isAbsent(colour))
            user.send(absenceMessage(game, colour));
    }
}

// Nobody is told of a result that may yet be lost. A client adds it to the profile that it has, so it goes out
// before the new profile.
void Games::settle(Game& game) {
    // Releases the stake set aside in start, before the outcome looks at the gold and the loss is
    // taken.
    for (const int colour : {STONE_BLACK, STONE_WHITE})
        m_accounts.setAside(game.player(colour), 0);
    const Outcome outcome = Outcome::of(game);
    Store& store = m_server.store();
    // Packs a finished frame into a callback for later. It holds the room by reference, so the
    // room must outlive the transaction.
    const auto telling = [&room = game.room()](Frame news) {
        return [&room, news = std::move(news)] { room.send(news); };
    };
    m_rooms.changed();
    store.transaction([&] {
        store.afterCommit(telling(resultMessage(game, game.result(), outcome)));
        // For a game that does not count the result is still told, but nothing is stored or paid.
        if (!outcome.counts)
            return;
        // If anything below fails, the room gets a void result with the standings unchanged, and
        // the game itself is annulled to match.
        store.onRollback(telling(resultMessage(game, kVoidGame, Outcome::none(game))));
        store.onRollback([&game] { game.annul(); });
        m_archive.keep(game, outcome.winnings);
        for (const int colour : {STONE_BLACK, STONE_WHITE}) {
            const Outcome::Side& side = outcome.side(colour);
            Account& player = game.player(colour);
            if (side.standing.rank != player.rank)
                store.afterCommit(telling(rankMessage(game.room(), player, side.standing.rank)));
            apply(player, side.standing, side.gain, side.loss);
        }
        // Comes last and inside the transaction, so what subscribers write is kept or lost
        // together with the result.
        settled(game, outcome);
    });
}

void Games::apply(Account& player, const Standing& standing, int64_t gain, int64_t loss) {
    if (!m_accounts.byKey(player.key)) // a guest who has gone
        return;
    // The loss is taken before the gain is given, so the gold at hand has to cover it. Outcome::of
    // caps the cost at what the stake leaves.
    if (!m_accounts.take(player, {.gold = loss}))
        throw std::logic_error("a result takes more gold than the player has");
    m_accounts.give(player, {.gold = gain});
    // Replaces the whole standing, so any change made to it after the outcome was worked out would
    // be lost.
    m_accounts.update(player, [&](Standing& kept) { kept = standing; });
}

} // namespace server
