// Online games by taps, against the practice server.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/ResultPopup.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "net/NetworkManager.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayerBase.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/core/Session.h"
#include "server/games/GameArchive.h"
#include "state/PlayerMgr.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/GnuGoScore.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/ScriptedRoom.h"
#include "text/MoneyText.h"
#include "z4/system/Z4Device.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// The step for the long waits: ten seconds take 40 frames with it, where the step of 0.1 used for
// short waits would take 100.
constexpr double kLongFrame = 0.25;

/// What the server sends meanwhile arrives only at the end.
void standStill(Journey& game, const std::function<void()>& meanwhile) {
    // The client must be deaf before the first message of the meanwhile can come, and must hear
    // again before the rest, or the checks that follow would see the board from before the
    // silence.
    GetNetworkMgr()->StopPacketProcess();
    meanwhile();
    GetNetworkMgr()->StartPacketProcess();
    game.rest();
}

/// What GNU Go itself makes of the game that has just been kept, as Black's lead.
float scoreByGnuGo(OnlineTable& table) {
    // Call this only after the result has come: at(0) needs a game that is already in the archive.
    const auto& archive = table.game.server.service<server::GameArchive>();
    const int lines = table.judge->board().GetBoardSize();
    // The score names the winner by its first letter and has the number from the third character
    // on: "B+3.5" becomes 3.5, and "W+6.5" becomes -6.5. A game that was not counted has no number
    // there, and std::stof would throw.
    const std::string score = gnuGosScoreOf(archive.gamesOf(table.game.account(), lines, 0, 1).at(0).sgf);
    return std::stof(score.substr(2)) * (score[0] == 'B' ? 1.f : -1.f);
}

// The popup gives the winner and an amount without a side; here White's win by 6.5 becomes -6.5,
// so that it can be compared with the engine's figure.
float blackLead(const RESULT_POPUP_INFO& info) {
    return info.winnerColour == STONE_BLACK ? info.score : -info.score;
}

TEST(OnlineGame, OnNineteenLinesIsCountedAsGnuGoCountsIt) {
    OnlineTable table(STONE_BLACK, 19, {.realEngine = true});
    // table.move plays for whichever side is to move, so one loop replays the stones of both.
    for (tagPOINTTTYPE point : ScriptedRoom::movesOf("Hon-96-1.sgf"))
        table.move(point);
    // The count is asked for from the player's side of the table. If the record stops with the
    // opponent to move, one pass brings the turn back.
    if (table.judge->toMove() != table.colour)
        table.move(kNoBoardPoint);

    table.confirm("<btn>gaga");
    table.other.answerCount(true);
    // A frame passes with each line that the engine writes, and on a busy machine these come one by one.
    ASSERT_TRUE(table.game.server.runUntil([&] { return table.judge->score().has_value(); }, 60));
    table.game.settle();
    table.game.shot("online_territory");
    // The record must leave at least one dead stone, or at(0) throws. The crossing under a dead
    // stone belongs to the other colour: where a white stone is still shown, the territory has to
    // be Black's.
    const auto [x, y] = table.judge->score()->deadStones.at(0);
    EXPECT_EQ(shownBoard().GetStoneObject(x, y)->GetTerritory(), opponentOf(shownStones()[x][y]));
    const float shownLead = blackLead(table.awaitResult());
    // Exact comparison is fine here, because such scores are multiples of one half, which a float
    // holds without rounding.
    EXPECT_EQ(shownLead, scoreByGnuGo(table));
    // On nine lines the result does speak of a rating; on nineteen it must not.
    EXPECT_FALSE(table.game.shows("rating"));
    table.game.shot("online_counted");
}

