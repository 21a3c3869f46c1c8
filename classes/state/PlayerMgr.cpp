/*
 * Keeps the signed-in player's record, items, mails and open bets, and answers questions about
 * them. Replacing the user record also renews the recent results and the id, which are held beside
 * it. Board choices are checked against both the list of boards and the owned items. Refused
 * invitations and mail requests go out as packets, the push choices to the login SDK.
 */
#include "state/PlayerMgr.h"

#include "LocalTime.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "login/Q9QuarvelinSManager.h"
#include "platform_common/ElementAt.h"
#include "platform_common/money/MoneyGrade.h"
#include "state/ClientTime.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"

#include <algorithm>

// The id, the recent results, the open bets and the diamonds lie outside PlayerSession, so they
// survive this too.
void PlayerMgr::ClearData() {
    ResetData();
    mobileItems.clear();
    mails.clear();
}

void PlayerMgr::SetUserInfo(const USERINFO_C& user) {
    m_userInfo = user;
    m_recentResults.SetUserInfo(user);
    m_userId = user.id.utf8();
}

void PlayerMgr::SetMoney(std::int64_t money) {
    m_userInfo.money = money;
    m_userInfo.moneyGrade = moneyGradeOf(money);
}

void PlayerMgr::SendClientConfig() const {
    // The setting says what is accepted but the packet what is refused, hence the negation.
    GetPacketProcessMan()->SP_SV_NOINVITE(!settings.invite, kMatchNineteen);
    GetPacketProcessMan()->SP_SV_NOINVITE(!settings.invite9, kMatchNine);
}

void PlayerMgr::SetPushAllow(bool allow, bool apply) {
    m_pushAllowed = allow;
    if (apply)
        ApplyPushAllow(allow);
}

void PlayerMgr::SetNightPushAllow(bool allow, bool apply) {
    m_nightPushAllowed = allow;
    if (apply)
        ApplyPushAllow(allow);
}

void PlayerMgr::SetAllPushAllow(bool push, bool night) {
    m_pushAllowed = push;
    m_nightPushAllowed = night;
}

// The argument picks the text alone. The SDK gets both stored flags, so the setters store theirs
// before they call this.
void PlayerMgr::ApplyPushAllow(bool allowed) const {
    stLOCAL_TIME today{};
    HGetLocalTime(&today);
    Z4String text = tableText(allowed ? "IDSM_PUSH_ON_MSG" : "IDSM_PUSH_OFF_MSG");
    text.Replace("[[text1]]", formatText("%d. %d. %d", today.year, today.month, today.day));
    MsgInterfaceMgr()->ShowPolicyAlarmPopup(text);
    Q9QuarvelinSManager::getInstance()->setAllowPushNotification(m_pushAllowed, m_pushAllowed, m_nightPushAllowed);
}

bool PlayerMgr::HasMobileItem(int itemCode) const {
    return std::ranges::any_of(mobileItems,
                               [&](const auto& item) { return item.itemCode == itemCode && item.count > 0; });
}

bool PlayerMgr::mayUse(const ZURIVBOARD_DATA& board) const {
    return !board.paid || HasMobileItem(board.itemCode);
}

const ZURIVBOARD_DATA* PlayerMgr::chosenBoard() const {
    const auto& boards = Spec()->boards();
    // An unknown id gives the end position, for example 5 with 5 boards, and elementAt makes null
    // of it.
    return elementAt(boards, std::ranges::find(boards, settings.boardtype, &ZURIVBOARD_DATA::id) - boards.begin());
}

const ZURIVBOARD_DATA* PlayerMgr::boardInUse(int choice) const {
    const auto& boards = Spec()->boards();
    // Id and permission are tested together, so a paid board whose item count is 0 is not found
    // and position 0 is taken. That first board is not put to mayUse.
    const auto chosen =
        std::ranges::find_if(boards, [&](const auto& board) { return board.id == choice && mayUse(board); });
    return elementAt(boards, chosen == boards.end() ? 0 : chosen - boards.begin());
}

// The pointer leads into the vector, so adding or removing items can invalidate it.
MOBILE_ITEM_DATA* PlayerMgr::GetMobileItemDataByItemCode(int itemCode) {
    const auto found =
        std::ranges::find_if(mobileItems, [&](const auto& item) { return item.itemCode == itemCode; });
    return found == mobileItems.end() ? nullptr : &*found;
}

MAIL_DATA* PlayerMgr::FindMailDataByUnique(std::int64_t unique) {
    const auto found = std::ranges::find_if(mails, [&](const auto& mail) { return mail.mail_unique == unique; });
    return found == mails.end() ? nullptr : &*found;
}

bool PlayerMgr::HasMailList() const {
    return std::ranges::any_of(mails, [](const MAIL_DATA& mail) {
        const UTCTime expiry = UTCTime::of(mail.expire_date);
        // A default UTCTime stands for no expiry. Expired mails stay listed but do not count, so
        // CheckSendMailList asks again when no others are left.
        return expiry == UTCTime() || expiry > GetClientTime()->GetUTCTime();
    });
}

void PlayerMgr::CheckSendMailList() const {
    if (!HasMailList())
        GetPacketProcessMan()->SP_REQ_MAIL_LIST();
}

void PlayerMgr::SetBettingIsRemain(std::string_view bettingId) {
    if (!bettingId.empty() && std::ranges::find(openBets, bettingId) == openBets.end())
        openBets.emplace_back(bettingId);
}
