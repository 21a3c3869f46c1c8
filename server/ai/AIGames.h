#pragma once

#include "server/ai/AIGame.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

#include <map>

namespace server {

class GameArchive;
class Items;

/// Games against the AI. Nothing is at stake in them. A player has one at most; it is saved with every move, and
/// offered again whenever it breaks off, until it is over, the player gives it up or a day has passed. It goes on
/// only from where it was saved, and needs no more time with the AI then. A finished one joins the player's game
/// records before the player hears of its end.
///
/// The client cannot be told that a request was wrong, only that the game has broken off, so that is the answer
/// whenever the two sides no longer agree or the engine fails.
class AIGames {
public:
    explicit AIGames(Server& server);

    /// The game that the player is in now; null when there is none.
    const AIGame* gameOf(const Account& player) const;

    /// Before a new game of that player is saved.
    Event<const Account&> starting;
    /// Inside the transaction of its result, and before the player hears of that.
    Event<const Account&, const AIGame&, const RecordResult&> finished;

private:
    /// A game while it is being played.
    struct Stage {
        AIGame game;
        int key = 0;
        int handicapReports = 0;                  ///< The client reports the handicap stones as moves.
        std::optional<tagPOINTTTYPE> chosen = {}; ///< The AI's stone, until the client reports it as shown.
        Engine::Question thinking = {};

        std::string id() const { return std::to_string(key); }
    };

    void create(Account& player, const REQ_SV_AI_CREATESTAGE& request);
    void resume(Account& player, const REQ_SV_CONTINUE_AI_GAME& request);
    void move(Account& player, const REQ_SV_AI_MOVE& request);
    void pass(Account& player, const REQ_SV_AI_PASS& request);
    void analyze(Account& player, const REQ_SV_AI_ANALYZE& request);
    void count(Account& player, const REQ_SV_AI_HOUSE_COUNT& request);
    void remove(Account& player, const REQ_SV_REMOVE_AI_GAME& request);

    Stage& open(const Account& player, const AIGame& game);
    /// The player's stage if the request names it.
    Stage* find(const Account& player, const auto& request);
    void announce(const Account& player, const Stage& stage, tagPOINTTTYPE firstMove);
    void answerAnalysis(const Account& player, Stage& stage, const Choice& choice);
    void breakOff(const Account& player);
    /// The player's game waits from now on. False when there is none.
    bool leave(const Account& player);
    /// The stage is gone afterwards.
    void finish(const Account& player, const RecordResult& result);
    void archive(const Account& player, const AIGame& game, const RecordResult& result);
    void dropSavedGame(const Account& player);
    void save(const Account& player, const Stage& stage);
    void offerSavedGame(const Account& player);

    Store& m_store;
    Engine& m_engine;
    Items& m_items;
    GameArchive& m_archive;
    std::map<const Account*, Stage> m_stages;
    /// The saved games that players were told of and have neither taken up nor given up, by when they are too old.
    std::map<const Account*, int64_t> m_offers;
    int m_lastKey = 0;
};

} // namespace server
