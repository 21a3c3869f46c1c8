/*
 * Drives the sign-in as a chain of SDK requests and answers, ending either in StartConnect or in
 * FailQuarvelinSAuth. The player's choice waits in m_requestedChannel while the session is reset
 * and the terms are shown, and OnSignIn then branches on it. From there m_step decides which id
 * and token answers count, so it is set before the request whose answer depends on it. The outcome
 * is written straight into the private fields of QuarvelinMgr, where the other scenes read it.
 */
#include "flow/QuarvelinSLoginFrame.h"

#include "SingletonPack.h"
#include "analytics/Q9orvunLogAPI.h"
#include "cJSONObject.h"
#include "community/CommunityManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/PatchScene.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "flow/signin/KWSRecords.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"
#include "records/gibo/GiboMgr.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/ZurivPremiumClient.h"
#include "text/TableText.h"

#include <map>

using namespace mirel2d;

namespace {

/// The SDK's numbers.
enum SdkCode {
    kSignInOfDeletedAccount = 1009,
    kAccountChanged = 65537,
    kAccountDeleted = 65538,
    kChannelAccountChanged = 196609,
    kOffersToLoadConnection = 327682,
    kOffersToCreateConnection = 327683,
};
constexpr int kTermsNotLoaded = 3;
constexpr int kAnalyticsSystem = 1;
constexpr float kTermsDelaySeconds = 1;
constexpr float kSignInErrorSeconds = 2;
constexpr float kRetryTermsSeconds = 5;

/// Empty when there is none.
std::string rememberedChannel(const std::string& signInJson) {
    cJSONObject ids;
    // The object is replaced by its own "channelIds" member, so the names below are looked up
    // there.
    if (!ids.parse(signInJson) || !ids.getParamObject("channelIds", ids))
        return {};
    // The order is a priority: with ids for both PC and Google, Google is returned. An empty id
    // counts as no id.
    for (const char* channel : {LoginChannel::kGoogle, LoginChannel::kPC, LoginChannel::kGameCenter}) {
        if (std::string id; ids.getParamString(channel, id) && !id.empty())
            return channel;
    }
    return {};
}

/// The number of each option, by the name of its type.
std::map<std::string, int> connectOptions(const std::string& json) {
    std::map<std::string, int> numbers;
    cJSONObject options;
    if (!options.parse(json) || !options.getParamObject("connectOptions", options))
        return numbers;
    cJSONObject option;
    // Options are keyed "0", "1" and so on, and the first missing number ends the loop. With "0"
    // of type "Cancel" and "1" of type "LoadChannelConnection", the map holds Cancel as 0 and
    // LoadChannelConnection as 1. An option without a type is left out, but still uses up its
    // number.
    for (int number = 0; options.getParamObject(std::to_string(number), option); ++number) {
        if (std::string type; option.getParamString("type", type))
            numbers[type] = number;
    }
    return numbers;
}

} // namespace

QuarvelinSLoginFrame::~QuarvelinSLoginFrame() {
    // The delayed opening of the terms may still be pending, and it would call into a destroyed
    // object.
    scheduler().unscheduleAllForTarget(this);
}

void QuarvelinSLoginFrame::OnInitialize() {
    KWMgr()->CreateSession();
}

void QuarvelinSLoginFrame::OnCreateSession(bool success) {
    // Reported before success is looked at, so a failed session counts as a start too, and a later
    // session does not report again.
    if (!std::exchange(m_reportedAppStart, true))
        GetLogAPI()->AppStart(Clock::wallSeconds(), kAnalyticsSystem);
    if (!success)
        return log("the start goes no further: the login SDK has no session");
    KWMgr()->m_hasSession = true;
    // If another scene is current, nobody is called, and the session shows only in hasSession().
    if (auto* scene = GetSceneMgr()->getCurSceneAs<PatchScene>())
        scene->CheckPreProcess();
}

// The two beginnings

