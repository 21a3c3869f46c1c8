/*
 * A popup that asks before a game is resigned: confirming sends the request and closes it, while
 * close and cancel only close it.
 */
#include "room/online/GiveUpPopup.h"

#include "facade/GameSystemMgr.h"
#include "room/RoomBase.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

GiveUpPopup* GiveUpPopup::createPopup(int roomNum) {
    return makePopup<GiveUpPopup>({.file = "spr/basic_popup.z4spr", .multiScene = "give_up2", .asks = true},
                                  &GiveUpPopup::InitUI, roomNum);
}

void GiveUpPopup::InitUI(int roomNum) {
    m_roomNum = roomNum;
    GameSystem()->RequestBeMoneyRecord();
}

void GiveUpPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto resign = [this] {
        // Uses the number given at creation, not the room that is active by now.
        GameSystem()->RequestGiveup(m_roomNum);
        closePopup();
    };
    pressButton(this, command, {{"<btn>close|<btn>cancel", [&] { closePopup(); }}, {"<btn>confirm", resign}});
}
