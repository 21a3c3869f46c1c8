// Hint, estimate and try-out board: none of them touches the game.

#include "facade/GameSystemMgr.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "lobby/helps/NoabogiMyosuPopup.h"
#include "lobby/helps/NoabogiPopup.h"
#include "platform_common/data/DataRecords.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/shop/Items.h"
#include "state/PlayerMgr.h"
#include "tests/ai/AIJourney.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/WireGamer.h"

using server::Choice;

namespace {

std::string recordOf(int boardId) {
    std::string sgf;
    GetRuleMgr()->GetSgf(boardId, sgf);
    return sgf;
}

} // namespace

TEST(Helps, AHintIsPaidWithAnItemAndThenWithDiamonds) {
    AIJourney game;
    server::Items& items = game.server.service<server::Items>();
    while (items.count(game.account(), kHintItemCode) > 2)
        ASSERT_TRUE(items.use(game.account(), kHintItemCode));
    game.server.setMoney(game.account(), {.gold = 1'000'000, .diamonds = 5});
    game.openSettings();
    game.start();
    const auto askForHint = [&] {
        game.server.quickEngine().script = {{Choice::Kind::Stone, {15, 2}}};
        game.tap("<btn>sin");
        game.runFor(0.5, 0.1);
    };
    const auto expectHintAndPlayOn = [&](int x) {
        game.settle();
        game.runFor(0.5, 0.1);
        EXPECT_EQ(shownBoard().GetStrokePoint(), (tagPOINTTTYPE{15, 2}));
        EXPECT_EQ(shownStones()[15][2], STONE_EMPTY);
        game.picture().save("hint_shown");
        game.playOut({{{x, 3}, {x, 15}}});
        EXPECT_EQ(shownBoard().GetStrokePoint(), kNoBoardPoint);
    };

    askForHint();
    game.tap("<btn>check1");
    game.choose("<btn>cancel"); // which forgets the tick
    askForHint();
    game.tap("<btn>check1");
    game.shot("hint_item");
    game.tap("<btn>confirm");
    expectHintAndPlayOn(3);
    askForHint(); // unasked from now on
    expectHintAndPlayOn(6);

    askForHint();
    game.shot("hint_diamonds");
    game.tap("<btn>confirm");
    expectHintAndPlayOn(9);
    EXPECT_EQ(GetPlayerMgr()->diamonds, 2);
    askForHint();
    game.tap("<btn>confirm");
    EXPECT_TRUE(game.shows("IDSM_NOT_SUFFICIENTLY_DIA"));
}

TEST(Helps, AnEstimateMarksTheBoardUntilItIsClosed) {
    AIJourney game({.server = {.realEngine = true}});
    game.openSettings();
    game.pick("<btn>arrow5", 4);
    game.start();
    game.tap("<btn>friend");
    EXPECT_TRUE(game.shows("IDSM_HUNGSEA_1"));
    game.awaitNotice();
    for (const tagPOINTTTYPE point : {tagPOINTTTYPE{1, 3}, {3, 1}, {17, 15}, {15, 17}, {9, 9}})
        game.play(point);
    const std::string record = recordOf(RULEBOARD_AIPLAY);

    game.tap("<btn>friend");
    ASSERT_TRUE(game.server.runUntil([&] { return !game.shows("IDSM_CALC_POWER_WAIT"); }));
    game.runFor(0.6, 0.1);
    game.shot("estimate");
    EXPECT_TRUE(game.shows("Black leads by"));
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_BLACK);

    game.tap(crossing({9, 5}));
    game.runFor(0.5, 0.1);
    EXPECT_EQ(CalcPowerPopup::s_instance, nullptr);
    EXPECT_EQ(shownBoard().GetStoneObject(0, 0)->GetTerritory(), STONE_EMPTY);
    EXPECT_FALSE(shownBoard().IsShowTarget()) << "that touch only closed it";
    EXPECT_EQ(recordOf(RULEBOARD_AIPLAY), record);
    game.play({0, 18});
}

