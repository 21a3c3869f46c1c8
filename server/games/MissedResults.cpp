/*
 * Keeps one line of text per account about how its last game ended, until there is a sign that the
 * player has seen it. A line is written when a game starts, replaced when the result is settled,
 * and deleted once the client reacts to the result or the text has been sent. The constructor ties
 * all this to the events of games and rooms and to client requests; note, tell and forget do the
 * storing, sending and deleting. Players who leave during a game are remembered in memory until it
 * ends.
 */
#include "server/games/MissedResults.h"

#include "TextFormat.h"
#include "server/ai/AIGames.h"
#include "server/games/GameMessages.h"
#include "server/games/Games.h"
#include "server/games/Outcome.h"

namespace server {
namespace {

/// "You lost your game with Haneul by 3.5."
std::string endingText(const RecordResult& result, int colour, const std::string& opponent) {
    if (!isPlayer(static_cast<int>(result.winner)))
        return formatText("Your game with %s has %s.", opponent,
                          result.reason == RESULT_DRAW ? "no winner" : "no result");
    // The score is in tenths: 35 reads " by 3.5" and 40 reads " by 4". A resignation adds nothing.
    const std::string how = result.reason == RESULT_TIME    ? " on time"
                            : result.reason == RESULT_SCORE ? formatText(" by %g", result.score / 10.0)
                                                            : "";
    return formatText("You %s your game with %s%s.", static_cast<int>(result.winner) == colour ? "won" : "lost",
                      opponent, how);
}

// Takes the net change, so a loss of 300 arrives as -300 and is turned round for the text.
std::string balanceText(int64_t gain) {
    return gain < 0   ? "It cost you " + goldText(-gain) + "."
           : gain > 0 ? "It earned you " + goldText(gain) + "."
                      : "It cost nothing.";
}

} // namespace

MissedResults::MissedResults(Server& server) : m_store(server.store()) {
    // The account is the primary key, so a newer text takes the place of the older one, and it
    // goes when the account is deleted.
    m_store.define("CREATE TABLE IF NOT EXISTS missed_results (account INTEGER PRIMARY KEY REFERENCES accounts ON "
                   "DELETE CASCADE, text TEXT)");
    Games& games = server.service<Games>();
    // A game has no result until it has another, should the server not live to see it.
    games.started.subscribe([this](const Game& game) { note(game, Outcome::none(game)); });
    // Runs inside the transaction of the result. If that is rolled back, the text written at the
    // start stays.
    games.settled.subscribe([this](const Game& game, const Outcome& outcome) { note(game, outcome); });
    server.service<AIGames>().finished.subscribe(
        [this](const Account& player, const AIGame& game, const RecordResult& result) {
            note(player, endingText(result, game.playerStone(), "the AI"));
        });
    // A client says this once it shows the result.
    server.on<REQ_SV_REMOVE_AI_GAME>([this](Account& player, const auto&) { forget(player); }, From::Members);

    // tell needs the text of the final result, which settle has written. Games subscribed settle
    // to this event in its own constructor, before this handler.
    games.ended.subscribe([this](const Game& game) {
        for (const int colour : {STONE_BLACK, STONE_WHITE}) {
            const Account& player = game.player(colour);
            // The mark is removed in any case, but only a player who is not in the room is told;
            // the others get the result there.
            if (m_awaitingCount.erase(&player) > 0 && !game.room().holds(player))
                tell(player);
        }
    });

    Rooms& rooms = server.service<Rooms>();
    rooms.leaving.subscribe([this](const Room& room, const Account& player) {
        // Leaving in the middle of a game keeps the text and marks the player. Leaving at any
        // other time counts as having seen the result.
        if (room.isPlaying() && room.seatOf(player) >= 0)
            m_awaitingCount.insert(&player);
        else
            forget(player);
    });
    rooms.entered.subscribe([this](const Room& room, Account& player) {
        // Without a game the colour is empty, so the test below stops before it touches the game.
        const int colour = room.game ? room.game->colourOf(player) : STONE_EMPTY;
        if (isPlayer(colour) && room.game->isOver() && room.game->isAbsent(colour))
            tell(player);
    });
    // A client answers a result with it. Otherwise it only breaks a long silence.
    server.onFrame(MsgId::SV_HEARTBEAT, [this, &rooms](const Account& player, const Frame&) {
        if (const Room* room = rooms.roomOf(player); room && room->seatOf(player) >= 0 && !room->isPlaying())
            forget(player);
    });
    // A client asks for this when it comes into the lobby.
    server.on<REQ_SV_ALLROOMINFO>(
        [this, &rooms](Account& player, const auto&) {
            // While the player's game goes on, the stored text would say that it has no result, so
            // it is held back.
            if (!rooms.gameRoomOf(player))
                tell(player);
        },
        From::Members);
}

void MissedResults::note(const Game& game, const Outcome& outcome) {
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const Account& player = game.player(colour);
        const Outcome::Side& side = outcome.side(colour);
        if (!player.isHouse())
            note(player, endingText(game.result(), colour, game.player(opponentOf(colour)).nickname) + " " +
                             balanceText(side.gain - side.loss));
    }
}

void MissedResults::note(const Account& player, const std::string& text) {
    // Selecting the key from accounts means that a player without a row there, such as a guest,
    // gets no text instead of breaking the reference.
    m_store.run("INSERT OR REPLACE INTO missed_results (account, text) SELECT key, ? FROM accounts WHERE key = ?",
                text, player.key);
}

void MissedResults::tell(const Account& player) {
    // Has to come before the text is deleted, so that it stays for an offline player's next visit.
    if (!player.isOnline())
        return;
    const auto text = m_store.value<std::string>("SELECT text FROM missed_results WHERE account = ?", player.key);
    if (!text)
        return;
    forget(player);
    player.send(newsMessage(*text));
}

void MissedResults::forget(const Account& player) {
    m_store.run("DELETE FROM missed_results WHERE account = ?", player.key);
}

} // namespace server
