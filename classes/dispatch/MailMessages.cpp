// The mail box, rewards and free refills.

#include "CommProtoMSG.pb.h"
#include "analytics/Q9orvunLogAPI.h"
#include "betting/FreeChargePopup.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "dispatch/ResultNotice.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/CappedSum.h"
#include "platform_common/PCTime.h"
#include "platform_common/RecordReader.h"
#include "platform_common/ShopCodes.h"
#include "platform_common/money/ZurivPremium.h"
#include "ranking/mail/MailGoods.h"
#include "ranking/mail/ReceivePopup.h"
#include "ranking/shortcuts/NewUserPopup.h"
#include "state/PlayerMgr.h"

using namespace ProtoMSG;

namespace {

/// A list also comes unasked. Only a mail box that has none yet waits for it.
void PP_RES_MAIL_LIST(const PROTO_RES_MAIL_LIST& list) {
    // This runs before the result code is looked at, so a refused request also ends the box's
    // wait. A list that came unasked leaves the waiting popup alone, as that may belong to another
    // request.
    if (const ReceivePopup* box = ReceivePopup::onScreen(); box && box->AwaitsMailList())
        MsgInterfaceMgr()->ShowWaittingPopup(false);
    // An absent code reads as 0 and passes this test, which is why the presence of the field is
    // checked separately below.
    if (list.result_code() != 0) {
        showResultNotice("IDSM_GETMAILLISTRESULT_%d", list.result_code());
        return;
    }
    // The stored mails are replaced as a whole, not merged. An answer without the code or the
    // stream keeps the old ones, but the notification and the box's update still follow.
    if (list.has_result_code() && list.has_list_stream())
        GetPlayerMgr()->mails = readRecords<MAIL_DATA>(list.list_stream(), list.list_cnt(), list.list_item_size());
    postNotification(Notification::kMarksChanged);
    if (ReceivePopup* box = ReceivePopup::onScreen())
        box->RecvMailList();
}

// Writes a reward entry for each item in the given mails, and a diamond entry as well where the
// item is diamonds.
void logReceipt(const std::vector<int64_t>& mailIds) {
    PlayerMgr& player = *GetPlayerMgr();
    const auto now = mirel2d::Clock::wallSeconds();
    // A running total for the log; the player's own count is not changed here. With 100 diamonds
    // and mails of 30 and 50, the entries read 100 to 130, then 130 to 180.
    int64_t diamonds = player.diamonds;
    for (const auto& [mail, item, info] : goodsOfMails(mailIds)) {
        if (info.kind == kItemDiamond) {
            GetLogAPI()->Dia_Log(now, player.GetUserCN(), player.GetUserID(), item.count, diamonds,
                                 cappedSum(diamonds, item.count), true, kDiaFromMail, mail.mail_unique);
            diamonds = cappedSum(diamonds, item.count);
        }
        GetLogAPI()->Reward_log(now, PCTime::MakeTime64(mail.recv_mail_date), player.GetUserCN(),
                                player.GetUserID(), mail.mail_unique, mail.reward_id, info.kind, item.count);
    }
}

/// The money and the items that the mails held come as messages of their own.
void PP_RES_READ_MAIL(const PROTO_RES_READ_MAIL& answer) {
    // Any answer ends the wait, a refusal included, so this comes before the result is tested.
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (answer.result_code() != kMailCollected) {
        showResultNotice("IDSM_READMAILRESULT_%d", answer.result_code());
        return;
    }
    const auto mailIds = readRecords<int64_t>(answer.read_mail_unique_list());
    // The code's default value must not pass for an answer, so its presence is required. Without
    // ids there is nothing to log or to mark.
    if (!answer.has_result_code() || mailIds.empty())
        return;

    // The log is written first, before the box or ReadMail gets the same ids and can change the
    // mails.
    logReceipt(mailIds);
    // An open box handles the ids itself; without one the static ReadMail takes them, so mails are
    // dealt with even if the player has closed the box meanwhile.
    if (ReceivePopup* box = ReceivePopup::onScreen())
        box->ReadMailVtr(mailIds);
    else
        ReceivePopup::ReadMail(mailIds);
    postNotification(Notification::kMarksChanged);
}

void PP_RES_SV_INVITE_FRIEND_REWARD(const RES_SV_INVITE_FRIENT_REWARD& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // Both tests are needed: a missing code reads as 0 and would otherwise count as a success.
    const bool rewarded = answer.has_result_code() && answer.result_code() == 0;
    if (rewarded)
        GetPlayerMgr()->CheckSendMailList();
    showResultNotice(rewarded ? "IDSM_INVITE_EVENT_REWARD_SUCCESS" : "IDSM_INVITE_EVENT_REWARD_FAIL");
}

// Has no message parameter, since the arrival alone is the news. During login a flag on the player
// records it; in any other scene the popup opens at once.
void PP_RES_CHANNEL_LINK_REWARD() {
    if (GetSceneMgr()->getCurSceneEnum() == SCENE_LOGIN)
        GetPlayerMgr()->channelLinkReward = true;
    else
        GameSystem()->ShowPopup(NewUserPopup::createPopup(), kTagLobbyStart);
}

// Turns a negative flag into the fitting notice. Small notices close by time, while the cases that
// need an explanation get the free charge popup.
void showRefillRefusal(int flag, const PremiumInfo& benefits) {
    constexpr float kSeconds = 3;
    MessageInterfaceManager& messages = *MsgInterfaceMgr();
    // A refusal takes the place of the count in the flag, so the number left comes from what the
    // player's state last held.
    const int left = GetPlayerMgr()->freeRefillsLeft;
    switch (flag) {
    case kRefillFailed:
        messages.ShowNoticeSmallPopup(tableText("IDSM_FREE_REFILL_FAIL"), kSeconds);
        break;
    case kRefillNotNeeded:
        messages.ShowFreeChargePopup(FreeChargePopup::kNotShortOfGold, benefits.freeRefillMoney, left);
        break;
    case kNoRefillLeft:
        messages.ShowFreeChargePopup(FreeChargePopup::kRefillsUsedUp, 0, left);
        break;
    case kRefillWhilePlaying:
        messages.ShowNoticeSmallPopup(tableText("IDSM_FREE_REFILL_PLAY_GAME"), kSeconds);
        break;
    case kRefillWithStockBet:
        messages.ShowFreeChargePopup(FreeChargePopup::kStockBetIsOpen, 0, 0);
        break;
    case kRefillWithBet:
        messages.ShowFreeChargePopup(FreeChargePopup::kBetIsOpen, 0, 0);
        break;
    default:
        // An unknown flag still gets a visible reply, with a fixed word that does not depend on
        // the text table.
        messages.ShowNoticeSmallPopup("ERROR", kSeconds);
    }
}

/// The flag is the number of refills left, or a refusal below 0.
void PP_RES_FREEREFILL_MONEY(const RES_SV_FREEREFILL_MONEY& answer) {
    PlayerMgr& player = *GetPlayerMgr();
    const USERINFO_C& me = player.GetUserInfo();
    const PremiumInfo& benefits = ZurivPremium::benefitsOf(me);
    // Refusals go first because they need no money field. A missing flag reads as 0, passes this
    // test and is dropped by the next one.
    if (answer.flag() < 0) {
        showRefillRefusal(answer.flag(), benefits);
        return;
    }
    if (!answer.has_flag() || !answer.has_money())
        return;
    // The amount replaces the player's money and is not added to it. A flag of 2 stores two
    // refills left; a flag of 0 is still a success, with none left.
    player.SetMoney(answer.money());
    player.freeRefillsLeft = answer.flag();
    MsgInterfaceMgr()->ShowFreeChargePopup(FreeChargePopup::kRefilled, benefits.refilledMoney, answer.flag());
    // The cast yields null for a popup of another type, so nothing but a BaseZ4Popup under this
    // tag is closed.
    if (auto* profile = dynamic_cast<BaseZ4Popup*>(GameSystem()->FindPopup(kTagUserInfo)))
        profile->closePopup();
    postNotification(Notification::kUserChanged);
}

} // namespace

