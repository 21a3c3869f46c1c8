// Watching a live match, and the look of the game scene, against a scripted server.

#include "community/chat/RoomChatData.h"
#include "dispatch/Messages.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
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
#include "tests/support/ScriptedRoom.h"
#include "text/TableText.h"
#include "ui/popup/BaseZ4Popup.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;

namespace {

constexpr const char* kLongGame = "Hon-67-5.mgt";
// The rule manager keeps its games by number, and the game of a room goes by the room's number.
constexpr int kBoard = ScriptedRoom::kRoomNum;

// Win rates are stored for some moves only, and a move without one takes the rate of the nearest
// earlier move that has it. A take-back has to remove the rates of the dropped moves too, or they
// would be shown for the moves played in their place.
TEST(Watch, ATakeBackDropsItsMovesAndTheirWinRates) {
    // A player without a colour is a watcher.
    ScriptedRoom game({.colour = STONE_EMPTY, .liveMatch = true, .bettingRoom = 1});
    game.start();
    game.replay(kLongGame, 40);
    game.room().GetWinRateMap() = {{30, 45}, {37, 50}, {39, 55}, {40, 60}};
    game.stage.runFor(4, 0.5);

    ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_UNDO undo;
    undo.set_room_num(kBoard);
    // After 40 moves it is Black's turn, so Black's take-back removes White's answer, move 40, and
    // Black's own move 39. That leaves 38, whose rate is the 50 given at move 37.
    undo.set_turn(STONE_BLACK);
    game.deliver(undo);
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(kBoard), 38);
    EXPECT_EQ(game.room().GetWinnerRate(38), 50);
    // A whole board from the server replaces what is here even when it is shorter, 36 moves
    // against 38.
    game.sendBoard(kLongGame, 36);
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(kBoard), 36) << "the room has no clocks to ask for, so this is no answer";

    ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_SET_UNDO setBack;
    setBack.set_room_num(kBoard);
    setBack.set_turn(STONE_WHITE);
    // This message says how many moves stay. 31 cuts the 36 moves down; 35 is more than the 31
    // that are left by then, so it must neither add moves nor fail.
    for (int moves : {31, 35}) {
        setBack.set_set_move(moves);
        game.deliver(setBack);
        EXPECT_EQ(GetRuleMgr()->GetTotalMove(kBoard), 31);
    }
    EXPECT_EQ(game.room().GetWinnerRate(31), 45);
    EXPECT_EQ(game.room().FindActiveColour(), STONE_WHITE);
    setBack.clear_set_move();
    // Partial serializing skips the check that required fields are set, which lets the message go
    // out without its number of moves.
    game.deliver({MsgId::RES_SV_LIVEMATCH_GAMEMSG_SET_UNDO, setBack.SerializePartialAsString()});
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(kBoard), 31) << "it does not say how many moves stay";
}

TEST(Watch, NewMovesDoNotPullAWatcherAwayFromAnEarlierOne) {
    ScriptedRoom game({.colour = STONE_EMPTY});
    game.start();
    game.replay(kLongGame, 60);
    // The watcher looks back at move 30 while the game stands at 60.
    GetRuleMgr()->Play(kBoard, 30);
    game.stage.runFor(4, 0.5);
    game.replay(kLongGame, 61);
    game.sendBoard(kLongGame, 61); // for the clocks, after the silence
    BDPASS pass{};
    pass.roomNum = kBoard;
    game.room().PassLogic(pass);
    // The view stays at 30 although the game grew by a move and a pass. A pass counts as a move,
    // so 61 + 1 = 62.
    EXPECT_EQ(GetRuleMgr()->GetCurrMove(kBoard), 30);
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(kBoard), 62);
}

TEST(Watch, WhoeverComesInIsShownTheBoardThoughAMoveComesFirst) {
    ScriptedRoom game({.colour = STONE_EMPTY});
    // The room is entered with its game already running, so start() is not called and the position
    // has to come from the server.
    ROOMINFO running = game.room().GetRoomInfo();
    running.state = RoomState::Playing;
    GameSystem()->CreateRoom(ROOMDATA_GENERAL, running);
    game.stage.runFor(4, 0.5);
    // A single move reaches the empty board before the position does. It must not be taken for the
    // whole game: the board that follows decides, with 20 moves.
    game.replay(kLongGame, 1);
    game.sendBoard(kLongGame, 20);
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(kBoard), 20);
    EXPECT_TRUE(screenSays("mirae") && screenSays("dolsori"));
}

