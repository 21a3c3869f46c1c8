// Bets, the lotto and win rates.

#include "dispatch/PacketProcessManager.h"

#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "net/RawMessages.h"
#include "platform_common/RecordReader.h"
#include "platform_common/records/SectionBetRecords.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"
#include "state/MoneyText.h"
#include "state/TableText.h"
#include "ui/ShownName.h"

using namespace ProtoMSG;

namespace {

constexpr float kBetLimitNoticeSeconds = 5;
constexpr float kLottoWaitSeconds = 2;
/// A limit is told in whole multiples of this.
constexpr int64_t kBetLimitUnit = 10'000;
constexpr BetAnswer kBetAcceptedToo{15};

/// Null for an answer that needs no message box.
const char* betRefusalTextId(BetAnswer answer) {
    static const std::map<int, const char*> kTextIds{{1, "IDS_ZURIV_GAMEDLG_116"},
                                                     {2, "IDS_ZURIV_GAMEDLG_120"},
                                                     {3, "IDS_ZURIV_GAMEDLG_121"},
                                                     {4, "IDS_ZURIV_GAMEDLG_123"},
                                                     {5, "IDS_ZURIV_GAMEDLG_122"},
                                                     {6, "IDS_ZURIV_GAMEDLG_124"},
                                                     {7, "IDS_ZURIV_GAMEDLG_125"},
                                                     {8, "IDS_ZURIV_GAMEDLG_126"},
                                                     {9, "IDS_ZURIV_GAMEDLG_127"},
                                                     {11, "IDS_ZURIV_ADD_65"},
                                                     {12, "IDS_ZURIV_ADD_65"},
                                                     {22, "IDSM_BETTING_ERROR_8DAN_WATCH"},
                                                     {23, "IDSM_BETTING_ERROR_8DAN_ITEM"}};
    const auto found = kTextIds.find(static_cast<int>(answer));
    return found == kTextIds.end() ? nullptr : found->second;
}

void takeAcceptedBet(const BETTING_ERROR_INFO& bet) {
    GetPlayerMgr()->SetMoney(std::max(int64_t{bet.money}, int64_t{0}));
    Z4String side;
    if (bet.colour == STONE_BLACK || bet.colour == STONE_WHITE)
        side = tableText(bet.colour == STONE_BLACK ? "IDS_ZURIV_GAMEDLG_118" : "IDS_ZURIV_GAMEDLG_119");
    MsgInterfaceMgr()->ShowAlarmPopup(
        eAlarmType::SectionBetting, formatText("%s %s %s", tableText("IDS_ZURIV_GAMEDLG_128"), side,
                                               tableText("IDS_ZURIV_GAMEDLG_130", NumToStringByComma(bet.stake))));
}

void tellBetLimit(const BETTING_ERROR_INFO& bet) {
    const auto rounded = [](int64_t amount) { return MoneyToString(amount / kBetLimitUnit * kBetLimitUnit); };
    MsgInterfaceMgr()->ShowNoticeLargePoup(
        tableText("IDSM_BET_LIMIT_DESC", rounded(bet.limit), bet.section + 1, rounded(bet.limitLeft)),
        kBetLimitNoticeSeconds);
}

bool PP_RES_BETTING_ERROR_INFO(char* frame, int length) {
    const auto message = receive<RES_SV_BETTING_ERROR_INFO>(frame, length);
    const auto bet = message ? readRecord<BETTING_ERROR_INFO>(message->error_info()) : std::nullopt;
    if (!bet)
        return false;
    if (GetSceneMgr()->getCurSceneEnum() != SCENE_GAME || !GameSystem()->FindActiveRoom(bet->roomNum))
        return true;
    if (bet->answer == BetAnswer::Accepted || bet->answer == kBetAcceptedToo)
        takeAcceptedBet(*bet);
    else if (bet->answer == BetAnswer::OverLimit)
        tellBetLimit(*bet);
    else if (const char* textId = betRefusalTextId(bet->answer))
        GameSystem()->Tell(tableText(textId));
    return true;
}

bool PP_MSG_BETCOUNT_INFO(char* frame, int length) {
    const auto message = receive<MSG_SV_BETCOUNT_INFO>(frame, length);
    const auto info = message ? readRecord<BETCOUNT_INFO>(message->count_info()) : std::nullopt;
    RoomBase* room = info ? GameSystem()->FindRoomByRoomNum(info->roomNum) : nullptr;
    if (!room || info->section >= sizeof info->counts / sizeof info->counts[0])
        return false;
    room->RecvBetCountInfo(info->state, info->section, info->counts[info->section]);
    if (info->counts[0] || info->counts[1] || info->counts[2] || info->counts[3])
        GetPlayerMgr()->SetBettingIsRemain(GetPlayerMgr()->roomIdentify);
    return true;
}

bool PP_MSG_BETEVENT_LOTTO_OK(char* frame, int length) {
    const auto message = receive<PROTO_MSG_BETEVENT_LOTTO_OK>(frame, length);
    const auto win = message ? readRecord<BETTING_LOTTO_INFO>(message->lotto_info()) : std::nullopt;
    if (!win)
        return false;
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (GetSceneMgr()->getCurSceneEnum() != SCENE_GAME || (room && !room->CheckGamer())) {
        const auto game = formatText("%s vs %s", shownName(win->playerId[0]), shownName(win->playerId[1]));
        MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None,
                                          tableText("IDS_ZURIV_GAMEINFO_22_ADD", game, shownName(win->winnerId)));
    }
    const ClientChannelMgr& channels = *GetClientChannelMgr();
    if (win->winnerCode.utf8() == GetPlayerMgr()->GetUserCN() && win->channelGroup == channels.GetCurrentGroup() &&
        win->channel == channels.GetCurrentChannel()) {
        GetPlayerMgr()->SetMoney(win->money);
        postNotification(Notification::kMoneyChanged);
        postNotification(Notification::kUserChanged);
    }
    return true;
}

