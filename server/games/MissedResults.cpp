#include "server/games/MissedResults.h"

#include "TextFormat.h"
#include "server/games/Games.h"
#include "server/games/Outcome.h"

namespace server {
namespace {

/// "You lost your game with Haneul by 3.5."
std::string endingText(const Game& game, int colour) {
    const RecordResult& result = game.result();
    const std::string& opponent = game.player(opponentOf(colour)).nickname;
    if (!isPlayer(static_cast<int>(result.winner)))
        return formatText("Your game with %s has %s.", opponent,
                          result.reason == RESULT_DRAW ? "no winner" : "no result");
    const std::string how = result.reason == RESULT_TIME    ? " on time"
                            : result.reason == RESULT_SCORE ? formatText(" by %g", result.score / 10.0)
                                                            : "";
    return formatText("You %s your game with %s%s.", static_cast<int>(result.winner) == colour ? "won" : "lost",
                      opponent, how);
}

std::string balanceText(int64_t gain) {
    return gain < 0   ? "It cost you " + goldText(-gain) + "."
           : gain > 0 ? "It earned you " + goldText(gain) + "."
                      : "It cost nothing.";
}

} // namespace

MissedResults::MissedResults(Server& server) : m_store(server.store()) {
    m_store.define("CREATE TABLE IF NOT EXISTS missed_results (account INTEGER PRIMARY KEY REFERENCES accounts ON "
                   "DELETE CASCADE, text TEXT)");
    Games& games = server.service<Games>();
    games.settled.subscribe([this](const Game& game, const Outcome& outcome) { note(game, outcome); });
    games.ended.subscribe([this](const Game& game) {
        if (game.result() == kVoidGame)
            note(game, Outcome::none(game));
    });
    games.started.subscribe([this](const Game& game) {
        for (const int colour : {STONE_BLACK, STONE_WHITE})
            forget(game.player(colour));
    });
    server.service<Rooms>().leaving.subscribe([this](Room&, const Account& player) { forget(player); });
    // A client asks for this when it comes into the lobby, and only there can it show a notice.
    server.on(this, &MissedResults::tell, From::Members);
}

void MissedResults::note(const Game& game, const Outcome& outcome) {
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const Account& player = game.player(colour);
        const Outcome::Side& side = outcome.side(colour);
        if (!player.isHouse())
            m_store.run("INSERT OR REPLACE INTO missed_results SELECT key, ? FROM accounts WHERE key = ?",
                        endingText(game, colour) + " " + balanceText(side.gain - side.loss), player.key);
    }
}

void MissedResults::tell(Account& player, const REQ_SV_ALLROOMINFO&) {
    const auto text = m_store.value<std::string>("SELECT text FROM missed_results WHERE account = ?", player.key);
    if (!text)
        return;
    forget(player);
    MSG_SV_SERVERMSG notice;
    notice.set_chat(wireText(*text));
    player.send(notice);
}

void MissedResults::forget(const Account& player) {
    m_store.run("DELETE FROM missed_results WHERE account = ?", player.key);
}

} // namespace server
