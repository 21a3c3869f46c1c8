#pragma once

#include "facade/GameSystemMgr.h"
#include "platform_common/records/UserRecords.h"
#include "ui/Instances.h"
#include "ui/TextEntry.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/scroll/CCZ4ScrollLayerDelegate.h"

#include <vector>

class CCZ4ScrollLayer;
class UserListItem;

/// The users who wait in the lobby, as they were when the tab was chosen. One of them can be selected, and then
/// invited, looked at, or made a friend.
class UserListPopup : public BaseZ4Popup, public CCZ4ScrollLayerDelegate, public Counted<UserListPopup> {
public:
    static UserListPopup* createPopup();

    void SelectItem(UserListItem* row);
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void scrollLayerScrolling(bool top, bool bottom) override;

private:
    bool SetContents();
    /// The match list has only the users of the player's strength.
    void ChangeListType(bool matchList);
    void UpdateUserListSnapShot();
    /// Adds the next page of rows.
    void UpdateUserListUI();
    void UpdateSelectItemListUI();
    /// The selected user as the lobby knows them now; null when they have left. With `notify`, the player is told
    /// when nobody is selected.
    const SMALLUSERINFO* GetSelectuserInfo(bool notify) const;
    void OnClickWithPlay();
    void SearchUser(const std::string& name);

    MatchingInterrupter m_busy{this};
    std::vector<SMALLUSERINFO> m_userSnapshot;
    CCZ4ScrollLayer* m_list = nullptr;
    UserListItem* m_selectedItem = nullptr;
    bool m_matchList = true;
    TextEntry m_searchField;
};
