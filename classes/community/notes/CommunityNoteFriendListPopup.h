#pragma once

#include <vector>

#include "ui/popup/BaseZ4Popup.h"

class CommunityNoteFriendListItem;

/// Picks friends as recipients of the open note, as many as it has room for.
class CommunityNoteFriendListPopup : public BaseZ4Popup {
public:
    static CommunityNoteFriendListPopup* createPopup(int alreadyNamed);

    void CallBack_CheckFriendItem(CommunityNoteFriendListItem& row);
    void onCommand(mirel2d::Ref*, const char* command) override;

private:
    void InitPopup(int alreadyNamed);
    void UpdateCheckUI(bool allChecked);
    /// Says so when that many are too many.
    bool TestAddCheckItem(int checked) const;
    std::vector<std::string> CheckedNicknames() const;
    void HandOver();

    int m_alreadyNamed = 0;
    bool m_allChecked = false;
    std::vector<CommunityNoteFriendListItem*> m_rows; ///< owned by the list
};
