#include "server/records/OwnRecords.h"

#include "TextFormat.h"
#include "rules/Stone.h"
#include "server/games/GameArchive.h"
#include "server/records/Page.h"

#include <algorithm>

namespace server {
namespace {

/// The client shows it as it is.
std::string resultInWords(const RecordResult& result) {
    const char* winner = result.winner == STONE_BLACK ? "Black" : "White";
    switch (result.reason) {
    case RESULT_DRAW:
        return "Draw";
    case RESULT_RESIGNATION:
        return formatText("%s wins by resignation", winner);
    case RESULT_SCORE:
        return formatText("%s wins by %g", winner, result.score / 10.0);
    case RESULT_TIME:
        return formatText("%s wins on time", winner);
    case RESULT_FORFEIT:
    case RESULT_ENDING_N:
        return formatText("%s wins by forfeit", winner);
    default:
        return "No result";
    }
}

GIBOLIST::Player listedPlayer(const KeptGame::Player& player) {
    GIBOLIST::Player listed{};
    listed.id.set(Utf8View(player.id));
    listed.nickname.set(Utf8View(player.nickname));
    listed.rank = static_cast<int16_t>(player.rank);
    return listed;
}

GIBOLIST listedGame(const KeptGame& game) {
    GIBOLIST listed{};
    listed.number = static_cast<int32_t>(game.number);
    listed.date = calendarTime(game.endTime);
    listed.black = listedPlayer(game.black);
    listed.white = listedPlayer(game.white);
    // A handicap of one is no komi. No name looks like this: records have the brackets of texts escaped.
    const bool hasKomi = game.sgf.find("KM[0]") == std::string::npos;
    listed.handicap = static_cast<int16_t>(hasKomi ? game.handicap : std::max(game.handicap, 1));
    listed.moves = static_cast<int16_t>(game.moves);
    listed.result.set(Utf8View(resultInWords(game.result)));
    listed.boardSize = game.lines;
    return listed;
}

} // namespace

OwnRecords::OwnRecords(Server& server) : m_archive(server.service<GameArchive>()) {
    server.on(this, &OwnRecords::list);
    server.on(this, &OwnRecords::fetch);
}

void OwnRecords::list(Account& player, const REQ_SV_GIBOLIST& request) {
    const Page page(request.page(), m_archive.countOf(player, request.board_size()));
    std::vector<GIBOLIST> records;
    for (const KeptGame& game : m_archive.gamesOf(player, request.board_size(), page.skipped(), kGiboPageSize))
        records.push_back(listedGame(game));
    player.send(page.answer<RES_SV_GIBOLIST>(records));
}

void OwnRecords::fetch(Account& player, const REQ_SV_GIBOLIST_DOWN& request) {
    const auto game = m_archive.find(request.no());
    const bool isOwn = game && (game->black.key == player.key || game->white.key == player.key);
    // The client waits for an answer, so a refusal is one without a text.
    RES_SV_GIBOLIST_DOWN answer;
    answer.set_gibo_num(static_cast<int32_t>(request.no()));
    answer.set_sgf(wireText(isOwn ? game->sgf : ""));
    player.send(answer);
}

} // namespace server
