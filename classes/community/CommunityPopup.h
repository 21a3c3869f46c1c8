#pragma once

#include "platform_common/records/CommunityRecords.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <array>

class CommunityTap;
class CommunityTapNote;

/// The player's window on the community: friends, notes, and what to receive.
class CommunityPopup : public BaseZ4Popup {
public:
    enum Tab { kFriendTab, kNoteTab, kConfigTab, kTabCount };

    static inline CommunityPopup* s_instance = nullptr;

    static CommunityPopup* createPopup(int tab, eCommunityNoteType box);

    void ChangeTap(int tab);
    void ShowNoteBox(eCommunityNoteType box);
    /// The manager has news for that tab. One that is not shown catches up when it is.
    void RefreshTap(int tab);
    /// Shows where there are unread notes, and has other screens do the same.
    void UpdateNewNoteSpr();

    void onCommand(mirel2d::Ref*, const char* command) override;

private:
    bool SetContents(int tab, eCommunityNoteType box);

    std::array<CommunityTap*, kTabCount> m_tabs{}; ///< children of the UI node
    CommunityTapNote* m_noteTab = nullptr;
    int m_current = kFriendTab;
    InstanceMark<CommunityPopup> m_mark{this};
};
