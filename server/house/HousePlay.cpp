#include "server/house/HousePlay.h"

#include "rules/Rank.h"
#include "server/games/GameMessages.h"
#include "server/house/HousePlayers.h"

namespace server {
namespace {

constexpr double kReplySeconds = 0.8;
/// Watchers want time to see each move, and to bet.
constexpr double kShowSeconds = 3;
/// The clients announce the start for so long.
constexpr double kFirstMoveSeconds = 3;
/// The engine hardly needs longer for a move, unless it is busy. No period is as short.
constexpr double kLongestThoughtSeconds = 5;

Strength strengthOf(const Account& player) {
    return player.rank < rankOfKyu(9)   ? Strength::Easy
           : player.rank < rankOfKyu(3) ? Strength::Fair
           : player.rank < rankOfDan(3) ? Strength::Strong
                                        : Strength::Master;
}

bool isBetweenHousePlayers(const Room& room) {
    return room.seats[0]->isHouse() && room.seats[1]->isHouse() && !room.billing.isLiveMatch;
}

} // namespace

HousePlay::HousePlay(Server& server) : m_server(server) {
    Games& games = server.service<Games>();
    games.turnBegan.subscribe([this](Game& game) { think(game); });
    games.countAsked.subscribe([this](Game& game) { considerCount(game); });
    games.drawOffered.subscribe([this](Game& game, int colour) {
        answerSoon(game, colour, [&game, colour] { game.answerDraw(colour, false); });
    });
    games.ended.subscribe([this, &house = server.service<HousePlayers>()](Game& game) {
        m_thoughts.erase(&game.room());
        m_answers.erase(&game.room());
        for (Account* player : game.room().seats) {
            if (player->isHouse() && !game.room().billing.isLiveMatch)
                house.refill(*player);
        }
    });

    // A move that is being thought of is made, whoever comes or goes: begun anew, it would cost more time.
    server.service<Rooms>().entered.subscribe([this](Room& room, Account&) {
        if (isBetweenHousePlayers(room) && room.isPlaying() && !m_thoughts.contains(&room))
            think(*room.game);
    });
}

void HousePlay::think(Game& game) {
    const Room& room = game.room();
    const int colour = game.toMove();
    m_thoughts.erase(&room);
    if (!game.isTurnOf(colour) || !game.player(colour).isHouse() || room.billing.isLiveMatch)
        return;
    const bool standsStill = isBetweenHousePlayers(room) && !room.isFollowed();
    game.holdClocks(standsStill);
    if (standsStill)
        return;

    const double seconds = game.moveCount() == 0         ? kFirstMoveSeconds
                           : isBetweenHousePlayers(room) ? kShowSeconds
                                                         : kReplySeconds;
    const auto playInTime = [this, &game, colour,
                             due = monotonicSeconds() + seconds](std::optional<Choice> choice) {
        game.holdClocks(false);
        m_thoughts[&game.room()].pause = m_server.timers().after(
            due - monotonicSeconds(), [this, &game, colour, choice] { act(game, colour, choice); });
    };
    // A busy engine costs a house player neither the game nor a period. Whoever comes in meanwhile is told too.
    m_thoughts[&room].pause = m_server.timers().every(kLongestThoughtSeconds, [&game] {
        game.holdClocks(true);
        game.room().send(standingClocksMessage(game));
    });
    m_thoughts[&room].question =
        m_server.engine().move(Position::of(game.board()), strengthOf(game.player(colour)), playInTime);
}

void HousePlay::act(Game& game, int colour, const std::optional<Choice>& choice) {
    if (!choice) // a failed engine is nobody's win
        game.finish(kVoidGame);
    else if (choice->kind == Choice::Kind::Resign)
        game.resign(colour);
    else if (choice->kind == Choice::Kind::Pass || !game.play(colour, choice->point))
        game.pass(colour);
}

void HousePlay::considerCount(Game& game) {
    const int colour = opponentOf(game.toMove());
    if (!game.player(colour).isHouse())
        return;
    const auto reply = [=, this, &game](const std::optional<Score>& score) {
        answerSoon(game, colour, [=, &game] { game.answerCount(colour, score && score->isSettled()); });
    };
    Thought& thought = m_answers[&game.room()];
    thought.question = m_server.engine().count(Position::of(game.board()), reply);
    // On a slow machine the count would come too late.
    thought.pause = m_server.timers().after(kGameQuestionSeconds, [=, this, &thought, &game] {
        thought.question = m_server.engine().estimate(Position::of(game.board()), reply, Urgency::Game);
    });
}

void HousePlay::answerSoon(Game& game, int colour, Timers::Action answer) {
    if (game.player(colour).isHouse())
        m_answers[&game.room()].pause = m_server.timers().after(kReplySeconds, std::move(answer));
}

} // namespace server
