/*
 * Shows a player's profile, with goods as well when it is the player's own. InitUI copies the user
 * and listens for changes; each change goes through RefreshUI to ClearUI, which redraws everything
 * from the copy in m_userInfo. The rule tab switches between controls that are already filled,
 * while the item tab fills its list anew. Both tabs are remembered, so a redraw keeps the player's
 * choice.
 */
#include "ranking/profile/UserInfoPopup.h"

#include "SingletonPack.h"
#include "community/CommunityManager.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "platform_common/money/ZurivPremium.h"
#include "ranking/profile/GradeInfoPopups.h"
#include "ranking/profile/NineInfoLayer.h"
#include "ranking/profile/UserInfoPopupItemListItem.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/FillList.h"
#include "ui/ShownName.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

constexpr int kNineInfoTag = 100;
/// From this grade on, moving up and down goes by twenty games and not by fifteen.
constexpr int kFirstTwentyGameGrade = 43;

/// Empty unless a membership that was bought is running.
Z4String membershipTimeLeft(const USERINFO_C& user) {
    // Read once, so that the check for a running membership and the time left rest on the same
    // moment.
    const PCTime now = GetClientTime()->GetLocalTime();
    if (!ZurivPremium::IsMobilePremium(user.premiumCode, now.GetTime(), user.premiumEndTime) ||
        ZurivPremium::IsFreeGivePremiumUser(user))
        return {};
    const PCTimeSpan left(PCTime(user.premiumEndTime) - now);
    // The largest unit that is not zero chooses the text: 2 days, 3 hours and 5 minutes use all
    // three numbers, 3 hours and 5 minutes the shorter form.
    if (left.GetDays() > 0)
        return tableText("IDSM_USERINFOPOPUP_DATE_DAY", left.GetDays(), left.GetHour(), left.GetMin());
    if (left.GetHour() > 0)
        return tableText("IDSM_USERINFOPOPUP_DATE_HOUR", left.GetHour(), left.GetMin());
    // Less than a minute would read as 0 minutes for a membership that still runs, so 40 seconds
    // are shown as 1.
    return tableText("IDSM_USERINFOPOPUP_DATE_MIN", std::max<int64_t>(left.GetMin(), 1));
}

bool isListedOn(UserInfoItemTapType tab, const ItemInfo& item) {
    switch (tab) {
    case UserInfoItemTapType::Betting:
        return item.kind == kItemBetPlus || item.kind == kItemBetProtection;
    case UserInfoItemTapType::Game:
        return item.kind == kItemCounted || item.kind == kItemTimed;
    default:
        const ZURIVBOARD_DATA* board = Spec()->FindBoardSpec(item.id);
        // Boards are the default case, and an item whose kind is the zero value is treated as one.
        // A board without a spec is listed; a board whose spec says it is not paid is left out.
        return (item.kind == kItemBoard || item.kind == ItemKind{}) && (!board || board->paid);
    }
}

std::string resultMarkName(int index) {
    return formatText("<scene>win_text%d", index + 1);
}

} // namespace

UserInfoPopup* UserInfoPopup::createPopup(const USERINFO_C* user, bool own) {
    // Checked before the pointer is dereferenced for InitUI, so an unknown user gives no popup and
    // callers must expect null.
    if (!user)
        return nullptr;
    return makePopup<UserInfoPopup>({.file = NineInfoLayer::kFile,
                                     .multiScene = own ? "profile_19_AOS" : "profile_19_AOS_noitem",
                                     .open = ePopupActionType::None},
                                    &UserInfoPopup::InitUI, *user, own);
}

void UserInfoPopup::InitUI(const USERINFO_C& user, bool own) {
    // The copy and the ownership flag must be set before ClearUI, which reads both.
    m_userInfo = user;
    m_bMyInfo = own;
    m_listening.notification(Notification::kUserChanged, &UserInfoPopup::RefreshUI);
    ClearUI();
}

void UserInfoPopup::RefreshUI(Ref*) {
    // Only one's own profile takes new data. Another player's is drawn again from the copy made
    // when it was opened.
    if (m_bMyInfo)
        SetUserInfo(GetPlayerMgr()->GetUserInfo());
    ClearUI();
}

void UserInfoPopup::ClearUI() {
    if (Node* holder = getControl("<layer>9_info")) {
        // ClearUI runs again at every change, so the old row is removed first; otherwise the rows
        // would pile up in the holder.
        holder->removeAllChildren();
        if (NineInfoLayer* nineLines = NineInfoLayer::simpleUI(m_userInfo))
            holder->addChild(nineLines, kNineInfoTag, kNineInfoTag);
    }
    SetUserInfoUI();
    SetMoneyUI();
    SetRecordUI();
    // Must follow SetRecordUI, since the visibility of the result marks depends on the recent
    // games worked out there.
    UpdateRuleTab(m_ruleTab);
    if (m_bMyInfo)
        UpdateItemTap(m_itemTab);
}

void UserInfoPopup::SetUserInfoUI() {
    Z4String grade;
    GameSystemMgr::GetZurivRankString(m_userInfo.rank, grade, true);
    GameSystemMgr::SetFontString(this, "<text>1",
                                 tableText("IDSM_PROFILEINFO_1_1", shownName(m_userInfo.nickname), grade,
                                           NumToString(m_userInfo.rating.energy)));
    const Z4String membership =
        GameSystemMgr::GetPremiumStringByPremiumCodeType(m_userInfo.premiumCode, m_userInfo.premiumType);
    // The time left is added for the player's own profile alone; others see just the name of the
    // membership.
    GameSystemMgr::SetFontString(this, "<text>2", membership + (m_bMyInfo ? membershipTimeLeft(m_userInfo) : ""));
}

