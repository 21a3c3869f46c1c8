// Moves, clocks and questions in the online room, against a scripted server.

#include "dispatch/Messages.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/ListModification.h"
#include "platform_common/RecordReader.h"
#include "platform_common/RoomCodes.h"
#include "room/board/BoardLayer.h"
#include "room/board/StoneObject.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/core/Wire.h"
#include "state/PlayerMgr.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/HeardSounds.h"
#include "tests/support/ScriptedRoom.h"
#include "ui/popup/BaseZ4Popup.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Counts moves and not stones, so a capture does not lower it.
int movesPlayed() {
    return GetRuleMgr()->GetTotalMove(ScriptedRoom::kRoomNum);
}

// Everything but the one column is zero and so belongs to nobody; the value 100 marks a crossing
// as Black's.
CALCRESULT2 blackOwns(int column) {
    CALCRESULT2 result{};
    std::ranges::fill(result.scoreMap.owner[column], 100);
    return result;
}

TEST(Play, AStoneIsShownAtOnceAndItsEchoChangesNothingButTheTurn) {
    ScriptedRoom game({});
    EXPECT_TRUE(screenSays("No game has started"));
    game.start(false);
    game.stage.runFor(1, 0.1);
    game.stage.shot("online_start");
    game.stage.runFor(3.5, 0.1);
    EXPECT_TRUE(screenSays("Your turn"));
    EXPECT_FALSE(isOffered("<btn>chacksu"));

    HeardSounds sounds;
    placeStone(game.stage, {15, 3});
    EXPECT_EQ(shownStones()[15][3], STONE_BLACK);
    // The player's stone is on the board, but until the echo comes the turn is nobody's. This
    // keeps a second tap from aiming another stone.
    EXPECT_EQ(game.room().FindActiveColour(), STONE_EMPTY);
    game.stage.tap(crossing({3, 3}));
    EXPECT_FALSE(shownBoard().IsShowTarget());

    // The clock has to be set before the move, because the server's echo carries it: 728 s are 12
    // minutes and 8 seconds.
    game.clock(STONE_BLACK).secondsLeft = 728;
    game.move({15, 3});
    // The echo confirms the stone that is already there. If it were played again, the count would
    // be 2 and the sound would be heard twice.
    EXPECT_EQ(movesPlayed(), 1);
    EXPECT_EQ(clockOf(STONE_BLACK), "12:08");
    EXPECT_EQ(game.room().FindActiveColour(), STONE_WHITE);
    EXPECT_THAT(sounds.take(), ElementsAre("STONE0"));
}

TEST(Play, KoAndSuicideAreRefusedWithAReason) {
    ScriptedRoom game({.lines = 9});
    game.start();
    // White takes the ko at (1, 1); its stones around (8, 8) leave that point no liberty.
    for (tagPOINTTTYPE point :
         {tagPOINTTTYPE{2, 0}, {1, 0}, {3, 1}, {0, 1}, {2, 2}, {1, 2}, {1, 1}, {7, 8}, {5, 5}, {8, 7}, {5, 4}})
        game.move(point);
    HeardSounds sounds;
    // White's twelfth move takes the black stone at (1, 1), whose other neighbours (1, 0), (0, 1)
    // and (1, 2) are white. White's new stone has only that point as a liberty, so retaking at
    // once is ko.
    game.move({2, 1});
    EXPECT_THAT(sounds.take(), ElementsAre("stone_capture_one"));

    for (const auto& [point, reason] : {std::pair{tagPOINTTTYPE{1, 1}, "Ko"}, {{8, 8}, "No liberties"}}) {
        placeStone(game.stage, point);
        EXPECT_TRUE(screenSays(reason));
        game.stage.shot(formatText("online_illegal_%d", point.x));
        // Eleven moves from the list and the capture. The refused stones must not be counted, and
        // the turn must stay with Black.
        EXPECT_EQ(movesPlayed(), 12);
        EXPECT_TRUE(game.room().CheckMyTurn());
        game.stage.runFor(5, 0.1);
    }
}

