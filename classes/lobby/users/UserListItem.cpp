/*
 * Fills one row of the user list and passes a click on it to the popup that owns the selection;
 * the row itself keeps just the nickname, by which the popup finds the user again.
 */
#include "lobby/users/UserListItem.h"

#include "facade/GameSystemMgr.h"
#include "lobby/users/UserListPopup.h"
#include "text/MoneyText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

UserListItem* UserListItem::simpleUI(const char* file, const char* multiScene, const SMALLUSERINFO& user) {
    return makeRow<UserListItem>({file, multiScene}, &UserListItem::ClearUI, user);
}

void UserListItem::ClearUI(const SMALLUSERINFO& user) {
    m_nickname = user.nickname.utf16();
    setFittedText(this, "<text>nickname", shownName(user.nickname), "..");
    GameSystemMgr::SetFontString(this, "<text>grade", GameSystemMgr::RankText(user.rank));
    GameSystemMgr::SetFontString(this, "<text>gold", MoneyToStringEx(user.money, false, false));
    int nation = 0;
    // The flags stand in the order of the nation codes, from 0: code 2 shows "<scene>japan" alone,
    // and a code outside 0 to 3 shows none.
    for (const char* flag : {"<scene>korea", "<scene>china", "<scene>japan", "<scene>taiwan"})
        GameSystemMgr::ShowZ4Sprite(this, flag, nation++ == user.nation);
    setSelected(false);
}

void UserListItem::setSelected(bool selected) {
    GameSystemMgr::ShowZ4Sprite(this, "<scene>select2", selected);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>line", !selected);
}

void UserListItem::onCommand(mirel2d::Ref*, const char* command) {
    // Finds the popup by its tag, so a click does nothing when the list is not open.
    if (auto* popup = dynamic_cast<UserListPopup*>(GameSystem()->FindPopup(kTagUserList)))
        pressButton(popup, command, {{"<btn>select", [&] { popup->SelectItem(this); }}});
}
