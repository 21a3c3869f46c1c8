/*
 * Shows a prefix chosen by the alarm type and a given text as a banner that queues behind the
 * alarm banners already open. createPopup sets the lines, works out the delay and starts the
 * slide. The delay stays in the object because SetReadNotice, called later, times its callback by
 * it.
 */
#include "betting/AlarmPopup.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "text/TableText.h"
#include "ui/Making.h"

#include <algorithm>
#include <array>

using namespace mirel2d;

namespace {

/// In the order of eAlarmType.
constexpr std::array kAlarmPrefixIds{"IDSM_ALARM_NONE", "IDSM_ALARM_ROOM_ENTER",   "IDSM_ALARM_ROOM_OUT",
                                     "IDSM_ALARM_GAME", "IDSM_ALARM_PLAY_BETTING", "IDSM_ALARM_SECTION_BETTING"};

} // namespace

AlarmPopup* AlarmPopup::createPopup(eAlarmType type, Utf8View text, bool immediate) {
    return makePopup<AlarmPopup>(bannerArt("spr/alarm.z4spr", "alarm"), [&](AlarmPopup& alarm) {
        alarm.SetUI(type, text);
        // One that went in this frame still exists, but takes no turn.
        const auto earlier = std::ranges::count_if(s_listOpenBasePopup, [](const BaseZ4Popup* popup) {
            return popup->getParent() && dynamic_cast<const AlarmPopup*>(popup);
        });
        // With two alarms counted the wait is two turns; an immediate one has 0, however many are
        // open.
        alarm.m_delaySeconds = immediate ? 0 : static_cast<float>(earlier) * kUsualTurnSeconds;
        alarm.slide(alarm.m_delaySeconds);
    });
}

void AlarmPopup::SetReadNotice(std::function<void()> read) {
    constexpr float kReadingSeconds = 2;
    // The callback hangs on an action of this popup, so it depends on the popup living that long.
    // An immediate alarm gives it after 2 seconds.
    runAction(
        Sequence::create({DelayTime::create(m_delaySeconds + kReadingSeconds), CallFunc::create(std::move(read))}));
}

void AlarmPopup::SetUI(eAlarmType type, Utf8View text) {
    // The type is the index into the prefixes, so a new type needs an entry at its place; at()
    // throws for a value outside the array.
    showLines(tableText(kAlarmPrefixIds.at(static_cast<int>(type))) + text);
}
