/*
 * Asks before goods are bought, tells of missing money and answers the results of myosu problems.
 * Questions go to GameSystemMgr::AskYesNo with a handler that acts on the answer, so nothing is
 * bought or spent in these methods themselves. Two questions are held back while the reply to an
 * earlier request of that sort is still awaited. The result methods compare the code, then start
 * or advance a problem, ask for its price, or show one of the shared notices at the top.
 */
#include "analytics/Q9orvunLogAPI.h"
#include "betting/FreeChargePopup.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ShopHandlers.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Log.h"
#include "platform_common/ShopCodes.h"
#include "ranking/account/MembershipPopups.h"
#include "ranking/notices/CommonPopup.h"
#include "records/study/MyosuLobbyScene.h"
#include "records/study/MyosuPlayScene.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

using namespace mirel2d;

namespace {

void tellOfWrongProblem() {
    GameSystem()->Tell(tableText("IDSM_MYOSU_WRONG_DATA"), kTagLowMessageBox);
}

void offerGoldForProblem() {
    GameSystem()->AskYesNo(tableText("IDSM_MYOSU_LACK_MONEY"), kTagLowMessageBox,
                           MoveShopPopupHandler::CreateHandler(SHOPITEM_BOARD)->yes());
}

// True in a problem itself or on the lobby's tab of classes. On other tabs and in other scenes the
// player has moved on, and a problem must not start over what is showing.
bool isAmongProblems() {
    const auto* lobby = GetSceneMgr()->getCurSceneAs<MyosuLobbyScene>();
    return GetSceneMgr()->getCurSceneAs<MyosuPlayScene>() ||
           (lobby && lobby->GetCurTab() == MyosuLobbyScene::kClasses);
}

void startProblem(int group, int stage, bool retry) {
    auto* problem = GetSceneMgr()->getCurSceneAs<MyosuPlayScene>();
    // A retry inside an open problem restarts that one, and group and stage are not looked at. A
    // retry from the classes tab opens the problem like a first attempt.
    if (problem && retry)
        problem->MyosuReTry();
    else if (isAmongProblems())
        MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, group, stage);
}

/// Whether a refused attempt has a price after all: this client had counted a free one too many.
bool lacksPrice(int group, int stage) {
    const USER_MYOSU_GROUP_INFO& progress = MyosuMgr()->playInfo().GetGroupInfo(group);
    // Only the group's current stage can have a price. A useCount equal to kFreeUsesPerDay means
    // that the free attempts are used up, hence the comparison with >=.
    return stage == progress.currentStage && progress.useCount >= UserMyosuPlayInfo::kFreeUsesPerDay;
}

} // namespace

void MessageInterfaceManager::ShowBuyNoticePopup(int goodsId, bool direct) {
    const ShopMobileInfo* goods = Spec()->itemSpec().GetShopMobileInfo(goodsId);
    // While the reply to a purchase is awaited the question is not asked again, so one tap too
    // many does not lead to a second purchase.
    if (!goods || GetPacketProcessMan()->KeepsWaitingFor(MsgId::PROTO_RES_MOBILE_BUY_GOODS))
        return;
    Z4String text = tableText("IDSM_BUY_NOTICE_TARGET", tableText(goods->questionNameId)) + "  \n";
    // Goods in a third currency get the question without a line about the price.
    if (goods->currency == kPaidInDiamonds)
        text += tableText("IDSM_BUY_NOTICE_USE_DIAMOND", goods->price) + "\n";
    else if (goods->currency == kPaidInGold)
        text += tableText("buy_notice_use_gold", NumToStringByComma(goods->price)) + "\n";
    if (!direct)
        text += "  \n" + tableText("IDSM_BUY_NOTICE_INFO");
    else if (GameSystem()->CheckMailBoxFromReward(goods->rewardId))
        text += "  \n" + tableText("buy_notice_waiting");

    // One handler serves both answers, so yes and no know the same goods and the same way of
    // buying.
    auto* handler = ShowBuyNoticeHandler::CreateHandler(goodsId, direct);
    const int key = direct ? kTagGameBox : kTagMessageBox; // what a bet needs is bought at once
    CommonPopup* box = GameSystem()->AskYesNo(text, key, handler->yes(), handler->no());
    // A purchase that is not direct always carries the extra information, so its longer text is
    // set smaller, at 17 instead of 20. Both the box and the label may be missing.
    if (auto* label = box ? box->getControlAs<CCZ4Font>("<text>text") : nullptr)
        label->setFontSize(direct ? 20 : 17);
}

