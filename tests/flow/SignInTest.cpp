// What the local login SDK never says, said to its listener.

#include "SingletonPack.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/QuarvelinSLoginFrame.h"
#include "flow/cSceneManager.h"
#include "flow/signin/KWSRecords.h"
#include "flow/signin/ZurivQuarvelinSListener.h"
#include "login/LocalAccount.h"
#include "net/NetworkManager.h"
#include "ranking/account/LoginChannelPopups.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "state/PlayerMgr.h"
#include "tests/support/Journey.h"
#include "tests/support/LogCapture.h"

#include <gmock/gmock.h>

namespace {

// The tests call the callbacks of sdk themselves, with arguments of their choice. It works on the
// same manager that they question through KWMgr(), so its effects can be read there.
class SignIn : public testing::Test {
protected:
    /// A choice that the real SDK does not get to answer.
    void choose() {
        // Old popups go first, or a text left by an earlier case could satisfy the next one. The
        // listener is taken away before the login begins, since otherwise the local SDK's own
        // answer would mix with the one that the test gives.
        BaseZ4Popup::RemoveAllPopup();
        Q9QuarvelinSManager::getInstance()->setListener(nullptr);
        GetQuarvelinSLoginFrame()->ManualLoginLogic(LoginChannel::kGoogle);
        GetQuarvelinSLoginFrame()->ResetPreRequestChannel();
    }

    Journey game{{.player = Journey::Player::Nobody}};
    ZurivQuarvelinSListener sdk{*KWMgr()};
};

TEST_F(SignIn, EveryFailureIsSaidAndLeavesTheButtonsUsable) {
    // The number after "code-" tells the failed step and not the code in the JSON: the first case
    // carries a 3 and shows (code-0). Two JSON codes do surface, 196609 as a text of its own and
    // 327682 behind the slash. An empty channel id counts as a failure even after a successful
    // connection.
    const std::pair<std::function<void()>, const char*> failures[] = {
        {[&] { sdk.onSignIn(false, 1009, R"({"code":3})"); }, "(code-0)"},
        {[&] { sdk.onConnectToChannel(false, R"({"result":{"code":5}})"); }, "(code-2)"},
        {[&] { sdk.onConnectToChannel(false, R"({"code":196609})"); }, "IDSM_ERR_PGS_CHANGE_ACCOUNT"},
        {[&] {
             sdk.onConnectToChannel(false,
                                    R"({"code":327682,"connectOptions":{"0":{"type":"LoadChannelConnection"}}})");
         },
         "(code-2/327682)"},
        {[&] { sdk.onSelectChannelConnectOption(false, ""); }, "(code-3)"},
        {[&] { sdk.onConnectToChannel(true, ""), sdk.onGetChannelId(""); }, "(code-4)"},
        {[&] { sdk.onUiViewTermsOfService(3); }, "IDSM_RETRY_TERMSOFSERVICE"},
    };
    // Every case chooses a channel afresh, so that the login type has something to fall back from.
    // Afterwards the waiting notice must be gone and the type be none again, or the buttons would
    // stay blocked.
    for (const auto& [fail, said] : failures) {
        choose();
        fail();
        game.runFor(0.5, 0.1);
        EXPECT_TRUE(game.shows(said)) << said;
        EXPECT_FALSE(ConnectNoticePopup::s_instance) << said;
        EXPECT_EQ(KWMgr()->getLoginType(), kLoginNone) << said;
    }

    // An id and a token that arrive while no sign-in is under way must not open a connection to
    // the master server.
    sdk.onGetPlayerId("unasked");
    sdk.onGetGameToken("unasked");
    game.step(3);
    EXPECT_FALSE(GetNetworkMgr()->CheckMasterServerSocket());
}

TEST_F(SignIn, AnOfferToLoadOrCreateAConnectionIsTaken) {
    const LogCapture log;
    choose();
    // Loading is offered too, and earlier, yet creating is to be picked. The "idx 2" in the log is
    // the key of that option in the JSON.
    sdk.onConnectToChannel(false, R"({"result":{"code":327683},"connectOptions":
        {"0":{"type":"Cancel"},"1":{"type":"LoadChannelConnection"},"2":{"type":"CreateChannelConnection"}}})");
    EXPECT_EQ(log.count("CreateChannelConnection idx 2"), 1);
    // Once the option has gone through, the login type is that of the channel picked in choose().
    sdk.onSelectChannelConnectOption(true, "");
    EXPECT_EQ(KWMgr()->getLoginType(), kLoginGoogle);
}

