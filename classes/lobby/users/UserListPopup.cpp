/*
 * Lists the waiting users and lets the player search, view, befriend or invite them.
 * ChangeListType takes a sorted snapshot of the room data, and UpdateUserListUI turns it into rows
 * page by page as the list is scrolled. Rows and snapshot share their indices, which the search
 * relies on. The selection is held as a row, but its user is looked up anew in the room data for
 * each action, since that user may have left since the snapshot.
 */
#include "lobby/users/UserListPopup.h"

#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/matching/InviteSettings.h"
#include "lobby/users/UserListItem.h"
#include "platform_common/GFUtil_SV.h"
#include "state/RoomDataMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr const char* kUserListArt = "spr/waiting_list.z4spr";
constexpr int kUsersPerPage = 50;
constexpr float kScrollToUserSeconds = 0.075f;
/// A user with one of these states is not waiting.
constexpr std::uint32_t kOccupiedStates = 1 << 4 | SMALLUSERINFO::kStateBusy;

// Four things keep a user off the list: refusing invitations, an occupied state, belonging to the
// new-user site, and being the player themselves.
bool isWaiting(const SMALLUSERINFO& user) {
    const std::u16string nickname = user.nickname.utf16();
    return !user.refusesInvitations && !(user.stateBits & kOccupiedStates) &&
           GFUtil_SV::GetSiteNoFromID(nickname) != GFUtil_SV::kNewUserSite &&
           nickname != GetPlayerMgr()->GetUserInfo().nickname.utf16();
}

} // namespace

UserListPopup* UserListPopup::createPopup() {
    return makePopup<UserListPopup>({kUserListArt, "waiting_list"}, &UserListPopup::SetContents);
}

bool UserListPopup::SetContents() {
    m_list = getControlAs<CCZ4ScrollLayer>("<scroll>userlist");
    // Everything below works on the scroll layer, so without it the setup stops and reports
    // failure.
    if (!m_list)
        return false;
    m_list->setDelegate(this);
    m_searchField =
        TextEntry::over(this, "<text>search",
                        {.placeHolder = tableText("IDS_GIBO_FINDEDIT_REFTEXT"), .limit = 19, .onEnter = [this] {
                             SearchUser(m_searchField.text());
                         }});
    GameSystemMgr::SetFontString(this, "<text>no_waiting", tableText("IDSM_NO_USERLIST_MSG"));
    GameSystemMgr::SetFontString(this, "<text>title1", tableText("IDSM_NICKNAME"));
    GameSystemMgr::SetFontString(this, "<text>title2", tableText("IDSM_GRADE"));
    GameSystemMgr::SetFontString(this, "<text>title3", tableText("IDSM_HAVEGOLD"));
    // Comes last because it fills m_list. The popup opens on the list of equal opponents.
    ChangeListType(true);
    return true;
}

void UserListPopup::onCommand(Ref*, const char* command) {
    // GetSelectuserInfo(true) shows the notice itself when there is no user, so these handlers
    // simply do nothing then.
    const auto showProfile = [this] {
        if (const SMALLUSERINFO* user = GetSelectuserInfo(true))
            GetPacketProcessMan()->SP_SV_ASK_USERINFO(0, user->userNum, user->id.utf16(), 1);
    };
    const auto befriend = [this] {
        if (const SMALLUSERINFO* user = GetSelectuserInfo(true))
            CommunityMgr()->AddBuddy(eCommunityBuddyType::Friend, user);
    };
    pressButton(this, command,
                {{"<btn>match", [&] { ChangeListType(true); }},
                 {"<btn>all", [&] { ChangeListType(false); }},
                 {"<btn>search", [&] { SearchUser(m_searchField.text()); }},
                 {"<btn>search_cancel", [&] { m_searchField.setText(""); }},
                 {"<btn>ask", [&] { OnClickWithPlay(); }},
                 {"<btn>profile", showProfile},
                 {"<btn>add", befriend},
                 {kCloseCommand, [&] { closePopup(); }}});
}

// The list

void UserListPopup::ChangeListType(bool matchList) {
    m_matchList = matchList;
    // Cleared before the rows go, as it points at one of them. UpdateSelectItemListUI then finds
    // no selection and disables the three buttons.
    m_selectedItem = nullptr;
    m_list->removeAllItems();
    UpdateSelectItemListUI();
    setSpriteScene(this, "<scene>tab", matchList ? "tab2" : "tab1");
    // The snapshot has to be renewed before the rows, which are built from it.
    UpdateUserListSnapShot();
    UpdateUserListUI();
    showEmptyListSign(this, "no_waiting", m_userSnapshot.empty());
}

