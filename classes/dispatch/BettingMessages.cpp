// Bets, the lotto and win rates.

#include "CommProtoMSG.pb.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "net/RawMessages.h"
#include "platform_common/RecordReader.h"
#include "platform_common/records/SectionBetRecords.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ShownName.h"
#include "z4/text/Z4StringConvert.h"

using namespace ProtoMSG;

namespace {

constexpr float kBetLimitNoticeSeconds = 5;
constexpr float kLottoWaitSeconds = 2;
/// A limit is told in whole multiples of this.
constexpr int64_t kBetLimitUnit = 10'000;

/// Null for an answer that needs no message box.
const char* betRefusalTextId(BetAnswer answer) {
    // Accepted bets and those over the limit are missing because PP_RES_BETTING_ERROR_INFO deals
    // with them before it looks here. For another answer without an entry the player is told
    // nothing.
    static const std::map<BetAnswer, const char*> kTextIds{
        {BetAnswer::NoBetsHere, "IDS_ZURIV_GAMEDLG_116"},
        {BetAnswer::SectionClosed, "IDS_ZURIV_GAMEDLG_120"},
        {BetAnswer::TooPoor, "IDS_ZURIV_GAMEDLG_121"},
        {BetAnswer::BetsUsedUp, "IDS_ZURIV_GAMEDLG_123"},
        {BetAnswer::OtherSideTaken, "IDS_ZURIV_GAMEDLG_122"},
        {BetAnswer::BadBet, "IDS_ZURIV_GAMEDLG_124"},
        {BetAnswer::ItemNotHeld, "IDS_ZURIV_GAMEDLG_125"},
        {BetAnswer::ItemsClash, "IDS_ZURIV_GAMEDLG_126"},
        {BetAnswer::NotTaken, "IDS_ZURIV_GAMEDLG_127"},
        {BetAnswer::NotAllowed, "IDS_ZURIV_ADD_65"},
        {BetAnswer::NotAllowedToo, "IDS_ZURIV_ADD_65"},
        {BetAnswer::PlayersOnly, "IDSM_BETTING_ERROR_8DAN_WATCH"},
        {BetAnswer::NoItemsHere, "IDSM_BETTING_ERROR_8DAN_ITEM"},
    };
    const auto found = kTextIds.find(answer);
    return found == kTextIds.end() ? nullptr : found->second;
}

void takeAcceptedBet(const BETTING_ERROR_INFO& bet) {
    // The record holds the new balance and not a difference. A negative one is taken as 0.
    GetPlayerMgr()->SetMoney(std::max(int64_t{bet.money}, int64_t{0}));
    Z4String side;
    // For a bet on neither colour the side stays empty, and the message goes without it.
    if (bet.colour == STONE_BLACK || bet.colour == STONE_WHITE)
        side = tableText(bet.colour == STONE_BLACK ? "IDS_ZURIV_GAMEDLG_118" : "IDS_ZURIV_GAMEDLG_119");
    MsgInterfaceMgr()->ShowAlarmPopup(
        eAlarmType::SectionBetting, formatText("%s %s %s", tableText("IDS_ZURIV_GAMEDLG_128"), side,
                                               tableText("IDS_ZURIV_GAMEDLG_130", NumToStringByComma(bet.stake))));
}

void tellBetLimit(const BETTING_ERROR_INFO& bet) {
    // The integer division rounds down to whole units: 123,456 becomes 120,000, and 9,999 becomes
    // 0.
    const auto rounded = [](int64_t amount) { return MoneyToString(amount / kBetLimitUnit * kBetLimitUnit); };
    MsgInterfaceMgr()->ShowNoticeLargePoup(
        tableText("IDSM_BET_LIMIT_DESC", rounded(bet.limit), bet.section + 1, rounded(bet.limitLeft)),
        kBetLimitNoticeSeconds);
}

void PP_RES_BETTING_ERROR_INFO(const RES_SV_BETTING_ERROR_INFO& message) {
    const auto bet = readRecord<BETTING_ERROR_INFO>(message.error_info());
    if (!bet)
        return;
    // Comes before the answer is sorted out, so even an accepted bet changes neither money nor
    // screen here once the game scene or the room is left.
    if (GetSceneMgr()->getCurSceneEnum() != SCENE_GAME || !GameSystem()->FindActiveRoom(bet->roomNum))
        return;
    if (bet->answer == BetAnswer::Accepted || bet->answer == BetAnswer::AcceptedToo)
        takeAcceptedBet(*bet);
    else if (bet->answer == BetAnswer::OverLimit)
        tellBetLimit(*bet);
    else if (const char* textId = betRefusalTextId(bet->answer))
        GameSystem()->Tell(tableText(textId));
}

void PP_MSG_BETCOUNT_INFO(const MSG_SV_BETCOUNT_INFO& message) {
    const auto info = readRecord<BETCOUNT_INFO>(message.count_info());
    RoomBase* room = info ? GameSystem()->FindRoomByRoomNum(info->roomNum) : nullptr;
    // The section is used as an index below, so it has to be checked first. A negative one would
    // be converted to a huge unsigned number in this comparison and be refused as well.
    if (!room || info->section >= sizeof info->counts / sizeof info->counts[0])
        return;
    room->RecvBetCountInfo(info->state, info->section, info->counts[info->section]);
    // A count in just one of the four sections is enough to note the room as one with open bets.
    if (info->counts[0] || info->counts[1] || info->counts[2] || info->counts[3])
        GetPlayerMgr()->SetBettingIsRemain(GetPlayerMgr()->roomIdentify);
}

// Does two separate things: it announces the win, and it credits the player if the win is theirs.
// Neither depends on the other.
void PP_MSG_BETEVENT_LOTTO_OK(const PROTO_MSG_BETEVENT_LOTTO_OK& message) {
    const auto win = readRecord<BETTING_LOTTO_INFO>(message.lotto_info());
    if (!win)
        return;
    const RoomBase* room = GameSystem()->FindActiveRoom();
    // Outside the game scene everyone sees the announcement, and in a room only those who do not
    // play there. In the game scene without an active room it is left out.
    if (GetSceneMgr()->getCurSceneEnum() != SCENE_GAME || (room && !room->CheckGamer())) {
        const auto game = formatText("%s vs %s", shownName(win->playerId[0]), shownName(win->playerId[1]));
        MsgInterfaceMgr()->AddServerMsg(
            Z4StringConvert::Utf8ToUtf16(tableText("IDS_ZURIV_GAMEINFO_22_ADD", game, shownName(win->winnerId))));
    }
    const ClientChannelMgr& channels = *GetClientChannelMgr();
    // The user code alone is not enough: the channel group and the channel have to match as well
    // before the balance is replaced.
    if (win->winnerCode.utf8() == GetPlayerMgr()->GetUserCN() && win->channelGroup == channels.GetCurrentGroup() &&
        win->channel == channels.GetCurrentChannel()) {
        GetPlayerMgr()->SetMoney(win->money);
        postNotification(Notification::kMoneyChanged);
        postNotification(Notification::kUserChanged);
    }
}

void PP_RES_BETTING_RESULT_INFO(const CRES_BETTING_RESULT_INFO& message) {
    GetPlayerMgr()->SetMoney(message.result().money);
    // The bet is settled, so its id leaves the list that SetBettingIsRemain fills.
    GetPlayerMgr()->DelBettingIsRemain(message.result().bettingId.utf8());
    postNotification(Notification::kUserChanged);
}

void PP_MSG_SV_WINNING_RATE(const MSG_SV_WINNING_RATE& rate) {
    if (RoomBase* room = GameSystem()->FindActiveRoom(rate.room_num()))
        room->GetWinRateMap().emplace(rate.move_num(), rate.winning_rate());
}

void PP_MSG_SV_ALL_WINNING_RATE(const MSG_SV_ALL_WINNING_RATE& rates) {
    RoomBase* room = GameSystem()->FindActiveRoom(rates.room_num());
    if (!room)
        return;
    // The list replaces what was known. Without clearing, emplace would keep the old rates of
    // moves that are listed again.
    room->GetWinRateMap().clear();
    for (const auto& rate : rates.rate_list())
        room->GetWinRateMap().emplace(rate.move_num(), rate.rate());
}

template <class Message>
void noteStockStakes(const Message& message) {
    // Mirrors the bytes of the record, so order and widths must not change. The four leading
    // numbers are not used, but they put the steps at byte 16; together it is 120 bytes.
    struct StockStakes {
        int32_t unread0[4];
        std::array<int32_t, 26> steps; ///< thirteen for each side
    };
    if (const auto stakes = readRecord<StockStakes>(message.my_bet_info()))
        GetPlayerMgr()->stockBets[static_cast<uint16_t>(message.room_num())] =
            stakes->steps != decltype(stakes->steps){};
}

void PP_RES_STOCKBET_RESULT_INFO(const CRES_STOCKBET_RESULT_TO_USER& message) {
    GetPlayerMgr()->stockBets.erase(uint16_t{message.result().stockBetNum});
    GetPlayerMgr()->SetMoney(message.result().money);
    postNotification(Notification::kUserChanged);
}

void PP_RES_BETTING_PLAYER_ALL_INFO(const RES_BETTING_PLAYER_ALL_INFO& reminder) {
    // The id goes through the same field type as in BETTING_RESULT_INFO, so that it has the form
    // in which PP_RES_BETTING_RESULT_INFO later removes it.
    decltype(BETTING_RESULT_INFO::bettingId) id{};
    id.set(Utf16View(readText(reminder.identify())));
    GetPlayerMgr()->SetBettingIsRemain(id.utf8());
}

// The start of both paged requests below, which then differ only in the name of their flag.
template <class Request>
Request recordPageRequest(int page, int pageSize) {
    auto request = ownRequest<Request>();
    request.set_page_num(page);
    request.set_page_count(pageSize);
    return request;
}

} // namespace