TEST(OnlineGame, OnNineLinesEndsByTwoPasses) {
    OnlineTable table(STONE_WHITE, 9, {.realEngine = true});
    // Two letters are column and row, counted from a without leaving out i: "fc" is {5, 2} and
    // "ei" is {4, 8}. Two dashes are a pass. The pass before the last "ed" stands alone and so
    // ends nothing; only the two at the close do.
    std::istringstream moves("fc cg ge dc gf de eg dh eh ei dg di eb df cb fh bd ff gg fg hh db da bf cc ec fb "
                             "be cd fd gd dd fe gh hi ee ae af ad ce gi fi ed hf hg fd -- ed -- -- ");
    for (std::string move; moves >> move;)
        table.move(move == "--" ? kNoBoardPoint : tagPOINTTTYPE{move[0] - 'a', move[1] - 'a'});
    const float shownLead = blackLead(table.awaitResult());
    EXPECT_EQ(shownLead, scoreByGnuGo(table));
    table.game.runFor(10, kLongFrame); // the banners of the passes
    EXPECT_TRUE(table.game.shows("9 × 9 rating"));
    table.game.shot("online_result_rated");
    // The result has to be closed first, since what is checked from here on is the counted board
    // beneath it.
    table.game.tap("<btn>close2");
    table.game.runFor(1, kLongFrame);
    table.game.shot("online_nine_counted");

    // Goes through the stone objects anew at each call and counts those whose territory belongs to
    // Black or White, so that the same question can be put after each change of the display.
    const auto territory = [] {
        return std::ranges::count_if(Stage::findAll<StoneObject>(), isPlayer, &StoneObject::GetTerritory);
    };
    const auto counted = territory();
    // Without this bound the comparisons below would also hold for a board that shows no territory
    // at all, as 0 equals 0.
    EXPECT_GT(counted, 30);
    table.game.choose("<btn>message");
    EXPECT_EQ(territory(), counted) << "with the numbers";
    table.game.shot("online_counted_numbers");
    // An estimate draws on the same crossings as the final count. Once the back key has ended it,
    // the marks of the count have to be there again.
    table.game.choose("<btn>friend");
    table.game.pressBack();
    EXPECT_EQ(territory(), counted) << "after an estimate";
}

TEST(OnlineGame, ALostStoneInALargeAreaDoesNotTurnTheResult) {
    OnlineTable table(STONE_BLACK, 9, {.realEngine = true});
    // Black fills column 4 and White column 5, 18 moves in turn. This leaves 4 × 9 = 36 points on
    // the left and 3 × 9 = 27 on the right, with Black to move.
    for (int y = 0; y < 9; ++y) {
        table.move({4, y});
        table.move({5, y});
    }
    // Black passes, White throws a stone into Black's area, and then both pass. The stone parts
    // the first pass from the other two, so the game does not end before it is there.
    for (const tagPOINTTTYPE point : {kNoBoardPoint, tagPOINTTTYPE{2, 2}, kNoBoardPoint, kNoBoardPoint})
        table.move(point);
    // Black has 36 points, the one under the lost stone included, and 1 for the stone itself;
    // White has 27 and 6.5 for moving second. That is 3.5 for Black. Were the stone taken for a
    // living one, the area around it would no longer be Black's, and White would win.
    EXPECT_EQ(blackLead(table.awaitResult()), 36 + 1 - 27 - 6.5f);
    table.game.runFor(10, kLongFrame); // the banners of the passes
    table.game.shot("online_lost_stone");
}

TEST(OnlineGame, ACountThatIsNotAgreedToGivesTheTurnBack) {
    OnlineTable table(STONE_BLACK, 9);
    // After an even number of moves Black, the player, is to move and can ask for the count.
    table.playByEngine(26);
    table.confirm("<btn>gaga");
    table.other.answerCount(false);
    table.tapWhenOffered("<btn>confirm");
    table.game.runFor(0.5, 0.1);
    // After the refusal play must go on as if nobody had asked. An odd number of moves then leaves
    // White to move, so that this time the opponent can ask.
    table.playByEngine(27);

    table.other.askToCount();
    ASSERT_TRUE(table.game.runUntil([] { return screenSays("asks to count"); }));
    table.game.shot("online_asked_to_count");
    // The question stays unanswered for nine seconds. That has to count as a no, with the turn
    // still White's, who had asked.
    table.game.runFor(9, kLongFrame);
    EXPECT_TRUE(table.judge->isTurnOf(STONE_WHITE)) << "silence refuses";
    table.expectInStep();
}

// The parameter is the number of lines, so each of these endings is played once on 9 and once on
// 19.
class OnlineGameOn : public testing::TestWithParam<int> {};