void PacketProcessManager::AddMailHandlers() {
    on(PP_RES_MAIL_LIST);
    on(PP_RES_READ_MAIL);
    on(PP_RES_SV_INVITE_FRIEND_REWARD);
    // The id is given explicitly because this handler takes no message from whose type it could
    // follow.
    on(MsgId::RES_CHANNEL_LINK_REWARD, PP_RES_CHANNEL_LINK_REWARD);
    on(PP_RES_FREEREFILL_MONEY);
}

void PacketProcessManager::SP_REQ_MAIL_LIST() {
    sendToGameServer(ownRequest<PROTO_REQ_MAIL_LIST>());
}

void PacketProcessManager::SP_REQ_READ_MAIL(int64_t mailId) {
    auto request = ownRequest<PROTO_REQ_READ_MAIL>();
    request.set_mail_unique(mailId);
    // Tapping the same mail twice sends one request while the first is unanswered. A request for
    // another mail has other bytes, so it is not the same message.
    sendOnceToGameServer<PROTO_RES_READ_MAIL>(request);
}

void PacketProcessManager::SP_REQ_FREEREFILL_MONEY() {
    REQ_SV_FREEREFILL_MONEY request;
    // The player is named by a packed USERKEYINFO record here, not by the fields that ownRequest
    // fills.
    request.set_user_info(recordBytes(USERKEYINFO::from(GetPlayerMgr()->GetUserInfo())));
    sendOnceToGameServer<RES_SV_FREEREFILL_MONEY>(request);
}

void PacketProcessManager::SP_REQ_SV_FREEREFILL_COUNT() {
    sendToGameServer(ownRequest<REQ_SV_FREEREFILL_COUNT>());
}

void PacketProcessManager::SP_REQ_NOTICE_PREMIUM() {
    sendToGameServer(ownRequest<PROTO_REQ_NOTICE_PREMIUM>());
}
