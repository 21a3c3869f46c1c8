#include "betting/AlarmLottoPopup.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

AlarmLottoPopup* AlarmLottoPopup::createPopup() {
    return makePopup<AlarmLottoPopup>(bannerArt("spr/alarm.z4spr", "alarmlotto"), [](AlarmLottoPopup& banner) {
        banner.slide(static_cast<float>(s_iProcessObjCnt - 1) * kUsualTurnSeconds);
    });
}

void AlarmLottoPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto openOverview = [&] {
        if (!GameSystem()->FindPopup(kTagBettingInfo))
            MsgInterfaceMgr()->ShowBettingInfoPopup();
        closePopup();
    };
    pressButton(this, command, {{"<btn>click", openOverview}});
}
