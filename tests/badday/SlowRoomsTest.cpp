// On a slow line players tap on before the server has answered. Client and server must agree all the same on the
// room that they are in.

#include "CommProtoMSG.pb.h"
#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "lobby/ChannelItem.h"
#include "lobby/RoomListItem.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/ShopCodes.h"
#include "platform_common/records/LoginRecords.h"
#include "room/RoomBase.h"
#include "server/accounts/Accounts.h"
#include "server/bets/LiveMatch.h"
#include "server/core/Wire.h"
#include "server/games/Rooms.h"
#include "state/PlayerMgr.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/Relay.h"
#include "ui/popup/BaseZ4Popup.h"

#include <gtest/gtest.h>

namespace {

struct SlowRooms : testing::Test {
    Relay line;
    OnlineTable table{line.between()};
    Journey& game = table.game;

    /// The first game in the list.
    void tapWatch() { game.tap(game.find("<btn>watching", game.findAll<RoomListItem>().at(0))); }
    void live(double seconds) { game.runFor(seconds, 0.05); }

    const server::Room* roomAtServer() { return game.server.service<server::Rooms>().roomOf(game.account()); }
    // Server and client are compared from four sides: the room at the server, the active number
    // and the count at the client, and the scene. A null room stands for the lobby, with kNoRoom
    // and a count of 0.
    void expectToBeIn(const server::Room* room) {
        EXPECT_EQ(roomAtServer(), room);
        EXPECT_EQ(GameSystem()->GetActiveRoomNum(), room ? room->number : GameSystemMgr::kNoRoom);
        EXPECT_EQ(GameSystem()->GetRoomCount(), room ? 1 : 0);
        EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), room ? SCENE_GAME : SCENE_LOBBY);
    }
};

struct Impatience : SlowRooms, testing::WithParamInterface<const char*> {};

TEST_P(Impatience, WhileAnOpponentIsFoundCostsNoGame) {
    line.slowDown(1);
    game.tap("<btn>matching_menu");
    live(0.6);
    game.tap("<btn>19_btn");
    // The search reaches the server within this second. The request to end it, sent right
    // afterwards, takes another second, and in that gap the opponent's request completes the
    // match. All that the player taps from then on rests on an outdated screen.
    live(1);
    game.tap("<_btn>close_match");
    table.other.askForDirectMatch(); // the search is over there only a second later
    game.pressBack();
    live(0.4);
    const std::string tapped = GetParam();
    if (tapped == "Watch") {
        tapWatch();
    } else {
        game.tap("<btn>server");
        live(0.4);
        game.tap(game.find("<btn>enter_btn", game.findAll<ChannelItem>().at(1)));
    }
    game.shot("slow_tapped_" + tapped);
    live(5);
    game.shot("slow_after_" + tapped);
    // This is the game that was found in spite of the cancelling. It must exist, or a null would
    // make the last check expect the lobby.
    const server::Room* room = game.server.service<server::Rooms>().gameRoomOf(game.account());
    ASSERT_TRUE(room);
    expectToBeIn(room);
}

INSTANTIATE_TEST_SUITE_P(, Impatience, testing::Values("Watch", "Channel"),
                         [](const auto& info) { return std::string(info.param); });

TEST_F(SlowRooms, AnInvitationThatIsAcceptedBeforeWatchingLeavesNoRoomBehind) {
    line.slowDown(1);
    table.other.invite(game.account());
    table.awaitOffer("<btn>confirm");
    game.tap("<btn>confirm");
    live(0.3);
    // The acceptance is only 0.3 s old and needs 1 s to arrive, so both wishes are under way
    // together.
    tapWatch();
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.shot("slow_invited");
    live(3);
    game.shot("slow_watching");
    // Which room wins is left open: the server's own view is the measure, and the client has to
    // match it.
    expectToBeIn(roomAtServer());

    game.tap("<btn>close");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    live(1);
    expectToBeIn(nullptr);

    line.slowDown(0);
    // A proper game and a return after a cut would bring up a room left over from before.
    table.other.leaveRoom();
    table.meet(WireGamer::friendlyGame(STONE_BLACK));
    table.cutAndReturn();
    expectToBeIn(&table.other.room());
}

TEST_F(SlowRooms, AChannelOnTheWayToAGameToWatchLeadsNobodyOutOfASeat) {
    line.slowDown(1);
    table.other.invite(game.account());
    table.awaitOffer("<btn>confirm");
    game.tap("<btn>confirm");
    live(0.3);
    // As the list of bets does for a game in another channel.
    GetPlayerMgr()->continueGame.SetData(2, 1, game.server.service<server::LiveMatch>().room()->number);
    // The move to the other channel starts while the acceptance still needs 0.7 s to arrive. By
    // then the player has a seat, and the seat has to win.
    ConnectMgr()->ContinueGameDataLogic();
    live(8);
    expectToBeIn(&table.other.room());
}