TEST(Play, AMoveThatTheServerRefusesIsTakenBackOnce) {
    ScriptedRoom game({});
    game.start();
    ProtoMSG::RES_SV_ZURIV_MOVE_ERROR refusal;
    refusal.set_room_num(ScriptedRoom::kRoomNum);
    refusal.set_id(textBytes(game.player(STONE_BLACK).id.utf16()));
    refusal.set_result_flag(kTakeStoneBack);
    game.clock(STONE_BLACK).secondsLeft = 600;
    // The refusal carries the player's clock along, here 600 s, and taking the stone back must
    // also restore this time.
    refusal.set_etc_data_size(sizeof(GamerTime));
    refusal.set_etc_data(recordBytes(game.clock(STONE_BLACK)));
    const auto expectTakenBack = [&](int moves) {
        game.deliver(refusal);
        EXPECT_EQ(shownStones()[9][9], STONE_EMPTY);
        EXPECT_EQ(movesPlayed(), moves);
        // Adding zero hands over a value, where the macro would otherwise bind a reference to a
        // field inside the record.
        EXPECT_EQ(game.room().FindGamer(STONE_BLACK)->m_time.secondsLeft + 0, 600);
        EXPECT_TRUE(screenSays("refused"));
        game.stage.shot("online_refused");
        game.stage.pressBack();
        game.stage.runFor(0.5);
    };
    placeStone(game.stage, {9, 9});
    expectTakenBack(0);

    game.move({15, 3});
    game.move({3, 3});
    placeStone(game.stage, {9, 9});
    expectTakenBack(2);
    // The same refusal comes a second time, when there is no unanswered stone left. The two moves
    // that the server did accept must stay.
    expectTakenBack(2);
    placeStone(game.stage, {9, 10});
    EXPECT_EQ(shownStones()[9][10], STONE_BLACK);
}

TEST(Play, AfterTheOwnMoveNobodyIsToMoveUntilItIsAnswered) {
    ScriptedRoom game({});
    game.start();
    // The message says that Black's clock is running, which elsewhere gives Black the turn. After
    // an unanswered move it must not, or the player could move twice.
    const auto expectNoTurn = [&](const char* move) {
        // A new period began before the move had arrived.
        BDPASS notice{};
        notice.roomNum = ScriptedRoom::kRoomNum;
        notice.blackTime.isRunning = true;
        ProtoMSG::MSG_SV_ZURIV_TIMELIMIT begun;
        begun.set_bdpass(recordBytes(notice));
        game.deliver(begun);
        EXPECT_FALSE(game.room().CheckMyTurn()) << move;
        EXPECT_FALSE(isOffered("<btn>pass")) << move;
    };
    placeStone(game.stage, {15, 3});
    expectNoTurn("a stone");
    game.move({15, 3});
    // White's reply gives the turn back, which the player needs in order to pass.
    game.move({3, 3});

    game.stage.tap("<btn>pass");
    game.stage.runFor(1, 0.1);
    game.stage.shot("online_ask_to_pass");
    game.stage.tap("<btn>yes");
    expectNoTurn("a pass");
}

/// After a silence the room asks for the clocks, which come with a board. So does much else.
TEST(Play, EveryBoardIsLoadedButTheOneThatOnlyTellsTheClocks) {
    constexpr const char* kGame = "Hon-67-5.mgt";
    // isAnswer tells whether the board is the first after the room's request, and followsStone
    // whether the player has just put one. movesTold and clockTold are what the board says; moves
    // and toMove are what must be shown afterwards.
    const struct {
        const char* board;
        bool isAnswer, followsStone;
        int movesTold, clockTold, moves, toMove;
    } cases[] = {
        {"the server's first", true, false, 0, STONE_BLACK, 2, STONE_BLACK},
        {"without the last pass", true, false, 1, STONE_WHITE, 2, STONE_BLACK},
        {"without a stone on its way", true, true, 1, STONE_BLACK, 3, STONE_EMPTY},
        {"with new moves", true, false, 20, STONE_WHITE, 20, STONE_WHITE},
        {"with new moves, while no clock runs", true, true, 20, STONE_EMPTY, 20, STONE_BLACK},
        {"without a stone that the server has not taken", false, true, 1, STONE_BLACK, 1, STONE_BLACK},
        {"with nobody to move", false, false, 20, STONE_EMPTY, 20, STONE_EMPTY},
    };
    ScriptedRoom game({});
    for (const auto& [board, isAnswer, followsStone, movesTold, clockTold, moves, toMove] : cases) {
        SCOPED_TRACE(board);
        game.start(false);
        game.replay(kGame, 1);
        // Four seconds without a message make the room ask for the clocks, so the next board
        // counts as the answer.
        game.stage.runFor(4, 0.5);
        BDPASS pass{};
        pass.roomNum = ScriptedRoom::kRoomNum;
        pass.nextId = game.player(STONE_BLACK).id;
        // One replayed move and White's pass make two moves. A board that answers with 0 or 1 is
        // older than that and may only set the clocks; one with 20 is loaded. If it is no answer,
        // even a board with 1 move is loaded.
        game.room().PassLogic(pass);
        if (!isAnswer)
            game.sendBoard(kGame, 1); // is the answer
        if (followsStone)
            placeStone(game.stage, {9, 9});

        game.clock(STONE_BLACK).isInByoyomi = true;
        game.clock(STONE_BLACK).secondsLeft = 25;
        // With no clock running, an answer with 20 moves gives Black the turn, as the number is
        // even, while an unasked board with as many gives it to nobody.
        for (const int colour : {STONE_BLACK, STONE_WHITE})
            game.clock(colour).isRunning = colour == clockTold;
        game.sendBoard(kGame, movesTold);
        EXPECT_EQ(movesPlayed(), moves);
        EXPECT_EQ(game.room().FindActiveColour(), toMove);
        // The time must be taken over in every case, also when the board itself is not.
        EXPECT_EQ(clockOf(STONE_BLACK), "00:25");
        // The cases share one room, so each game must be over before the next can start.
        game.end(game.ending(STONE_WHITE, RESULT_RESIGNATION));
    }
}