bool PP_RES_BETTING_RESULT_INFO(char* frame, int length) {
    CRES_BETTING_RESULT_INFO message;
    if (!message.Get(frame, length))
        return false;
    GetPlayerMgr()->SetMoney(message.result().money);
    GetPlayerMgr()->DelBettingIsRemain(message.result().bettingId.utf8());
    postNotification(Notification::kUserChanged);
    return true;
}

bool PP_MSG_SV_WINNING_RATE(char* frame, int length) {
    const auto rate = receive<MSG_SV_WINNING_RATE>(frame, length);
    RoomBase* room = rate ? GameSystem()->FindActiveRoom(rate->room_num()) : nullptr;
    if (room)
        room->GetWinRateMap().emplace(rate->move_num(), rate->winning_rate());
    return room != nullptr;
}

bool PP_MSG_SV_ALL_WINNING_RATE(char* frame, int length) {
    const auto rates = receive<MSG_SV_ALL_WINNING_RATE>(frame, length);
    RoomBase* room = rates ? GameSystem()->FindActiveRoom(rates->room_num()) : nullptr;
    if (!room)
        return false;
    room->GetWinRateMap().clear();
    for (const auto& rate : rates->rate_list())
        room->GetWinRateMap().emplace(rate.move_num(), rate.rate());
    return true;
}

template <class Message>
bool noteStockStakes(char* frame, int length) {
    struct StockStakes {
        int32_t unread0[4];
        std::array<int32_t, 26> steps; ///< thirteen for each side
    };
    const auto message = receive<Message>(frame, length);
    const auto stakes = message ? readRecord<StockStakes>(message->my_bet_info()) : std::nullopt;
    if (!stakes)
        return false;
    GetPlayerMgr()->stockBets[static_cast<uint16_t>(message->room_num())] =
        stakes->steps != decltype(stakes->steps){};
    return true;
}

bool PP_RES_STOCKBET_RESULT_INFO(char* frame, int length) {
    CRES_STOCKBET_RESULT_TO_USER message;
    if (!message.Get(frame, length))
        return false;
    GetPlayerMgr()->stockBets.erase(uint16_t{message.result().stockBetNum});
    GetPlayerMgr()->SetMoney(message.result().money);
    postNotification(Notification::kUserChanged);
    return true;
}