void UserListPopup::UpdateUserListSnapShot() {
    const int ownLevel = GetPlayerMgr()->GetUserInfo().rank;
    m_userSnapshot.clear();
    for (const auto& [number, user] : GetRoomDataMgr()->users()) {
        // The match list adds one condition: a handicap of 0 against the player. The users are
        // copied, so later changes in the room data do not reach the snapshot.
        if (isWaiting(user) && (!m_matchList || GameSystemMgr::GetHandicap(ownLevel, user.rank) == 0))
            m_userSnapshot.push_back(user);
    }
    // Stable, so users of equal rank keep the order in which the room data gave them.
    std::ranges::stable_sort(m_userSnapshot, {}, &SMALLUSERINFO::rank);
}

void UserListPopup::UpdateUserListUI() {
    const size_t shown = m_list->getItemCount();
    m_list->lockUpdateItem();
    // Continues after the rows already there. With 120 users the first call adds 0 to 49, the next
    // 50 to 99, the third 100 to 119, and a further one adds none.
    for (size_t index = shown; index < std::min(shown + kUsersPerPage, m_userSnapshot.size()); ++index)
        m_list->addItem(UserListItem::simpleUI(kUserListArt, "list", m_userSnapshot[index]));
    m_list->unlockUpdateItem();
}

void UserListPopup::scrollLayerScrolling(bool, bool bottom) {
    if (bottom)
        UpdateUserListUI();
}

void UserListPopup::SearchUser(const std::string& name) {
    // Compares the whole plain name, not a part of it, and takes the first match.
    const auto found =
        std::ranges::find(m_userSnapshot, name, [](const SMALLUSERINFO& user) { return plainName(user.nickname); });
    const int index = static_cast<int>(found - m_userSnapshot.begin());
    // A name that is not found gives the snapshot's size as its index, which is never below the
    // number of rows. The keyboard is left open in this case.
    if (index >= m_list->getItemCount()) {
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_ZURIV_USER_SEARCH_FAIL1"), 1);
        return;
    }
    m_searchField.closeKeyboard();
    // A failed cast gives null, which SelectItem ignores.
    SelectItem(dynamic_cast<UserListItem*>(m_list->getItemByIndex(index)));
    m_list->scrollToItemByIndexAndEnsureRange(index, kScrollToUserSeconds);
}

// The selection

void UserListPopup::SelectItem(UserListItem* row) {
    if (!row)
        return;
    // The old row is cleared before the new one is set, so clicking the selected row again leaves
    // it selected.
    if (m_selectedItem)
        m_selectedItem->setSelected(false);
    m_selectedItem = row;
    row->setSelected(true);
    UpdateSelectItemListUI();
}

void UserListPopup::UpdateSelectItemListUI() {
    // Asks without a notice, because this also runs when nothing is selected, as after a change of
    // list.
    const SMALLUSERINFO* user = GetSelectuserInfo(false);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>ask",
                                    user &&
                                        GameSystem()->CheckInviteTargetUser(user->id.utf16(), user->money,
                                                                            user->premiumCode, user->premiumType));
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>add", user != nullptr);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>profile", user != nullptr);
}

const SMALLUSERINFO* UserListPopup::GetSelectuserInfo(bool notify) const {
    // Searches the current room data rather than the snapshot, so the result can be null although
    // a row is selected. The notice tells the two apart: one text for a user no longer found,
    // another for no selection.
    const SMALLUSERINFO* user =
        m_selectedItem ? GetRoomDataMgr()->GetUserInfoFromUTF16Nick(m_selectedItem->getNickname()) : nullptr;
    if (!user && notify) {
        MsgInterfaceMgr()->ShowNoticeSmallPopup(
            tableText(m_selectedItem ? "IDS_ZURIV_LOBBYINFO_34" : "IDSM_PLEASE_SELECT_USER"), 1);
    }
    return user;
}

void UserListPopup::OnClickWithPlay() {
    const SMALLUSERINFO* user = GetSelectuserInfo(true);
    if (!user)
        return;
    // Happens before the money check, so it takes effect even when the invitation then fails for
    // lack of money.
    allowInvitations(kMatchNineteen);
    if (GetPlayerMgr()->CheckMyPlayMoney())
        MsgInterfaceMgr()->ShowWithPlaySendPopup(*user);
    else
        MsgInterfaceMgr()->ShowMakeBDRuleError(kTooLittleToPlay);
}
