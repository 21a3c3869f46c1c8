/*
 * Declares a list row that remembers its user by nickname and shows whether it is selected.
 */
#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

#include <string>

struct SMALLUSERINFO;

/// A row of the waiting users.
class UserListItem : public CCZ4UILayerEx {
public:
    static UserListItem* simpleUI(const char* file, const char* multiScene, const SMALLUSERINFO& user);

    /// With its site prefix.
    const std::u16string& getNickname() const { return m_nickname; }
    void setSelected(bool selected);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void ClearUI(const SMALLUSERINFO& user);

    // A copy, so it stays valid after the record given to simpleUI is gone.
    std::u16string m_nickname;
};
