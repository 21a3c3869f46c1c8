#include "betting/AlarmPopup.h"

#include "text/TableText.h"
#include "ui/Making.h"

#include <array>

namespace {

/// In the order of eAlarmType.
constexpr std::array kAlarmPrefixIds{"IDSM_ALARM_NONE", "IDSM_ALARM_ROOM_ENTER",   "IDSM_ALARM_ROOM_OUT",
                                     "IDSM_ALARM_GAME", "IDSM_ALARM_PLAY_BETTING", "IDSM_ALARM_SECTION_BETTING"};

} // namespace

AlarmPopup* AlarmPopup::createPopup(eAlarmType type, Utf8View text, bool immediate) {
    return makePopup<AlarmPopup>(bannerArt("spr/alarm.z4spr", "alarm"), [&](AlarmPopup& alarm) {
        alarm.SetUI(type, text);
        alarm.slide(immediate ? 0 : static_cast<float>(s_iProcessObjCnt - 1) * kUsualTurnSeconds);
    });
}

void AlarmPopup::SetUI(eAlarmType type, Utf8View text) {
    showLines(tableText(kAlarmPrefixIds.at(static_cast<int>(type))) + text);
}