TEST_P(OnlineGameOn, EndsByResignation) {
    OnlineTable table(STONE_WHITE, GetParam());
    table.playByEngine(12);
    // Read before the game is lost, since the prize text is checked against the difference: if
    // 1000 became 900, the popup would have to show a minus and the text for 100.
    const int64_t gold = GetPlayerMgr()->GetUserInfo().money;
    const Stage::Spot resign("<btn>giveup");
    table.game.choose(resign);
    // The place is taken while the question is open. The taps below go to this point at moments
    // when the button may not yet be ready to take them.
    const mirel2d::Vec2 confirm = Stage::Spot("<btn>confirm").point();
    table.game.goBack();
    // Both taps fall into one frame of a whole second: the first opens the question, and the
    // second lands where its button appears. Neither this one nor the tap right after it may
    // resign the game.
    table.game.longFrame(1, {{resign}, {confirm}}); // the second tap was meant for a crossing
    table.game.tapAtOnce(confirm);
    table.game.goBack();
    EXPECT_EQ(table.judge->phase(), server::Game::Phase::Playing);

    table.game.tapAtOnce(resign); // with the palm
    // A tenth of a second after the question has opened, its button must still ignore a tap.
    // Below, 0.15 s are enough, so the delay has to lie between the two; a change to it must keep
    // both halves of this test true.
    table.game.runFor(0.1);
    table.game.tapAtOnce(confirm); // which was meant for a crossing, too
    table.game.goBack();
    EXPECT_EQ(table.judge->phase(), server::Game::Phase::Playing);

    table.game.tapAtOnce(resign);
    table.game.runFor(0.15); // as hands do that know the way
    table.game.tapAtOnce(confirm);
    const RESULT_POPUP_INFO result = table.awaitResult();
    EXPECT_EQ(result.resultKind, RESULT_RESIGNATION);
    EXPECT_EQ(result.winnerColour, STONE_BLACK);
    EXPECT_EQ(result.prizeText, "-" + MoneyToStringWithG(gold - GetPlayerMgr()->GetUserInfo().money));

    table.game.pressBack();
    table.game.runFor(0.5, 0.1);
    table.confirm("<btn>close");
    EXPECT_TRUE(table.game.reach(SCENE_LOBBY));
}

TEST_P(OnlineGameOn, EndsOnTimeAfterTheLastPeriod) {
    // friendlyGame takes the opponent's colour, whereas the table's other constructor takes the
    // player's. Here the opponent is White, and the clock of Black, watched below, is the player's
    // own.
    BDPLAY terms = WireGamer::friendlyGame(STONE_WHITE, GetParam());
    terms.playTimeIndex = 0;
    OnlineTable table(terms);
    table.open();
    const server::GameClock& clock = table.judge->clock(STONE_BLACK);
    // The clock is a reference to the judge's own and moves with the game. The loop ends in the
    // last period with at most 8 s left: after 300 s of main time, two periods of 20 s and 12 s of
    // the third, about 352 s on this clock.
    while (!clock.isInByoyomi() || clock.periodsLeft() > 1 || clock.secondsLeft() > 8)
        table.game.runFor(1, 0.5);
    table.expectInStep();
    EXPECT_TRUE(Stage::find("<scene>hurry1"));
    const RESULT_POPUP_INFO result = table.awaitResult();
    EXPECT_EQ(result.resultKind, RESULT_TIME);
    EXPECT_EQ(result.winnerColour, STONE_WHITE);

    table.game.restartClient();
    table.game.rest();
    EXPECT_FALSE(table.game.shows("your game with Dolsori")) << "who has read the result is not told again";
}

INSTANTIATE_TEST_SUITE_P(Lines, OnlineGameOn, testing::Values(9, 19));

TEST(OnlineGame, IsPlayedAgainAtEitherPlayersWish) {
    OnlineTable table(STONE_BLACK, 19);
    table.open();
    table.other.resign();
    table.awaitResult();
    table.game.tap("<btn>again");
    // The opponent must have got the question before the answer below is sent, or there would be
    // nothing to agree to.
    table.other.expect<ProtoMSG::MSG_SV_ZURIV_REMATCH>();
    table.game.runFor(0.5, 0.1);
    EXPECT_TRUE(screenSays("Waiting for Dolsori"));
    table.game.shot("online_rematch_awaiting_answer");
    ProtoMSG::REQ_SV_ZURIV_REMATCHOK yes;
    yes.set_is_allow(true);
    // The new game begins while the client hears nothing and is some ten seconds old when the news
    // arrives. The client must still join it with the right board and clocks.
    standStill(table.game, [&] {
        table.other.act(yes);
        table.game.runFor(10, kLongFrame);
    });
    table.awaitStart();
    table.expectInStep();
    table.open();

    // The second round goes the other way: the opponent asks, and the player agrees by the button.
    table.other.resign();
    table.awaitResult();
    table.other.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
    table.tapWhenOffered("<btn>yes");
    table.awaitStart();
    table.open();
}