void PacketProcessManager::AddBettingHandlers() {
    on(PP_RES_BETTING_ERROR_INFO);
    on(PP_MSG_BETCOUNT_INFO);
    on(PP_MSG_BETEVENT_LOTTO_OK);
    on(PP_RES_BETTING_RESULT_INFO);
    on(PP_MSG_SV_WINNING_RATE);
    on(PP_MSG_SV_ALL_WINNING_RATE);
    // One template serves both messages, as each has a room number and the same record of stakes.
    // Either one overwrites what the other noted for the room.
    on(noteStockStakes<RES_SV_STOCKBET_MYBET_INFO>);
    on(noteStockStakes<RES_SV_STOCKBET_MYBET_RESULT>);
    on(PP_RES_STOCKBET_RESULT_INFO);
    on(PP_RES_BETTING_PLAYER_ALL_INFO);
}

void PacketProcessManager::SP_REQ_BETTING_MYBETTING_SEND(const S_MY_BET_INFO& bet) {
    REQ_SV_BETTING_MYBETTING_SEND request;
    // The record is sent as its raw bytes, so its layout is part of the protocol.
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
    // Four zero bytes and then the player's id in its fixed field. The int32_t matters, because it
    // sets the width of the first part and with it the place of the id.
    request.set_check_info(recordBytes(int32_t{0}) + recordBytes(GetPlayerMgr()->GetUserInfo().id));
    sendOnceToGameServer<RES_SV_MYBET_OK_CHECK>(request);
}

void PacketProcessManager::SP_REQ_JOIN_STEP_BET_LOTTO(int roomNum, int section) {
    REQ_SV_JOIN_STEPBET_LOTTO request;
    request.set_rnum(roomNum);
    request.set_unum(GetPlayerMgr()->GetUserInfo().userNum);
    request.set_section(section);
    sendToGameServer(request);
    // The wait is shown only after the request has gone out, and kLottoWaitSeconds is passed as
    // its length.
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
    // The method has the same name as the message. Inside the class the plain name would find the
    // method, so the namespace has to be written out despite the using directive.
    auto request = ownRequest<ProtoMSG::REQ_SV_FINALBATTLEBET_INFO>();
    request.set_line_num(lines);
    sendToGameServer(request);
}
