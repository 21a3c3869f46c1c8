// The helps of a game, and who may use them at what price.

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/AnswerHandler.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "lobby/helps/NoabogiMyosuPopup.h"
#include "lobby/helps/NoabogiPopup.h"
#include "lobby/helps/StrokePopup1.h"
#include "lobby/helps/StrokePopup2.h"
#include "platform_common/GameTerms.h"
#include "platform_common/data/DataRecords.h"
#include "platform_common/money/MoneyGrade.h"
#include "room/RoomBase.h"
#include "rules/RuleBoardId.h"
#include "state/ClientPaidServiceLogic.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

using namespace mirel2d;

namespace {

// Board ids in this range double as room numbers, which is why UseNoabogi can look a room up by
// its board id.
bool isLiveRoom(int boardId) {
    return boardId >= 1 && boardId < RULEBOARD_NOABOGI;
}

void openEstimate(Node* parent, int requestRoomNum, int boardId) {
    MsgInterfaceMgr()->ShowCalcPowerPopup(parent, boardId);
    GetPacketProcessMan()->SP_REQ_CALC_POWER(requestRoomNum, boardId);
}

/// Whether to pay for an estimate. The server takes the money.
class CalcPowerMoneyHandler : public AnswerHandler<CalcPowerMoneyHandler> {
public:
    // A requestRoomNum of 0 stands for a board that is not a live room.
    CalcPowerMoneyHandler(Node* parent, int requestRoomNum, int boardId)
        : m_parent(parent), m_requestRoomNum(requestRoomNum), m_boardId(boardId) {}

    void Handler_Yes(Node*) {
        // The reference keeps the node in memory but not on the screen, so a board that closed
        // meanwhile is recognised by isRunning, and then nothing is requested.
        if (m_parent && m_parent->isRunning())
            openEstimate(m_parent.get(), m_requestRoomNum, m_boardId);
    }

private:
    RefPtr<Node> m_parent; ///< A try-out board may close while the question is open.
    int m_requestRoomNum;
    int m_boardId;
};

/// What the player's running game keeps back of the purse.
std::int64_t stakeAt(const RoomBase& room) {
    // Zero for someone who only watches, and between games, so the whole purse counts then.
    return room.CheckOnGame() && room.CheckGamer() ? room.GetRoomInfo().stake : 0;
}

void openPaidService(eNewSubscriptType kind, int roomNum) {
    ClientPaidService(GetPaidServiceLogic()).Open(GetPlayerMgr()->GetUserInfo(), kind, roomNum, 0);
}

} // namespace

// Opens an estimate directly, asks about the price first, or refuses with a notice, depending on
// board, room and purse. The guest check comes last in the first condition, so it runs only when
// an estimate is possible and none is open.
void GameSystemMgr::UseCalcPower(Node* parent, int boardId) {
    if (!EstimateCache::isPossible(boardId) || CalcPowerPopup::s_iProcessObjCnt > 0 || ProcessGuestCheck())
        return;
    // These boards need neither a room nor a price, so they are served before the room is looked
    // up.
    if (boardId == RULEBOARD_GIBO || boardId == RULEBOARD_GIBO_NOABOGI || boardId == RULEBOARD_AIPLAY)
        return openEstimate(parent, 0, boardId);
    const RoomBase* room = FindActiveRoom();
    if (!room || !(isLiveRoom(boardId) || boardId == RULEBOARD_NOABOGI))
        return;

    const USERINFO_C& user = GetPlayerMgr()->GetUserInfo();
    // A try-out board takes its status and stake from the active room, but its request goes out
    // with room number 0.
    const int requestRoomNum = isLiveRoom(boardId) ? boardId : 0;
    const auto status = ClientCommonLogic::GetStatusCalcPower(room->GetRoomInfo(), user, room->CheckGamer());
    const std::int64_t price = ClientPaidService::GetServicePrice(kServiceCalcPower);
    if (status == ClientCommonLogic::kCalcPowerUnavailable) {
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_ZURIV_GAMEDLG_62"), 1);
    } else if (status == ClientCommonLogic::kCalcPowerFree || m_lastCalcResult.isAgreedOn(boardId) ||
               user.money < price + stakeAt(*room)) {
        // Who cannot pay loses nothing by asking, and the last one may be owed.
        openEstimate(parent, requestRoomNum, boardId);
    } else {
        // The text shows the price in units of ten thousand: 50,000 appears as 5. The player is
        // asked only if the purse covers price and stake together; with a stake of 1,000,000 that
        // takes at least 1,050,000.
        constexpr std::int64_t kPriceUnit = 10'000;
        AskYesNo(tableText("IDS_ZURIV_ADD_97", tableText("IDS_ZURIV_SUBSCRIPTION_1"), price / kPriceUnit),
                 kTagGameBox, CalcPowerMoneyHandler::CreateHandler(parent, requestRoomNum, boardId)->yes());
    }
}