TEST(Play, TheLastPeriodIsCountedAloudWhileAStoneIsAimed) {
    ScriptedRoom game({.colour = STONE_WHITE});
    game.start();
    game.replay("Hon-67-5.mgt", 120);
    for (int colour : {STONE_BLACK, STONE_WHITE}) {
        game.clock(colour).isInByoyomi = true;
        game.clock(colour).byoyomiCount = 1;
        game.clock(colour).secondsLeft = 12;
    }
    // The replay sends the clocks set above. After 122 moves it is Black's turn, and Black is the
    // opponent here.
    game.replay("Hon-67-5.mgt", 122);
    HeardSounds sounds;
    game.stage.runFor(12, 0.25);
    EXPECT_THAT(sounds.take(), IsEmpty()) << "the opponent's clock is silent";

    game.replay("Hon-67-5.mgt", 123);
    game.stage.tap(crossing({0, 0}));
    // Throws away the sounds of the replayed move and the tap, so that the list below begins with
    // the countdown.
    sounds.take();
    ASSERT_TRUE(game.stage.runUntil([] { return clockOf(STONE_WHITE) == "00:07"; }));
    EXPECT_TRUE(Stage::find("<scene>hurry2"));
    game.stage.shot("online_last_byoyomi");
    game.stage.runFor(10, 0.25);
    // The number spoken is ten less the seconds left: "3" at 00:07 and "10" at 00:00. Nothing is
    // taken out while waiting for 00:07, so the list is complete from the start.
    EXPECT_THAT(sounds.take(), ElementsAre("LASTCOUNT", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10"));
    EXPECT_EQ(clockOf(STONE_WHITE), "00:00");
    // Zero on the client's clock does not end the game, since that is for the server to decide;
    // the aimed stone can still be put.
    EXPECT_TRUE(isOffered("<btn>chacksu"));
}

TEST(Play, TimeThatPassesElsewhereIsNotCountedAloud) {
    ScriptedRoom game({.seconds = 30, .periods = 1});
    // Has to be set before the start, which sends the clocks.
    game.clock(STONE_BLACK).isInByoyomi = true;
    game.start();
    game.stage.runFor(7, 0.25);
    const std::string before = clockOf(STONE_BLACK);
    HeardSounds sounds;
    // The clock goes from 00:20 to 00:08 in the background and so passes seconds that would
    // otherwise be spoken. They must be neither heard then nor made up for on the return.
    game.stage.enterBackground();
    game.stage.runFor(12, 1);
    game.stage.enterForeground();
    EXPECT_THAT(sounds.take(), IsEmpty());
    EXPECT_EQ(before, "00:20");
    EXPECT_EQ(clockOf(STONE_BLACK), "00:08");
    // One frame takes the clock from 00:08 to 00:03. The numbers passed over are dropped, and
    // counting aloud goes on with "8" at 00:02.
    game.stage.runFor(5, 5); // as the first frame after a sleep of the machine
    EXPECT_THAT(sounds.take(), IsEmpty());
    game.stage.runFor(5, 0.25);
    EXPECT_THAT(sounds.take(), ElementsAre("8", "9", "10"));
}

TEST(Play, AResultCountsFromTenMovesAndMoreThanHalfAMinuteOn) {
    ScriptedRoom game({});
    // Both bounds are tried from just below: nine moves are too few even after 40 s, and with ten
    // moves 30 s are not enough but 31 are.
    for (const auto& [moves, seconds, counts] : {std::tuple(9, 40, false), {10, 30, false}, {10, 31, true}}) {
        // Also checks that the game before has left nothing behind that would make the next one
        // count from its start.
        EXPECT_FALSE(game.room().IsResultGame());
        game.start(false);
        game.replay("Hon-67-5.mgt", moves);
        game.room().OnSecTimer(seconds);
        EXPECT_EQ(game.room().IsResultGame(), counts) << moves << " moves, " << seconds << " s";
        game.end(game.ending(STONE_WHITE, RESULT_RESIGNATION));
    }
}

TEST(Play, AnHourOnTheClockIsSixtyMinutes) {
    ScriptedRoom game({.seconds = 3600});
    game.start();
    // The minutes are not carried over into hours, so 3600 s must not show as 00:00.
    EXPECT_EQ(clockOf(STONE_WHITE), "60:00");
}

TEST(Play, AClockMayJumpFromOneEndOfItsRangeToTheOther) {
    ScriptedRoom game({.seconds = INT32_MAX});
    game.start();
    // The difference between the two ends is 2^32 - 1 and does not fit into 32 bits with a sign,
    // so arithmetic on old and new time must allow for it. A time below zero is shown as 00:00.
    game.clock(STONE_BLACK).secondsLeft = INT32_MIN;
    game.move({15, 3});
    EXPECT_EQ(clockOf(STONE_BLACK), "00:00");
}

TEST(Play, TheMagnifierAimsFinelyAndTheBackKeyOnlyEndsIt) {
    ScriptedRoom game({});
    game.start();
    game.replay("Hon-67-5.mgt", 60);
    // Without dragging, the crossing first touched stays the target, even if the finger is lifted
    // over another one.
    GetPlayerMgr()->settings.drag = false;
    game.stage.press(crossing({0, 0}));
    game.stage.moveTo(crossing({1, 0}));
    game.stage.release();
    EXPECT_EQ(GameSystem()->GetTargetPoint(), (tagPOINTTTYPE{0, 0})) << "the finger is not followed";
    GetPlayerMgr()->settings.drag = true;

    game.stage.press(crossing({9, 9}));
    // Holding the finger still for this long opens the magnifier, which doubles the board.
    game.stage.runFor(0.7);
    EXPECT_FLOAT_EQ(shownBoard().getScaleX(), 2);
    game.stage.moveTo(crossing({10, 9}));
    game.stage.shot("online_magnifier");
    // The finger is still down. The back key closes only the magnifier; the target at {10, 9} must
    // outlive both this and the release that follows, as the stone put below shows.
    game.stage.pressBack();
    game.stage.runFor(0.5);
    EXPECT_FLOAT_EQ(shownBoard().getScaleX(), 1);
    game.stage.release();
    game.stage.pressBack();
    EXPECT_FALSE(BaseZ4Popup::topmost()) << "a player cannot back out of a running game";
    game.stage.tap("<btn>chacksu");
    EXPECT_EQ(shownStones()[10][9], STONE_BLACK);
}

TEST(Play, CountingIsOfferedFromMoveHundredAndPlayCanGoOnAfterIt) {
    ScriptedRoom game({});
    game.start();
    // After an even number of moves Black, the player, is to move, so 98 and 100 are the player's
    // last turn without the button and the first with it.
    game.replay("Hon-67-5.mgt", 98);
    EXPECT_FALSE(isOffered("<btn>gaga"));
    game.replay("Hon-67-5.mgt", 100);
    game.stage.tap(crossing({0, 0}));
    game.stage.tap("<btn>gaga");
    game.stage.shot("online_ask_to_count");
    game.stage.tap("<btn>yes");
    game.stage.runFor(0.5);
    // Asking for the count gives up the stone that was aimed.
    EXPECT_FALSE(shownBoard().IsShowTarget());

    ProtoMSG::MSG_SV_ZURIV_MARKDEADOK agreement;
    agreement.set_bduser(recordBytes(game.about(STONE_WHITE)));
    agreement.set_is_allow(true);
    game.deliver(agreement);
    EXPECT_TRUE(screenSays("Counting"));

    game.stage.tap("<btn>friend");
    ProtoMSG::RES_SV_CALC_POWER_RESULT estimate;
    estimate.set_mobile_sub_num(ScriptedRoom::kRoomNum);
    // The estimate marks column 0 and the final count column 18, so the crossings tell which of
    // the two is shown.
    estimate.set_result(recordBytes(blackOwns(0)));
    game.deliver(estimate);
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_BLACK);
    ProtoMSG::MSG_SV_COUNT_HOUSE_RESULT territory;
    territory.set_room_num(ScriptedRoom::kRoomNum);
    territory.set_result(recordBytes(blackOwns(18)));
    game.deliver({MsgId::MSG_SV_COUNT_HOUSE_RESULT, territory});
    game.stage.runFor(1, 0.1);
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_EMPTY) << "the estimate is over";
    EXPECT_EQ(shownBoard().GetStoneObject(18, 0)->GetTerritory(), STONE_BLACK);

    BDUSER resumed = game.about(STONE_WHITE);
    // The record is about White, but its time goes to Black, who is to move: of the 90 s ten pass
    // below, which leaves 01:20.
    resumed.secondsLeft = 90;
    ProtoMSG::MSG_SV_ZURIV_RET_DAEGUKOK playOn;
    playOn.set_bduser(recordBytes(resumed));
    playOn.set_is_allow(true);
    game.deliver(playOn);
    EXPECT_TRUE(screenSays("mirae is to move"));
    game.stage.runFor(10, 0.5);
    EXPECT_EQ(clockOf(STONE_BLACK), "01:20");
}

