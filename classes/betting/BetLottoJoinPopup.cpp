#include "betting/BetLottoJoinPopup.h"

#include "betting/BetViews.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "state/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

constexpr const char* kLottoArt = "spr/basic_popup1.z4spr";
constexpr int kMostLottoEntries = 10;
constexpr int kLottoEntryDiamonds = 10;

} // namespace

BetLottoJoinPopup* BetLottoJoinPopup::createPopup(int roomNum, int section) {
    return makePopup<BetLottoJoinPopup>({kLottoArt, "addition_popup"}, [&](BetLottoJoinPopup& popup) {
        popup.m_roomNum = roomNum;
        popup.m_section = section;
        GameSystem()->RequestBeMoneyRecord();
    });
}

void BetLottoJoinPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>cancel", [&] { closePopup(); }}, {"<btn>confirm2", [&] { join(); }}});
}

void BetLottoJoinPopup::join() {
    constexpr float kNoticeSeconds = 2;
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return;
    if (room->CheckOnGame() && GetPlayerMgr()->diamonds >= kLottoEntryDiamonds)
        GetPacketProcessMan()->SP_REQ_JOIN_STEP_BET_LOTTO(m_roomNum, m_section);
    else if (room->CheckOnGame())
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_NOT_SUFFICIENTLY_DIA"), kNoticeSeconds);
    closePopup();
}

BetLottoJoinRecvPopup* BetLottoJoinRecvPopup::createPopup(int roomNum, int section, int joinCount) {
    return makePopup<BetLottoJoinRecvPopup>(
        {kLottoArt, "addition_popup_complete"}, [&](BetLottoJoinRecvPopup& popup) {
            popup.m_roomNum = roomNum;
            popup.m_section = section;
            showText(&popup, "<text>text", tableText("IDSM_BETLOTTO_TEXT4", joinCount));
            GameSystemMgr::EnableZ4MenuItem(&popup, "<btn>addition", joinCount < kMostLottoEntries);
        });
}

void BetLottoJoinRecvPopup::onCommand(mirel2d::Ref*, const char* command) {
    if (pressButton(this, command,
                    {{"<btn>close|<btn>cancel", [] {}},
                     {"<btn>details", [] { MsgInterfaceMgr()->ShowBettingLottoRecordPopup(); }},
                     {"<btn>addition", [&] {
                          GameSystem()->ShowPopup(BetLottoJoinPopup::createPopup(m_roomNum, m_section),
                                                  kTagBetJoin);
                      }}}))
        closePopup();
}
