/*
 * Offers three record lists; browse() stores the choice in GiboMgr, and the move to the records
 * follows by a notification when the popup closes.
 */
#include "lobby/GiboSelectPopup.h"

#include "dispatch/Notifications.h"
#include "dispatch/Registrations.h"
#include "records/gibo/GiboMgr.h"
#include "ui/ButtonTable.h"

GiboSelectPopup* GiboSelectPopup::createPopup() {
    return makePopup<GiboSelectPopup>(art("balloon1"));
}

void GiboSelectPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto browse = [this](GiboTab tab, int lines) {
        GetGiboMgr()->SelectList(tab, lines);
        // Set before closePopup, which would otherwise close without going on to the records. The
        // lambda captures nothing, so it does not depend on the popup.
        setOnClosePopupTarget([](Node*) { postNotification(Notification::kGoToRecords); });
        closePopup();
    };
    pressButton(this, command,
                {{"<btn>1", [&] { browse(GIBOTAB_PRO, kMaxBoardLines); }, Click::Silent},
                 {"<btn>2", [&] { browse(GIBOTAB_MINE, kMaxBoardLines); }, Click::Silent},
                 {"<btn>3", [&] { browse(GIBOTAB_MINE, kNineLines); }, Click::Silent},
                 {kCloseCommand, [&] { closePopup(); }, Click::Silent}});
}
