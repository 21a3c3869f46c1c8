// The online room as the stage of a live match, which is relayed move by move, and of bets.

#include <algorithm>

#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "facade/MessageInterfaceManager.h"
#include "net/RawMessages.h"
#include "platform_common/GameTerms.h"
#include "platform_common/RecordReader.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"

namespace {

/// A new section of the betting begins with each of these moves, and the lotto is offered again.
constexpr int kLottoMoves[] = {100, 150, 200, 250};

// The time terms that the record of a live match is given.
constexpr tagTIME_INFO kLiveTime{.mainTime = 36000, .overtimeSecond = 30, .overtimeFirst = 3};

void seatLivePlayer(GameUser& seat, const LiveMatchPlayer& player) {
    seat.m_userInfo.rank = player.rank;
    seat.m_userInfo.nicknameScript = player.nation;
    seat.m_userInfo.nickname = player.nickname;
    seat.m_nickName = player.nickname.utf8();
}

} // namespace

bool RoomGeneral::PP_RES_LIVEMATCH_GAMEMSG_MOVE(char* frame, int length) {
    const auto relay = receive<ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_MOVE>(frame, length);
    const auto move =
        relay ? readExactRecord<BDSENDTURN>(sizedField(relay->bst(), relay->bst_size())) : std::nullopt;
    if (!move || move->roomNum != GetRoomNum() || !playReportedMove(*move))
        return false;
    const int moves = GetRuleMgr()->GetTotalMove(GetRoomNum());
    PlayMoveSound(moves);
    ChangeTurn(opponentOf(move->stone()->colour));
    if (std::ranges::count(kLottoMoves, moves))
        MsgInterfaceMgr()->ShowAlarmLottoPopup();
    refreshBoard();
    return true;
}

void RoomGeneral::Undo() {
    changeRecordEnd([this] {
        GetRuleMgr()->Undo(GetRoomNum(), STONE_TO_MOVE, true);
        GetRuleMgr()->Undo(GetRoomNum(), STONE_TO_MOVE, true);
    });
    for (GameUser* seat : {&m_blackGamer, &m_whiteGamer})
        seat->m_time.moveCount = static_cast<int16_t>(std::max(seat->m_time.moveCount - 1, 0));
    refreshBoard();
}

void RoomGeneral::SetUndo(int moveNum) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    const int moves = rules->GetTotalMove(GetRoomNum());
    const int kept = std::clamp(moveNum, 0, std::max(moves, 0));
    if (kept < moves) {
        // Taking a move back cuts off all that follows it.
        rules->Play(GetRoomNum(), kept + 1);
        rules->Undo(GetRoomNum(), STONE_TO_MOVE, true);
    }
    rules->Play(GetRoomNum(), kept);
    m_blackGamer.m_time.moveCount = m_whiteGamer.m_time.moveCount = static_cast<int16_t>(kept);
    refreshBoard();
}

bool RoomGeneral::PP_MSG_LIVEMATCH_DEFAULT_INFO(char* frame, int length) {
    const auto info = receive<ProtoMSG::MSG_SV_LIVEMATCH_DEFAULT_INFO>(frame, length);
    const auto option = info ? readRecord<LiveMatchOption>(info->option_info()) : std::nullopt;
    if (!option || info->room_num() != GetRoomNum())
        return false;
    m_liveMatchOption = *option;
    return true;
}

bool RoomGeneral::PP_MSG_LIVEMATCH_MODIFY_ROOM(char* frame, int length) {
    const auto change = receive<ProtoMSG::MSG_SV_LIVEMATCH_MODIFY_ROOM>(frame, length);
    if (!change)
        return false;
    const auto room = readRecord<ROOMINFO>(change->roominfo());
    const auto players = readRecord<std::array<LiveMatchPlayer, 2>>(change->gamerinfo_list());
    if (!room || !players || room->roomNum != GetRoomNum())
        return false;

    seatLivePlayer(m_blackGamer, players->front());
    seatLivePlayer(m_whiteGamer, players->back());
    GetRuleMgr()->ModifyGameInfo(GetRoomNum(),
                                 {.black = m_blackGamer.InRecord(),
                                  .white = m_whiteGamer.InRecord(),
                                  .kind = m_roomInfo.gameKind,
                                  .handicap = GetRuleMgr()->GetHandy(GetRoomNum()),
                                  .komi = ZurivHandyInfo::GetHandyInfoByIndex(room->komiIndex).compensation,
                                  .time = kLiveTime});
    return true;
}

bool RoomGeneral::PP_RES_BETTING_BASIC_INFO(char* frame, int length) {
    const auto state = receive<ProtoMSG::RES_SV_BETTING_BASIC_INFO>(frame, length);
    const auto sections = state ? readRecord<S_BET_BASIC_INFO>(state->basic_info()) : std::nullopt;
    if (!sections || state->room_num() != GetRoomNum())
        return false;
    m_betBasicInfo = *sections;
    m_joinToUserCount = state->join_lotto_user_count();
    m_joinToMyCount = state->my_join_lotto_count();
    postNotification(Notification::kRoomBetsChanged);
    return true;
}

bool RoomGeneral::PP_RES_TO_SERVER_SEND_BETROOM_INFO(char* frame, int length) {
    CRES_TO_SERVER_SEND_BETROOM_INFO message;
    return message.Get(frame, length) && m_roomInfo.applyBetting(message.betting());
}