TEST(Play, TheWaitForAnOpponentStopsTheClocksAndEndsAtZero) {
    ScriptedRoom game({});
    game.start();
    ProtoMSG::MSG_SV_GAMER_OUTROOM gone;
    gone.set_bduser(recordBytes(game.about(STONE_WHITE)));
    game.deliver(gone);
    const std::string clock = clockOf(STONE_BLACK);
    // Nine seconds are too few for the button to leave, and eleven are enough.
    game.stage.runFor(9, 0.5);
    EXPECT_FALSE(isOffered("<btn>exit_center"));
    game.stage.runFor(2, 0.5);
    EXPECT_TRUE(isOffered("<btn>exit_center"));
    game.stage.shot("online_opponent_away");
    int timesRunOut = 0;
    for (int second = 0; second < 60; ++second) {
        game.stage.runFor(1, 0.5);
        // Reports the end of the wait only once, although it is asked again in each of the seconds
        // after that. Whoever calls it can act on it without remembering.
        timesRunOut += game.room().GetRoomDisconnectInfo()->CheckNoticeTime();
    }
    EXPECT_EQ(timesRunOut, 1);
    EXPECT_TRUE(screenSays("come back: at most 0 s"));
    EXPECT_EQ(clockOf(STONE_BLACK), clock);

    BDUSER back = game.about(STONE_WHITE);
    // The returning player's record brings the clock along: 61 s must be shown as 01:01.
    back.secondsLeft = 61;
    ProtoMSG::MSG_SV_GAMER_INROOM returned;
    returned.set_bduser(recordBytes(back));
    game.deliver(returned);
    game.stage.runFor(2, 0.1);
    EXPECT_FALSE(BaseZ4Popup::topmost());
    EXPECT_TRUE(game.room().CheckMyTurn());
    EXPECT_EQ(clockOf(STONE_WHITE), "01:01");
    game.deliver(gone);
    // The first wait had run down to 0, and a new absence must not go on from there.
    EXPECT_TRUE(screenSays("come back: at most 1 min")) << "each time anew";
}

