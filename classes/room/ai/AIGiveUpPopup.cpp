/*
 * Resigning takes two steps here: the popup puts up its question and asks for the player's money
 * record, and only the confirm button passes the resignation on to the AI scene.
 */
#include "room/ai/AIGiveUpPopup.h"

#include "facade/GameSystemMgr.h"
#include "room/ai/AIPlayScene.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

AIGiveUpPopup* AIGiveUpPopup::createPopup() {
    return makePopup<AIGiveUpPopup>({.file = "spr/basic_popup.z4spr", .multiScene = "give_up2", .asks = true},
                                    &AIGiveUpPopup::SetContents);
}

void AIGiveUpPopup::SetContents() {
    GameSystemMgr::SetFontString(this, "<text>info1", tableText("IDSM_GIVEUPPOPUP_MSG_1"));
    GameSystem()->RequestBeMoneyRecord();
}

void AIGiveUpPopup::onCommand(mirel2d::Ref* /*sender*/, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>cancel", [&] { closePopup(); }}, {"<btn>confirm", [&] { OnClickConfirm(); }}});
}

void AIGiveUpPopup::OnClickConfirm() {
    if (AIPlayScene* scene = AIPlayScene::current()) {
        // Closed first, because Resign() goes on to put up a popup of its own.
        closePopup();
        scene->Resign();
    }
}
