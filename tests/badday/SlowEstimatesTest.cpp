// Estimates over a slow line. Whoever taps on before the answer still gets each position's own, and pays for it
// once.

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "login/LocalAccount.h"
#include "records/gibo/GiboMgr.h"
#include "server/engine/QuickEngine.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

namespace {

// While this is on the screen, the tests take the answer as still to come.
constexpr const char* kWaiting = "IDSM_CALC_POWER_WAIT";
/// With a black stone alone on the board, and with a white one too.
constexpr const char* kBlackAlone = "Black leads by";
constexpr const char* kBoth = "White leads by 6.5";

// The tests close one estimate with this before they tap the board's buttons or ask for another.
void closeEstimate(Journey& game) {
    game.pressBack();
    game.runFor(0.3, 0.05);
}

/// The replay of a game of two stones, at the first.
struct SlowReplay {
    // The line is slowed only when the replay is open, so the way there takes no longer. The
    // handler counts the requests that reach the server, not the taps.
    SlowReplay() {
        GiboMgr::Replay("(;SZ[9]KM[6.5];B[cc];W[gg])", 1);
        EXPECT_TRUE(game.reach(SCENE_GIBO_VIEW));
        game.server.core().on<ProtoMSG::REQ_SV_CALC_POWER>([this](auto&, auto&) { ++asked; });
        line.slowDown(1);
    }

    // The 0.3 seconds are too short for an answer on the slowed line, so whatever estimate is
    // shown by then was already known to the client.
    void estimate() {
        game.tap("<btn>friend");
        game.runFor(0.3, 0.05);
    }
    void closeAndGo(const char* button) {
        closeEstimate(game);
        game.tap(button);
    }