TEST_F(SignIn, TheQuestionsAboutAChannelReachTheSdkOnlyAfterAYes) {
    const auto answer = [&](const char* button) {
        game.tap(button);
        game.runFor(0.5, 0.1);
    };
    // The local SDK refuses every option, which shows that it was asked.
    const auto sdkWasAsked = [&] { return game.shows("(code-3)"); };

    // The first two popups are closed by "no" and by a mere confirmation, so neither may reach the
    // SDK.
    MsgInterfaceMgr()->ShowQuarvelinSChannelOptionNewChannelIDPopup(1, 0);
    game.shot("flow_new_channel");
    answer("<btn>no");
    GameSystem()->ShowPopup(GameCenterLoginInfoPopup::createPopup(), kTagChannelOption);
    game.shot("flow_game_center");
    answer("<btn>confirm_center");
    // This question has two stages, a confirmation and then a yes or no. It is asked twice, once
    // for each answer.
    const auto askAboutUsedChannel = [] { MsgInterfaceMgr()->ShowQuarvelinSChannelOptionUsedChannelIDPopup(1, 0); };
    // The notice is put up first so that its disappearance after the "no" can be seen.
    MsgInterfaceMgr()->ShowConnectNoticePopup(NoticeState::SigningIn);
    askAboutUsedChannel();
    answer("<btn>confirm");
    answer("<btn>no");
    EXPECT_FALSE(ConnectNoticePopup::s_instance) << "the sign-in is over";
    askAboutUsedChannel();
    // Back must leave the question standing, as the confirmation is tapped right after it.
    game.pressBack();
    game.shot("flow_used_channel");
    answer("<btn>confirm");
    EXPECT_EQ(BaseZ4Popup::topmost()->getTouchPriority(), -139);
    // This check belongs between the two taps: it shows that the confirmation alone asks nothing
    // of the SDK.
    EXPECT_FALSE(sdkWasAsked());
    answer("<btn>yes");
    EXPECT_TRUE(sdkWasAsked());
}

TEST_F(SignIn, ARememberedChannelIsSignedInToInOneStepToo) {
    // The saved token and channel are all that simpleSignIn() gets to work with. No button is
    // tapped on the way to the lobby.
    LocalAccount{.token = "NEWCOMER", .channel = LoginChannel::kGoogle}.save();
    KWMgr()->simpleSignIn();
    EXPECT_TRUE(ConnectNoticePopup::s_instance);
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_TRUE(KWMgr()->IsAuthenticated());
    KWMgr()->setLogined(false);
    EXPECT_FALSE(KWMgr()->IsAuthenticated());

    // The choice is made before initGCM(), which must keep it: pushes by day stay allowed and
    // those at night refused.
    GetPlayerMgr()->SetNightPushAllow(true, false);
    KWMgr()->initGCM();
    EXPECT_TRUE(GetPlayerMgr()->IsPushAllowed() && !GetPlayerMgr()->IsNightPushAllowed());
}

TEST_F(SignIn, TheSdkTellsItsGameCodeAndTheIdsOfOtherServices) {
    // All callbacks write into one list, so the final comparison checks their order as well as
    // their contents. The prefix "nobody" keeps an empty id visible as an entry.
    struct : Q9QuarvelinS::Listener {
        void onGetGameCode(Text code) override { heard.push_back(code); }
        void onGetChannelIdByAuthServer(Text json) override { heard.push_back(json); }
        void onAppleGameCenterLogin(bool success, Text) override { heard.push_back(success ? "in" : "out"); }
        void onGetGameCenterPlayerId(Text id) override { heard.push_back("nobody" + id); }
        std::vector<std::string> heard;
    } listener;
    Q9QuarvelinSManager::getInstance()->setListener(&listener);
    KWMgr()->setGameCode("GO");
    KWMgr()->connectToChannel(LoginChannel::kGoogle);
    KWMgr()->getGameCode();
    KWMgr()->GetChannelIDByAuthServer(LoginChannel::kGoogle);
    KWMgr()->AppleGameCenterLogin();
    KWMgr()->GetGameCenterPlayerId();
    game.step(3);
    // The listener is a local of this test and the manager a singleton, so it has to be detached
    // before the test ends.
    Q9QuarvelinSManager::getInstance()->setListener(nullptr);
    const std::string id = LocalAccount::load().playerId();
    EXPECT_THAT(listener.heard, testing::ElementsAre("GO", R"({"gameCenter":")" + id + "\"}", "out", "nobody"));

    // The second answer has an empty id and must not wipe out the "G1" of the first.
    sdk.onGetChannelIdByAuthServer(R"({"gameCenter":"G1"})");
    sdk.onGetChannelIdByAuthServer(R"({"gameCenter":""})");
    EXPECT_EQ(KWMgr()->getChannelId(), "G1");
}

TEST_F(SignIn, AConfirmedExitInTheSdksViewQuits) {
    sdk.onUiViewExit(1);
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST(SdkRecords, TheyAreReadFromTheirOwnMemberOrTheRoot) {
    // The message is an object here, so its parts go to detailCode and detailMessage while the
    // plain message stays empty.
    const KWSResult detailed(R"({"result":{"code":7,"message":{"errorCode":8,"errorMessage":"e"}}})");
    EXPECT_EQ(std::tie(detailed.code, detailed.message, detailed.detailCode, detailed.detailMessage),
              std::tuple(7, "", 8, "e"));
    // Text that cannot be parsed yields the code -1, which keeps it apart from a real code such as
    // 7.
    EXPECT_EQ(KWSResult("no JSON").code, -1);

    // The option hands its nested objects to the records that are parsed on their own below, so
    // both ways must find the same members.
    KWSChannelConnectOption option;
    option.jsonParse(R"({"type":{"value":2,"optionName":"Load"},"channel":{"idKey":"k"},"playerID":"p"})");
    EXPECT_EQ(std::tie(option.type.value, option.type.optionName, option.channel.idKey, option.playerID),
              std::tuple(2, "Load", "k", "p"));
    KWSChannel channel;
    channel.jsonParse(R"({"channel":{"idKey":"own"}})");
    KWSChannelConnectOptionType type;
    type.jsonParse(R"({"type":{"value":3}})");
    EXPECT_EQ(std::tie(channel.idKey, type.value), std::tuple("own", 3));
}

} // namespace
