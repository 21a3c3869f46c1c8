// Money, items, purchases and premium service.

#include "dispatch/PacketProcessManager.h"

#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/Registrations.h"
#include "dispatch/ResultNotice.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/CappedSum.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientPaidServiceLogic.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "state/ZurivPremiumClient.h"

using namespace ProtoMSG;

namespace {

constexpr float kPurchaseWaitSeconds = 2;

bool PP_RES_MONEY_DATA(char* frame, int length) {
    const auto news = receiveOwn<PROTO_RES_MONEY_DATA>(frame, length, Body::WellFormed);
    if (!news)
        return false;
    GetPlayerMgr()->SetMoney(news->money());
    GetPlayerMgr()->diamonds = news->diamond();
    postNotification(Notification::kMoneyChanged);
    postNotification(Notification::kUserChanged);
    return true;
}

bool PP_RES_MOBILE_ITEM_LIST(char* frame, int length) {
    const auto list = receiveOwn<PROTO_RES_MOBILE_ITEM_LIST>(frame, length, Body::WellFormed);
    if (!list)
        return false;
    if (list->result_code() != 0) {
        showResultNotice("IDSM_GETITEMLISTRESULT_%d", list->result_code());
    } else if (list->list_item_size() == sizeof(MOBILE_ITEM_DATA)) {
        GetPlayerMgr()->mobileItems = readRecords<MOBILE_ITEM_DATA>(list->list_stream(), list->list_cnt());
        GetPlayerMgr()->itemsKnown = true;
    } else {
        return false;
    }
    postNotification(Notification::kItemsChanged);
    return true;
}

void logPurchase(int shopNo) {
    PlayerMgr& player = *GetPlayerMgr();
    const auto now = mirel2d::Clock::wallSeconds();
    GetLogAPI()->ItemBuy(now, player.GetUserInfo().rank, shopNo);
    const ShopInfo* offer = Spec()->itemSpec().GetShopInfo(shopNo);
    if (offer && offer->currency == kPaidInDiamonds) {
        GetLogAPI()->Dia_Log(now, player.GetUserCN(), player.GetUserID(), -offer->price, player.diamonds,
                             cappedSum(player.diamonds, -offer->price), false, kDiaSpentOnGoods, shopNo);
    }
}

/// The new money comes as a message of its own.
bool PP_RES_MOBILE_BUY_GOODS(char* frame, int length) {
    const auto answer = receive<PROTO_RES_MOBILE_BUY_GOODS>(frame, length, Body::WellFormed);
    if (!answer)
        return false;
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (answer->result_code() == 0)
        logPurchase(answer->shop_no());
    showResultNotice("IDSM_BUYGOODRESULT_%d", answer->result_code());
    GetPacketProcessMan()->SP_REQ_MAIL_LIST();
    return true;
}

bool PP_SV_PREMIUMDATA(char* frame, int length) {
    const auto benefits = receive<MSG_SV_PREMIUMDATA>(frame, length);
    if (!benefits)
        return false;
    const bool taken = CPremiumData::GetInstance()->SetData(benefits->premium_data());
    if (!taken)
        showResultNotice("IDS_GET_PREMIUMDATA_FAIL");
    return taken;
}

bool PP_SV_RES_PREMIUM_CONTINUE(char* frame, int length) {
    const auto answer = receive<MSG_SV_PREMIUM_CONTINUE>(frame, length);
    if (answer && GetPlayerMgr()->IsOwnId(readText(answer->id())))
        GetPremiumClient()->ResPremiumContinue(answer->zuriv_premium_code(), answer->zuriv_premium_end_date());
    return answer.has_value();
}

bool PP_RES_PAID_SERVICE_RESULT(char* frame, int length) {
    const auto answer = receive<RES_SV_PAID_SERVICE>(frame, length);
    if (answer && answer->user_num() == GetPlayerMgr()->GetUserInfo().userNum) {
        GetPaidServiceLogic()->ResultProcessLogic(answer->result(), eNewSubscriptType{answer->service_type()},
                                                  answer->room_num(), answer->option());
    }
    return answer.has_value();
}

bool PP_SV_CHANGEMYINFO(char* frame, int length) {
    const auto news = receive<MSG_SV_CHANGE_MY_INFO>(frame, length);
    const auto user = news ? readRecord<USERINFO_C>(news->my_info()) : std::nullopt;
    if (!user || user->userCode.utf8() != GetPlayerMgr()->GetUserCN())
        return false;
    GetPlayerMgr()->SetUserInfo(*user);
    postNotification(Notification::kUserChanged);
    return true;
}

} // namespace

void PacketProcessManager::AddShopHandlers() {
    AddPPFunc(MsgId::PROTO_RES_MONEY_DATA, this, PP_RES_MONEY_DATA);
    AddPPFunc(MsgId::PROTO_RES_MOBILE_ITEM_LIST, this, PP_RES_MOBILE_ITEM_LIST);
    // The items of the desktop client, which mean nothing here.
    AddPPFunc(MsgId::RES_SV_ZURIV_ITEM_LIST, this, [](char*, int) { return true; });
    AddPPFunc(MsgId::PROTO_RES_MOBILE_BUY_GOODS, this, PP_RES_MOBILE_BUY_GOODS);
    AddPPFunc(MsgId::MSG_SV_PREMIUMDATA, this, PP_SV_PREMIUMDATA);
    AddPPFunc(MsgId::MSG_SV_PREMIUM_CONTINUE, this, PP_SV_RES_PREMIUM_CONTINUE);
    AddPPFunc(MsgId::RES_SV_PAID_SERVICE, this, PP_RES_PAID_SERVICE_RESULT);
    AddPPFunc(MsgId::MSG_SV_CHANGE_MY_INFO, this, PP_SV_CHANGEMYINFO);
}

void PacketProcessManager::SP_REQ_MOBILE_BUY_GOODS(int shopNo, bool directProvide) {
    auto request = ownRequest<PROTO_REQ_MOBILE_BUY_GOODS>();
    request.set_shop_no(shopNo);
    request.set_direct_provide(directProvide);
    sendToGameServer(request);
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