    // Declared before the game, which is built from it and has to be destroyed first.
    Relay line;
    Journey game{line.between()};
    int asked = 0;
};

// From the first stone, forward leads to the position with both stones, and back to black's alone.
constexpr const char* kForward = "<btn>noabog_bt4";
constexpr const char* kBack = "<btn>noabog_bt3";

// The first estimate is closed while its answer is on the way, a stone is added, and the second is
// asked for. The text must then be that of two stones, not the late answer for one.
TEST(SlowEstimates, APositionOfAGameIsPaidForOnceAndGetsItsOwn) {
    Relay line;
    OnlineTable table(line.between());
    Journey& game = table.game;
    table.meet(WireGamer::friendlyGame(STONE_BLACK, 9)); // Dolsori's colour
    // Enough for two estimates at 30,000 and not for a third: 80,000 - 60,000 leaves 20,000.
    game.server.setMoney(game.account(), {.gold = 80'000});
    table.move({2, 2});

    line.slowDown(1);
    const auto estimate = [&] {
        game.tap("<btn>friend");
        table.tapWhenOffered("<btn>yes"); // the price
        game.runFor(0.3, 0.05);
    };
    estimate();
    closeEstimate(game);
    placeStone(game, {6, 6});
    estimate();
    EXPECT_TRUE(game.travelUntil([&] { return !game.shows(kWaiting); }));
    EXPECT_TRUE(game.shows(kBoth));
    closeEstimate(game);
    game.runFor(2, 0.1);
    game.tap("<btn>friend");
    EXPECT_TRUE(game.shows(kBoth)) << "it is paid for, and another would be too dear";
    EXPECT_EQ(game.account().money().gold, 20'000);
}

TEST(SlowEstimates, AGameWhoseStartIsStillOnItsWayPutsNoPriceOnTheBoardThatIsShown) {
    Relay line;
    OnlineTable table(line.between());
    Journey& game = table.game;
    table.enterRoom();
    // The first pass has no earlier game on the board. The second has the one that ends by
    // resignation at the bottom of this loop.
    for (const char* shown : {"an empty board", "the last game"}) {
        const int64_t gold = game.account().money().gold;
        table.other.challenge(WireGamer::friendlyGame(STONE_BLACK, 9));
        table.awaitOffer("<btn>accept");
        // Slowed after the offer has come, so that the estimate is tapped between accepting and
        // the start of the game.
        line.slowDown(0.5);
        game.tap("<btn>accept");
        game.runFor(0.3, 0.05);
        game.tap("<btn>friend");
        EXPECT_TRUE(game.shows(kWaiting)) << shown;
        table.awaitStart();
        // A second more, in which a charge that came late would still show in the gold.
        game.runFor(1, 0.1);
        EXPECT_EQ(game.account().money().gold, gold) << shown;
        line.slowDown(0);
        table.move({2, 2});
        table.other.resign();
        table.awaitResult();
        game.goBack();
    }
}

// Both positions are asked for once, then visited three more times. Since the walk ends on black's
// stone alone, the try-out board begins where the replay did.
TEST(SlowEstimates, ReplaysAndTryOutBoardsKeepThoseOfAllPositions) {
    SlowReplay it;
    for (const bool isTryOut : {false, true}) {
        if (isTryOut)
            it.game.tap("<btn>noabogi");
        it.game.runFor(0.5, 0.1);
        // Counted anew for each kind of board: the try-out board makes two requests of its own,
        // though the replay has had both answers.
        it.asked = 0;
        it.estimate();
        it.closeAndGo(kForward);
        it.estimate();
        EXPECT_TRUE(it.game.travelUntil([&] { return !it.game.shows(kWaiting); }));
        EXPECT_TRUE(it.game.shows(kBoth)) << isTryOut;
        // No waiting here: each text must be there 0.3 seconds after the tap, so it comes from
        // what the client has kept.
        for (const auto& [way, text] : {std::pair{kBack, kBlackAlone}, {kForward, kBoth}, {kBack, kBlackAlone}}) {
            it.closeAndGo(way);
            it.estimate();
            EXPECT_TRUE(it.game.shows(text)) << isTryOut;
        }
        closeEstimate(it.game);
        EXPECT_EQ(it.asked, 2) << isTryOut;
    }
}

// Only one request is out at a time. The second position's waits until the first is refused, or
// has gone ten seconds without an answer.
TEST(SlowEstimates, TheNextIsAskedForAfterARefusalOrTenSeconds) {
    for (const bool isRefused : {true, false}) {
        SlowReplay it;
        server::QuickEngine& engine = it.game.server.quickEngine();
        (isRefused ? engine.failing : engine.holding) = true;
        it.estimate();
        it.closeAndGo(kForward);
        it.estimate();
        // With the three waits of 0.3 seconds before it, the held request is 9.9 seconds old here,
        // just short of the ten. The refused one is 1.9 seconds old, and its refusal is still on
        // the way.
        it.game.runFor(isRefused ? 1 : 9, 0.1);
        EXPECT_EQ(it.asked, 1) << isRefused;
        engine.failing = false;
        // Long enough for the second request to go out and reach the server. In the held case the
        // engine still answers nothing, so the count is checked before it is let go.
        it.game.runFor(2.5, 0.1);
        EXPECT_EQ(it.asked, 2) << isRefused;
        engine.holding = false;
        it.game.runFor(1.5, 0.1);
        EXPECT_TRUE(it.game.shows(kBoth)) << isRefused;
    }
}

// The server gets both requests, but its answers are held until the client has given up on the
// first and sent the second. Both then arrive together, and each must be filed under its own
// position; the count of two shows that going back asks nothing new.
TEST(SlowEstimates, AnAnswerThatComesAfterTheNextRequestBelongsToItsOwnPosition) {
    SlowReplay it;
    it.line.slowDown(0);
    it.line.toClient.isHeldUp = true;
    it.estimate();
    it.closeAndGo(kForward);
    it.estimate();
    // More than ten seconds, or the second request would not have been sent yet.
    it.game.runFor(11, 0.1);
    it.line.toClient.isHeldUp = false;
    it.game.runFor(0.5, 0.1);
    EXPECT_TRUE(it.game.shows(kBoth));
    it.closeAndGo(kBack);
    it.estimate();
    EXPECT_TRUE(it.game.shows(kBlackAlone));
    EXPECT_EQ(it.asked, 2);
}

// At 9 seconds the second tap goes on waiting for the first request; at 11 the price is asked
// again. Accepting it again still costs nothing more, so both passes end 30,000 lower.
TEST(SlowEstimates, ThePriceOfOneThatIsUnderWayIsNotAskedAgainForTenSeconds) {
    for (const int seconds : {9, 11}) {
        Relay line;
        OnlineTable table(line.between());
        Journey& game = table.game;
        table.meet(WireGamer::friendlyGame(STONE_BLACK, 9));
        table.move({2, 2});
        const int64_t gold = game.account().money().gold;
        line.toClient.isHeldUp = true;
        game.tap("<btn>friend");
        table.tapWhenOffered("<btn>yes");
        game.runFor(0.3, 0.05);
        closeEstimate(game);
        // The two waits of 0.3 seconds since the price was accepted are taken off, so the second
        // tap falls at 9 or 11 seconds.
        game.runFor(seconds - 0.6, 0.1);
        game.tap("<btn>friend");
        game.runFor(0.3, 0.05);
        const bool isQuestion = game.find("<btn>yes") != nullptr;
        EXPECT_EQ(isQuestion, seconds > 10);
        line.toClient.isHeldUp = false;
        game.runFor(0.3, 0.05);
        if (isQuestion)
            game.choose("<btn>yes");
        EXPECT_TRUE(game.shows(kBlackAlone)) << seconds;
        EXPECT_EQ(game.account().money().gold, gold - 30'000) << seconds;
    }
}

TEST(SlowEstimates, OneThatIsLostWithTheLineComesAfterTheReturnAndIsPaidForOnce) {
    Relay line;
    OnlineTable table(line.between());
    Journey& game = table.game;
    table.meet(WireGamer::friendlyGame(STONE_BLACK, 9));
    // The request gets through and is paid for, but its answer is held and then lost with the
    // connection.
    const auto loseAnswerAt = [&](tagPOINTTTYPE point, int64_t gold) {
        table.move(point);
        game.server.setMoney(game.account(), {.gold = gold});
        game.settle();
        line.toClient.isHeldUp = true;
        game.tap("<btn>friend");
        table.tapWhenOffered("<btn>yes");
        game.runFor(0.3, 0.05);
        line.cut();
    };
    // Exactly one price: once it is paid the purse is empty, so the estimate can only appear if it
    // is not charged again.
    loseAnswerAt({2, 2}, 30'000);
    table.awaitReturn();
    game.rest();
    EXPECT_TRUE(game.shows(kBlackAlone)) << "unasked";
    game.shot("slow_estimate_after_return");
    closeEstimate(game);

    loseAnswerAt({6, 6}, 30'000);
    // The new client remembers nothing of the estimate, so that it is paid for must come from the
    // server.
    game.restartClient(SCENE_GAME);
    game.rest();
    game.choose("<btn>friend");
    EXPECT_TRUE(game.shows(kBoth)) << "the purse is empty, but it is paid for";
    closeEstimate(game);

    // Gold for two, and the line is lost a second time right after the return. The client must
    // stop waiting, and 60,000 - 30,000 shows that only one was paid.
    loseAnswerAt({4, 4}, 60'000);
    table.awaitReturn();
    line.toClient.isHeldUp = true;
    game.runFor(0.3, 0.05);
    line.cut();
    table.awaitReturn();
    game.rest();
    EXPECT_FALSE(game.shows(kWaiting));
    EXPECT_EQ(game.account().money().gold, 30'000) << "nothing is taken unasked";
}

TEST(SlowEstimates, ANewConnectionAwaitsNoneOfTheLastOne) {
    SlowReplay it;
    // Held on the way to the server, so the request is lost with the line and no answer to it can
    // ever come.
    it.line.toServer.isHeldUp = true;
    it.estimate();
    it.line.cut();
    ASSERT_TRUE(it.game.travelUntil([&] { return it.game.shows("IDSM_RECONNECT_MSG"); }));
    it.game.rest();
    it.game.tap("<btn>reconnection");
    ASSERT_TRUE(it.game.reach(SCENE_LOBBY));
    // With no delay the answer fits into the 0.3 seconds of estimate(), unless the new request is
    // kept waiting for the lost one.
    it.line.slowDown(0);
    GiboMgr::Replay("(;SZ[9]KM[6.5];B[cc];W[gg])", 1);
    ASSERT_TRUE(it.game.reach(SCENE_GIBO_VIEW));
    it.estimate();
    EXPECT_FALSE(it.game.shows(kWaiting));
}

// Both players watch the same game at the same single stone. What the first has paid for must not
// open the estimate to the second on the same client.
TEST(SlowEstimates, WhoeverSignsInNextIsAskedForThePrice) {
    constexpr const char* kNextPlayer = "JOURNEY2";
    Journey game({.prepare = [](TestServer& server) { server.member(kNextPlayer, "Hana"); }});
    WireGamer black(game.server, "Haneul"), white(game.server, "Dolsori");
    WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    black.play(3, 3);
    const auto estimate = [&] {
        GameSystem()->RoomIn(black.room().number);
        ASSERT_TRUE(game.reach(SCENE_GAME));
        game.runFor(8, 0.25);
        game.choose("<btn>friend");
    };
    estimate();
    game.choose("<btn>yes");
    closeEstimate(game);
    GetSceneMgr()->LogOutProcessLogic();
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    // Replaced before the sign-in button is tapped, so that somebody else comes back to the game.
    LocalAccount{.token = kNextPlayer, .channel = ""}.save();
    game.tap("<btn>google");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.rest();
    estimate();
    EXPECT_TRUE(game.find("<btn>yes"));
}

} // namespace