void QuarvelinSLoginFrame::OnLoginSceneStart() {
    if (!std::exchange(m_reportedLoadingEnd, true))
        GetLogAPI()->LoadingEnd(Clock::wallSeconds(), kAnalyticsSystem);
    // Reading the flag clears it, so a logout holds back the automatic sign-in for one start of
    // the scene. Forgetting the last channel makes the next choice go through a session reset.
    if (std::exchange(GetPlayerMgr()->logoutRequested, false))
        return ResetPreRequestChannel();

    MsgInterfaceMgr()->ShowConnectNoticePopup(NoticeState::SigningIn);
    if (KWMgr()->getChannelName().empty())
        return KWMgr()->SignIn();
    // A known channel skips the sign-in itself. The step has to be set before the player id is
    // requested, since OnGetPlayerID ignores an answer that comes while idle.
    m_step = KWMgr()->getLoginType() == kLoginGuest ? Step::Guest : Step::Member;
    KWMgr()->GetPlayerID();
}

void QuarvelinSLoginFrame::ManualLoginLogic(Text channel) {
    ConnectMgr()->EndAutoReconnectMode(); // that was for who had been signed in
    MsgInterfaceMgr()->ShowConnectNoticePopup(NoticeState::SigningIn);
    m_requestedChannel = channel;
    // The exchange stores the new choice and compares the previous one. A first tap on Google
    // finds an empty name and resets the session, whose answer leads on to the terms; a second tap
    // on Google finds the same name and goes to the terms directly.
    if (std::exchange(m_preRequestChannel, channel) == channel)
        ShowNextFrameDisplayTermsOfServiceView();
    else
        KWMgr()->resetSession();
}

void QuarvelinSLoginFrame::ShowNextFrameDisplayTermsOfServiceView() {
    scheduler().schedule(this, &QuarvelinSLoginFrame::OnShowNextFrameDisplayTermsOfServiceView, kTermsDelaySeconds);
}

void QuarvelinSLoginFrame::OnShowNextFrameDisplayTermsOfServiceView(float) {
    // Unscheduled on its first call, so one request opens the terms once.
    scheduler().unschedule(this, &QuarvelinSLoginFrame::OnShowNextFrameDisplayTermsOfServiceView);
    KWMgr()->DisplayTermsOfServiceView();
}

void QuarvelinSLoginFrame::OnUiViewTermsOfService(int result) {
    if (result == Q9QuarvelinS::kViewAccepted)
        KWMgr()->SignIn();
    // The checks are separate because terms that could not be loaded need both: the sign-in is
    // given up, and the player is asked to retry.
    if (result == Q9QuarvelinS::kViewClosed || result == kTermsNotLoaded)
        FailQuarvelinSAuth();
    if (result == kTermsNotLoaded)
        MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDSM_RETRY_TERMSOFSERVICE"), kRetryTermsSeconds);
}

// The channel

void QuarvelinSLoginFrame::OnSignIn(bool success, int code, Text json) {
    if (!success) {
        // Both numbers have to match, the code of the sign-in and the one inside the JSON; any
        // other combination is shown as a plain sign-in error.
        if (code == kSignInOfDeletedAccount && KWSResult(json).code == kAccountDeleted)
            return MsgInterfaceMgr()->ShowWithDrwaalCompletePopup();
        return failWithError(ERROR_SIGN_IN);
    }
    // A button pressed meanwhile outranks the remembered channel. Without one, the remembered name
    // is stored as the last choice, and OnChannelSignIn carries on.
    if (const std::string channel = rememberedChannel(json); !channel.empty() && m_requestedChannel.empty())
        m_preRequestChannel = channel; // the SDK signs it in by itself
    else
        OnSignInSuccessNoAutoLogin();
}

void QuarvelinSLoginFrame::OnSignInSuccessNoAutoLogin() {
    debugLog("No Auto Login");
    // With nothing chosen the notice is closed, so that the player can pick a button. PC has to
    // authenticate before it connects, a guest needs no channel and goes straight to the player
    // id, and the others connect at once.
    if (m_requestedChannel.empty()) {
        MsgInterfaceMgr()->CloseConnectNoticePopup();
    } else if (m_requestedChannel == LoginChannel::kPC) {
        KWMgr()->quarvelinPCAuthenticate();
    } else if (m_requestedChannel == LoginChannel::kGuest) {
        m_step = Step::Guest;
        KWMgr()->GetPlayerID();
    } else {
        KWMgr()->connectToChannel(m_requestedChannel);
    }
}

