// A player who taps again before the server has answered.

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/MessageId.h"
#include "server/accounts/Accounts.h"
#include "server/bets/LiveMatch.h"
#include "server/shop/Mail.h"
#include "tests/support/Journey.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

namespace {

constexpr int kMapleBoard = 2001, kCeladonBoard = 2002, kNoGoods = 7, kHintReward = 3101;

using Asking = void (*)(PacketProcessManager& ask);
const std::pair<int, Asking> kCostlyRequests[] = {
    {MsgId::PROTO_REQ_USER_MYOSU_USE_SERVICE,
     [](PacketProcessManager& ask) { ask.SP_REQ_USER_MYOSU_USE_SERVICE(1, 0, false, false); }},
    {MsgId::PROTO_REQ_USER_MYOSU_USE_HINT,
     [](PacketProcessManager& ask) { ask.SP_REQ_USER_MYOSU_USE_HINT(1, 99); }},
    {MsgId::PROTO_REQ_MOBILE_BUY_GOODS,
     [](PacketProcessManager& ask) { ask.SP_REQ_MOBILE_BUY_GOODS(kNoGoods, false); }},
    {MsgId::REQ_SV_FREEREFILL_MONEY, [](PacketProcessManager& ask) { ask.SP_REQ_FREEREFILL_MONEY(); }},
    {MsgId::REQ_SV_MYBET_OK_CHECK, [](PacketProcessManager& ask) { ask.SP_REQ_MYBET_OK_CHECK(1, 0); }},
};

struct SlowRequests : testing::Test {
    SlowRequests() {
        for (const auto& [id, asking] : kCostlyRequests)
            game.server.core().onFrame(id, [this, id = id](auto&, auto&) { ++heard[id]; });
    }
    void pass(double seconds) { game.runFor(seconds, 0.05); }
    void buy(int goods, double secondsAfter) {
        GetPacketProcessMan()->SP_REQ_MOBILE_BUY_GOODS(goods, false);
        pass(secondsAfter);
    }

    Relay line;
    std::map<int, int> heard; ///< by the server, of each request
    Journey game{line.between()};
};

TEST_F(SlowRequests, WhatCostsSomethingIsAskedForOnceUntilItIsAnsweredOrRefused) {
    line.slowDown(1);
    for (const auto& [id, asking] : kCostlyRequests) {
        for (const double secondsAfter : {1.5, 1.0, 2.5}) {
            asking(*GetPacketProcessMan());
            pass(secondsAfter);
        }
        EXPECT_EQ(heard[id], 2) << id;
    }
}

TEST_F(SlowRequests, AnAnswerIsTheOldestRequests) {
    line.slowDown(1);
    const int64_t diamonds = game.account().money().diamonds;
    buy(kMapleBoard, 1);
    buy(kCeladonBoard, 1.3);
    buy(kCeladonBoard, 3); // the answer to the first purchase has come
    EXPECT_EQ(game.account().money().diamonds, diamonds - 150 - 250);
    EXPECT_EQ(heard[MsgId::PROTO_REQ_MOBILE_BUY_GOODS], 2);
}

TEST_F(SlowRequests, WhatIsStillOnItsWayIsPaidForOnceAndANewConnectionHoldsNothingBack) {
    const int64_t diamonds = game.account().money().diamonds;
    line.toServer.isHeldUp = true;
    for (const double secondsAfter : {10.1, 29.9, 1.0})
        buy(kMapleBoard, secondsAfter);
    line.toServer.isHeldUp = false;
    pass(1);
    EXPECT_EQ(game.account().money().diamonds, diamonds - 150);
    buy(kNoGoods, 1);

    line.toServer.isHeldUp = true;
    buy(kNoGoods, 0.1);
    const double askedAt = mirel2d::Clock::monotonicSeconds();
    line.cut();
    pass(1);
    game.tap("<btn>reconnection");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    buy(kNoGoods, 0.1);
    ASSERT_LT(mirel2d::Clock::monotonicSeconds() - askedAt, 40);
    EXPECT_EQ(heard[MsgId::PROTO_REQ_MOBILE_BUY_GOODS], 3);
}

TEST_F(SlowRequests, AStakeStaysUnderItsQuestion) {
    const int64_t gold = game.account().money().gold;
    GameSystem()->RoomIn(game.server.service<server::LiveMatch>().room()->number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.rest();
    line.slowDown(1);
    game.tap("<btn>betting");
    pass(0.5);
    game.pressBack();
    pass(0.4);
    game.tap("<btn>betting");
    ASSERT_TRUE(game.travelUntil([&] { return game.find("<btn>win_black"); }, 3));
    for (const char* button : {"<btn>win_black", "<btn>chip6", "<btn>betting"})
        game.tap(button);
    pass(1.5);
    game.tap("<btn>yes");
    pass(1.5);
    EXPECT_EQ(game.account().money().gold, gold - 100'000);
}

TEST_F(SlowRequests, AListOfMailsEndsOnlyTheWaitForIt) {
    const auto sendMail = [&] { game.server.service<server::Mail>().send(game.account(), kHintReward); };
    const auto waits = [] { return GameSystem()->FindPopup(kTagWaiting) != nullptr; };
    sendMail();
    game.settle();
    line.slowDown(2);
    game.tap("<btn>receive");
    pass(3.5);
    EXPECT_TRUE(waits());
    pass(1);
    EXPECT_FALSE(waits());

    sendMail();
    game.tap("<btn>get");
    pass(3.5);
    EXPECT_TRUE(waits()) << "the new mail's list is there, but not what was asked for";
    pass(1);
    EXPECT_FALSE(waits());
}

} // namespace