TEST(Helps, TheTryOutBoardNamesPlayersWithoutAPlaceInTheRanking) {
    Journey game;
    WireGamer black(game.server, "Haneul"), white(game.server, "Dolsori");
    WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK, 9));
    GameSystem()->RoomIn(black.room().number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.runFor(8, 0.25);
    game.choose("<btn>noabogi");
    game.shot("try_out_nine");
    EXPECT_TRUE(game.shows("Haneul") && game.shows("Dolsori"));
    EXPECT_FALSE(game.shows("No. 0"));

    white.resign();
    black.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
    ProtoMSG::REQ_SV_ZURIV_REMATCHOK yes;
    yes.set_is_allow(true);
    white.act(yes);
    ASSERT_EQ(black.colour(), STONE_WHITE);
    game.runFor(8, 0.25);
    const auto isBlack = [](const char* name) {
        return screenSays(name, Stage::find("<text>info1", NoabogiPopup::s_instance));
    };
    EXPECT_TRUE(isBlack("Haneul")) << "the last game is still on the board";
    game.choose("<btn>noabog_bt7");
    EXPECT_TRUE(isBlack("Dolsori"));
}

TEST(Helps, AWatcherTriesMovesOutWhileTheGameGoesOn) {
    Journey game;
    WireGamer black(game.server, "Haneul"), white(game.server, "Dolsori");
    WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    for (int i = 0; i < 6; ++i) {
        black.play(3, 3 + 2 * i);
        white.play(15, 3 + 2 * i);
    }
    const int room = black.room().number;
    GameSystem()->RoomIn(room);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.runFor(1, 0.1);
    black.pass();
    white.play(9, 3);
    game.runFor(8, 0.25);
    const ByteGrid live = shownStones();
    const std::string record = recordOf(room);

    game.tap("<btn>noabogi");
    game.runFor(0.5, 0.1);
    EXPECT_EQ(shownStones(), live);
    for (const tagPOINTTTYPE point : {tagPOINTTTYPE{9, 9}, {9, 10}, {10, 10}})
        game.tap(crossing(point));
    game.runFor(0.2, 0.1);
    game.tap("<btn>message");
    EXPECT_EQ(shownBoard().GetStoneObject(10, 10)->GetMoveNum(), 3);
    game.shot("try_out");
    game.tap("<btn>erase");
    EXPECT_EQ(shownBoard().GetStoneObject(10, 10)->GetMoveNum(), StoneObject::kNoNumber);
    EXPECT_EQ(recordOf(room), record);

    // The second estimate of a position needs no server, and has no price.
    for (const bool holding : {false, true}) {
        game.server.quickEngine().holding = holding;
        game.tap("<btn>friend");
        game.runFor(1.2, 0.2);
        if (!holding)
            game.tap("<btn>yes"); // the price
        game.runFor(1, 0.1);
        EXPECT_TRUE(game.shows("White leads by 6.5"));
        game.shot("try_out_estimate");
        game.pressBack();
        game.runFor(0.5, 0.1);
    }

    game.tap("<btn>noabog_bt2");
    EXPECT_EQ(shownStones()[9][3], STONE_EMPTY) << "five back: before the pass";
    black.play(0, 0);
    white.play(18, 18);
    game.runFor(0.5, 0.1);
    EXPECT_EQ(shownStones()[0][0], STONE_EMPTY);
    EXPECT_TRUE(isEnabled(game.find("<btn>message"))) << "however far the game has gone on";
    game.tap("<btn>noabog_bt7");
    EXPECT_EQ(shownStones()[0][0], STONE_BLACK);
    game.tap("<btn>done");
    game.runFor(0.5, 0.1);
    EXPECT_EQ(NoabogiPopup::s_instance, nullptr);
    EXPECT_EQ(shownStones(), black.game().board().GetBoard().GetStones());
}