TEST(OnlineGame, SurvivesACutConnectionAtEveryMoment) {
    OnlineTable table(STONE_BLACK, 9);
    table.open();
    table.game.runFor(20, kLongFrame);
    {
        SCOPED_TRACE("on the own turn, with a stone aimed");
        // This only aims. The stone is not played before the connection breaks, so the same
        // crossing must still be free after the return.
        table.game.tap(crossing({4, 4}));
        table.cutAndReturn();
        table.expectInStep();
        table.move({4, 4});
    }
    {
        SCOPED_TRACE("on the opponent's");
        table.game.runFor(7, kLongFrame);
        table.cutAndReturn();
        table.expectInStep();
        table.move({4, 6});
    }
    {
        SCOPED_TRACE("each time that the room has let the player back in, before its board comes");
        table.game.cutConnection();
        for (int i = 0; i < 5; ++i) {
            // The client fills this field when the room lets it in. It has to be emptied first, or
            // the wait would end at once on the old value and the connection would be cut at the
            // wrong moment.
            GetPlayerMgr()->roomIdentify.clear();
            ASSERT_TRUE(table.game.runUntil([] { return !GetPlayerMgr()->roomIdentify.empty(); }, 3));
            table.game.cutConnection();
        }
        table.game.runFor(0.5, 0.1);
        table.game.shot("online_lost_again");
        // While the connection is down the last known board stays: four moves from the opening,
        // then {4, 4} and {4, 6}.
        EXPECT_TRUE(table.game.shows("Move 6"));
        table.awaitReturn();
        table.expectInStep();
    }
    {
        SCOPED_TRACE("between a move and its echo");
        GameSystem()->PutStone(4, 2);
        // With no session the server takes the move but has nobody to send the echo to. The
        // session must be put back right after that one step, since the cut that follows needs it.
        auto* session = std::exchange(table.game.account().session, nullptr); // so that the echo goes nowhere
        table.game.server.core().step();
        table.game.account().session = session;
        ASSERT_EQ(table.judge->moveCount(), 7);
        table.cutAndReturn();
        table.expectInStep();
        table.move({5, 6});
    }
    {
        SCOPED_TRACE("before a move arrives, which is then the player's to make again");
        // Closed before the stone is put, so the move never reaches the judge. The count stays at
        // 8, the seventh move having been {4, 2} and the eighth {5, 6}, and the stone shown by the
        // client has to vanish on the return.
        table.game.account().session->close();
        GameSystem()->PutStone(3, 3);
        table.awaitReturn();
        EXPECT_EQ(table.judge->moveCount(), 8);
        table.expectInStep();
        table.move({3, 3});
    }
    const auto askPlayerToCount = [&] {
        table.other.askToCount();
        ASSERT_TRUE(table.game.runUntil([] { return screenSays("asks to count"); }));
    };
    {
        // After {3, 3} nine moves have been made, so White is to move and may ask. A question that
        // was open when either side lost the connection must be gone afterwards, or the player
        // would answer something that nobody waits for.
        SCOPED_TRACE("while the opponent waits for an answer, which would now come too late");
        askPlayerToCount();
        table.cutAndReturn();
        EXPECT_FALSE(screenSays("asks to count"));
        table.expectInStep();
        askPlayerToCount();
        table.other.hangUp();
        ASSERT_TRUE(table.game.runUntil([] { return screenSays("to come back"); }));
        table.game.runFor(1, kLongFrame);
        EXPECT_FALSE(screenSays("asks to count"));
        table.other.comeBack();
        table.game.awaitNotice();
        table.expectInStep();
    }
    SCOPED_TRACE("during the count");
    // The engine holds its answer back, as otherwise the count might be over before the connection
    // is cut. It must be let go again before the result is awaited.
    table.game.server.quickEngine().holding = true;
    table.move(kNoBoardPoint);
    table.move(kNoBoardPoint);
    table.cutAndReturn();
    table.expectInStep();
    EXPECT_TRUE(screenSays("Counting"));
    table.game.server.quickEngine().holding = false;
    EXPECT_EQ(table.awaitResult().resultKind, RESULT_SCORE);
}

