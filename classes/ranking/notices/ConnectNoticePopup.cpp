/*
 * Shows that a connection is under way and limits the wait. InitUI starts a watchdog unless the
 * state is Plain, WaitAnew starts it afresh, and TimeOut closes the notice when it runs out. The
 * close notification ends the notice from anywhere without a question.
 */
#include "ranking/notices/ConnectNoticePopup.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/PopupTag.h"
#include "net/NetworkManager.h"
#include "text/cStringTable.h"
#include "ui/Making.h"

namespace {

constexpr float kWatchdogSeconds = 10;

void offerToReconnect() {
    GetNetworkMgr()->CloseSockets();
    MsgInterfaceMgr()->ShowStartOverQuestion();
}

} // namespace

ConnectNoticePopup* ConnectNoticePopup::createPopup(NoticeState state) {
    const PopupArt art{.file = "spr/noticepopup.z4spr",
                       .multiScene =
                           state == NoticeState::Plain ? "connect_notice_popup_e" : "connect_notice_popup",
                       .dimmed = false,
                       .backKey = false,
                       .touchPriority = kUrgentTouchPriority};
    return makePopup<ConnectNoticePopup>(art, &ConnectNoticePopup::InitUI, state);
}

void ConnectNoticePopup::InitUI(NoticeState state) {
    m_noticeState = state;
    m_listening.notification(kCloseNotification, &ConnectNoticePopup::CloseCallBack);
    adjustUINodeToPivot(true);
    // A plain notice keeps the art's own text and starts no watchdog here, so it stays until
    // something closes it.
    if (state == NoticeState::Plain)
        return;
    const char* id =
        state == NoticeState::SigningIn ? "IDSM_CONNECTING_QUARVELIN_ACCOUNT" : "IDSM_CONNECTING_SERVER";
    GameSystemMgr::SetFontString(this, "<text>text", cStringTable::sharedClass()->getText(id));
    schedule(&ConnectNoticePopup::TimeOut, kWatchdogSeconds);
}

void ConnectNoticePopup::WaitAnew() {
    // Dropping the old schedule first makes the count begin at zero: an answer after 9 s gives
    // another full 10 s.
    unschedule(&ConnectNoticePopup::TimeOut);
    schedule(&ConnectNoticePopup::TimeOut, kWatchdogSeconds);
}

void ConnectNoticePopup::TimeOut(float) {
    // Signing in times out silently; only a server connection leads to the question, and its
    // sockets are closed before that is shown.
    if (m_noticeState == NoticeState::ConnectingServer && !isClosing())
        offerToReconnect();
    closePopup();
}