TEST(Helps, TheTryOutBoardOfAProblemStartsBeforeTheWrongStone) {
    Journey game;
    GetRuleMgr()->Open(RULEBOARD_MYOSU);
    ASSERT_TRUE(GetRuleMgr()->SetSgf(RULEBOARD_MYOSU, "(;SZ[19]AW[ra][rb]AB[qa][qb];B[rc];W[sb];B[sc])"));
    GetRuleMgr()->Play(RULEBOARD_MYOSU, 2);
    GetRuleMgr()->Put(RULEBOARD_MYOSU, 9, 9, STONE_BLACK, 0, false);
    game.add(NoabogiMyosuPopup::createPopup(RULEBOARD_MYOSU_NOABOGI, -1));
    game.shot("try_out_problem");
    const ByteGrid start = shownStones();
    EXPECT_EQ((std::array{start[18][1], start[18][2], start[9][9]}), (std::array<int8_t, 3>{STONE_WHITE, 0, 0}));

    game.tap("<btn>noabog_bt2");
    EXPECT_EQ(shownStones()[17][2], STONE_EMPTY) << "fewer than five moves: to the start";
    game.tap("<btn>noabog_bt4");
    EXPECT_EQ(shownStones(), start);
}

TEST(Helps, AnOnlineGameHasTenHintsOnThePlayersTurn) {
    TestServer server;
    WireGamer black(server, "Haneul"), white(server, "Dolsori");
    WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK, 9));
    ProtoMSG::REQ_SV_AI_STROKE request;
    request.set_room_num(black.room().number);
    request.set_use_money(true);
    EXPECT_EQ(white.ask<ProtoMSG::RES_SV_FAIL_AI_STROKE>(request).error_type(), kHintFailed);
    for (int left = kHintsPerGame; left > 0; --left) {
        server.quickEngine().script = {{Choice::Kind::Stone, {2, 1}}};
        const auto hint = black.ask<ProtoMSG::RES_SV_AI_STROKE>(request);
        EXPECT_EQ(std::pair(hint.remain_count(), hint.pos_list(0).y()), std::pair(left, 7));
    }
    EXPECT_EQ(black.ask<ProtoMSG::RES_SV_FAIL_AI_STROKE>(request).error_type(), kHintUsedUp);
}

TEST(Helps, AHintOutlastsTheOpponentsAbsenceButNotTheGame) {
    OnlineTable table(STONE_BLACK, 9);
    table.open();
    for (const bool returns : {true, false}) {
        table.game.server.quickEngine().holding = true;
        table.confirm("<btn>sin", "<btn>confirm");
        if (returns)
            table.other.hangUp();
        else
            table.other.resign();
        table.game.runFor(1, 0.1);
        EXPECT_EQ(table.game.shows("IDSM_OPERATING_STROKE"), returns);
        table.game.server.quickEngine().holding = false;
        table.game.runFor(0.5, 0.1);
        if (returns)
            table.other.comeBack();
        table.game.rest();
        EXPECT_EQ(shownBoard().GetStrokePoint() != kNoBoardPoint, returns);
        if (returns) {
            table.game.awaitNotice();
            table.move({4, 4});
            table.move({4, 6});
        }
    }
}

TEST(Helps, WhereHintsAreForbiddenThePlayerIsToldSo) {
    BDPLAY terms = WireGamer::friendlyGame(STONE_WHITE); // Dolsori's colour
    terms.rule.forbidsHints = 1;
    OnlineTable table(terms);
    table.open();
    table.confirm("<btn>sin", "<btn>confirm");
    table.game.runFor(0.6, 0.1);
    EXPECT_TRUE(table.game.shows("The players cannot ask for hints in this game."));
    table.game.shot("hint_forbidden");
}

