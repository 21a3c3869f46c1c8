/*
 * Runs a player's game against the AI, with the server's own list of moves deciding what is valid.
 * create or resume opens a stage; then move takes the player's stones, analyze asks the engine and
 * holds its stone back until the client reports it through move, and count or remove ends the game
 * in finish. The stage also holds the engine's open question, whose callback carries the game on.
 * The table ai_games keeps a copy for when the stage is gone, and m_offers remembers who was told
 * of one.
 */
#include "server/ai/AIGames.h"

#include "platform_common/AIMessageCodes.h"
#include "platform_common/SavedAIGame.h"
#include "platform_common/data/DataRecords.h"
#include "rules/RuleBoardId.h"
#include "server/accounts/SignIn.h"
#include "server/games/GameArchive.h"
#include "server/shop/Items.h"

namespace server {
namespace {

constexpr const char* kAIName = "The AI";

/// Nothing for terms that the client does not offer.
std::optional<AISettings> termsOf(const REQ_SV_AI_CREATESTAGE& request) {
    const bool isBlack = request.stone() == "B";
    const int mostHandicap = isBlack ? kMaxHandicap : AISettings::kNoKomi;
    // AIGame::strength uses the resulting power as an array index, so a level out of range has to
    // stop here.
    if ((!isBlack && request.stone() != "W") || request.handy() < 0 || request.handy() > mostHandicap ||
        !AISettings::isLevel(request.level()))
        return {};
    AISettings terms;
    terms.colour = !isBlack;
    terms.power = static_cast<uint8_t>(request.level() - AISettings::kFirstLevel);
    terms.handicap = static_cast<uint8_t>(request.handy());
    terms.komiIndex = AISettings::indexOfKomi(static_cast<float>(request.komi()));
    return terms;
}

} // namespace

AIGames::AIGames(Server& server)
    : m_store(server.store()), m_engine(server.engine()), m_items(server.service<Items>()),
      m_archive(server.service<GameArchive>()) {
    // The account as primary key allows one saved game per player, which the replace in save
    // relies on. The index serves the deletion by age in offerSavedGame.
    m_store.define("CREATE TABLE IF NOT EXISTS ai_games (account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE "
                   "CASCADE, level INTEGER, record TEXT, saved INTEGER);"
                   "CREATE INDEX IF NOT EXISTS ai_games_by_time ON ai_games (saved)");
    server.on(this, &AIGames::create, From::Members);
    server.on(this, &AIGames::resume, From::Members);
    server.on(this, &AIGames::move, From::Members);
    server.on(this, &AIGames::pass, From::Members);
    server.on(this, &AIGames::analyze, From::Members);
    server.on(this, &AIGames::count, From::Members);
    server.on(this, &AIGames::remove, From::Members);
    // Coming to the AI's scene or leaving it, the player is in no game.
    server.onFrame(MsgId::SV_ASK_AIGAME, [this](Account& player, const Frame&) {
        if (leave(player))
            offerSavedGame(player);
    });
    SignIn& signIn = server.service<SignIn>();
    signIn.inLobby.subscribe([this](Account& player) { offerSavedGame(player); });
    signIn.signedOut.subscribe([this](Account& player) {
        leave(player);
        m_offers.erase(&player);
    });
}

const AIGame* AIGames::gameOf(const Account& player) const {
    const auto found = m_stages.find(&player);
    return found == m_stages.end() ? nullptr : &found->second.game;
}

AIGames::Stage& AIGames::open(const Account& player, const AIGame& game) {
    // With a new key for every opening, requests that still name an earlier stage fail in find.
    // handicapReports starts at 0; create sets it afterwards, and resume leaves it so.
    return m_stages.insert_or_assign(&player, Stage{game, ++m_lastKey}).first->second;
}

AIGames::Stage* AIGames::find(const Account& player, const auto& request) {
    const auto found = m_stages.find(&player);
    const bool isNamed = found != m_stages.end() && request.ai_key() == found->second.key &&
                         request.stage_id() == found->second.id();
    return isNamed ? &found->second : nullptr;
}

bool AIGames::leave(const Account& player) {
    // With no stage the saved game keeps its time, so asking again does not extend it. Otherwise
    // its time runs from the leaving, not from the last move.
    if (m_stages.erase(&player) == 0)
        return false;
    m_store.run("UPDATE ai_games SET saved = ? WHERE account = ?", epochSeconds(), player.key);
    return true;
}

void AIGames::breakOff(const Account& player) {
    // First, as offerSavedGame stays silent while the player has a stage.
    leave(player);
    offerSavedGame(player);
    MSG_SV_COUNT_HOUSE_FAIL failure;
    failure.set_room_num(RULEBOARD_AIPLAY);
    failure.set_err_type(kAIGameVoid);
    player.send(failure);
}

// Starting

void AIGames::create(Account& player, const REQ_SV_AI_CREATESTAGE& request) {
    // Asked for before the player heard of the saved game, it would take the place of that one.
    if (const auto offer = m_offers.extract(&player); offer && epochSeconds() <= offer.mapped())
        return;
    const auto terms = termsOf(request);
    if (!terms || !m_items.holds(player, kAIGameItemCode))
        return breakOff(player);
    starting(player);
    Stage& stage = open(player, AIGame(*terms));
    // move counts these reports off without adding them to the moves, since the position has the
    // stones from its handicap.
    stage.handicapReports = terms->handicapStones();
    if (terms->playerStone() == STONE_BLACK)
        return announce(player, stage, kNoBoardPoint);

    // The AI has Black and opens, and the client gets its answer with that stone. The callback
    // keeps a reference to the stage, which std::map leaves in place while other players' stages
    // come and go.
    stage.thinking = m_engine.move(
        stage.game.position(), stage.game.strength(),
        [this, &player, &stage](std::optional<Choice> choice) {
            if (choice && stage.game.play(choice->point))
                announce(player, stage, choice->point);
            else
                breakOff(player);
        },
        Urgency::Player);
}

void AIGames::announce(const Account& player, const Stage& stage, tagPOINTTTYPE firstMove) {
    // Saved before the client learns the key, so a connection lost at this point still leaves a
    // game to offer.
    save(player, stage);
    RES_SV_AI_CREATESTAGE answer;
    answer.set_stage_id(stage.id());
    answer.set_ai_key(stage.key);
    answer.set_pos_x(firstMove.x);
    answer.set_pos_y(firstMove.y);
    player.send(answer);
}

// Playing

void AIGames::move(Account& player, const REQ_SV_AI_MOVE& request) {
    Stage* stage = find(player, request);
    if (!stage)
        return;
    const tagPOINTTTYPE point{request.x(), request.y()};
    // With three handicap stones, the first three player moves take the count from 3 to 0 and are
    // confirmed with the game unchanged; the fourth is played.
    if (request.move_type() == kPlayerMove && stage->handicapReports > 0) {
        --stage->handicapReports;
    } else {
        // A player's move needs the player's turn; an AI move has to repeat the chosen point. The
        // exchange empties chosen, so the same report sent twice fails the second time.
        const bool isDue = request.move_type() == kPlayerMove ? stage->game.isPlayersTurn()
                                                              : std::exchange(stage->chosen, {}) == point;
        if (!isDue || !stage->game.play(point))
            return breakOff(player);
        save(player, *stage);
    }
    RES_SV_AI_MOVE answer;
    answer.set_is_success(true);
    answer.set_player_type(request.move_type());
    player.send(answer);
}

void AIGames::pass(Account& player, const REQ_SV_AI_PASS& request) {
    Stage* stage = find(player, request);
    RES_SV_AI_PASS answer;
    // A pass out of turn is answered with false and does not break the game off, unlike a move out
    // of turn.
    answer.set_is_success(stage && stage->game.isPlayersTurn());
    if (answer.is_success()) {
        stage->game.pass();
        save(player, *stage);
    }
    player.send(answer);
}

void AIGames::analyze(Account& player, const REQ_SV_AI_ANALYZE& request) {
    Stage* stage = find(player, request);
    if (!stage)
        return;
    if (stage->game.isPlayersTurn() || std::ssize(stage->game.position().moves) >= Position::kMostMoves)
        return breakOff(player);
    stage->thinking = m_engine.move(
        stage->game.position(), stage->game.strength(),
        [this, &player, stage](std::optional<Choice> choice) {
            if (choice)
                answerAnalysis(player, *stage, *choice);
            else
                breakOff(player);
        },
        Urgency::Player);
}

void AIGames::answerAnalysis(const Account& player, Stage& stage, const Choice& choice) {
    // The client reports the AI's stone, but not its pass.
    if (choice.kind == Choice::Kind::Stone) {
        // The list of moves stays as it is, so it remains the AI's turn until move gets the
        // matching report.
        stage.chosen = choice.point;
    } else if (choice.kind == Choice::Kind::Pass) {
        stage.game.pass();
        save(player, stage);
    } else {
        // byResignation takes the winner's colour. finish destroys the stage, so the lines after
        // this use choice and player alone.
        finish(player, RecordResult::byResignation(stage.game.playerStone()));
    }
    RES_SV_AI_ANALYZE answer;
    auto& candidate = *answer.add_pos_list();
    candidate.set_x(choice.point.x);
    candidate.set_y(choice.point.y);
    candidate.set_pos_type(static_cast<int>(choice.kind));
    candidate.set_pro(kEvenChancePercent);
    player.send(answer);
}

// The end

/// The request's own moves differ from the stage's by a last pass at most, and its komi lacks the half point.
void AIGames::count(Account& player, const REQ_SV_AI_HOUSE_COUNT& request) {
    const auto found = m_stages.find(&player);
    if (found == m_stages.end())
        return breakOff(player);
    Stage& stage = found->second;
    const auto told =
        Position::fromTurnData(sizedField(request.data(), request.data_size()), kMaxBoardLines, kDefaultKomi);
    // The client's list has ended and the stage's has not, so the last pass is still lacking here.
    // Nothing else is taken from the client's list.
    if (told && told->isPlayedOut() && !stage.game.position().isPlayedOut())
        stage.game.pass();
    stage.thinking = m_engine.count(
        stage.game.position(),
        [this, &player](std::optional<Score> score) {
            if (!score)
                return breakOff(player);
            finish(player, score->result());
            MSG_SV_COUNT_HOUSE_RESULT answer;
            answer.set_room_num(RULEBOARD_AIPLAY);
            answer.set_result(recordBytes(score->record()));
            player.send(completeFrame(MsgId::MSG_SV_COUNT_HOUSE_RESULT_AI, answer));
        },
        Urgency::Player);
}

/// The client sends this at every end, and does not say which. A game that is still on has been resigned.
void AIGames::remove(Account& player, const REQ_SV_REMOVE_AI_GAME& /*request*/) {
    m_offers.erase(&player);
    // After a count or the AI's resignation, finish has already removed stage and row, and the
    // delete below finds nothing. With an offer but no stage, this gives the saved game up.
    if (const AIGame* game = gameOf(player))
        finish(player, RecordResult::byResignation(opponentOf(game->playerStone())));
    else
        dropSavedGame(player);
}

void AIGames::finish(const Account& player, const RecordResult& result) {
    // Needs a stage, as an empty node has no mapped value. The game is copied because the node
    // dies with this statement; from here on gameOf gives null, also to subscribers of finished.
    const AIGame game = m_stages.extract(&player).mapped().game;
    // Record, deletion and the subscribers' changes belong together; otherwise a game already
    // recorded could be offered and finished again.
    m_store.transaction([&] {
        if (!game.position().moves.empty())
            archive(player, game, result);
        dropSavedGame(player);
        finished(player, game, result);
    });
}

void AIGames::archive(const Account& player, const AIGame& game, const RecordResult& result) {
    FinishedGame finished{.black = KeptGame::Player::of(player),
                          .white = {.id = kAIName, .nickname = kAIName},
                          .terms = {.kind = GameKind::Friendly, .time = {0, 0, 0}},
                          .position = game.position(),
                          .result = result,
                          .startTime = epochSeconds()};
    // Filled in as if the player had Black; for White the two change places.
    if (game.playerStone() == STONE_WHITE)
        std::swap(finished.black, finished.white);
    m_archive.keep(finished);
}

// The saved game

void AIGames::save(const Account& player, const Stage& stage) {
    m_store.run("INSERT OR REPLACE INTO ai_games (account, level, record, saved) VALUES (?, ?, ?, ?)", player.key,
                stage.game.level(), stage.game.savedText(), epochSeconds());
}

void AIGames::dropSavedGame(const Account& player) {
    m_store.run("DELETE FROM ai_games WHERE account = ?", player.key);
}

/// A client goes on with a fresh one at once.
void AIGames::offerSavedGame(const Account& player) {
    // Clears out old games of all players, not just this one. A game saved at 1000 stays through
    // 1000 + kKeptSeconds and may go a second later.
    m_store.run("DELETE FROM ai_games WHERE saved < ?", epochSeconds() - SavedAIGame::kKeptSeconds);
    const auto row = m_store.row<int, std::string, int64_t>(
        "SELECT level, record, saved FROM ai_games WHERE account = ?", player.key);
    if (!row || gameOf(player))
        return;
    const auto& [level, record, saved] = *row;
    RES_SV_LOAD_AI_GAME_INFO offer;
    offer.set_level(level);
    offer.set_sgf(record);
    offer.set_time64(saved);
    player.send(offer);
    // The same limit as for the deletion above. Until then create drops one request, and by taking
    // the offer out it lets the next through.
    m_offers[&player] = saved + SavedAIGame::kKeptSeconds;
}

void AIGames::resume(Account& player, const REQ_SV_CONTINUE_AI_GAME& request) {
    m_offers.erase(&player);
    const auto saved = m_store.value<std::string>("SELECT record FROM ai_games WHERE account = ?", player.key);
    // An empty optional equals no text, so saved is read only when it has a value. The match must
    // be exact: a client with an older state of the game is turned away.
    const auto game = saved == request.sgf() ? AIGame::fromSavedText(*saved) : std::nullopt;
    if (!game)
        return breakOff(player);
    const Stage& stage = open(player, *game);
    // Renews the time, as the deletion by age does not spare games that are being played.
    save(player, stage);
    RES_SV_CONTINUE_AI_GAME answer;
    answer.set_stage_id(stage.id());
    answer.set_ai_key(stage.key);
    player.send(answer);
}

} // namespace server