void QuarvelinSLoginFrame::OnChannelSignIn(bool success, Text json) {
    if (!m_requestedChannel.empty())
        return; // the player's choice is on its way, and two sign-ins would connect twice
    if (!success)
        return ProcessConnectToChannelCommonError(KWSResult(json), ERROR_CHANNEL_SIGN_IN);
    std::string channel;
    if (cJSONObject answer; answer.parse(json))
        answer.getParamString("channel", channel);
    SuccessQuarvelinSAuth(channel);
}

void QuarvelinSLoginFrame::OnQuarvelinPCAuthenticate(bool success) {
    if (success)
        KWMgr()->connectToChannel(LoginChannel::kPC);
    else
        FailQuarvelinSAuth();
}

void QuarvelinSLoginFrame::OnConnectToChannel(bool success, Text json) {
    if (success)
        return SuccessQuarvelinSAuth(m_requestedChannel);
    // A failure with one of the two offer codes is a question, not an error: the JSON lists
    // options, and the sign-in continues with the number of the fitting one.
    const KWSResult result(json);
    if (result.code != kOffersToLoadConnection && result.code != kOffersToCreateConnection)
        return ProcessConnectToChannelCommonError(result, ERROR_CONNECT_TO_CHANNEL);

    const char* wanted =
        result.code == kOffersToLoadConnection ? "LoadChannelConnection" : "CreateChannelConnection";
    const std::map<std::string, int> options = connectOptions(json);
    // "Cancel" is never selected here, but a list without it is refused as well. For code 327682
    // the player then sees "(code-2/327682)" after the error text.
    if (!options.contains(wanted) || !options.contains("Cancel"))
        return failWithError(ERROR_CONNECT_TO_CHANNEL, result.code);
    log("use channel option %s idx %d", wanted, options.at(wanted));
    KWMgr()->SelectChannelConnectOption(options.at(wanted));
}

void QuarvelinSLoginFrame::OnSelectChannelConnect(bool success) {
    if (success)
        SuccessQuarvelinSAuth(m_requestedChannel);
    else
        failWithError(ERROR_SELECT_CONNECT_OPTION);
}

void QuarvelinSLoginFrame::OnAppleGameCenterObserveAuthStatus(int status) {
    // The login scene is left out, as its own sign-in runs there; elsewhere a Game Center sign-in
    // connects unless the SDK is already authenticated.
    if (status == Q9QuarvelinS::kGameCenterSignedIn && GetSceneMgr()->getCurSceneEnum() != SCENE_LOGIN &&
        !KWMgr()->IsAuthenticated())
        KWMgr()->connectToChannel(LoginChannel::kGameCenter);
}

// The name comes by value, so it can be moved into the wrapper while m_requestedChannel, which
// some callers pass, is cleared. That clearing also lets OnChannelSignIn accept later answers
// again.
void QuarvelinSLoginFrame::SuccessQuarvelinSAuth(std::string channel) {
    QuarvelinMgr& wrapper = *KWMgr();
    wrapper.m_signedIn = true;
    wrapper.m_loginType = QuarvelinMgr::ConvertChannelStringToMobileAuthType(channel);
    wrapper.m_channelName = std::move(channel);
    m_step = Step::Member;
    m_requestedChannel.clear();
    wrapper.GetChannelID(wrapper.m_channelName);
}

// Who the player is

void QuarvelinSLoginFrame::OnGetChannelID(Text id) {
    if (m_step != Step::Member)
        return;
    if (id.empty())
        failWithError(ERROR_GET_CHANNEL_ID);
    else
        KWMgr()->GetPlayerID();
}

