/*
 * Announces a match by its title and two players, and enters its room on a press of the watch
 * button. InitUI stores the room record before anything else, since the press comes later and
 * takes the room number from it, then fits the names into their labels and starts the slide.
 */
#include "betting/CBettingAlarm.h"

#include "facade/GameSystemMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

namespace {

constexpr float kNewMatchDepth = 305;
// One second longer than the rest, so successive banners start further apart than one stays at
// rest.
constexpr float kNewMatchTurnSeconds = 6;
constexpr float kNewMatchRestSeconds = 5;

} // namespace

CBettingAlarm* CBettingAlarm::createPopup(const ROOM_MOD_INFO& room) {
    PopupArt art = bannerArt("spr/basic_popup.z4spr", "watch_new");
    art.backKey = true;
    return makePopup<CBettingAlarm>(art, &CBettingAlarm::InitUI, room);
}

void CBettingAlarm::InitUI(const ROOM_MOD_INFO& room) {
    SetRoomInfo(room);
    setFittedText(this, "<text>live", shownName(room.title.utf8()), "..");
    setFittedText(this, "<text>nickname", shownName(room.playerNickname[0]), "..");
    setFittedText(this, "<text>nickname2", shownName(room.playerNickname[1]), "..");
    // With three banners counted, this one waits 2 * 6 = 12 seconds.
    slide(static_cast<float>(s_iProcessObjCnt - 1) * kNewMatchTurnSeconds, kNewMatchDepth, kNewMatchRestSeconds);
}

void CBettingAlarm::onCommand(mirel2d::Ref*, const char* command) {
    const auto watch = [&] { GameSystem()->RoomIn(m_room.roomNum); };
    pressButton(this, command, {{"<btn>close", [&] { closePopup(); }}, {"<btn>watch", watch}});
}