TEST_F(SlowRooms, TheLineLeadsToAnotherGroupsChannelToo) {
    GetPacketProcessMan()->SP_REQ_FREEREFILL_MONEY(); // the server then answers both at once
    GetPacketProcessMan()->SP_SV_ASK_ENTERCHAN(2, 2);
    game.rest();
    // The extra parentheses keep the comma between the braces from splitting the macro's
    // arguments.
    ASSERT_EQ(game.account().channel, (server::Channel{2, 2}));
    line.cut();
    EXPECT_TRUE(game.travelUntil([&] { return game.shows("IDSM_RECONNECT_MSG"); }));
}

TEST_F(SlowRooms, WhatComesOnTheWayToAnotherGroupsChannelWaitsThere) {
    line.slowDown(0.15);
    GetPacketProcessMan()->SP_SV_ASK_ENTERCHAN(2, 2);
    // Between the two connections the account has no session. The money and the note are given in
    // that gap, and the second check of the session confirms that it lasted long enough.
    ASSERT_TRUE(game.runUntil([&] { return !game.account().session; }));
    game.server.service<server::Accounts>().give(game.account(), {.gold = 7'000});
    ProtoMSG::REQ_CM_SEND_NOTE note;
    COMMUNITY_USER_BASE_INFO recipient{};
    recipient.userCode.set(Utf8View(game.account().code));
    note.set_recv_user_count(1);
    note.set_recv_user_array(recordBytes(recipient));
    note.set_note_data(server::wireText("A game later?"));
    table.other.ask<ProtoMSG::RES_CM_SEND_NOTE>(note);
    ASSERT_FALSE(game.account().session);
    live(2);
    EXPECT_EQ(+GetPlayerMgr()->GetUserInfo().money, game.account().money().gold);
    EXPECT_TRUE(CommunityMgr()->CheckNewNote());
}

TEST_F(SlowRooms, AMoveToAnotherGroupsChannelTakesAsLongAsAnswersCome) {
    const auto moveTo = [&](size_t row) {
        game.tap("<btn>server");
        live(5);
        game.tap(game.find("<btn>enter_btn", game.findAll<ChannelItem>().at(row)));
    };
    // Two seconds each way make 4 s for an exchange, so 5 s suffice for the list. A slow move must
    // bring no popup in 20 s, but once the answers stop, 10 s of silence must bring the notice.
    line.slowDown(2);
    moveTo(3);
    live(20);
    EXPECT_FALSE(BaseZ4Popup::topmost());

    moveTo(0);
    live(5);
    line.toClient.isLost = true;
    live(10);
    EXPECT_TRUE(game.shows("IDSM_RECONNECT_MSG"));
}

TEST_F(SlowRooms, ALateAnswerLeadsOnlyWatchersOutOfARoom) {
    ProtoMSG::RES_SV_ENTERROOM_REFUSE refusedRoom;
    refusedRoom.set_code(kRoomGone);
    const auto channel = [](int result) {
        ProtoMSG::RES_SV_ENTERCHAN_ACCEPT answer;
        answer.set_enter_channel_info(recordBytes(ENTERCHANINFO{result}));
        return server::completeFrame(answer);
    };
    const server::Frame answers[] = {server::completeFrame(refusedRoom), channel(ENTERCHANINFO::kEntered),
                                     channel(ENTERCHANINFO::kNoSuchChannel)};
    const auto hear = [&](const server::Frame& answer) {
        // Nobody asked for these answers at this moment, which is just how a late one looks to the
        // client.
        game.account().send(answer);
        game.rest();
        game.choose({240, 440}); // which closes the notice of a refusal
    };

    const int liveMatch = game.server.service<server::LiveMatch>().room()->number;
    // Each answer puts the watcher out, so each needs a new entry. In a seat below, all three come
    // one after another, both during the game and after its end, and none may take the seat away.
    for (const server::Frame& answer : answers) {
        GameSystem()->RoomIn(liveMatch);
        ASSERT_TRUE(game.reach(SCENE_GAME));
        hear(answer);
        expectToBeIn(nullptr);
    }

    table.meet(WireGamer::friendlyGame(STONE_BLACK));
    const server::Room& room = table.other.room();
    for (const server::Frame& answer : answers)
        hear(answer);
    expectToBeIn(&room);
    table.other.resign();
    table.awaitResult();
    for (const server::Frame& answer : answers)
        hear(answer);
    expectToBeIn(&room);
}

TEST_F(SlowRooms, TheShopThatALateRefillOffersOpensOutsideOfRooms) {
    // The server's refusal is sent unasked. Its button leads a watcher out of the room into the
    // shop, whereas a player with a seat gets a notice and stays.
    const auto goToShop = [&] {
        ProtoMSG::RES_SV_FREEREFILL_MONEY refusal;
        refusal.set_flag(kNoRefillLeft);
        game.account().send(refusal);
        game.rest();
        game.choose("<btn>ViewBenefits");
    };
    GameSystem()->RoomIn(game.server.service<server::LiveMatch>().room()->number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    goToShop();
    ASSERT_TRUE(game.reach(SCENE_SHOP));
    EXPECT_FALSE(roomAtServer());
    game.goBack();

    table.meet(WireGamer::friendlyGame(STONE_BLACK));
    goToShop();
    EXPECT_TRUE(game.shows("IDSM_HUNGSEA_NOTICE"));
    expectToBeIn(&table.other.room());
}

} // namespace