TEST(Watch, TheMarksOfAnEstimateStayWithItsFigures) {
    ScriptedRoom game({.colour = STONE_EMPTY, .liveMatch = true});
    game.start();
    game.replay(kLongGame, 30);
    // An estimate that gives every point to Black makes the marks easy to count. The grid is
    // filled as bytes and then reinterpreted, for which both types must have the same size.
    CALCRESULT2 allBlack{};
    ByteGrid owners;
    for (auto& column : owners)
        column.fill(100);
    allBlack.scoreMap = std::bit_cast<ScoreMap>(owners);
    ProtoMSG::RES_SV_CALC_POWER_RESULT estimate;
    estimate.set_mobile_sub_num(kBoard);
    estimate.set_result(recordBytes(allBlack));
    // The popup is opened first and the figures are delivered to it afterwards.
    MsgInterfaceMgr()->ShowCalcPowerPopup(GameScene::current(), kBoard);
    game.deliver(estimate);

    const auto marks = [] {
        return std::ranges::count(Stage::findAll<StoneObject>(), STONE_BLACK, &StoneObject::GetTerritory);
    };
    // Thirty moves put down 15 stones of each colour. White's stones are marked as Black's
    // territory along with the empty points, Black's own are not: 361 - 15 = 346.
    EXPECT_EQ(marks(), 361 - 15);
    // The estimate belongs to move 30. Moves 31 and 32 take away the marks under them, one stone
    // of each colour, and the rest stay: 344.
    game.replay(kLongGame, 32);
    EXPECT_EQ(marks(), 361 - 17) << "all but the new stones";
    game.stage.runFor(0.6, 0.1);
    game.stage.shot("online_estimate_of_earlier_move");
    // Closing the popup takes the marks with it.
    game.stage.pressBack();
    EXPECT_EQ(marks(), 0);
}

TEST(Watch, CommentaryAndChatShowBadgesUntilTheyAreOpened) {
    ScriptedRoom game({.colour = STONE_EMPTY, .liveMatch = true, .bettingRoom = 1});
    game.start();
    game.replay(kLongGame, 77);
    // Black plays the odd moves, so after 77 it is White's turn.
    EXPECT_EQ(game.room().FindActiveColour(), STONE_WHITE);
    EXPECT_FALSE(Stage::find("<_scene>new_exposition"));

    LIVEMATCH_GUIDEINFO guide{};
    guide.moveNum = 77;
    guide.text.set("A calm answer.");
    // The message is the room number followed by the comment. The one for the next room is
    // dropped, and the two for this room are both kept under move 77 though they are equal.
    for (int32_t room : {kBoard, kBoard + 1, kBoard})
        game.deliver({MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE, recordBytes(room) + recordBytes(guide)});
    EXPECT_EQ(GameScene::current()->GetGuideMap().count(77), 2);
    EXPECT_TRUE(Stage::find("<_scene>new_exposition"));

    // The badge with the number depends on the player's setting: while that is off, a new line of
    // chat brings up no number.
    for (const bool counts : {false, true}) {
        GetPlayerMgr()->settings.speechbubble = counts;
        GameScene::current()->IncreaseUnreadChatNotice();
        EXPECT_EQ(Stage::find("<scene>num") != nullptr, counts);
    }
    // These lines take the count past 100, but the badge stops at 99.
    for (int line = 0; line < 100; ++line)
        GameScene::current()->IncreaseUnreadChatNotice();
    EXPECT_TRUE(screenSays("99"));
    game.stage.shot("online_live_match");

    game.stage.tap("<btn>exposition");
    // With the commentary open, a new comment is seen at once, so the badge must not come back.
    game.deliver({MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE, recordBytes(kBoard) + recordBytes(guide)});
    EXPECT_FALSE(Stage::find("<_scene>new_exposition"));
}

