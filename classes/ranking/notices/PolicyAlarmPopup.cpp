#include "ranking/notices/PolicyAlarmPopup.h"

#include "betting/AlarmPopup.h"
#include "ui/Making.h"

PolicyAlarmPopup* PolicyAlarmPopup::createPopup(Utf8View text) {
    return makePopup<PolicyAlarmPopup>(bannerArt("spr/alarm.z4spr", "alarm"), [&](PolicyAlarmPopup& banner) {
        banner.showLines(text);
        // It lies above the alarms, so it may cover the last of them.
        banner.slide(static_cast<float>(AlarmPopup::s_iProcessObjCnt - 1) * kUsualTurnSeconds);
    });
}