bool PP_RES_BETTING_PLAYER_ALL_INFO(char* frame, int length) {
    const auto reminder = receive<RES_BETTING_PLAYER_ALL_INFO>(frame, length);
    if (!reminder)
        return false;
    decltype(BETTING_RESULT_INFO::bettingId) id{};
    id.set(Utf16View(readText(reminder->identify())));
    GetPlayerMgr()->SetBettingIsRemain(id.utf8());
    return true;
}

template <class Request>
Request recordPageRequest(int page, int pageSize) {
    auto request = ownRequest<Request>();
    request.set_page_num(page);
    request.set_page_count(pageSize);
    return request;
}

} // namespace

void PacketProcessManager::AddBettingHandlers() {
    AddPPFunc(MsgId::RES_SV_BETTING_ERROR_INFO, this, PP_RES_BETTING_ERROR_INFO);
    AddPPFunc(MsgId::MSG_SV_BETCOUNT_INFO, this, PP_MSG_BETCOUNT_INFO);
    AddPPFunc(MsgId::PROTO_MSG_BETEVENT_LOTTO_OK, this, PP_MSG_BETEVENT_LOTTO_OK);
    AddPPFunc(MsgId::RES_BETTING_RESULT_INFO, this, PP_RES_BETTING_RESULT_INFO);
    AddPPFunc(MsgId::MSG_SV_WINNING_RATE, this, PP_MSG_SV_WINNING_RATE);
    AddPPFunc(MsgId::MSG_SV_ALL_WINNING_RATE, this, PP_MSG_SV_ALL_WINNING_RATE);
    AddPPFunc(MsgId::RES_SV_STOCKBET_MYBET_INFO, this, noteStockStakes<RES_SV_STOCKBET_MYBET_INFO>);
    AddPPFunc(MsgId::RES_SV_STOCKBET_MYBET_RESULT, this, noteStockStakes<RES_SV_STOCKBET_MYBET_RESULT>);
    AddPPFunc(MsgId::RES_STOCKBET_RESULT_TO_USER, this, PP_RES_STOCKBET_RESULT_INFO);
    AddPPFunc(MsgId::RES_BETTING_PLAYER_ALL_INFO, this, PP_RES_BETTING_PLAYER_ALL_INFO);
}

void PacketProcessManager::SP_REQ_BETTING_MYBETTING_SEND(const S_MY_BET_INFO& bet) {
    REQ_SV_BETTING_MYBETTING_SEND request;
    request.set_bet_info(recordBytes(bet));
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_BETTING_PLAYER_INFO(int roomNum) {
    auto request = ownRequest<REQ_SV_BETTING_PLAYER_INFO>();
    request.set_room_num(roomNum);
    request.set_admin_flag(1);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_MYBET_OK_CHECK(int roomNum, int where) {
    auto request = ownRequest<REQ_SV_MYBET_OK_CHECK>();
    request.set_room_num(roomNum);
    request.set_where(where);
    request.set_check_info(recordBytes(int32_t{0}) + recordBytes(GetPlayerMgr()->GetUserInfo().id));
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_JOIN_STEP_BET_LOTTO(int roomNum, int section) {
    REQ_SV_JOIN_STEPBET_LOTTO request;
    request.set_rnum(roomNum);
    request.set_unum(GetPlayerMgr()->GetUserInfo().userNum);
    request.set_section(section);
    sendToGameServer(request);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kLottoWaitSeconds);
}

void PacketProcessManager::SP_REQ_FINALBET_INFO(int page, int pageSize, int flag) {
    auto request = recordPageRequest<REQ_SV_FINALBET_INFO>(page, pageSize);
    request.set_betinfo_flag(flag);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_SV_JOIN_LOTTO_INFO(int page, int pageSize, int flag) {
    auto request = recordPageRequest<REQ_SV_JOIN_LOTTO_INFO>(page, pageSize);
    request.set_info_flag(flag);
    sendToGameServer(request);
}

void PacketProcessManager::REQ_SV_FINALBATTLEBET_INFO(int lines) {
    auto request = ownRequest<ProtoMSG::REQ_SV_FINALBATTLEBET_INFO>();
    request.set_line_num(lines);
    sendToGameServer(request);
}
