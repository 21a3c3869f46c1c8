/*
 * Forwards the game's login requests to the SDK singleton and keeps the state that its listener
 * fills in. Construction registers the listener, and answers reach the private fields through it
 * and the login frame, so a request here gives no result to its caller. Methods that open a page
 * ask the SDK first and then tell the player if there was nothing to show.
 */
#include "flow/QuarvelinMgr.h"

#include "SingletonPack.h"
#include "cUrlLink.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/signin/ZurivQuarvelinSListener.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

namespace {

constexpr int kSimpleSignInOptions = 4;
constexpr float kNoPageSeconds = 3;

// The default argument is evaluated at each call, so the SDK is asked about its pages after the
// caller's display request.
void sayIfThereIsNoPage(bool there = Q9QuarvelinSManager::getInstance()->hasPages()) {
    if (!there)
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_NO_SUCH_PAGE"), kNoPageSeconds);
}

} // namespace

QuarvelinMgr::QuarvelinMgr() : m_listener(std::make_unique<ZurivQuarvelinSListener>(*this)) {
    init();
}

QuarvelinMgr::~QuarvelinMgr() {
    // The SDK holds a raw pointer to the listener, so it has to let go before m_listener is
    // destroyed.
    sdk().setListener(nullptr);
}

void QuarvelinMgr::init() {
    sdk().setListener(m_listener.get());
    sdk().appleGameCenterObserveAuthStatus();
    m_loginType = kLoginNone;
    m_channelName.clear();
    m_resetAfterDeletion = false;
}

eLoginType QuarvelinMgr::ConvertChannelStringToMobileAuthType(Text channel) {
    return channel == LoginChannel::kPC           ? kLoginPC
           : channel == LoginChannel::kGoogle     ? kLoginGoogle
           : channel == LoginChannel::kGameCenter ? kLoginGameCenter
                                                  : kLoginNone;
}

void QuarvelinMgr::simpleSignIn() {
    MsgInterfaceMgr()->ShowConnectNoticePopup(NoticeState::SigningIn);
    sdk().runSimple(kSimpleSignInOptions);
}

void QuarvelinMgr::connectToChannel(Text channel) {
    sdk().setLogined(false);
    sdk().connectToChannel(channel);
}

/// The name goes too, or the next start of the login scene would take the channel for signed in.
void QuarvelinMgr::disconnectFromChannel() {
    // The exchange empties the member before the SDK is called with the old name.
    if (!m_channelName.empty())
        sdk().disconnectFromChannel(std::exchange(m_channelName, {}));
}

void QuarvelinMgr::resetSessionAfterDeletion() {
    // Set before the reset is requested, so that the flag already stands when the answer comes.
    m_resetAfterDeletion = true;
    m_channelName.clear();
    resetSession();
}

void QuarvelinMgr::initGCM() {
    GetPlayerMgr()->SetPushAllow(true, false);
    GetPlayerMgr()->SetNightPushAllow(false, false);
}

void QuarvelinMgr::displayNoticeView(int kind) {
    m_noticeKind = kind;
    sdk().displayNoticeView(kind);
    if (kind != kNoticeAtStart)
        sayIfThereIsNoPage();
}

void QuarvelinMgr::displayPromotionView(int kind) {
    sdk().displayPromotionView(kind);
    const std::string page = sdk().pageOfPromotion(kind);
    cUrlLink::UrlLink(page);
    // Kind 3 with an empty page brings up the popup; kinds 1 and 100 with an empty page stay
    // silent.
    if (kind != kPromotionAtStart && kind != kPromotionAfterNotice)
        sayIfThereIsNoPage(!page.empty());
}

void QuarvelinMgr::displayCouponView() {
    sdk().displayCouponView();
    sayIfThereIsNoPage();
}

void QuarvelinMgr::displayCustomerSupportView(int kind) {
    sdk().displayCustomerSupportView(kind);
    sayIfThereIsNoPage();
}

void QuarvelinMgr::displaySelfCertificationView() {
    sdk().displaySelfCertificationView();
    sayIfThereIsNoPage();
}
