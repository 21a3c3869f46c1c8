/*
 * Shows the player's friends or blocked users, one list at a time, and offers to chat with, write
 * to or remove the selected one. The selection is held as a user code in m_selected and not as a
 * pointer, so it can be looked up again after the manager's data changes. A row reports its press
 * to the tab, which changes m_selected and then has UpdateEnableBtn refresh the marks and the
 * buttons.
 */
#include "community/tabs/CommunityTapFriend.h"

#include "community/CommunityManager.h"
#include "community/PlayerText.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "facade/GameSystemMgr.h"
#include "state/ClientChannelMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

namespace {

constexpr char kFriendList[] = "<scroll>friend_list";

class FriendListItem : public CCZ4UILayerEx {
public:
    static FriendListItem* simpleUI(CommunityTapFriend* tab, const COMMUNITY_BUDDY_INFO& buddy) {
        return makeRow<FriendListItem>({CommunityTap::kArt, "friend_list_item"}, &FriendListItem::UpdateUI, tab,
                                       buddy);
    }

    void ShowWhetherSelected() {
        // An empty m_selected means that nothing is selected. Without the first test, a row with
        // an empty user code would be marked just then.
        GameSystemMgr::ShowZ4Sprite(this, "<scene>list_item_back",
                                    !m_userCode.empty() && m_userCode == m_tab->selected());
    }

    void onCommand(mirel2d::Ref*, const char* command) override {
        pressButton(this, command, {{"<btn>sel_btn", [&] { m_tab->CallBack_SelectFriendListItem(m_userCode); }}});
    }

private:
    void UpdateUI(CommunityTapFriend* tab, const COMMUNITY_BUDDY_INFO& buddy) {
        m_tab = tab;
        // Both members must be set before ShowWhetherSelected reads them at the end.
        m_userCode = buddy.userCode.utf16();
        const bool online = buddy.onlineState != COMMUNITY_BUDDY_INFO::kOffline;
        GameSystemMgr::ShowZ4Sprite(this, "<scene>on_flag", online);
        GameSystemMgr::ShowZ4Sprite(this, "<scene>off_flag", !online);
        showPlayerText(this, online ? "<text>on_nick" : "<text>off_nick", shownName(buddy.nickname));

        const ClientChannelMgr* channels = GetClientChannelMgr();
        const auto group = buddy.shownGroupIndex(channels->GetGroupInfoCnt());
        // The nickname and the place follow different tests: a buddy who is online but in no
        // channel gets the online nickname and the offline place. Without a group to show, a fixed
        // text stands in for its name.
        showPlayerText(
            this, buddy.onlineState == COMMUNITY_BUDDY_INFO::kInChannel ? "<text>on_pos" : "<text>off_pos",
            group ? Z4String(channels->GetGroupInfo(*group)->name.utf8()) : tableText("IDS_ZURIV_BUDDY_15"));
        ShowWhetherSelected();
    }

    CommunityTapFriend* m_tab = nullptr;
    std::u16string m_userCode;
};

} // namespace

CommunityTapFriend* CommunityTapFriend::createTap() {
    return makeRow<CommunityTapFriend>({kArt, "community_friend_tap"}, [](auto& tab) {
        // The other methods use the scroll layer without a check, so the tab needs it from the
        // start.
        return tab.template getControlAs<CCZ4ScrollLayer>(kFriendList) != nullptr;
    });
}

void CommunityTapFriend::ActiveTap() {
    // Once a request has succeeded, later visits do not repeat it; after a failed one the next
    // visit tries again.
    m_listRequested = m_listRequested || CommunityMgr()->RequestBuddyList(1);
    ChangeTap(m_shown);
}