TEST(Play, AUserWhoReturnsBeforeTheOldSlotIsGivenUpStaysKnown) {
    ScriptedRoom game({});
    const auto white = *readRecord<ROOMUSERINFO_C>(recordBytes(game.player(STONE_WHITE)));
    ProtoMSG::MSG_SV_MODIFYUSERROOM change;
    change.set_room_num(ScriptedRoom::kRoomNum);
    // The same user is added in slot 5 before slot 1 is cleared. The deletion must go by the slot
    // and not by the user, or the one who has just returned would be gone.
    change.set_rumi_data(modificationBytes<ROOMUSERMODINFO>(
        {{eListModAction::Add, ~0ULL, 5, white}, {eListModAction::Delete, 0, 1, {}}}));
    change.set_total_size(static_cast<int>(change.rumi_data().size()));
    game.deliver(change);
    EXPECT_FALSE(screenSays("has left"));
    game.start();
    EXPECT_EQ(game.room().FindGamer(STONE_WHITE)->m_seatNum, 5);

    // This is a copy, so clearing it below leaves the room's own user as it was.
    RoomUser user = *game.room().FindRoomUserByNickName("dolsori");
    EXPECT_EQ(user.m_slotNum, 5);
    user.Clear();
    EXPECT_EQ(std::pair(user.m_slotNum, user.m_nickName.size()), std::pair(-1, size_t{0}));
}

