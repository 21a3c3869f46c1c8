// Answers to questions that no screen asks, and requests that none sends.

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "facade/handlers/RoomHandlers.h"
#include "facade/handlers/ShopHandlers.h"
#include "flow/cSceneManager.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/StagedLobby.h"

#include <gtest/gtest.h>

using namespace ProtoMSG;

namespace {

constexpr int kRoomNum = 7;

struct SpareAnswers : testing::Test, StagedLobby {
    RoomGeneral& enterGame() {
        ROOMINFO info{};
        info.roomNum = kRoomNum;
        info.state = RoomState::Playing;
        auto& room = dynamic_cast<RoomGeneral&>(*GameSystem()->CreateRoom(ROOMDATA_GENERAL, info));
        ROOMGAMERINFO players{};
        players.black = GetPlayerMgr()->GetUserInfo();
        room.AnalysisBDData({}, players);
        return room;
    }
    void answerYes() {
        runFor(1.2, 0.2);
        tap("<btn>yes");
        runFor(1.2, 0.2);
    }
};

TEST_F(SpareAnswers, InTheLobby) {
    PlayerSettings& settings = GetPlayerMgr()->settings;
    settings.invite = settings.invite9 = false;
    MsgInterfaceMgr()->ShowCheckInviteSettingPopup();
    answerYes();
    EXPECT_TRUE(settings.invite && settings.invite9);

    MsgInterfaceMgr()->ShowUserMyosuRetryPopup();
    answerYes();
    const auto attempt = sent<PROTO_REQ_USER_MYOSU_USE_SERVICE>().at(0);
    EXPECT_TRUE(attempt.retry_flag() && attempt.use_money_flag());
    MsgInterfaceMgr()->ShowWaittingPopup(false); // for an answer that nobody gives here

    Spec()->LoadSpec();
    MobileItemSpec::Offers boards;
    Spec()->itemSpec().GetShopItemByCategory("BOARD", boards);
    IOSGuestShopBuyHandler::CreateHandler(boards.front()->id)->Handler_No(nullptr);
    answerYes();
    EXPECT_EQ(sent<PROTO_REQ_MOBILE_BUY_GOODS>().at(0).shop_no(), boards.front()->id);

    GetPlayerMgr()->logoutRequested = true; // or the login scene would sign in by itself
    ReconnectRefuseLoginMsgHandler::CreateHandler()->Handler_Yes(nullptr);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOGIN);
}

TEST_F(SpareAnswers, InAGame) {
    RoomGeneral& room = enterGame();
    const auto resignations = [&] { return step(), sent<REQ_SV_ZURIV_FOLD>().size(); };

    GiveUpHandler::CreateHandler(kRoomNum + 1)->Handler_Yes(nullptr);
    WaitDisconPlayerHandler::CreateHandler(kRoomNum)->Handler_No(nullptr);
    EXPECT_EQ(resignations(), 0u) << "it is another room, and nobody is waited for";
    GiveUpHandler::CreateHandler(kRoomNum)->Handler_Yes(nullptr);
    EXPECT_EQ(resignations(), 1u);
    room.RecvGamerOutRoom({});
    WaitDisconPlayerHandler::CreateHandler(kRoomNum)->Handler_No(nullptr);
    EXPECT_EQ(resignations(), 1u);

    GetRuleMgr()->SetPointDeadStoneMode(kRoomNum, true);
    for (const bool agrees : {true, false}) {
        auto* handler = AgreeAutoScoreHandler::CreateHandler(kRoomNum);
        agrees ? handler->Handler_Yes(nullptr) : handler->Handler_No(nullptr);
        step();
        EXPECT_EQ(sent<REQ_SV_ZURIV_AGREE_AUTOSCORE>().at(0).is_agree(), agrees);
        EXPECT_EQ(sent<REQ_SV_ZURIV_COMPARE_RESULT>().empty(), !agrees);
        EXPECT_EQ(sent<REQ_SV_ZURIV_RET_DAEGUKOK>().empty(), agrees) << "who does not agree plays on";
    }
}

TEST_F(SpareAnswers, RequestsToTakeBackToDrawAndToEndOnTimeNameTheGame) {
    const BDCLNT me = enterGame().MakeBasic();
    GetRuleMgr()->Pass(kRoomNum, STONE_BLACK, 0, true);
    PacketProcessManager& ask = *GetPacketProcessMan();
    ask.SP_REQ_ZURIV_UNDO(me);
    ask.SP_REQ_ZURIV_UNDOOK(kRoomNum, true);
    ask.SP_REQ_ZURIV_UNDOOK(kRoomNum + 1, true); // another room than the player's
    ask.SP_REQ_ZURIV_DRAW(me);
    ask.SP_REQ_ZURIV_DRAWOK(me, true);
    ask.SP_MSG_ZURIV_CLIENT_TIMEOUT(kRoomNum);
    step();

    const auto isFromMe = [&](const auto& request) { return request.bdclnt() == recordBytes(me); };
    const auto allows = [&](const auto& answers) {
        return answers.size() == 1 && isFromMe(answers[0]) && answers[0].is_allow();
    };
    EXPECT_TRUE(isFromMe(sent<REQ_SV_ZURIV_UNDO>().at(0)));
    EXPECT_TRUE(allows(sent<REQ_SV_ZURIV_UNDOOK>()));
    EXPECT_TRUE(isFromMe(sent<REQ_SV_ZURIV_DRAW>().at(0)));
    EXPECT_TRUE(allows(sent<REQ_SV_ZURIV_DRAWOK>()));
    const auto timeout = sent<MSG_SV_ZURIV_CLIENT_TIMEOUT>().at(0);
    EXPECT_EQ(std::tuple(timeout.room_num(), timeout.turn_count(), timeout.user_id()),
              std::tuple(kRoomNum, 1, server::wireText("mirae")));
}

} // namespace
