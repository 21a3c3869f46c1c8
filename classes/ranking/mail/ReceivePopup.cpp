/*
 * Shows the player's waiting mails and handles their receipt. Opening it requests the list, and
 * RecvMailList() fills the rows once that has arrived. A receipt starts in RequestMail(), from a
 * row or from the button for all, and ends in ReadMailVtr(), which shows the summary, removes the
 * mails and refills the rows. The popup keeps no list of its own: each refresh reads PlayerMgr's.
 */
#include "ranking/mail/ReceivePopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/ShopCodes.h"
#include "ranking/mail/ReceiveItem.h"
#include "ranking/mail/ReceiveNoticePopup.h"
#include "state/PlayerMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/FillList.h"
#include "ui/Making.h"

#include <set>

namespace {

constexpr char kReceiveAllButton[] = "<btn>receiveall";
/// A list that comes sooner than this shows no spinner.
constexpr float kSpinnerDelaySeconds = 3;
constexpr float kMailWaitSeconds = 10;

} // namespace

ReceivePopup* ReceivePopup::createPopup() {
    return makePopup<ReceivePopup>({"spr/waiting_list.z4spr", "receive"}, &ReceivePopup::InitUI);
}

void ReceivePopup::InitUI() {
    GameSystemMgr::ApplyButtonText(this, kReceiveAllButton, "<_text>enable", "<_text>disable");
    // Until the list has arrived nobody knows whether it is empty, so both the button and the sign
    // for an empty box stay off.
    GameSystemMgr::EnableZ4MenuItem(this, kReceiveAllButton, false);
    showEmptyListSign(this, "no_receive", false);
    GetPacketProcessMan()->SP_REQ_MAIL_LIST();
    schedule(&ReceivePopup::CheckWaittingPopupShow, kSpinnerDelaySeconds);
}

void ReceivePopup::CheckWaittingPopupShow(float) {
    // Makes the scheduled check run a single time. A list that came after 2 seconds has set the
    // flag by now, and no spinner appears; one that takes 4 seconds gets it at 3.
    unschedule(&ReceivePopup::CheckWaittingPopupShow);
    if (!m_bRecvMailList)
        MsgInterfaceMgr()->ShowWaittingPopup(true, kMailWaitSeconds);
}

void ReceivePopup::RecvMailList() {
    m_bRecvMailList = true;
    RefreshUI();
}

void ReceivePopup::RefreshUI() {
    const std::vector<MAIL_DATA>& mails = GetPlayerMgr()->mails;
    fillLongList(
        this, "<scroll>userlist", mails, [](const MAIL_DATA& mail) { return +mail.mail_unique; },
        ReceiveItem::simpleUI);
    showEmptyListSign(this, "no_receive", mails.empty());
    // A membership starts when it is received, so the player takes those one by one.
    GameSystemMgr::EnableZ4MenuItem(this, kReceiveAllButton, std::ranges::any_of(mails, [](const MAIL_DATA& mail) {
                                        // One mail that is no membership is enough to turn the
                                        // button on. An empty list, or one of memberships only,
                                        // leaves it off.
                                        return !GameSystem()->CheckMobilePremiumItem(mail.reward_id);
                                    }));
}

void ReceivePopup::RequestMail(int64_t mailId) {
    // One receipt at a time, for a single mail or for all: a press during the wait is dropped, not
    // queued.
    if (GetPacketProcessMan()->KeepsWaitingFor(MsgId::PROTO_RES_READ_MAIL))
        return;
    GetPacketProcessMan()->SP_REQ_READ_MAIL(mailId);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kMailWaitSeconds);
}

void ReceivePopup::ReadMail(const std::vector<int64_t>& mailIds) {
    // kAllMails works wherever it stands among the ids and empties the list. Otherwise {5, 9}
    // removes just those two, and an id that is not on the list changes nothing.
    const std::set<int64_t> read(mailIds.begin(), mailIds.end());
    const bool all = read.contains(kAllMails);
    std::erase_if(GetPlayerMgr()->mails,
                  [&](const MAIL_DATA& mail) { return all || read.contains(+mail.mail_unique); });
}

void ReceivePopup::ReadMailVtr(const std::vector<int64_t>& mailIds) {
    // The summary reads the mails, so it comes before they go.
    GameSystem()->ShowPopup(ReceiveNoticePopup::createPopup(mailIds), kTagMailBox);
    ReadMail(mailIds);
    RefreshUI();
}

void ReceivePopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close", [&] { closePopup(); }}, {kReceiveAllButton, [] { RequestMail(kAllMails); }}});
}
