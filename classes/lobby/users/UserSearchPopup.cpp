/*
 * Compares the typed name with the users that the room data manager holds, and at the first match
 * sends the request for that user's profile and closes. Without a match it shows a notice and
 * stays open, so the player can try again. The search button and the Enter key lead to the same
 * search.
 */
#include "lobby/users/UserSearchPopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "state/RoomDataMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4/text/Z4StringUtil.h"

UserSearchPopup* UserSearchPopup::createPopup() {
    return makePopup<UserSearchPopup>({"spr/basic_popup.z4spr", "search"}, &UserSearchPopup::SetContents);
}

void UserSearchPopup::SetContents() {
    m_searchField = TextEntry::over(
        this, "<text>info1",
        {.placeHolder = tableText("IDS_GIBO_FINDEDIT_REFTEXT"), .limit = 19, .onEnter = [this] { search(); }});
}

void UserSearchPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>search", [&] { search(); }}, {"<btn>close|<btn>no", [&] { closePopup(); }}});
}

void UserSearchPopup::search() {
    const std::string name = m_searchField.text();
    for (const auto& [number, user] : GetRoomDataMgr()->users()) {
        // Only the stored nickname goes through plainName; the typed text is compared as it
        // stands.
        if (z4stricmp(plainName(user.nickname), name) == 0) {
            GetPacketProcessMan()->SP_SV_ASK_USERINFO(0, number, user.id.utf16(), 1);
            return closePopup();
        }
    }
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_ZURIV_USER_SEARCH_FAIL"), 1);
}