void MessageInterfaceManager::ShowBuyNoticeLackMoney(int goodsId) {
    const ShopInfo* goods = Spec()->itemSpec().GetShopInfo(goodsId);
    // Lack of gold gets only a notice, while lack of diamonds leads to a question with a
    // follow-up. Unknown goods and other currencies show nothing.
    if (goods && goods->currency == kPaidInGold)
        ShowNoticeSmallPopup(tableText("IDSM_SHOP_LACK_GOLD"), 3);
    if (!goods || goods->currency != kPaidInDiamonds)
        return;
    const Z4String text = tableText("IDSM_BUY_NOTICE_LACK_DIAMOND");
    log("%s", text.c_str());
    GameSystem()->AskYesNo(text, kTagMessageBox,
                           ShowBuyNoticeLackMoneyHandler::CreateHandler(goods->currency)->yes());
}

void MessageInterfaceManager::ShowFreeChargePopup(int kind, int64_t amount, int count) {
    GameSystem()->ShowPopup(FreeChargePopup::createPopup(kind, amount, count), kTagFreeCharge);
}

void MessageInterfaceManager::ShowPremiumInfoPopup(int kind) {
    GameSystem()->ShowPopup(PremiumInfoPopup::createPopup(kind), kTagPremiumInfo);
}

void MessageInterfaceManager::ShowPremiumExpirePopup(int64_t time) {
    GameSystem()->ShowPopup(PremiumExpirePopup::createPopup(time), kTagPremiumExpire);
}

void MessageInterfaceManager::ShowUserMyosuRetryPopup() {
    GameSystem()->AskYesNo(tableText("IDSM_MYOSU_RETRY"), kTagLowMessageBox,
                           UserMyosuRetryPopupHandler::CreateHandler()->yes());
}

void MessageInterfaceManager::ShowUserMyosuHintPopup() {
    // A second hint must not be requested before the reply to the first has come.
    if (GetPacketProcessMan()->KeepsWaitingFor(MsgId::PROTO_RES_USER_MYOSU_USE_HINT))
        return;
    GameSystem()->AskYesNo(tableText("IDSM_MYOSU_HINT"), kTagLowMessageBox,
                           UserMyosuHintPopupHandler::CreateHandler()->yes());
}

void MessageInterfaceManager::ShowUserMyosuExitPopup() {
    GameSystem()->AskYesNo(tableText("IDSM_MYOSU_EXIT"), kTagLowMessageBox,
                           UserMyosuExitPopupHandler::CreateHandler()->yes());
}

void MessageInterfaceManager::ShowUserMyosuUseServiceResult(int result, int group, int stage, bool retry) {
    if (result == kTryFree || result == kTryPaid) {
        // The attempt is logged even if startProblem found no fitting scene, since it has been
        // granted by then.
        startProblem(group, stage, retry);
        // Both events are called through one member pointer, so MyosuRetry and PlayMyosu must keep
        // the same parameters. The last argument tells a paid attempt from a free one.
        const auto event = retry ? &Q9orvunLogAPI::MyosuRetry : &Q9orvunLogAPI::PlayMyosu;
        (GetLogAPI()->*event)(Clock::wallSeconds(), GetPlayerMgr()->GetUserCN(), GetPlayerMgr()->GetUserID(), group,
                              stage, result == kTryPaid);
    } else if (result == kTryWrong && isAmongProblems() && lacksPrice(group, stage)) {
        // This case has to be tested before the plain kTryWrong below, which would otherwise take
        // it and report wrong data instead of asking for the price.
        MyosuMgr()->AskForPrice(group, stage, retry);
    } else if (result == kTryWrong) {
        tellOfWrongProblem();
    } else if (result == kTryTooDear) {
        offerGoldForProblem();
    }
}

void MessageInterfaceManager::ShowUserMyosuClearResult(int result) {
    // Other results are passed over in silence.
    if (result == kTryWrong)
        tellOfWrongProblem();
}

void MessageInterfaceManager::ShowUserMyosuUseHintResult(int result) {
    if (result == kHintGiven) {
        // The hint can only be shown in the problem scene. If the player has left it, the hint is
        // neither shown nor logged.
        if (auto* problem = GetSceneMgr()->getCurSceneAs<MyosuPlayScene>()) {
            problem->MyosuNext();
            // The result carries no group or stage, so both are taken from MyosuManager, after
            // MyosuNext has run.
            GetLogAPI()->MyosuHint(Clock::wallSeconds(), GetPlayerMgr()->GetUserCN(), GetPlayerMgr()->GetUserID(),
                                   MyosuMgr()->GetCurrentGroup(), MyosuMgr()->GetCurrentIndex());
        }
    } else if (result == kHintTooDear) {
        offerGoldForProblem();
    } else if (result == kHintWrong) {
        tellOfWrongProblem();
    }
}