void UserInfoPopup::SetMoneyUI() {
    GameSystemMgr::SetFontString(this, "<text>gold2", NumToStringByCommaWithG(m_userInfo.money));
    GameSystemMgr::SetFontString(this, "<text>gold_grade2",
                                 GameSystemMgr::GetMoneyLevelString(m_userInfo.moneyGrade));
    GoldGradeInfoPopup::showLevelIcon(this, "<layer>gold_grade_icon", m_userInfo.moneyGrade);
}

void UserInfoPopup::SetRecordUI() {
    const USERINFO_C& user = m_userInfo;
    // Comes first because the win and loss counts, the four info lines and the marks below are
    // read from m_recentGames.
    m_recentGames.SetUserInfo(user);
    const auto set = [this](const char* name, Utf8View text) { GameSystemMgr::SetFontString(this, name, text); };
    set("<text>record",
        tableText("IDS_ZURIV_USERINFO_17", +user.gameCounts[0], +user.gameCounts[1], +user.gameCounts[2]));
    set("<text>grade", tableText("IDS_ZURIV_USERINFO_17", +user.wins, +user.losses, +user.draws));
    set("<text>record2", tableText("IDS_ZURIV_USERINFO_4", m_recentGames.wins, m_recentGames.losses));
    set("<text>info1", m_recentGames.rankUpLines[0]);
    set("<text>info2", m_recentGames.rankUpLines[1]);
    set("<text>info3", m_recentGames.rankDownLines[0]);
    set("<text>info4", m_recentGames.rankDownLines[1]);
    // A place without a result gets the losing art here as well, but UpdateRuleTab hides it, so
    // the two loops belong together.
    for (int i = 0; i < CUserRecentGameResultInfo::kWindow; ++i) {
        setSpriteScene(this, resultMarkName(i),
                       m_recentGames.results[i] == CUserRecentGameResultInfo::kWin ? "win_text" : "lose_text");
    }
}

// Changes visibility and no texts, so it can run at every press. The nine-line layer and the
// nineteen-line controls are never shown together.
void UserInfoPopup::UpdateRuleTab(UserInfoRuleType tab) {
    m_ruleTab = tab;
    const bool nineteen = tab == UserInfoRuleType::NineteenLines;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>19", nineteen);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>9", !nineteen);
    GameSystemMgr::ShowZ4Layer(this, "<layer>9_info", !nineteen);

    for (const char* name : {"<text>record", "<text>grade", "<text>record2", "<text>info1", "<text>info2",
                             "<text>info3", "<text>info4"})
        GameSystemMgr::ShowZ4Font(this, name, nineteen);
    // At most one of these two is visible: grade 42 shows the first, grade 43 the second, and the
    // nine-line tab neither.
    GameSystemMgr::ShowZ4Font(this, "<text>15_name", nineteen && m_userInfo.rank < kFirstTwentyGameGrade);
    GameSystemMgr::ShowZ4Font(this, "<text>20_name", nineteen && m_userInfo.rank >= kFirstTwentyGameGrade);
    for (int i = 0; i < CUserRecentGameResultInfo::kWindow; ++i)
        GameSystemMgr::ShowZ4Sprite(this, resultMarkName(i),
                                    nineteen && m_recentGames.results[i] != CUserRecentGameResultInfo::kNoResult);
}

void UserInfoPopup::UpdateItemTap(UserInfoItemTapType tab) {
    m_itemTab = tab;
    // The number of the tab is part of the scene name, so the values of UserInfoItemTapType must
    // keep matching the art.
    setSpriteScene(this, "<scene>item_bg", formatText("tab_item%d", tab));
    // Compares the codes and does not rely on m_bMyInfo. When they differ, each item gives null
    // instead of a row.
    const bool ownGoods = m_userInfo.userCode.utf8() == GetPlayerMgr()->GetUserCN();
    fillList(this, "<scroll>1", Spec()->itemSpec().itemsInOrder(), [&](const ItemMobileInfo* item) {
        return ownGoods && isListedOn(tab, *item) ? UserInfoPopupItemListItem::simpleUI(item->id) : nullptr;
    });
}

void UserInfoPopup::AddBuddy(eCommunityBuddyType type) {
    // On one's own profile both buddy commands do nothing, so nobody can befriend or block
    // themselves here.
    if (!m_bMyInfo)
        CommunityMgr()->AddBuddy(type, &m_userInfo);
}

void UserInfoPopup::onCommand(Ref*, const char* command) {
    // Names joined by a bar share one action. The tab buttons go through the same methods as a
    // redraw, which also store the choice; the stone button opens another popup and leaves the
    // item tab as it is.
    pressButton(
        this, command,
        {{"<btn>close|<btn>close2", [&] { closePopup(); }},
         {"<btn>charge", [] { GetPacketProcessMan()->SP_REQ_FREEREFILL_MONEY(); }},
         {"<btn>gold", [] { GameSystem()->ShowPopup(GoldGradeInfoPopup::createPopup(), kTagUserInfoDetail); }},
         {"<btn>board", [&] { UpdateItemTap(UserInfoItemTapType::Board); }},
         {"<btn>stone", [] { GameSystem()->ShowWaitPopup(); }},
         {"<btn>betting", [&] { UpdateItemTap(UserInfoItemTapType::Betting); }},
         {"<btn>game", [&] { UpdateItemTap(UserInfoItemTapType::Game); }},
         {"<btn>19", [&] { UpdateRuleTab(UserInfoRuleType::NineteenLines); }},
         {"<btn>9", [&] { UpdateRuleTab(UserInfoRuleType::NineLines); }},
         {"<btn>add2", [&] { AddBuddy(eCommunityBuddyType::Friend); }},
         {"<btn>add3", [&] { AddBuddy(eCommunityBuddyType::Blocked); }}});
}
