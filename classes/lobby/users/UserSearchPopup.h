#pragma once

#include "ui/Instances.h"
#include "ui/TextEntry.h"
#include "ui/popup/BaseZ4Popup.h"

/// Looks a nickname up among all users of the lobby, in any letter case, and asks for that user's profile.
class UserSearchPopup : public BaseZ4Popup, public Counted<UserSearchPopup> {
public:
    static UserSearchPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetContents();
    void search();

    TextEntry m_searchField;
};
