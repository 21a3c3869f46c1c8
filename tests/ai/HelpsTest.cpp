// Hint, estimate and try-out board: none of them touches the game.

#include "facade/GameSystemMgr.h"
#include "lobby/CalcPowerPopup.h"
#include "lobby/StrokePopup1.h"
#include "platform_common/data/DataRecords.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/shop/Items.h"
#include "state/PlayerMgr.h"
#include "tests/ai/AIJourney.h"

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
    game.choose("<btn>arrow5", 4);
    game.start();
    game.tap("<btn>friend");
    EXPECT_TRUE(game.shows("IDSM_HUNGSEA_1"));
    game.dismissNotices();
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