TEST(Watch, WhatHappensAroundTheBoardIsAnnounced) {
    using namespace ProtoMSG;
    ScriptedRoom game({.colour = STONE_EMPTY});
    const auto announces = [&](const google::protobuf::Message& message, const std::string& words) {
        // Older popups are removed first, so that words left from an earlier announcement cannot
        // pass for this one.
        BaseZ4Popup::RemoveForceAllPopup();
        game.deliver(message);
        return screenSays(words);
    };
    // The message is taken by value, so a temporary can be filled in and returned.
    const auto byWhite = [&](auto message) {
        message.set_bduser(recordBytes(game.about(STONE_WHITE)));
        return message;
    };

    MSG_SV_ZURIV_PLAYNOUSER tooPoor;
    tooPoor.set_flag(kTooPoorToStart);
    tooPoor.set_bet_money(50'000);
    EXPECT_TRUE(announces(tooPoor, tableText("IDS_NOT_ENOUGH_PLAYMONEY", "50,000")));
    // Nothing in this answer says yes, and so it is announced as a refusal. The same goes for the
    // answers to the draw and to the count below.
    MSG_SV_ZURIV_REMATCHOK noRematch;
    noRematch.set_room_num(kBoard);
    noRematch.set_challenger_nick(server::wireText("mirae"));
    noRematch.set_target_nick(server::wireText("dolsori"));
    EXPECT_TRUE(announces(noRematch, "dolsori declines another game with mirae"));

    game.start();
    EXPECT_TRUE(announces(byWhite(MSG_SV_ZURIV_DRAW()), "dolsori offers a draw"));
    EXPECT_TRUE(announces(byWhite(MSG_SV_ZURIV_DRAWOK()), "dolsori declines the draw"));
    auto counting = byWhite(MSG_SV_ZURIV_MARKDEADOK());
    counting.set_is_allow(true);
    // White first agrees on the dead stones. The refusal after it is then about the count that
    // follows from them.
    game.deliver(counting);
    EXPECT_TRUE(announces(byWhite(MSG_SV_ZURIV_AGREE_AUTOSCORE()), "dolsori does not accept the count"));

    MSG_SV_ZURIV_FORCE_PUTEND notice;
    notice.set_msg(server::wireText("Counted by the referee"));
    MSG_SV_ZURIV_SPECIALMSG promotion;
    promotion.set_room_num(kBoard);
    // The notice is sorted out by room and the promotion by nickname: the promotion names this
    // room both times, but is announced just when the nickname is the player's own. Rank 48 reads
    // as 4d.
    for (const bool isOurs : {false, true}) {
        notice.set_room_num(isOurs ? kBoard : kBoard + 1);
        EXPECT_EQ(announces(notice, "Counted by the referee"), isOurs);
        SPECIALMESS news{.nickname = {}, .rank = 48, .kind = 0};
        news.nickname.set(isOurs ? "kumo" : "mirae");
        promotion.set_bdspecial(recordBytes(news));
        EXPECT_EQ(announces(promotion, "you go up to 4d"), isOurs);
    }

    MSG_SV_ROOM_MACROCHATDATA greeting;
    greeting.set_room_num(kBoard);
    greeting.set_nickname(server::wireText("dolsori"));
    // The greeting travels as an index, and the sentence for it is looked up on this side.
    greeting.set_macro_sub_idx(1);
    game.deliver(greeting);
    // The notice must also stay in the chat, since its popup has been removed by now.
    EXPECT_THAT(game.room().GetChatDataList()->GetStreamData(),
                AllOf(HasSubstr("Notice: Counted by the referee"), HasSubstr("dolsori>Have a good game.")));
}

TEST(Watch, ALiveMatchGetsOtherPlayersAndAGuestFromTheBestTen) {
    ScriptedRoom game({.colour = STONE_EMPTY, .liveMatch = true, .bettingRoom = 1});
    game.start();
    std::array<LiveMatchPlayer, 2> players{};
    players[0].nickname.set("Baram");
    players[1].nickname.set("Gureum");
    players[1].rank = 109;
    ROOMINFO info = game.room().GetRoomInfo();
    // The new room data has to reach the rules as well as the screen: with index 0 the komi
    // becomes 0.
    info.komiIndex = 0;
    ProtoMSG::MSG_SV_LIVEMATCH_MODIFY_ROOM change;
    change.set_roominfo(recordBytes(info));
    change.set_gamerinfo_list(recordBytes(players));
    game.deliver(change);
    EXPECT_TRUE(screenSays("Baram") && screenSays("Gureum") && screenSays("9p") && !screenSays("dolsori"));
    EXPECT_EQ(GetRuleMgr()->GetDum(kBoard), 0);

    info.hasBets = true;
    GameSystem()->CreateRoom(ROOMDATA_GENERAL, info);
    // Place 11 comes first because it must announce nothing; after place 10 the words could still
    // be on the screen.
    for (const int place : {11, 10}) {
        // Every bit of the mask is set, so no field of the arrival is left out as unchanged.
        ROOMUSERMODINFO arrival{.action = eListModAction::Add, .mask = ~0ull, .slot = place};
        arrival.info.nickname.set(formatText("rich%d", place));
        arrival.info.goldRankPeriod = 202505;
        arrival.info.goldRank = place;
        ProtoMSG::MSG_SV_MODIFYUSERROOM users;
        users.set_room_num(kBoard);
        users.set_rumi_data(modificationBytes(std::vector{arrival}));
        // The total is the length of the packed data in bytes, not the number of users.
        users.set_total_size(std::ssize(users.rumi_data()));
        game.deliver(users);
        EXPECT_EQ(screenSays("in the gold ranking"), place == 10);
    }
}

// The parameter is the width and height of the screen. Pictures carry the width in their names, so
// two sizes of equal width would overwrite each other.
class Look : public testing::TestWithParam<std::pair<int, int>> {
protected:
    StageOptions screen() const { return {.width = GetParam().first, .height = GetParam().second}; }
    void shot(ScriptedRoom& game, const char* name) const {
        game.stage.shot(formatText("online_%s_%d", name, GetParam().first));
    }
};

TEST_P(Look, FromTheOpeningToTheCount) {
    ScriptedRoom game({.stake = 500'000, .bettingRoom = 1}, screen());
    game.start();
    game.replay(kLongGame, 18);
    shot(game, "opening");
    // The first tap on a crossing aims, and the picture is taken before the move is confirmed.
    game.stage.tap(crossing({9, 11}));
    shot(game, "aiming");
    game.stage.tap("<btn>giveup");
    shot(game, "resign");
    game.stage.tap("<btn>cancel");

    game.replay(kLongGame, 300);
    game.end(game.ending(STONE_WHITE, RESULT_RESIGNATION));
    // The result popup has to close by itself before the buttons beneath it can be tapped.
    game.stage.runFor(31, 0.5);
    game.stage.tap("<btn>message");
    EXPECT_TRUE(isOffered("<btn>erase"));
    shot(game, "numbers");
}

TEST_P(Look, OnNineLinesWithLongNames) {
    ScriptedRoom game({.colour = STONE_WHITE, .lines = 9, .seconds = 180, .periods = 0}, screen());
    game.player(STONE_BLACK).nickname.set("WWWWWWWWWWWWWWWWWWW");
    // The player comes in again, now under the longer name, because the name was changed after the
    // room was made.
    game.room().InUser(4, *readRecord<ROOMUSERINFO_C>(recordBytes(game.player(STONE_BLACK))));
    game.start(false);
    game.stage.runFor(1, 0.1);
    shot(game, "start");
    // The first picture catches the start of the game; this wait lets it pass before the moves.
    game.stage.runFor(3.5, 0.1);
    // Naming the type of the first point is enough for the compiler to work out the list, so the
    // others can be bare braces.
    for (tagPOINTTTYPE point : {tagPOINTTTYPE{4, 4}, {2, 5}, {5, 6}, {3, 2}, {5, 2}, {3, 6}})
        game.move(point);
    shot(game, "nine");
}

INSTANTIATE_TEST_SUITE_P(Screens, Look, testing::Values(std::pair{480, 880}, std::pair{1080, 2400}));

} // namespace
