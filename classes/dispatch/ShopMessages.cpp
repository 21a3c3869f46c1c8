// Money, items, purchases and premium service.

#include "CommProtoMSG.pb.h"
#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "dispatch/ResultNotice.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/CappedSum.h"
#include "platform_common/RecordReader.h"
#include "platform_common/ShopCodes.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientPaidServiceLogic.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "state/ZurivPremiumClient.h"

using namespace ProtoMSG;

namespace {

constexpr float kPurchaseWaitSeconds = 2;

// A field that was not sent leaves its stored amount as it is, so a message may carry money,
// diamonds or both. Both notifications go out after the amounts are stored, so observers read the
// new ones.
void PP_RES_MONEY_DATA(const PROTO_RES_MONEY_DATA& news) {
    if (news.has_money())
        GetPlayerMgr()->SetMoney(news.money());
    if (news.has_diamond())
        GetPlayerMgr()->diamonds = news.diamond();
    postNotification(Notification::kMoneyChanged);
    postNotification(Notification::kUserChanged);
}

// An error code shows a notice and keeps the old items, yet observers are still told. A usable
// list replaces all items at once. Anything else returns without a notification.
void PP_RES_MOBILE_ITEM_LIST(const PROTO_RES_MOBILE_ITEM_LIST& list) {
    if (list.result_code() != 0) {
        // An absent code reads as its default, so a zero counts only when it was really sent. The
        // record size must equal the one compiled in here, as the stream is cut into records of
        // that size.
        showResultNotice("IDSM_GETITEMLISTRESULT_%d", list.result_code());
    } else if (list.has_result_code() && list.list_item_size() == sizeof(MOBILE_ITEM_DATA) &&
               list.has_list_stream()) {
        GetPlayerMgr()->mobileItems = readRecords<MOBILE_ITEM_DATA>(list.list_stream(), list.list_cnt());
    } else {
        return;
    }
    postNotification(Notification::kItemsChanged);
}

// Every purchase is logged once as an item, and one paid in diamonds a second time as a change of
// the balance. A shop number without an offer gets the first entry only.
void logPurchase(int shopNo) {
    PlayerMgr& player = *GetPlayerMgr();
    const auto now = mirel2d::Clock::wallSeconds();
    GetLogAPI()->ItemBuy(now, player.GetUserInfo().rank, shopNo);
    const ShopInfo* offer = Spec()->itemSpec().GetShopInfo(shopNo);
    if (offer && offer->currency == kPaidInDiamonds) {
        // The diamonds are still the stored amount here, so the balance after the purchase is
        // worked out: 300 diamonds and a price of 50 are logged as -50, 300 and 250.
        GetLogAPI()->Dia_Log(now, player.GetUserCN(), player.GetUserID(), -offer->price, player.diamonds,
                             cappedSum(player.diamonds, -offer->price), false, kDiaSpentOnGoods, shopNo);
    }
}

/// The new money comes as a message of its own.
void PP_RES_MOBILE_BUY_GOODS(const PROTO_RES_MOBILE_BUY_GOODS& answer) {
    // Ends the waiting that SP_REQ_MOBILE_BUY_GOODS began, whatever the result. The notice is
    // shown for success as well as failure, while the log takes successes only.
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (answer.has_result_code()) {
        if (answer.result_code() == kGoodsBought)
            logPurchase(answer.shop_no());
        showResultNotice("IDSM_BUYGOODRESULT_%d", answer.result_code());
    }
    // The mail list is asked for even after a refusal or an answer without a code.
    GetPacketProcessMan()->SP_REQ_MAIL_LIST();
}

// Success is silent; only data that SetData() turns down leads to a notice.
void PP_SV_PREMIUMDATA(const MSG_SV_PREMIUMDATA& benefits) {
    if (!CPremiumData::GetInstance()->SetData(benefits.premium_data()))
        showResultNotice("IDS_GET_PREMIUMDATA_FAIL");
}

void PP_SV_RES_PREMIUM_CONTINUE(const MSG_SV_PREMIUM_CONTINUE& answer) {
    // Both conditions matter: the answer must name this player, and it must hold an end date to
    // pass on.
    if (GetPlayerMgr()->IsOwnId(readText(answer.id())) && answer.has_zuriv_premium_end_date())
        GetPremiumClient()->ResPremiumContinue(answer.zuriv_premium_code(), answer.zuriv_premium_end_date());
}

void PP_RES_PAID_SERVICE_RESULT(const RES_SV_PAID_SERVICE& answer) {
    if (answer.has_result() && answer.user_num() == GetPlayerMgr()->GetUserInfo().userNum) {
        GetPaidServiceLogic()->ResultProcessLogic(answer.result(), eNewSubscriptType{answer.service_type()},
                                                  answer.room_num(), answer.option());
    }
}

// A record that cannot be read, or one with another user's code, is dropped whole. The new record
// is stored before the notification, because observers look it up in PlayerMgr.
void PP_SV_CHANGEMYINFO(const MSG_SV_CHANGE_MY_INFO& news) {
    const auto user = readRecord<USERINFO_C>(news.my_info());
    if (!user || user->userCode.utf8() != GetPlayerMgr()->GetUserCN())
        return;
    GetPlayerMgr()->SetUserInfo(*user);
    postNotification(Notification::kUserChanged);
}

} // namespace

/// The list of the desktop client's items means nothing here, and so has no handler.
void PacketProcessManager::AddShopHandlers() {
    on(PP_RES_MONEY_DATA);
    on(PP_RES_MOBILE_ITEM_LIST);
    on(PP_RES_MOBILE_BUY_GOODS);
    on(PP_SV_PREMIUMDATA);
    on(PP_SV_RES_PREMIUM_CONTINUE);
    on(PP_RES_PAID_SERVICE_RESULT);
    on(PP_SV_CHANGEMYINFO);
}

// Unlike the other requests here, this one goes through sendOnceToGameServer, which is told the
// type of the answer. The spinner lasts two seconds at most, or until PP_RES_MOBILE_BUY_GOODS
// takes it down.
void PacketProcessManager::SP_REQ_MOBILE_BUY_GOODS(int shopNo, bool directProvide) {
    auto request = ownRequest<PROTO_REQ_MOBILE_BUY_GOODS>();
    request.set_shop_no(shopNo);
    request.set_direct_provide(directProvide);
    sendOnceToGameServer<PROTO_RES_MOBILE_BUY_GOODS>(request);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kPurchaseWaitSeconds);
}

void PacketProcessManager::SP_REQ_MOBILE_ITEM_LIST() {
    sendToGameServer(ownRequest<PROTO_REQ_MOBILE_ITEM_LIST>());
}

void PacketProcessManager::SP_REQ_PREMIUM_END_DATE() {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    REQ_SV_PREMIUM_END_DATE request;
    request.set_premium_code(me.premiumCode);
    request.set_id(textBytes(me.id.utf16()));
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_PAID_SERVICE(int roomNum, int serviceType, int option) {
    auto request = ownRequest<REQ_SV_PAID_SERVICE>();
    request.set_room_num(roomNum);
    request.set_service_type(serviceType);
    request.set_option(option);
    sendToGameServer(request);
}