TEST(OnlineGame, TellsOfALostConnectionOverAQuestionAlsoAfterAStartInTheMiddle) {
    OnlineTable table(STONE_BLACK, 9);
    // The client starts anew in the running game, so what follows must work without anything left
    // over from the first start.
    table.game.restartClient(SCENE_GAME);
    table.other.resign();
    table.awaitResult();
    table.other.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
    table.awaitOffer("<btn>yes");
    table.game.cutConnection();
    ASSERT_TRUE(table.game.runUntil([&] { return table.game.shows("IDSM_RECONNECT_MSG"); }, 1));
    table.game.rest();
    table.game.shot("online_lost_over_question");
    // The game is already over and only the question about another one was open, so the way back
    // ends in the lobby and not at the table.
    table.game.tap("<btn>reconnection");
    EXPECT_TRUE(table.game.reach(SCENE_LOBBY));
}

TEST(OnlineGame, ShowsTheServersBoardAfterAStoneThatCameOffTurn) {
    OnlineTable table(STONE_BLACK, 19);
    table.open();
    table.move({9, 3});
    RoomBase& room = *GameSystem()->FindActiveRoom();
    // A popup lies over the board while the server's correction comes in, and the correction must
    // reach the board all the same.
    MsgInterfaceMgr()->ShowNoabogiPopup(GameScene::current(), room.GetRoomNum(), 0);
    table.game.runFor(0.5, 0.1);
    // Only the client is told that Black is to move; for the judge it is White's turn. PutStone
    // therefore accepts the stone, and the client is one move ahead until the server's answer has
    // come.
    room.ChangeTurn(STONE_BLACK); // as a message from before would
    GameSystem()->PutStone(9, 9);
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(room.GetRoomNum()), table.judge->moveCount() + 1);
    table.game.settle();
    table.game.tap("<btn>done");
    table.game.runFor(0.5, 0.1);
    table.expectInStep();
    // It is White's move now. That it can go to the same crossing shows that Black's stone is gone
    // from the rules as well as from the picture.
    table.move({9, 9});
}

TEST(OnlineGame, WithAHandicapBeginsWithWhiteAlsoAfterTheWayBack) {
    // The opponent has Black and the handicap, so the player is White and begins. With this index
    // one of the handicap stones lies on the centre, {9, 9}.
    BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
    terms.rule.handicapIndex = 5;
    OnlineTable table(terms);
    EXPECT_EQ(shownStones()[9][9], STONE_BLACK);
    EXPECT_TRUE(screenSays("Your turn"));
    // No move has been made yet, so a client that went by the usual order would give the turn to
    // Black after the return.
    table.cutAndReturn();
    table.expectInStep();
    table.open();
    table.cutAndReturn();
    // The layout changes in the middle of the game; the next move shows that taps still find their
    // crossings.
    table.game.resize(480, 1066);
    table.game.setNotch(40, 24);
    table.move({9, 3});
    table.game.shot("online_handicap_notch");
}

TEST(OnlineGame, ShowsTheRightTimeAfterAStandstill) {
    BDPLAY terms = WireGamer::friendlyGame(STONE_WHITE, 9);
    terms.playTimeIndex = 0; // five minutes, and three periods of twenty seconds
    OnlineTable table(terms);
    Journey& game = table.game;
    const server::GameClock& own = table.judge->clock(STONE_BLACK);
    const auto passTime = [&](double seconds) { game.runFor(seconds, kLongFrame); };
    table.move({2, 2});
    {
        // White thinks for 10 s and then 5 s of the player's time pass, but the client gets 15 s
        // in one step on waking. It must charge 10 to White and 5 to Black, and not the whole to
        // either.
        SCOPED_TRACE("the machine sleeps, and a move waits when it wakes");
        mirel2d::Director::getInstance()->pause();
        passTime(10);
        table.other.play(2, 4);
        passTime(5);
        mirel2d::Director::getInstance()->resume();
        mirel2d::scheduler().update(15);
        game.rest();
        table.expectInStep();
        table.move({4, 2});
    }
    {
        SCOPED_TRACE("the opponent's move waits on the line");
        passTime(4);
        // The move arrives 15 s late. White may be charged only the 4 s before it, and the 15 s
        // belong to the player's clock although White still seemed to be thinking.
        standStill(game, [&] { table.other.play(6, 6), passTime(15); });
        table.expectInStep();
    }
    {
        SCOPED_TRACE("the player's own does too");
        placeStone(game, {6, 2});
        // The echo of the player's stone and White's reply arrive together: of the 15 s the first
        // 5 are White's and the other 10 the player's.
        standStill(game, [&] { passTime(5), table.other.play(2, 6), passTime(10); });
        table.expectInStep();
    }
    {
        SCOPED_TRACE("in the background, with a question open and nothing waiting");
        game.tap("<btn>pass");
        // Thirty seconds of the player's own time pass unseen. On the return the question about
        // passing must be closed, and the clock must show the loss.
        game.enterBackground();
        passTime(30);
        game.enterForeground();
        game.rest();
        EXPECT_FALSE(BaseZ4Popup::topmost());
        table.expectInStep();
    }
    {
        SCOPED_TRACE("in the background, with a move waiting");
        table.move({4, 4});
        game.enterBackground();
        table.other.play(4, 6);
        passTime(15);
        game.enterForeground();
        game.rest();
        table.expectInStep();
    }
    {
        SCOPED_TRACE("the first period begins meanwhile");
        // Stops with at most 5 s of main time left. The 15 s of silence then use these up and run
        // about 10 s into the first period, a change that the client has to work out by itself.
        while (own.secondsLeft() > 5)
            passTime(1);
        standStill(game, [&] { passTime(15); });
        ASSERT_TRUE(own.isInByoyomi());
        table.expectInStep();
    }
    SCOPED_TRACE("a new period hides how long the move was on its way");
    table.move({6, 4});
    passTime(4);
    // The move gives Black a fresh period of 20 s, of which 14 have gone when it arrives, so about
    // 6 are left. A client that began the period on arrival would show 20.
    standStill(game, [&] { table.other.play(5, 5), passTime(14); });
    table.expectInStep();
    EXPECT_LT(secondsOnClock(STONE_BLACK), 7);
}

