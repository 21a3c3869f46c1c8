/*
 * Fills one row of the mail box and starts the receipt of its mail. The row keeps its own copy of
 * the mail, which a later press of the button reads. It does not remove itself: ReceivePopup takes
 * the mail off the player's list and refills the rows.
 */
#include "ranking/mail/ReceiveItem.h"

#include "ranking/mail/ReceivePopup.h"
#include "records/shop/GoodsIcon.h"
#include "state/ClientTime.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "text/TimeLeftText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

/// In its two largest units; empty once the time has run out.
std::string mailTimeLeftText(const tagSYSTEMTIME& expiry) {
    // An expiry equal to a default UTCTime means no limit. It has to be caught before the
    // subtraction, which would treat it as a real date.
    const UTCTime end = UTCTime::of(expiry);
    if (end == UTCTime())
        return tableText("IDSM_UNLIMIT_TIME");
    return timeLeftText(end - GetClientTime()->GetUTCTime(), {"IDSM_RECEIVE_DATE_DAY", "IDSM_RECEIVE_DATE_HOUR",
                                                              "IDSM_RECEIVE_DATE_MIN", "IDSM_RECEIVE_DATE_SEC"});
}

} // namespace

ReceiveItem* ReceiveItem::simpleUI(const MAIL_DATA& mail) {
    return makeRow<ReceiveItem>({"spr/waiting_list.z4spr", "list_receive"}, &ReceiveItem::ClearUI, mail);
}

void ReceiveItem::ClearUI(const MAIL_DATA& mail) {
    m_mail = mail;
    // With an unknown reward the name and icon stay as the art has them, but the time is still
    // shown.
    if (const RewardMobileInfo* reward = Spec()->itemSpec().GetRewardMobileInfo(mail.reward_id)) {
        GameSystemMgr::SetFontString(this, "<text>goods_name", tableText(reward->nameId));
        showGoodsIcon(this, "<layer>icon", reward->iconFile, reward->iconScene);
    }
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>empty_btn", false);
    GameSystemMgr::SetFontString(this, "<text>remain_time", mailTimeLeftText(mail.expire_date));
}

void ReceiveItem::Receive() {
    // The second check is made only for a membership; when it holds too, nothing is requested.
    // Other goods go straight to the request.
    if (GameSystem()->CheckMobilePremiumItem(m_mail.reward_id) &&
        GameSystem()->CheckProcessBuyMobilePremiumItem(true))
        return;
    ReceivePopup::RequestMail(m_mail.mail_unique);
}

void ReceiveItem::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>get", [&] { Receive(); }}});
}