void CommunityTapFriend::ChangeTap(eCommunityBuddyType list) {
    m_shown = list;
    // A selection belongs to the list it was made in. It is cleared before the refill, as new rows
    // ask for it while they are built.
    m_selected.clear();
    const bool friends = list == eCommunityBuddyType::Friend;
    // The button of the list on show is disabled, which leaves only the switch to the other one.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>buddy_tap", !friends);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>badman_tap", friends);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>buddy_tap1", friends);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>badman_tap2", !friends);
    GameSystemMgr::SetFontString(this, "<text>no", tableText(friends ? "IDSM_NO_FRIEND" : "IDSM_NO_BADMAN"));
    UpdateFriendListUI();
    UpdateEnableBtn();
}

void CommunityTapFriend::UpdateUIControl() {
    // The selection outlives new data as long as that user is still in the shown list; otherwise
    // the buttons would stay enabled for somebody who is gone.
    if (!FindSelectBuddyInfo())
        m_selected.clear();
    UpdateFriendListUI();
    UpdateEnableBtn();
}

void CommunityTapFriend::UpdateFriendListUI() {
    const auto keyOf = [](const COMMUNITY_BUDDY_INFO& buddy) {
        // The key comes from the user code alone, so a buddy keeps it when the nickname or online
        // state changes.
        return static_cast<std::int64_t>(std::hash<std::u16string>()(buddy.userCode.utf16()));
    };
    showWhetherEmpty(this, fillLongList(this, kFriendList, CommunityMgr()->GetBuddyInfoVectorByType(m_shown), keyOf,
                                        std::bind_front(FriendListItem::simpleUI, this)));
}

void CommunityTapFriend::CallBack_SelectFriendListItem(const std::u16string& userCode) {
    // A second press on the selected row takes the selection back.
    m_selected = userCode == m_selected ? u"" : userCode;
    UpdateEnableBtn();
}

void CommunityTapFriend::UpdateEnableBtn() {
    // The cast is unchecked, so the list's container may hold nothing but FriendListItem rows.
    for (Node* row : getControlAs<CCZ4ScrollLayer>(kFriendList)->getContainer()->getChildren())
        static_cast<FriendListItem*>(row)->ShowWhetherSelected();
    for (const char* action : {"<btn>delete", "<btn>converse", "<btn>send"})
        GameSystemMgr::EnableZ4MenuItem(this, action, !m_selected.empty());
}

const COMMUNITY_BUDDY_INFO* CommunityTapFriend::FindSelectBuddyInfo() const {
    return m_selected.empty() ? nullptr : CommunityMgr()->FindBuddyInfoByUserCode(m_selected, m_shown);
}

void CommunityTapFriend::AskToRemove(const COMMUNITY_BUDDY_INFO& listed) const {
    // The answer comes later, when the selection, the shown list or the manager's data may have
    // changed. So the user code and the list are copied now, and the buddy is looked up again on a
    // yes.
    const auto remove = [userCode = m_selected, list = m_shown](Node*) {
        CommunityMgr()->RequestRemoveBuddy(CommunityMgr()->FindBuddyInfoByUserCode(userCode, list));
    };
    GameSystem()->AskYesNo(tableText("IDS_ZURIV_BUDDY_6", shownName(listed.nickname)), kTagMessageBox, remove);
}

void CommunityTapFriend::TapUICommand(const char* command) {
    // Looked up afresh at each press, so that the actions below work on the manager's current
    // entry.
    const COMMUNITY_BUDDY_INFO* selected = FindSelectBuddyInfo();
    const auto hasSelection = [&] {
        if (!selected)
            CommunityMgr()->ProcessError(eCommunityError::NothingSelected);
        return selected != nullptr;
    };
    pressButton(this, command,
                {{"<btn>buddy_tap", [&] { ChangeTap(eCommunityBuddyType::Friend); }},
                 {"<btn>badman_tap", [&] { ChangeTap(eCommunityBuddyType::Blocked); }},
                 {"<btn>converse", [&] { CommunityMgr()->RequestChatting(selected); }},
                 {"<btn>send",
                  [&] {
                      if (hasSelection())
                          CommunityNoteSendPopup::Open(selected->nickname.utf16());
                  }},
                 {"<btn>delete", [&] {
                      if (hasSelection())
                          AskToRemove(*selected);
                  }}});
}
