// A player who taps again before the server has answered.

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/MessageId.h"
#include "platform_common/ShopCodes.h"
#include "platform_common/records/CommunityRecords.h"
#include "server/accounts/Accounts.h"
#include "server/bets/LiveMatch.h"
#include "server/shop/Mail.h"
#include "state/ClientTime.h"
#include "state/MyosuManager.h"
#include "tests/support/Journey.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

namespace {

// The tests below count on a price of 150 diamonds for kMapleBoard and 250 for kCeladonBoard, so
// that a total tells which of them were paid for.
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
    {MsgId::PROTO_REQ_READ_MAIL, [](PacketProcessManager& ask) { ask.SP_REQ_READ_MAIL(kAllMails); }},
    {MsgId::REQ_SV_CHECK_NEWNICKNAME,
     [](PacketProcessManager& ask) { ask.SP_REQ_CHECK_NEWNICKNAME(ENUM_SITENO{}, "Haneul"); }},
    {MsgId::REQ_SV_FIRST_SET, [](PacketProcessManager& ask) { ask.SP_REQ_FIRST_SET(0, "Haneul"); }},
    {MsgId::MSG_CM_NOTE_FIND_USER,
     [](PacketProcessManager& ask) { ask.SP_CM_NOTE_FIND_USER({COMMUNITY_USER_BASE_INFO{}}); }},
    {MsgId::REQ_CM_SEND_NOTE, [](PacketProcessManager& ask) { ask.SP_CM_SEND_NOTE({}, u"To", u"nobody"); }},
};

// The members' order matters: game is built from line, and its server's handlers write into heard,
// so game comes last and is destroyed first.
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
        // With a second each way an answer is due after 2 s. Asked at 0, 1.5 and 2.5 s, the second
        // request is held back and the third goes out. Its answer comes at 4.5 s, before the round
        // ends at 5 s.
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
    // Different goods may be on their way together, so two purchases are open. At 2.3 s the answer
    // to the second is still 0.7 s away. If the first answer ended that wait as well, this repeat
    // would go out and heard would be 3.
    buy(kCeladonBoard, 3); // the answer to the first purchase has come
    EXPECT_EQ(game.account().money().diamonds, diamonds - 150 - 250);
    EXPECT_EQ(heard[MsgId::PROTO_REQ_MOBILE_BUY_GOODS], 2);
}

TEST_F(SlowRequests, WhatIsStillOnItsWayIsPaidForOnceAndANewConnectionHoldsNothingBack) {
    const int64_t diamonds = game.account().money().diamonds;
    line.toServer.isHeldUp = true;
    // Asked at 0, 10.1 and 40 s. The first request may still arrive, as it does here, so a repeat
    // would be a second order, however long the silence lasts.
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
    // The purchases above were repeated 40 s after the first. Staying below that span shows that
    // the new connection, not the passing of time, lets the same goods be asked for again.
    ASSERT_LT(mirel2d::Clock::monotonicSeconds() - askedAt, 40);
    // The first board, the goods before the cut and the goods after the reconnection. What was
    // held up when the line was cut never reaches the server.
    EXPECT_EQ(heard[MsgId::PROTO_REQ_MOBILE_BUY_GOODS], 3);
}

using Player = JourneyOptions::Player;
using Buttons = std::vector<const char*>;

void openFirstProblem(Journey& game) {
    game.tap("<btn>study");
    ASSERT_TRUE(game.reach(SCENE_MYOSU_LOBBY));
    MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 1, 0);
    ASSERT_TRUE(game.reach(SCENE_MYOSU_PLAY));
}

/// What is asked for by buttons, and how a player asks again who hears nothing.
const struct {
    int request;
    void (*goThere)(Journey& game);
    Buttons buttons, again;
    Player player = Player::Member;
} kWishes[] = {
    {MsgId::PROTO_REQ_MOBILE_BUY_GOODS,
     [](Journey& game) {
         game.choose("<btn>store");
         game.tap("<btn>3");
         ASSERT_TRUE(game.reach(SCENE_SHOP));
     },
     {"<btn>btn", "<btn>yes"},
     {"<btn>btn"}},
    {MsgId::PROTO_REQ_MOBILE_BUY_GOODS,
     [](Journey& game) {
         GameSystem()->RoomIn(game.server.service<server::LiveMatch>().room()->number);
         ASSERT_TRUE(game.reach(SCENE_GAME));
         game.rest();
         game.choose("<btn>betting");
     },
     {"<btn>item_btn", "<btn>yes"},
     {"<btn>item_btn"}},
    {MsgId::PROTO_REQ_USER_MYOSU_USE_HINT, openFirstProblem, {"<btn>next", "<btn>yes"}, {"<btn>next"}},
    {MsgId::PROTO_REQ_USER_MYOSU_USE_SERVICE,
     [](Journey& game) {
         openFirstProblem(game);
         // With the count at kFreeUsesPerDay as of now, the button has to lead to the question
         // that the yes in the list answers.
         MyosuMgr()->playInfo().SetGroupInfo(
             {1, 0, UserMyosuPlayInfo::kFreeUsesPerDay, GetClientTime()->GetUTCTime()});
     },
     {"<btn>resume", "<btn>yes"},
     {"<btn>resume"}},
    {MsgId::REQ_CM_SEND_NOTE,
     [](Journey& game) {
         game.server.member("Dolsori", "Dolsori");
         for (const char* button : {"<btn>friends", "<btn>2", "<btn>message"})
             game.choose(button);
         for (const auto& [entry, text] : {std::pair{"<input>name2", "Dolsori"}, {"<input>text2", "Hello"}}) {
             game.tap(entry);
             game.type(text);
             game.rest();
         }
     },
     {"<btn>send"},
     {"<btn>send"}},
    {MsgId::PROTO_REQ_READ_MAIL,
     [](Journey& game) {
         game.server.service<server::Mail>().send(game.account(), kHintReward);
         game.settle();
         game.choose("<btn>receive");
     },
     {"<btn>get"},
     {"<btn>receiveall"}},
    {MsgId::REQ_SV_FIRST_SET,
     [](Journey& game) {
         game.rest();
         game.tap("<input>nickname");
         game.type("Haneul\n");
         game.awaitNotice();
     },
     {"<btn>register"},
     {"<btn>arrow2", "<btn>register"},
     Player::Newcomer},
};

