/*
 * Takes the login SDK's callbacks and hands them to the sign-in frame or acts on them in the game.
 * Where an id or token arrives, the wrapper is written before the frame is called, since
 * OnGetPlayerID and OnGetGameToken carry no value with them. Two fields of the wrapper, the reset
 * mark and the kind of notice, steer a callback and are cleared by it, so each takes effect once.
 */
#include "flow/signin/ZurivQuarvelinSListener.h"

#include "CommProtoMSG.pb.h"
#include "SingletonPack.h"
#include "cUtil.h"
#include "dispatch/Messages.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/QuarvelinSLoginFrame.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Log.h"
#include "state/PlayerMgr.h"

namespace {

constexpr int kCouponUsed = 3;
constexpr float kSelfVerifySeconds = 10;

} // namespace

void ZurivQuarvelinSListener::onCreateSession(bool success) {
    GetQuarvelinSLoginFrame()->OnCreateSession(success);
}

void ZurivQuarvelinSListener::onResetSession() {
    // The mark is cleared as it is read: a reset that follows a deletion skips the terms of
    // service once, and the next reset shows them again.
    if (!std::exchange(m_wrapper.m_resetAfterDeletion, false))
        GetQuarvelinSLoginFrame()->ShowNextFrameDisplayTermsOfServiceView();
}

void ZurivQuarvelinSListener::onSignIn(bool success, int code, Text json) {
    GetQuarvelinSLoginFrame()->OnSignIn(success, code, json);
}

void ZurivQuarvelinSListener::onChannelSignIn(bool success, Text json) {
    GetQuarvelinSLoginFrame()->OnChannelSignIn(success, json);
}

void ZurivQuarvelinSListener::onQuarvelinPCAuthenticate(bool success, Text) {
    GetQuarvelinSLoginFrame()->OnQuarvelinPCAuthenticate(success);
}

void ZurivQuarvelinSListener::onConnectToChannel(bool success, Text json) {
    GetQuarvelinSLoginFrame()->OnConnectToChannel(success, json);
}

void ZurivQuarvelinSListener::onSelectChannelConnectOption(bool success, Text) {
    GetQuarvelinSLoginFrame()->OnSelectChannelConnect(success);
}

void ZurivQuarvelinSListener::onAppleGameCenterObserveAuthStatus(int status) {
    GetQuarvelinSLoginFrame()->OnAppleGameCenterObserveAuthStatus(status);
}

void ZurivQuarvelinSListener::onGetChannelId(Text id) {
    m_wrapper.m_channelId = id;
    GetQuarvelinSLoginFrame()->OnGetChannelID(id);
}

void ZurivQuarvelinSListener::onGetChannelIdByAuthServer(Text json) {
    GetQuarvelinSLoginFrame()->OnGetChannelIdByAuthServer(json);
}

void ZurivQuarvelinSListener::onGetPlayerId(Text id) {
    m_wrapper.m_playerId = id;
    GetQuarvelinSLoginFrame()->OnGetPlayerID();
    cUtil::SetCrashSightUserID(id);
}

void ZurivQuarvelinSListener::onGetGameToken(Text token) {
    m_wrapper.m_gameToken = token;
    GetQuarvelinSLoginFrame()->OnGetGameToken();
}

void ZurivQuarvelinSListener::onGetAllowPushNotification(bool success, Text json, bool push, bool, bool atNight) {
    // After a failure the player's push settings stay as they are, and the answer is only logged.
    if (!success)
        return mirel2d::log("onGetAllowPushNotification info : %s", json.c_str());
    GetPlayerMgr()->SetPushAllow(push, false);
    GetPlayerMgr()->SetNightPushAllow(atNight, false);
}

void ZurivQuarvelinSListener::onUiViewTermsOfService(int result) {
    GetQuarvelinSLoginFrame()->OnUiViewTermsOfService(result);
}

void ZurivQuarvelinSListener::onUiViewNotice(int result) {
    // Any other result leaves before the exchange below, so the kind of notice stays set for a
    // later call.
    if (result != Q9QuarvelinS::kViewAccepted && result != Q9QuarvelinS::kViewClosed)
        return;
    // The kind goes back to 0 in the same step, so the promotion follows a start notice once and
    // does not follow a notice of another kind.
    if (std::exchange(m_wrapper.m_noticeKind, 0) == QuarvelinMgr::kNoticeAtStart)
        m_wrapper.displayPromotionView(QuarvelinMgr::kPromotionAfterNotice);
}

void ZurivQuarvelinSListener::onUiViewCoupon(int result) {
    // Other results end here, so the reward and the mail are looked after only when a coupon was
    // used.
    if (result != kCouponUsed)
        return;
    GameSystem()->COUPON_REWARD();
    GetPlayerMgr()->CheckSendMailList();
}

void ZurivQuarvelinSListener::onUiViewExit(int) {
    GetSceneMgr()->EndProcessLogic();
}

void ZurivQuarvelinSListener::onUiViewSelfCertification(int result) {
    if (result != Q9QuarvelinS::kViewAccepted)
        return;
    // Sent before the waiting popup opens, which is given 10 seconds.
    sendToGameServer(ProtoMSG::REQ_SV_SELF_VERIFY());
    MsgInterfaceMgr()->ShowWaittingPopup(true, kSelfVerifySeconds);
}