void QuarvelinSLoginFrame::OnGetChannelIdByAuthServer(Text json) {
    cJSONObject answer;
    if (!answer.parse(json))
        return;
    // An empty or absent Game Center id leaves the stored channel id as it was; the member's
    // sign-in goes on to the player id either way.
    if (std::string id; answer.getParamString("gameCenter", id) && !id.empty())
        KWMgr()->m_channelId = id;
    if (m_step == Step::Member)
        KWMgr()->GetPlayerID();
}

void QuarvelinSLoginFrame::OnGetPlayerID() {
    // A member still needs the token, while a guest's sign-in is complete here and starts the
    // connection.
    if (m_step == Step::Member)
        KWMgr()->GetGameToken();
    if (m_step != Step::Guest)
        return;
    m_step = Step::Idle;
    m_requestedChannel.clear();
    ForgetAccount(); // the server makes a new one for each guest
    // Asked after ForgetAccount, because the answer writes push flags into the player manager that
    // was just cleared. OnGetGameToken keeps the same order.
    KWMgr()->getPushAllow();
    KWMgr()->m_signedIn = true;
    KWMgr()->m_loginType = kLoginGuest;
    ConnectMgr()->StartConnect(true);
}

void QuarvelinSLoginFrame::OnGetGameToken() {
    if (m_step != Step::Member)
        return;
    m_step = Step::Idle;
    // The same member signing in again keeps the loaded data. Another id, or the first one after
    // m_account was emptied, drops it.
    if (m_account != KWMgr()->getPlayerId()) {
        ForgetAccount();
        m_account = KWMgr()->getPlayerId();
    }
    KWMgr()->getPushAllow();
    // Before the lobby the connection can start right here; in any other scene the account has
    // changed under a running game, which goes back to the intro.
    if (const SCENE scene = GetSceneMgr()->getCurSceneEnum(); scene == SCENE_INTRO || scene == SCENE_LOGIN)
        ConnectMgr()->StartConnect(true);
    else
        GetSceneMgr()->ZeviGameMoveIntro();
}

void QuarvelinSLoginFrame::ForgetAccount() {
    // With the id emptied, even the same member counts as new at the next sign-in.
    m_account.clear();
    GetPlayerMgr()->ClearData();
    GetPlayerMgr()->LoadSetting();
    GetPremiumClient()->ForgetRequests();
    GameSystem()->ClearBetRecords();
    GameSystem()->GetEstimates() = {};
    GiboMgr::purgeSharedClass();
    MyosuMgr()->ResetAccountData();
    CommunityMgr()->ClearCommunityData();
}

// Failures

void QuarvelinSLoginFrame::FailQuarvelinSAuth() {
    // m_preRequestChannel is kept, so choosing the same channel again goes to the terms without
    // another reset.
    m_requestedChannel.clear();
    m_step = Step::Idle;
    KWMgr()->m_channelName.clear();
    KWMgr()->m_loginType = kLoginNone;
    MsgInterfaceMgr()->CloseConnectNoticePopup();
}

// A code of 0 means that there is no second number: ERROR_GET_CHANNEL_ID alone gives "(code-4)".
void QuarvelinSLoginFrame::failWithError(ErrorType type, int code) {
    const Z4String words = tableText("IDSM_SIGNIN_ERROR");
    const int number = type;
    MsgInterfaceMgr()->ShowNoticeSmallPopup(code == 0 ? formatText("%s (code-%d)", words, number)
                                                      : formatText("%s (code-%d/%d)", words, number, code),
                                            kSignInErrorSeconds);
    FailQuarvelinSAuth();
}

void QuarvelinSLoginFrame::ProcessConnectToChannelCommonError(const KWSResult& result, ErrorType type) {
    log("ProcessConnectToChannelCommonError : (%d) %s", type, result.message.c_str());
    // A changed account gets a message box that names the cause; other results become the numbered
    // popup.
    if (result.code != kAccountChanged && result.code != kChannelAccountChanged)
        return failWithError(type);
    GameSystem()->ShowMessageBox(GetSceneMgr()->getCurScene(), "IDSM_ERR_PGS_CHANGE_ACCOUNT");
    FailQuarvelinSAuth();
}