TEST(Helps, OnNineLinesAHintLiesOnItsPointAndAnEstimateHasItsPrice) {
    BDPLAY terms = WireGamer::friendlyGame(STONE_WHITE, 9);
    terms.rule.betRangeIndex = 4;
    terms.rule.stakeIndex = 2; // 200,000, which cannot be spent now
    OnlineTable table(terms);
    Journey& game = table.game;
    table.open();
    game.server.quickEngine().script = {{Choice::Kind::Pass}};
    table.confirm("<btn>sin", "<btn>confirm");
    game.runFor(0.6, 0.1);
    game.shot("hint_pass");
    EXPECT_TRUE(game.shows("IDSM_STROKE_PASS"));
    game.awaitNotice();
    game.server.quickEngine().script = {{Choice::Kind::Stone, {4, 1}}};
    table.confirm("<btn>sin", "<btn>confirm");
    game.runFor(0.6, 0.1);
    EXPECT_EQ(shownBoard().GetStrokePoint(), (tagPOINTTTYPE{4, 1}));
    game.picture().save("hint_nine");

    table.playByEngine(12);
    for (const auto& [gold, text] :
         {std::pair{229'999, "more gold than you can spend"}, {230'000, "30,000 gold"}}) {
        game.server.setMoney(game.account(), {.gold = gold});
        game.settle();
        GameSystem()->UseCalcPower(GetSceneMgr()->getCurScene(), GameSystem()->GetActiveRoomNum());
        game.runFor(1.2, 0.2);
        EXPECT_TRUE(game.shows(text)) << gold;
        game.pressBack();
        game.runFor(1.2, 0.2);
    }
    EXPECT_EQ(CalcPowerPopup::s_instance, nullptr);
    table.expectInStep();

    // When the engine fails, the player is told and nothing is left waiting.
    game.server.quickEngine().failing = true;
    GameSystem()->UseCalcPower(GetSceneMgr()->getCurScene(), GameSystem()->GetActiveRoomNum());
    game.runFor(1.2, 0.2);
    game.tap("<btn>yes");
    game.runFor(1.5, 0.1);
    EXPECT_TRUE(game.shows("IDS_ERROR_AGAIN"));
    EXPECT_EQ(CalcPowerPopup::s_instance, nullptr);
    game.runFor(5, 0.5);
    table.confirm("<btn>sin", "<btn>confirm");
    game.runFor(0.6, 0.1);
    EXPECT_TRUE(game.shows("IDSM_STROKE_FAILED"));
    EXPECT_TRUE(isOffered("<btn>sin"));
}

TEST(Helps, AStoneDropsTheHintThatIsOnItsWayWhichThenCostsNothing) {
    const auto expectNoHint = [](Journey& game) {
        game.server.quickEngine().holding = false;
        game.runFor(1, 0.1);
        EXPECT_FALSE(game.shows("IDSM_OPERATING_STROKE") || game.shows("IDSM_STROKE_FAILED"));
        EXPECT_EQ(shownBoard().GetStrokePoint(), kNoBoardPoint);
        EXPECT_EQ(game.server.service<server::Items>().count(game.account(), kHintItemCode),
                  server::Items::kStartingHints);
    };
    {
        OnlineTable table(STONE_BLACK, 9);
        table.open();
        table.game.server.quickEngine().holding = true;
        table.confirm("<btn>sin", "<btn>confirm");
        table.game.runFor(0.5, 0.1);
        EXPECT_TRUE(table.game.shows("IDSM_OPERATING_STROKE"));
        table.move({4, 4});
        expectNoHint(table.game);
    }
    AIJourney game;
    game.openSettings();
    game.start();
    game.server.quickEngine().holding = true;
    game.tap("<btn>sin");
    game.choose("<btn>confirm");
    game.place({3, 3});
    EXPECT_EQ(shownStones()[3][3], STONE_BLACK);
    expectNoHint(game);
    game.awaitTurn();
    EXPECT_TRUE(isOffered("<btn>sin"));
}