TEST(OnlineGame, IsNotLostOnTimeByWaitingForTheOpponentInTheLastSecond) {
    BDPLAY terms = WireGamer::friendlyGame(STONE_WHITE, 9);
    terms.playTimeIndex = 0;
    OnlineTable table(terms);
    const server::GameClock& own = table.judge->clock(STONE_BLACK);
    // Goes on in tenths of a second until at most half a second of the last period is left; a
    // coarser step could run past the end and lose the game.
    while (!own.isInByoyomi() || own.periodsLeft() > 1 || own.secondsLeft() > 0.5)
        table.game.runFor(0.1, 0.1);
    for (const double secondsAway : {1, 8}) {
        SCOPED_TRACE(secondsAway);
        table.other.hangUp();
        table.game.runFor(secondsAway, 0.1);
        table.other.comeBack();
        table.game.settle();
        // Half a second was left when the opponent went away, so more than 3 s now means that the
        // return has given time back. It has to last for the 4 s that run below before the next
        // absence.
        EXPECT_GT(secondsOnClock(STONE_BLACK), 3);
        table.expectInStep();
        table.game.runFor(4, 0.1);
    }
    table.move({4, 4});
}

TEST(OnlineGame, OffersToTryAgainWhenTheWayBackTakesTooLong) {
    OnlineTable table(STONE_BLACK, 9);
    table.open();
    const auto loseNetwork = [&] {
        // The network must be gone before the cut, or the client would be back at once. It is
        // available again at the end, so that the next attempt can succeed.
        z4SetNetworkStatus(kZ4NoNetwork);
        table.game.cutConnection();
        table.game.runFor(2, kLongFrame);
        table.game.shot("online_reconnecting");
        EXPECT_TRUE(screenSays("You lost the connection"));
        // Together with the 2 s above this makes 11 s, by which time the client has given up
        // trying by itself and offers a button instead.
        table.game.runFor(9, kLongFrame);
        EXPECT_TRUE(screenSays("connection to the server was lost"));
        EXPECT_FALSE(screenSays("Waiting for White"));
        z4SetNetworkStatus(kZ4NetworkAvailable);
    };
    table.other.hangUp();
    ASSERT_TRUE(table.game.runUntil([] { return screenSays("to come back"); }));
    loseNetwork();
    table.game.shot("online_own_connection_lost");
    EXPECT_FALSE(screenSays("to come back")) << "the own loss is what the player can do something about";
    table.game.tap("<btn>reconnect_center");
    table.awaitReturn();
    EXPECT_TRUE(screenSays("to come back")) << "the opponent is still away";
    table.other.comeBack();
    table.game.awaitNotice();
    EXPECT_FALSE(BaseZ4Popup::topmost());
    table.move({4, 4});

    loseNetwork();
    // The back key must start another attempt just as the button did.
    table.game.pressBack();
    table.awaitReturn();
    table.confirm("<btn>giveup", "<btn>confirm");
    EXPECT_EQ(table.awaitResult().resultKind, RESULT_RESIGNATION);
}

