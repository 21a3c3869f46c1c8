/*
 * Brings the client and a wire player to one game and compares what the client shows with the
 * server's own game. meet() goes through invitation, challenge and acceptance to awaitStart(),
 * which sets judge and colour; the moves, comparisons and results rely on both. Steps that do not
 * come about throw through awaited(), while differences in what is shown are reported as test
 * expectations.
 */
#include "tests/support/OnlineTable.h"

#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "lobby/ResultPopup.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "tests/support/GameOnScreen.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

void awaited(bool reached, const std::string& what) {
    if (!reached)
        throw std::runtime_error("waited in vain for " + what);
}

} // namespace

// The colour is the client's. The terms take the opposite one, because the wire player is the one
// who challenges.
OnlineTable::OnlineTable(int colour, int lines, TestServerOptions server)
    : OnlineTable(WireGamer::friendlyGame(opponentOf(colour), lines), server) {}

OnlineTable::OnlineTable(const BDPLAY& terms, TestServerOptions server)
    : OnlineTable(JourneyOptions{.server = server}) {
    meet(terms);
}

// Stops in front of the room, so whoever uses this constructor calls meet(), or enterRoom() and
// what follows, on their own.
OnlineTable::OnlineTable(const JourneyOptions& options) : game(options), other(game.server, "Dolsori") {}

void OnlineTable::enterRoom() {
    other.invite(game.account());
    tapWhenOffered("<btn>confirm");
    awaited(game.reach(SCENE_GAME), "the room");
}

void OnlineTable::meet(const BDPLAY& terms) {
    enterRoom();
    other.challenge(terms);
    tapWhenOffered("<btn>accept");
    // A handicap index above 1 brings up one more question, which has to be answered before the
    // game starts.
    if (terms.rule.handicapIndex > 1)
        tapWhenOffered("<btn>yes");
    awaitStart();
}

ByteGrid OnlineTable::stonesOf(const server::Game& game) {
    ByteGrid stones{};
    for (int x = 0; x < game.terms().lines; ++x)
        for (int y = 0; y < game.terms().lines; ++y)
            stones[x][y] = static_cast<int8_t>(game.board().GetBoard().GetStone(x, y));
    return stones;
}

void OnlineTable::awaitStart() {
    awaited(game.runUntil([] { return GameSystem()->FindActiveRoom()->CheckOnGame(); }), "the game");
    game.runFor(3.5, 0.25);
    // The server's game is the measure for everything after this point, and the client's colour is
    // taken from it, not from the terms.
    judge = &other.game();
    colour = judge->colourOf(game.account());
}

void OnlineTable::awaitOffer(const char* button) {
    awaited(game.runUntil([&] { return isOffered(button); }), button);
    game.runFor(0.6, 0.1); // its popup opens
}

void OnlineTable::tapWhenOffered(const char* button) {
    awaitOffer(button);
    game.tap(button);
}

void OnlineTable::confirm(const char* button, const char* answer) {
    game.tap(button);
    tapWhenOffered(answer);
    game.runFor(0.5, 0.1);
}

void OnlineTable::move(tagPOINTTTYPE point) {
    // Taken before the move, so that the check below can ask for exactly one more: after 4 moves
    // it must find 5.
    const int moves = judge->moveCount();
    const bool isPass = point == kNoBoardPoint;
    // The server's turn decides who acts: the client through its buttons, or the wire player
    // through a message.
    if (judge->toMove() == colour)
        isPass ? confirm("<btn>pass") : placeStone(game, point);
    else
        isPass ? other.pass() : other.play(point.x, point.y);
    // A tap reaches the server some frames later, and the check that follows looks just once.
    game.settle();
    awaited(judge->moveCount() == moves + 1, "move " + std::to_string(moves + 1));
    expectInStep();
}

void OnlineTable::open() {
    for (tagPOINTTTYPE point : {tagPOINTTTYPE{2, 2}, {6, 6}, {6, 2}, {2, 6}})
        move(point);
}

void OnlineTable::playByEngine(int mostMoves) {
    // Ends at the wanted number of moves or as soon as the game leaves the playing phase,
    // whichever comes first.
    while (judge->moveCount() < mostMoves && judge->phase() == server::Game::Phase::Playing) {
        std::optional<server::Choice> choice;
        const auto question = game.server.core().engine().move(
            server::Position::of(judge->board()), server::Strength::Fair, [&](auto answer) { choice = answer; });
        // The answer comes through the callback while the server runs; until then choice is empty
        // and must not be read.
        awaited(game.server.runUntil([&] { return choice.has_value(); }), "the engine's move");
        move(choice->point);
    }
}

// Collects every difference in one text, so a failed expectation names them all; an empty text
// means that both sides agree.
std::string OnlineTable::difference(const server::Game& judge, int colour, double seconds) {
    const RoomBase& room = *GameSystem()->FindActiveRoom();
    const int moves = GetRuleMgr()->GetTotalMove(room.GetRoomNum());
    std::ostringstream text;
    if (moves != judge.moveCount())
        text << moves << " moves are shown of " << judge.moveCount() << "; ";
    if (shownStones() != stonesOf(judge))
        text << "other stones are shown after move " << judge.moveCount() << "; ";
    // The client shows its turn only while the opponent is present, so an absent opponent counts
    // as no turn even if the server's game gives it.
    if (room.CheckMyTurn() != (judge.isTurnOf(colour) && !judge.isAbsent(opponentOf(colour))))
        text << (room.CheckMyTurn() ? "the turn is shown, but not given; " : "the turn is given, but not shown; ");
    for (const int side : {STONE_BLACK, STONE_WHITE}) {
        const int shown = secondsOnClock(side), left = judge.clock(side).wholeSecondsLeft();
        // The tolerance is inclusive: with 1 second, 728 shown for 727 passes and 729 is reported.
        if (std::abs(shown - left) > seconds)
            text << shown << " seconds are shown for " << left << ", colour " << side << "; ";
    }
    return text.str();
}

void OnlineTable::expectInStep() const {
    EXPECT_EQ(difference(*judge, colour), "");
}

RESULT_POPUP_INFO OnlineTable::awaitResult(double seconds) {
    awaited(game.server.runUntil([] { return !Stage::findAll<ResultPopup>().empty(); }, seconds), "the result");
    game.runFor(1.2, 0.1); // it slides into place
    RESULT_POPUP_INFO info = Stage::findAll<ResultPopup>().back()->GetInfo();
    EXPECT_EQ(info.winnerColour, static_cast<int>(judge->result().winner));
    EXPECT_EQ(info.resultKind, static_cast<int>(judge->result().reason));
    // The server counts the score in tenths of a point: 3.5 in the popup matches 35 there.
    EXPECT_FLOAT_EQ(info.score * 10, static_cast<float>(judge->result().score));
    return info;
}

void OnlineTable::cutAndReturn() {
    game.cutConnection();
    awaitReturn();
}

void OnlineTable::awaitReturn() {
    // The loss must be seen first. Otherwise the second wait would hold at once, before the client
    // has noticed anything.
    awaited(game.runUntil([] { return ConnectMgr()->IsReconnectingToRoom(); }), "the loss to be noticed");
    awaited(game.runUntil([] { return !ConnectMgr()->IsReconnectingToRoom(); }, 9), "the way back");
    game.settle();
    EXPECT_FALSE(judge->isAbsent(colour));
}
