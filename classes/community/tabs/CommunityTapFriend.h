#pragma once

#include "community/tabs/CommunityTap.h"
#include "platform_common/records/CommunityRecords.h"

#include <string>

/// The friends or the blocked users. One of them can be selected, for a chat, a note or the removal.
class CommunityTapFriend : public CommunityTap {
public:
    static CommunityTapFriend* createTap();

    void ActiveTap() override;
    void TapUICommand(const char* command) override;
    void UpdateUIControl() override;

    /// A second tap on the selected row selects nobody.
    void CallBack_SelectFriendListItem(const std::u16string& userCode);
    /// The user code, which unlike a nickname tells users of different sites apart; empty for nobody.
    const std::u16string& selected() const { return m_selected; }

private:
    void ChangeTap(eCommunityBuddyType list);
    void UpdateFriendListUI();
    void UpdateEnableBtn();
    const COMMUNITY_BUDDY_INFO* FindSelectBuddyInfo() const;
    void AskToRemove(const COMMUNITY_BUDDY_INFO& listed) const;

    eCommunityBuddyType m_shown = eCommunityBuddyType::Friend;
    std::u16string m_selected;
    bool m_listRequested = false;
};