TEST(OnlineGame, TellsWhoeverComesBackTooLateHowItEnded) {
    OnlineTable table(STONE_BLACK, 9);
    table.open();
    Journey& game = table.game;
    z4SetNetworkStatus(kZ4NoNetwork);
    game.cutConnection();
    // The server waits about a minute for a lost player, so after 70 s the game has been decided
    // without Black.
    game.runFor(70, kLongFrame);
    z4SetNetworkStatus(kZ4NetworkAvailable);
    game.tap("<btn>reconnect_center");
    ASSERT_TRUE(game.travelUntil([&] { return game.shows("IDSM_INVALID_CONTINUE_DATA"); }));
    game.choose("<btn>close");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    // The refusal at the table does not say how the game ended; the lobby has to make up for that.
    EXPECT_TRUE(game.travelUntil([&] { return game.shows("You lost your game with Dolsori on time."); }));
    game.runFor(1, 0.1);
    game.shot("online_too_late");
}

TEST(OnlineGame, SaysWhetherWaitingForTheOpponentWinsIt) {
    using Moves = std::vector<tagPOINTTTYPE>;
    // With one stone the game has hardly begun, and nobody wins by waiting. With two, the absent
    // opponent loses on time. A stone and two passes have started the count, which decides by
    // score. The table is not opened first, since the extra moves would hide the first case.
    for (const auto& [moves, reason] :
         {std::pair(Moves{{4, 4}}, RESULT_ENDING_I), std::pair(Moves{{4, 4}, {2, 2}}, RESULT_TIME),
          std::pair(Moves{{4, 4}, kNoBoardPoint, kNoBoardPoint}, RESULT_SCORE)}) {
        SCOPED_TRACE(moves.size());
        OnlineTable table(STONE_BLACK, 9);
        // Keeps the third case in its count while the opponent is away.
        table.game.server.quickEngine().holding = true;
        for (const tagPOINTTTYPE move : moves)
            table.move(move);
        table.other.hangUp();
        ASSERT_TRUE(table.game.runUntil([] { return screenSays("to come back"); }));
        EXPECT_EQ(screenSays("If they stay away, you win."), reason == RESULT_TIME);
        if (reason == RESULT_TIME)
            table.game.shot("online_opponent_loses");
        // Most of the minute's wait passes here, and awaitResult covers what is left of it.
        table.game.runFor(58, kLongFrame);
        table.game.server.quickEngine().holding = false;
        EXPECT_EQ(table.awaitResult().resultKind, reason);
    }
}

TEST(OnlineGame, IsDecidedByTheBoardWhenThePlayerWillNotWaitForTheOpponent) {
    OnlineTable table(STONE_BLACK, 9);
    table.open();
    table.other.hangUp();
    table.game.runFor(20, kLongFrame);
    table.other.comeBack();
    table.game.awaitNotice();
    table.other.hangUp();
    // The button to leave is offered only after some ten seconds of waiting, so 11 s are needed.
    // They also leave 60 - 11 = 49 s on the notice; had the first 20 s been shown as used, it
    // would be 29.
    table.game.runFor(11, kLongFrame);
    EXPECT_TRUE(screenSays("come back: at most 49 s") || screenSays("come back: at most 50 s"))
        << "the server may count the first absence in, but does not say so";
    table.game.tap("<btn>exit_center");
    EXPECT_EQ(table.awaitResult().resultKind, RESULT_SCORE);
}

