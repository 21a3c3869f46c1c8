#pragma once

#include "ui/popup/BaseZ4Popup.h"

#include <set>
#include <string>
#include <vector>

/// Picks friends as recipients of the open note, as many as it has room for.
class CommunityNoteFriendListPopup : public BaseZ4Popup {
public:
    static CommunityNoteFriendListPopup* createPopup(int alreadyNamed);

    const std::string& NicknameOf(int friendIndex) const { return m_nicknames[friendIndex]; }
    bool IsChecked(int friendIndex) const { return m_checked.contains(friendIndex); }
    void CallBack_CheckFriendItem(int index);
    void onCommand(mirel2d::Ref*, const char* command) override;

private:
    void InitPopup(int alreadyNamed);
    void CheckAll(bool check);
    /// Says so when that many are too many.
    bool TestAddCheckItem(int checked) const;
    void HandOver();

    int m_alreadyNamed = 0;
    bool m_allChecked = false;
    std::vector<std::string> m_nicknames; ///< of all friends
    std::set<int> m_checked;              ///< their indexes
};
