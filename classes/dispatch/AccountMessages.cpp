// The first set-up, the nickname and the deletion of the account.

#include "CommProtoMSG.pb.h"
#include "dispatch/Messages.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "platform_common/AccountCodes.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/RecordReader.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "z4/text/Z4StringConvert.h"

using namespace ProtoMSG;
using Z4StringConvert::Utf8ToUtf16;

namespace {

/// For an answer that does not say which request it belongs to.
eMobileWithdrawal s_lastWithdrawalRequest = eMobileWithdrawal::Request;

// Ends the wait for SP_REQ_MOBILE_WITHDRAWAL. An answer without a result counts as failed, and the
// noted time of deletion is then left as it is.
void PP_RES_MOBILE_WITHDRAWAL(const PROTO_RES_MOBILE_WITHDRAWAL& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    const auto kind =
        answer.has_withdrawal_type() ? eMobileWithdrawal{answer.withdrawal_type()} : s_lastWithdrawalRequest;
    if (!answer.has_result() || answer.result() != kWithdrawalDone) {
        MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDS_ERROR_AGAIN"), 3);
    } else if (kind == eMobileWithdrawal::Request) {
        KWMgr()->setPushAllow(false, false, false);
        // Reckoned from the client's own clock, as this answer brings no time.
        // PP_MSG_MOBILE_WITHDRAWAL_INFO later replaces it with one based on the server's time of
        // registration.
        KWMgr()->noteDeletionTime(GetClientTime()->GetLocalTime() + PCTimeSpan(kWithdrawalSeconds));
        MsgInterfaceMgr()->ShowWithDrawalNoticePopup();
    } else if (kind == eMobileWithdrawal::Cancel) {
        KWMgr()->noteDeletionTime(0);
        GetSceneMgr()->LogOutProcessLogic(); // The sign-in was held back, and has to start again.
    }
}

// The server's word on whether a deletion is under way. If none is, a time noted earlier is
// cleared. Otherwise the time noted is the registration plus kWithdrawalSeconds, and the player is
// asked whether to cancel.
void PP_MSG_MOBILE_WITHDRAWAL_INFO(const PROTO_MSG_MOBILE_WITHDRAWAL_INFO& info) {
    if (!info.is_withdrawal())
        return KWMgr()->noteDeletionTime(0);
    KWMgr()->noteDeletionTime(PCTime(info.withdrawal_reg_time()) + PCTimeSpan(kWithdrawalSeconds));
    GetPlayerMgr()->offersReconnect = true; // the question needs the line
    MsgInterfaceMgr()->ShowWithDrawalCancelPopup(info.withdrawal_reg_time());
    MsgInterfaceMgr()->CloseConnectNoticePopup();
}

} // namespace

void PacketProcessManager::AddAccountHandlers() {
    on(PP_RES_MOBILE_WITHDRAWAL);
    on(PP_MSG_MOBILE_WITHDRAWAL_INFO);
}

void PacketProcessManager::SP_REQ_FIRST_SET(int grade, Utf8View nickname) {
    if (nickname.empty())
        return;
    ProtoMSG::REQ_SV_FIRST_SET request;
    request.set_rank(grade);
    request.set_nickname(textBytes(Utf8ToUtf16(nickname)));
    // The type named here is the answer that belongs to the request. The first set-up is answered
    // with the same type as a new nickname, not with one of its own.
    sendOnceToGameServer<RES_SV_SET_NEWNICKNAME>(request);
}

void PacketProcessManager::SP_REQ_CHECK_NEWNICKNAME(ENUM_SITENO site, Utf8View nickname) {
    if (nickname.empty())
        return;
    char16_t prefixed[64];
    // Only this check puts the prefix of the site in front. The requests that set a nickname send
    // it bare. The buffer has to hold the prefix, the name and the closing zero.
    GFUtil_SV::AddSitePrefix(site, Utf8ToUtf16(nickname), prefixed);
    REQ_SV_CHECK_NEWNICKNAME request;
    request.set_nickname(textBytes(prefixed));
    sendOnceToGameServer<RES_SV_CHECK_NEWNICKNAME>(request);
}

void PacketProcessManager::SP_REQ_SET_NEWNICKNAME(int flag, Utf8View nickname) {
    REQ_SV_SET_NEWNICKNAME request;
    request.set_flag(flag);
    request.set_nickname(textBytes(Utf8ToUtf16(nickname)));
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_MOBILE_WITHDRAWAL(eMobileWithdrawal kind) {
    // Set before sending, because PP_RES_MOBILE_WITHDRAWAL falls back on it when the answer names
    // no kind. Only the latest request is remembered.
    s_lastWithdrawalRequest = kind;
    // The answer may be lost, and an account that the server keeps must not be taken for deleted.
    if (kind == eMobileWithdrawal::Cancel)
        KWMgr()->noteDeletionTime(0);
    auto request = ownRequest<PROTO_REQ_MOBILE_WITHDRAWAL>();
    request.set_player_id(KWMgr()->getPlayerId());
    request.set_sno(KWMgr()->getLoginType());
    request.set_access_token(KWMgr()->getGameToken());
    // The kind goes out as its number, and the handler turns the number in the answer back into
    // the enum.
    request.set_withdrawal_type(static_cast<int>(kind));
    sendToGameServer(request);
}