// Does nothing while an estimate popup exists.
void GameSystemMgr::UseAIPlay() {
    if (CalcPowerPopup::s_iProcessObjCnt == 0)
        openPaidService(kServiceAIGame, 0);
}

// The stock of hints is checked before the switch, so a player without hints gets StrokePopup2
// even with the question switched off. Only with a hint in stock can the request go out unasked.
void GameSystemMgr::UseAIStroke(bool inAIGame) {
    const MOBILE_ITEM_DATA* hints = GetPlayerMgr()->GetMobileItemDataByItemCode(kHintItemCode);
    if (!hints || hints->count < 1)
        ShowPopup(StrokePopup2::createPopup(inAIGame), kTagStrokeDiamond);
    else if (StrokePopup1::IsSwitchedOff())
        StrokePopupBase::RequestStroke(inAIGame, false);
    else
        ShowPopup(StrokePopup1::createPopup(*hints, inAIGame), kTagStrokeItem);
}

// Only one such popup may exist at a time, of either class. Boards other than the two below and
// the live rooms open nothing.
void GameSystemMgr::UseNoabogi(Node* parent, int boardId, int moveOffset) {
    if (NoabogiPopup::s_iProcessObjCnt > 0 || NoabogiMyosuPopup::s_iProcessObjCnt > 0)
        return;
    // The move offset matters only on the RULEBOARD_MYOSU board; the other one starts at 0.
    if (boardId == RULEBOARD_MYOSU || boardId == RULEBOARD_GIBO)
        return MsgInterfaceMgr()->ShowNoabogiPopup(parent, boardId, boardId == RULEBOARD_MYOSU ? moveOffset : 0);
    const RoomBase* room = isLiveRoom(boardId) ? FindRoomByRoomNum(boardId) : nullptr;
    if (!room)
        return;
    // Watchers, and players with no game on, get the board directly. A player in a running game
    // goes through the paid service, and in a betting room only if is8DanBetting is set.
    if (!room->CheckOnGame() || !room->CheckGamer())
        MsgInterfaceMgr()->ShowNoabogiPopup(parent, boardId, 0);
    else if (!room->GetRoomInfo().bettingRoom || room->GetRoomInfo().is8DanBetting)
        openPaidService(kServiceNoabogi, boardId);
}

// Codes 1 to 8 pick the name by themselves: code 6 reads names[5], the silver star. The type
// counts only for a code outside that range.
Z4String GameSystemMgr::GetPremiumStringByPremiumCodeType(int premiumCode, int premiumType) {
    constexpr const char* names[] = {"IDS_PREMIUM_TYPE1", "IDS_PREMIUM_TYPE2", "IDS_PREMIUM_TYPE3",
                                     "IDS_PREMIUM_TYPE3", "IDSM_SILVER_STAR",  "IDSM_SILVER_STAR",
                                     "IDSM_GOLD_STAR",    "IDSM_GOLD_STAR"};
    if (premiumCode >= 1 && premiumCode <= std::ssize(names))
        return tableText(names[premiumCode - 1]);
    return tableText(premiumType == 1 ? "IDS_PREMIUM_TYPE4" : "IDS_ZURIV_USERINFO_14");
}

int GameSystemMgr::GetMoneyLevel(std::int64_t money) {
    return moneyGradeOf(money);
}

Z4String GameSystemMgr::GetMoneyLevelString(int level) {
    // The grade of the largest possible amount serves as the top level, so this range follows
    // moneyGradeOf without a count of its own. Levels start at 0 and texts at 1: level 0 reads
    // text 1. A level out of range gives an empty string.
    const bool exists = level >= 0 && level <= GetMoneyLevel(INT64_MAX);
    return exists ? numberedText("IDSM_ZURIV_MONEYLEVEL_", level + 1) : Z4String();
}
