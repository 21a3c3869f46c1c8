/*
 * Two popups that lead into each other: the first asks about a lotto entry and sends the request,
 * the second tells how many entries there are and can open the first again. Room number and
 * section travel through both, since the request and the next question need them. Both close
 * themselves after a choice, except when the first finds no active room.
 */
#include "betting/BetLottoJoinPopup.h"

#include "betting/BetViews.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/money/Prices.h"
#include "platform_common/records/BettingRecords.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

// Both popups share the file, the touch priority and the rest; only the scene differs.
PopupArt lottoArt(const char* multiScene) {
    return {.file = "spr/basic_popup1.z4spr",
            .multiScene = multiScene,
            .touchPriority = BaseZ4Popup::kUpperTouchPriority,
            .asks = true};
}

} // namespace

BetLottoJoinPopup* BetLottoJoinPopup::createPopup(int roomNum, int section) {
    return makePopup<BetLottoJoinPopup>(lottoArt("addition_popup"), [&](BetLottoJoinPopup& popup) {
        popup.m_roomNum = roomNum;
        popup.m_section = section;
        GameSystem()->RequestBeMoneyRecord();
    });
}

void BetLottoJoinPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>cancel", [&] { closePopup(); }}, {"<btn>confirm2", [&] { join(); }}});
}

// The room is looked up at the press, as it may have changed since the popup was made. With no
// active room nothing is sent and the popup stays open.
void BetLottoJoinPopup::join() {
    constexpr float kNoticeSeconds = 2;
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return;
    // The request needs both a running game and enough diamonds. Too few diamonds bring a notice;
    // a game that is no longer on closes the popup without one.
    if (room->CheckOnGame() && GetPlayerMgr()->diamonds >= kLottoEntryDiamonds)
        GetPacketProcessMan()->SP_REQ_JOIN_STEP_BET_LOTTO(m_roomNum, m_section);
    else if (room->CheckOnGame())
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_NOT_SUFFICIENTLY_DIA"), kNoticeSeconds);
    closePopup();
}

BetLottoJoinRecvPopup* BetLottoJoinRecvPopup::createPopup(int roomNum, int section, int joinCount) {
    return makePopup<BetLottoJoinRecvPopup>(lottoArt("addition_popup_complete"),
                                            &BetLottoJoinRecvPopup::SetContents, roomNum, section, joinCount);
}

void BetLottoJoinRecvPopup::SetContents(int roomNum, int section, int joinCount) {
    m_roomNum = roomNum;
    m_section = section;
    GameSystemMgr::SetFontString(this, "<text>text", tableText("IDSM_BETLOTTO_TEXT4", joinCount));
    // The button for another entry works only below the limit: at joinCount equal to
    // kMostLottoEntries it is already off.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>addition", joinCount < kMostLottoEntries);
}

void BetLottoJoinRecvPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto offerAnother = [&] {
        // The new question gets the room and section kept here, so a further entry goes to the
        // same section as the last.
        GameSystem()->ShowPopup(BetLottoJoinPopup::createPopup(m_roomNum, m_section), kTagBetJoin);
        closePopup();
    };
    const auto showEntries = [&] {
        MsgInterfaceMgr()->ShowBettingLottoRecordPopup();
        closePopup();
    };
    pressButton(this, command,
                {{"<btn>close|<btn>cancel", [&] { closePopup(); }},
                 {"<btn>addition", offerAnother},
                 {"<btn>details", showEntries}});
}