TEST(OnlineGame, IsWatchedFromTheMiddleToItsEnd) {
    Journey game;
    WireGamer black(game.server, "Dolsori"), white(game.server, "Haneul");
    server::Game& judge = WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    black.play(15, 3);
    white.pass();
    black.play(3, 3);

    GameSystem()->RoomIn(black.room().number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.runFor(1, 0.1);
    EXPECT_EQ(shownStones(), OnlineTable::stonesOf(judge));
    game.runFor(4, kLongFrame);
    // Black's clock has been running for 12 s when the watcher hears of White's move, and must
    // come out right to within a second.
    standStill(game, [&] { white.play(3, 15), game.runFor(12, kLongFrame); });
    EXPECT_EQ(shownStones(), OnlineTable::stonesOf(judge));
    EXPECT_NEAR(secondsOnClock(STONE_BLACK), judge.clock(STONE_BLACK).wholeSecondsLeft(), 1);
    // Whoever only watches must not be able to aim a stone.
    game.tap(crossing({9, 9}));
    EXPECT_FALSE(shownBoard().IsShowTarget());
    game.shot("online_watching");
    const float titleLeft = Stage::boundsOf(Stage::find("<text>info1")).minX();
    game.resize(480, 1000);
    EXPECT_FLOAT_EQ(Stage::boundsOf(Stage::find("<text>info1")).minX(), titleLeft);

    game.server.cut(black.account());
    ASSERT_TRUE(game.runUntil([] { return screenSays("Dolsori lost the connection"); }));
    game.shot("online_watched_player_away");
    game.choose("<btn>watch");
    EXPECT_FALSE(screenSays("Dolsori lost the connection"));
    white.hangUp();
    game.runFor(1, 0.1);
    // Taken while both players are away. White's return alone must not set the clock going, as
    // Black is still missing.
    const std::string clock = clockOf(STONE_BLACK);
    white.comeBack();
    game.runFor(5, 0.5);
    EXPECT_EQ(clockOf(STONE_BLACK), clock) << "the server waits for Dolsori";
    EXPECT_TRUE(screenSays("Dolsori lost the connection"));
    // With the 6 s before it this makes 63 s since Black was lost, more than the wait allows, and
    // the game must end with a single result popup.
    game.runFor(57, 0.5);
    EXPECT_EQ(Stage::findAll<ResultPopup>().size(), 1);
    EXPECT_TRUE(screenSays("Haneul"));
    game.shot("online_watched_result");
    game.tap("<btn>close2");
    game.runFor(0.5, 0.1);
    game.pressBack();
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST(OnlineGame, ShowsItsWatchersTheRightTimeInByoyomi) {
    Journey game;
    WireGamer black(game.server, "Dolsori"), white(game.server, "Haneul");
    BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK, 9);
    terms.playTimeIndex = 0; // five minutes, and three periods of twenty seconds
    server::Game& judge = WireGamer::startGame(black, white, terms);
    const auto passTime = [&](double seconds) { game.runFor(seconds, kLongFrame); };
    // The watcher has no colour, hence the empty one. An empty text means that no difference was
    // found.
    const auto expectInStep = [&] { EXPECT_EQ(OnlineTable::difference(judge, STONE_EMPTY), ""); };
    // Black's main time is used up before the watcher comes in, so the room has to be shown
    // rightly from a state in the middle of byoyomi.
    while (!judge.clock(STONE_BLACK).isInByoyomi())
        passTime(1);
    GameSystem()->RoomIn(black.room().number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.rest();
    expectInStep();
    black.play(2, 2);
    while (!judge.clock(STONE_WHITE).isInByoyomi())
        passTime(1);
    expectInStep();
    {
        SCOPED_TRACE("a move waits on the watcher's line");
        passTime(4);
        // The move is 12 s old when it arrives, so Black's period of 20 s must show about 8.
        standStill(game, [&] { white.play(6, 6), passTime(12); });
        expectInStep();
    }
    {
        SCOPED_TRACE("the player to move loses the connection, and comes back");
        passTime(2);
        game.server.cut(black.account());
        passTime(6);
        black.comeBack();
        game.rest();
        expectInStep();
    }
    {
        SCOPED_TRACE("the other one does, and the watcher comes in meanwhile");
        game.server.cut(white.account());
        passTime(3);
        expectInStep();
        // The watcher leaves and comes back while White is away, and so has to learn of the
        // running wait from the room itself and not from the message that announced it.
        game.tap("<btn>move");
        ASSERT_TRUE(game.reach(SCENE_LOBBY));
        GameSystem()->RoomIn(black.room().number);
        ASSERT_TRUE(game.reach(SCENE_GAME));
        passTime(3);
        expectInStep();
        white.comeBack();
        game.rest();
        expectInStep();
        passTime(3);
        expectInStep();
    }
    SCOPED_TRACE("the one who is there moves meanwhile");
    game.server.cut(white.account());
    passTime(6);
    black.play(4, 4);
    game.rest();
    int minutes = 0, seconds = 0;
    GameSystem()->FindActiveRoom()->GetWaitTime(minutes, seconds);
    // Six of the 60 s have gone, which leaves about 54. A wait begun anew by Black's move would
    // still show nearly 60.
    EXPECT_LT(minutes * 60 + seconds, 55) << "the wait goes on";
    white.comeBack();
    game.rest();
    expectInStep();
}

} // namespace