TEST(Play, AnAnswerThatHasLostItsResultIsNoSuccess) {
    ScriptedRoom game({});
    game.start();
    ProtoMSG::RES_SV_GIBO112 report;
    report.set_room_num(ScriptedRoom::kRoomNum);
    ProtoMSG::RES_SV_PAID_SERVICE estimate;
    estimate.set_room_num(ScriptedRoom::kRoomNum);
    estimate.set_user_num(game.player(STONE_BLACK).userNum);
    // The incomplete frames must come first: the popup opened by a whole answer would still be
    // there and hide a wrong success.
    for (const bool whole : {false, true}) {
        game.deliver(whole ? server::completeFrame(report) : server::Frame(report));
        game.deliver(whole ? server::completeFrame(estimate) : server::Frame(estimate));
        EXPECT_EQ(screenSays("was reported"), whole);
        EXPECT_EQ(GameSystem()->FindPopup(kTagCalcPower) != nullptr, whole);
    }
}

/// Every message that a room hears, with all of its fields too short, and then with all of them full of ones.
TEST(Play, DamagedRecordsLeaveTheGameAsItWas) {
    ScriptedRoom game({});
    game.start();
    game.replay("Hon-67-5.mgt", 20);
    const ByteGrid before = shownStones();
    const auto damage = [&](auto message, int id) {
        for (const std::string& filling :
             {recordBytes(int32_t{ScriptedRoom::kRoomNum}), std::string(2000, '\xff')}) {
            for (int number = 0; number < message.GetDescriptor()->field_count(); ++number) {
                // Only byte and 32-bit fields are filled. Those of other types keep what they had,
                // so the loop fits any of the messages.
                const auto* field = message.GetDescriptor()->field(number);
                if (field->type() == field->TYPE_BYTES)
                    message.GetReflection()->SetString(&message, field, filling);
                else if (field->type() == field->TYPE_INT32)
                    message.GetReflection()->SetInt32(&message, field, INT32_MAX);
            }
            game.deliver(server::completeFrame(id, message));
        }
    };
// Takes the message and its number from one name, so that the two cannot be mismatched in the
// list.
#define DAMAGE(Type) damage(ProtoMSG::Type(), MsgId::Type)
    DAMAGE(REQ_SV_ZURIV_MOVE), DAMAGE(RES_SV_ZURIV_MOVE_ERROR), DAMAGE(MSG_SV_ZURIV_DATA),
        DAMAGE(MSG_SV_ZURIV_PASS);
    DAMAGE(MSG_SV_ZURIV_TIMELIMIT), DAMAGE(MSG_SV_ZURIV_MARKDEAD), DAMAGE(MSG_SV_ZURIV_MARKDEADOK);
    DAMAGE(MSG_SV_COUNT_HOUSE_RESULT), DAMAGE(MSG_SV_ZURIV_ENDGAME), DAMAGE(MSG_SV_GAMER_OUTROOM);
    DAMAGE(MSG_SV_GAMER_INROOM), DAMAGE(MSG_SV_MODIFYUSERROOM), DAMAGE(RES_SV_ALLROOMUSERINFO);
    DAMAGE(RES_SV_LIVEMATCH_GAMEMSG_MOVE), DAMAGE(RES_SV_LIVEMATCH_GAMEMSG_SETRESULT);
    DAMAGE(MSG_SV_LIVEMATCH_MODIFY_ROOM), DAMAGE(RES_SV_BETTING_BASIC_INFO), DAMAGE(MSG_SV_ZURIV_PLAYGAME);
#undef DAMAGE
    // The board, the turn and the absence of a popup are looked at once, after the whole list, so
    // a failure here does not tell which message caused it.
    EXPECT_EQ(shownStones(), before);
    EXPECT_TRUE(game.room().CheckMyTurn());
    EXPECT_FALSE(BaseZ4Popup::topmost());
}

} // namespace