// The server gets each request, but its answer is held up until the spinner has gone and the
// player has tried again. The second try has to wait for the first answer instead of sending
// anything.
TEST(AStandstill, HasNothingAskedForTwice) {
    constexpr double kLongestSpinnerSeconds = 10;
    const auto waits = [] { return GameSystem()->FindPopup(kTagWaiting) != nullptr; };
    for (const auto& wish : kWishes) {
        SCOPED_TRACE(wish.buttons.front());
        Relay line;
        Journey game(line.between({.player = wish.player, .prepare = [&](TestServer& server) {
                                       if (wish.player == Player::Member)
                                           server.setMoney(server.account("Mirae"),
                                                           {.gold = 1'000'000, .diamonds = 100'000});
                                   }}));
        wish.goThere(game);
        int heard = 0;
        game.server.core().onFrame(wish.request, [&](auto&, auto&) {
            ++heard;
            // Held up from within the handler, hence only once the request has arrived. What the
            // buttons needed before that still came through, and the answer does not.
            line.toClient.isHeldUp = true;
        });
        for (const char* button : wish.buttons)
            game.choose(button);
        game.runFor(kLongestSpinnerSeconds, 0.1);
        EXPECT_FALSE(waits());
        for (const char* button : wish.again)
            game.choose(button);
        EXPECT_TRUE(waits());
        line.toClient.isHeldUp = false;
        game.rest();
        EXPECT_FALSE(waits());
        if (game.find("<btn>yes"))
            game.choose("<btn>yes");
        EXPECT_EQ(heard, 1);
    }
}

// The client stalls here, not the line. A tap meant for the screen as it was must not hit the yes
// of a question that came up meanwhile, since that would spend something unseen.
TEST(AStandstill, OfTheMachineAnswersNoQuestionThatNobodyHasSeen) {
    for (const auto& wish : kWishes) {
        // The string_view makes this compare text; two const char* would compare addresses. The
        // note, the mail and the nickname have no question and are skipped.
        if (wish.buttons.back() != std::string_view("<btn>yes"))
            continue;
        SCOPED_TRACE(wish.buttons.front());
        Journey game({.prepare = [](TestServer& server) {
            server.setMoney(server.account("Mirae"), {.gold = 1'000'000, .diamonds = 100'000});
        }});
        wish.goThere(game);
        int heard = 0;
        game.server.core().onFrame(wish.request, [&](auto&, auto&) { ++heard; });
        const Stage::Spot button(wish.buttons.front());
        game.choose(button);
        // The question is opened once just to learn where its yes lies, and is then declined. That
        // point can be tapped later while no question is to be seen.
        const mirel2d::Vec2 yes = Stage::Spot("<btn>yes").point();
        game.choose("<btn>no");
        game.awaitNotice();
        // Both taps fall into one frame of a second, the second of them on a yes that has not been
        // drawn yet.
        game.longFrame(1, {{button}, {yes}});
        game.tapAtOnce(yes);
        game.rest();
        EXPECT_EQ(heard, 0);
        game.choose("<btn>yes");
        EXPECT_EQ(heard, 1);
    }
}

TEST(AStandstill, HasOneNameCheckedAfterTheOther) {
    Relay line;
    Journey game(line.between({.player = Player::Newcomer}));
    game.rest();
    std::vector<std::string> names;
    game.server.core().onFrame(MsgId::REQ_SV_CHECK_NEWNICKNAME, [&](auto&, const server::Frame& frame) {
        ProtoMSG::REQ_SV_CHECK_NEWNICKNAME request;
        request.ParseFromString(frame.body);
        names.push_back(server::utf8Text(request.nickname()));
    });
    // Eleven seconds outlast the longest spinner, so the next entry is not stopped by it. The
    // field keeps its text: x after Haneul makes Haneulx.
    const auto add = [&](const char* text) {
        game.tap("<input>nickname");
        game.type(text);
        game.runFor(11, 0.1);
    };
    line.toClient.isHeldUp = true;
    add("Haneul\n");
    add("x\n");
    EXPECT_EQ(names.size(), 1u);
    line.toClient.isHeldUp = false;
    game.settle();
    game.awaitNotice();
    add("\n");
    EXPECT_THAT(names, testing::ElementsAre("Haneul", "Haneulx"));
}

// Betting is opened, left after 0.5 s and opened again at 0.9 s. A second answer would arrive
// about 0.9 s after the first, when the stake is already chosen, and must not reset it.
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
    // Two seconds each way: the list is due after 4 s, between the checks at 3.5 and 4.5 s.
    line.slowDown(2);
    game.tap("<btn>receive");
    pass(3.5);
    EXPECT_TRUE(waits());
    pass(1);
    EXPECT_FALSE(waits());

    // Sent before the tap, so its news is under way for 2 s while the answer to the tap needs 4 s.
    // At 3.5 s only the former has come.
    sendMail();
    game.tap("<btn>get");
    pass(3.5);
    EXPECT_TRUE(waits()) << "the new mail's list is there, but not what was asked for";
    pass(1);
    EXPECT_FALSE(waits());
}

} // namespace
