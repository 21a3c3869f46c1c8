/*
 * Shows the messages around a paid service, sends the request and acts on the server's answer. The
 * yes button of the price question leads to SendRequest, and ResultProcessLogic later takes the
 * same kind, room and option together with the result. On success only the power calculation has a
 * next step here, while a lack of money is told for every kind that has a name.
 */
#include "state/ClientPaidServiceLogic.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/helps/NoabogiPopup.h"
#include "rules/RuleBoardId.h"
#include "text/TableText.h"

namespace {

// Compared with the plain number in the server's answer, so the order of the values must hold.
enum ServiceResult { kServiceFree, kServicePaid, kServiceTooDear };
/// The option of an estimate that was asked for on the try-out board.
constexpr int kFromTryOutBoard = 1;

std::string lackOfMoneyText(eNewSubscriptType kind) {
    return tableText("IDS_ZURIV_SUBSCRIPTION_3", ClientPaidServiceLogic::GetServiceString(kind));
}

void showPaidEstimate(int roomNum, int option) {
    // The player may have left the room or the game scene before the answer came; then nothing is
    // shown or requested.
    if (!GameSystem()->FindRoomByRoomNum(roomNum) || GetSceneMgr()->getCurSceneEnum() != SCENE_GAME)
        return;
    mirel2d::Node* parent = GetSceneMgr()->getCurScene();
    // An estimate for the try-out board hangs on that board's popup and goes by its rule board id
    // instead of the room number. Without the popup it is dropped.
    if (option == kFromTryOutBoard) {
        if (!NoabogiPopup::s_instance)
            return;
        parent = NoabogiPopup::s_instance;
        roomNum = RULEBOARD_NOABOGI;
    }
    MsgInterfaceMgr()->ShowCalcPowerPopup(parent, roomNum);
    GetPacketProcessMan()->SP_REQ_CALC_POWER(0, roomNum);
}

} // namespace

Z4String ClientPaidServiceLogic::GetServiceString(eNewSubscriptType kind) {
    switch (kind) {
    case kServiceCalcPower:
        return tableText("IDS_ZURIV_SUBSCRIPTION_1");
    case kServiceNoabogi:
        return tableText("IDS_ZURIV_CALCPOWER_14");
    case kServiceSubscription:
        return tableText("IDS_ZURIV_SUBSCRIPTION_2");
    case kServiceAIGame:
        return tableText("IDS_ZURIV_MENUDLG_8");
    }
    // ResultProcessLogic relies on this empty name to stay silent about unknown kinds.
    return {};
}

void ClientPaidServiceLogic::CallBack_LackMoney(eNewSubscriptType kind) {
    GameSystem()->ShowMessageBoxText(GetSceneMgr()->getCurScene(), lackOfMoneyText(kind));
}

void ClientPaidServiceLogic::CallBack_IsPremiumExclusiveService(eNewSubscriptType) {
    GameSystem()->ShowMessageBox(GetSceneMgr()->getCurScene(), "IDS_ZURIV_ADD_42");
}

void ClientPaidServiceLogic::CallBack_ServicePayMoney(eNewSubscriptType kind, int roomNum, int option,
                                                      int64_t price) {
    // The text counts the price in ten thousands.
    const std::string question = tableText("IDS_ZURIV_ADD_97", GetServiceString(kind), price / 10'000);
    // The answer comes after this method has returned, so the lambda holds copies of the kind,
    // room and option and fetches the logic object anew.
    GameSystem()->ShowMessageBoxCText(
        GetSceneMgr()->getCurScene(), question, kTagMessageBox, eCommonPopupKind::Basic, eCommonPopupBtn::YesNo,
        [=](mirel2d::Node*) { GetPaidServiceLogic()->SendRequest(kind, roomNum, option); });
}

void ClientPaidServiceLogic::SendRequest(eNewSubscriptType kind, int roomNum, int option) {
    GetPacketProcessMan()->SP_REQ_PAID_SERVICE(roomNum, kind, option);
}

void ClientPaidServiceLogic::ResultProcessLogic(int result, eNewSubscriptType kind, int roomNum, int option) {
    if ((result == kServiceFree || result == kServicePaid) && kind == kServiceCalcPower)
        showPaidEstimate(roomNum, option);
    else if (result == kServiceTooDear && !GetServiceString(kind).empty())
        MsgInterfaceMgr()->ShowNoticeSmallPopup(lackOfMoneyText(kind), 1);
}
