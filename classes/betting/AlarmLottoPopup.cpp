/*
 * Puts up a banner with the lotto texts; its button leads to the betting info popup. SetUI fills
 * in the lines and starts the slide as the banner is made, and a press goes through onCommand to
 * openOverview, which also ends the banner.
 */
#include "betting/AlarmLottoPopup.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Missing.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

AlarmLottoPopup* AlarmLottoPopup::createPopup() {
    return makePopup<AlarmLottoPopup>(bannerArt("spr/alarm.z4spr", "alarmlotto"), &AlarmLottoPopup::SetUI);
}

void AlarmLottoPopup::SetUI() {
    const mirel2d::MayBeMissing noId; // the first text may be the id of another
    showLines(tableText(tableText("IDSM_BETLOTTO_TEXT6")) + tableText("IDSM_BETLOTTO_TEXT7"));
    // The delay is one turn for each counted banner but one: a count of 1 gives no wait, a count
    // of 3 gives two turns.
    slide(static_cast<float>(s_iProcessObjCnt - 1) * kUsualTurnSeconds);
}

void AlarmLottoPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>click", [&] { openOverview(); }}});
}

// Without an active room the press does nothing and the banner stays. If the info popup is already
// open, the banner just closes.
void AlarmLottoPopup::openOverview() {
    if (!GameSystem()->FindActiveRoom())
        return;
    if (!GameSystem()->FindPopup(kTagBettingInfo))
        MsgInterfaceMgr()->ShowBettingInfoPopup();
    getUINode()->stopAllActions();
    closePopup();
}
