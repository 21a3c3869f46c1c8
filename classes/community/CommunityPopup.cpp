/*
 * Puts the three pages of the community window on top of each other and shows one at a time. The
 * pages send their commands to the popup, which handles the tab and close buttons itself and
 * passes the rest to the page in front. ChangeTap is the one place that switches pages, and it
 * also refreshes the marks for unread notes.
 */
#include "community/CommunityPopup.h"

#include "community/CommunityManager.h"
#include "community/tabs/CommunityTapConfig.h"
#include "community/tabs/CommunityTapFriend.h"
#include "community/tabs/CommunityTapNote.h"
#include "dispatch/Notifications.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/node/CCZ4Node.h"

#include <algorithm>

namespace {

constexpr int kAboveTheCard = 100;

} // namespace

CommunityPopup* CommunityPopup::createPopup(int tab, eCommunityNoteType box) {
    return makePopup<CommunityPopup>({CommunityTap::kArt, "community_popup"}, &CommunityPopup::SetContents, tab,
                                     box);
}

bool CommunityPopup::SetContents(int tab, eCommunityNoteType box) {
    m_noteTab = CommunityTapNote::createTap(box);
    // The order must follow the Tab enum, whose values serve as indexes here.
    m_tabs = {CommunityTapFriend::createTap(), m_noteTab, CommunityTapConfig::createTap()};
    if (std::ranges::count(m_tabs, nullptr) > 0)
        return false;
    for (CommunityTap* page : m_tabs) {
        page->setCommandTarget(this, &CommunityPopup::onCommand);
        page->setClaimTouchesInside(false);
        getUINode()->addChild(page, kAboveTheCard);
    }
    // Brings a number from outside into range: -1 opens the friends and 7 the settings. ChangeTap
    // itself expects a valid tab.
    ChangeTap(std::clamp<int>(tab, kFriendTab, kConfigTab));
    return true;
}

void CommunityPopup::ChangeTap(int tab) {
    m_current = tab;
    for (CommunityTap* page : m_tabs)
        page->setVisible(page == m_tabs.at(tab));
    m_tabs[tab]->ActiveTap();
    UpdateNewNoteSpr();
}

void CommunityPopup::ShowNoteBox(eCommunityNoteType box) {
    // The box is chosen first, so that the page is activated with the right one.
    m_noteTab->ChangeTap(box);
    ChangeTap(kNoteTab);
}

void CommunityPopup::RefreshTap(int tab) {
    if (tab == m_current)
        m_tabs[tab]->UpdateUIControl();
    // The marks stand on every page, so news about notes matters even when the note page is
    // hidden.
    if (tab == kNoteTab)
        UpdateNewNoteSpr();
}

void CommunityPopup::UpdateNewNoteSpr() {
    std::map<eCommunityNoteType, int> unread;
    const bool anyUnread = CommunityMgr()->CheckNewNote(&unread);
    for (CommunityTap* page : m_tabs)
        GameSystemMgr::ShowZ4Sprite(page, "<_scene>new_note", anyUnread);
    m_noteTab->ShowUnreadBoxes(unread);
    postNotification(Notification::kMarksChanged);
}

void CommunityPopup::onCommand(mirel2d::Ref*, const char* command) {
    const bool isDone = pressButton(this, command,
                                    {{"<btn>main_friend_tap", [&] { ChangeTap(kFriendTab); }},
                                     {"<btn>main_note_tap", [&] { ChangeTap(kNoteTab); }},
                                     {"<btn>main_config_tap", [&] { ChangeTap(kConfigTab); }},
                                     {kCloseCommand, [&] { closePopup(); }}});
    // A command that closed the window must not reach a page any more.
    if (!isDone && !isClosing())
        m_tabs[m_current]->TapUICommand(command);
}
