/*
 * Turns answers about purchases into server requests, or leads the player to a shop tab, another
 * question or the problem lobby. What was asked about travels in the handler's fields, except for
 * the problem being played, which is read from its manager when the answer comes.
 */
#include "facade/handlers/ShopHandlers.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "records/shop/ShopScene.h"
#include "records/study/MyosuLobbyScene.h"
#include "state/MyosuManager.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"

using mirel2d::Node;

void ShowBuyNoticeHandler::Handler_Yes(Node*) {
    // An id that the item table does not know sends no request.
    if (Spec()->itemSpec().GetShopInfo(m_goodsId))
        GetPacketProcessMan()->SP_REQ_MOBILE_BUY_GOODS(m_goodsId, m_direct);
}

void ShowBuyNoticeHandler::Handler_No(Node*) {
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_BUY_NOTICE_CANCEL"), 1);
}

void ShowBuyNoticeLackMoneyHandler::Handler_Yes(Node*) {
    // Gold leads to the board tab and diamonds to the cash tab. Another currency opens nothing.
    if (m_currency == kPaidInGold || m_currency == kPaidInDiamonds)
        ShopScene::Open(m_currency == kPaidInGold ? SHOPITEM_BOARD : SHOPITEM_CASH);
}

void MoveShopPopupHandler::Handler_Yes(Node*) {
    ShopScene::Open(m_tab);
}

void IOSGuestShopBuyHandler::Handler_No(Node*) {
    MsgInterfaceMgr()->ShowBuyNoticePopup(m_goodsId, false);
}

void BuyStudyPopupHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_REQ_USER_MYOSU_STUDY_BUY(m_studyId);
    // Covers the time until the server answers, with a limit.
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
}

void BuyStudyLackMoneyPopupHandler::Handler_Yes(Node*) {
    ShopScene::Open(SHOPITEM_CASH);
}

void UserMyosuPayMoneyHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_REQ_USER_MYOSU_USE_SERVICE(m_group, m_stage, m_retry, true);
}

void UserMyosuRetryPopupHandler::Handler_Yes(Node*) {
    // Group and index are those current at the answer, not those at the time the question opened.
    GetPacketProcessMan()->SP_REQ_USER_MYOSU_USE_SERVICE(MyosuMgr()->GetCurrentGroup(),
                                                         MyosuMgr()->GetCurrentIndex(), true, true);
}

void UserMyosuHintPopupHandler::Handler_Yes(Node*) {
    GetPacketProcessMan()->SP_REQ_USER_MYOSU_USE_HINT(MyosuMgr()->GetCurrentGroup(), MyosuMgr()->GetCurrentIndex());
}

void UserMyosuExitPopupHandler::Handler_Yes(Node*) {
    MyosuLobbyScene::ReturnFromPlay();
}
