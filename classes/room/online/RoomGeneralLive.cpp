// The online room as the stage of a live match, which is relayed move by move, and of bets.

#include "CommProtoMSG.pb.h"
#include "dispatch/Notifications.h"
#include "facade/MessageInterfaceManager.h"
#include "net/RawMessages.h"
#include "platform_common/GameTerms.h"
#include "platform_common/RecordReader.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"

#include <algorithm>

namespace {

/// With each of these moves the lotto is offered again. The betting's sections begin with others.
constexpr int kLottoMoves[] = {100, 150, 200, 250};

// The time terms that the record of a live match is given.
constexpr tagTIME_INFO kLiveTime{.mainTime = 36000, .overtimeSecond = 30, .overtimeFirst = 3};

// The nickname is stored twice, in the user info and as UTF-8 in m_nickName. Both must be changed
// together, or lookups by one of them would miss the player.
void seatLivePlayer(GameUser& seat, const LiveMatchPlayer& player) {
    seat.m_userInfo.rank = player.rank;
    seat.m_userInfo.nicknameScript = player.nation;
    seat.m_userInfo.nickname = player.nickname;
    seat.m_nickName = player.nickname.utf8();
}

} // namespace

void RoomGeneral::PP_RES_LIVEMATCH_GAMEMSG_MOVE(const ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_MOVE& relay) {
    const auto move = readExactRecord<BDSENDTURN>(sizedField(relay.bst(), relay.bst_size()));
    // playReportedMove returns false for a move without a stone, so below this line move->stone()
    // is sure to hold a value.
    if (!move || move->roomNum != GetRoomNum() || !playReportedMove(*move))
        return;
    PlayMoveSound();
    // The relay is not asked who is next: after a black stone the turn simply goes to White, and
    // the other way round.
    ChangeTurn(opponentOf(move->stone()->colour));
    // The total is read after the move has been played, so the offer appears with the 100th move
    // itself and not with the one after it.
    if (std::ranges::count(kLottoMoves, GetRuleMgr()->GetTotalMove(GetRoomNum())))
        MsgInterfaceMgr()->ShowAlarmLottoPopup();
    refreshBoard();
}

// Takes back one move of each side. The same colour is therefore to move afterwards, and the turn
// is left as it is.
void RoomGeneral::Undo() {
    changeRecordEnd([this] {
        GetRuleMgr()->Undo(GetRoomNum(), STONE_TO_MOVE, true);
        GetRuleMgr()->Undo(GetRoomNum(), STONE_TO_MOVE, true);
    });
    // Each seat loses one move, so 12 becomes 11, while 0 stays 0. The subtraction is done in int
    // and has to be narrowed again.
    for (GameUser* seat : {&m_blackGamer, &m_whiteGamer})
        seat->m_time.moveCount = static_cast<int16_t>(std::max(seat->m_time.moveCount - 1, 0));
    refreshBoard();
}

// Shortens the record to the given number of moves. With 50 moves and a moveNum of 30, it steps to
// move 31, takes that back together with all later ones, and shows move 30. A number of 50 or more
// cuts nothing and shows the end.
void RoomGeneral::SetUndo(int moveNum) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    const int moves = rules->GetTotalMove(GetRoomNum());
    // The inner max keeps the upper bound from falling below 0, since std::clamp is undefined when
    // its bounds are reversed.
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

void RoomGeneral::PP_MSG_LIVEMATCH_DEFAULT_INFO(const ProtoMSG::MSG_SV_LIVEMATCH_DEFAULT_INFO& info) {
    const auto option = readRecord<LiveMatchOption>(info.option_info());
    if (!option || info.room_num() != GetRoomNum())
        return;
    m_liveMatchOption = *option;
}

// Replaces the names and the terms in a record that is already running. Both players come in one
// record, Black first.
void RoomGeneral::PP_MSG_LIVEMATCH_MODIFY_ROOM(const ProtoMSG::MSG_SV_LIVEMATCH_MODIFY_ROOM& change) {
    const auto room = readRecord<ROOMINFO>(change.roominfo());
    const auto players = readRecord<std::array<LiveMatchPlayer, 2>>(change.gamerinfo_list());
    if (!room || !players || room->roomNum != GetRoomNum())
        return;

    seatLivePlayer(m_blackGamer, players->front());
    seatLivePlayer(m_whiteGamer, players->back());
    // The seats must be filled before this call, because InRecord takes the names from them. The
    // handicap is read back from the record and so stays as it was, while the komi is looked up by
    // the index in the new room data.
    GetRuleMgr()->ModifyGameInfo(GetRoomNum(),
                                 {.black = m_blackGamer.InRecord(),
                                  .white = m_whiteGamer.InRecord(),
                                  .kind = m_roomInfo.gameKind,
                                  .handicap = GetRuleMgr()->GetHandy(GetRoomNum()),
                                  .komi = ZurivHandyInfo::GetHandyInfoByIndex(room->komiIndex).compensation,
                                  .time = kLiveTime});
}

void RoomGeneral::PP_RES_BETTING_BASIC_INFO(const ProtoMSG::RES_SV_BETTING_BASIC_INFO& state) {
    const auto sections = readRecord<S_BET_BASIC_INFO>(state.basic_info());
    if (!sections || state.room_num() != GetRoomNum())
        return;
    m_betBasicInfo = *sections;
    m_joinToUserCount = state.join_lotto_user_count();
    m_joinToMyCount = state.my_join_lotto_count();
    // Posted last, so that whoever reacts to it finds the new sections and both counts in place.
    postNotification(Notification::kRoomBetsChanged);
}

void RoomGeneral::PP_RES_TO_SERVER_SEND_BETROOM_INFO(const CRES_TO_SERVER_SEND_BETROOM_INFO& message) {
    m_roomInfo.applyBetting(message.betting());
}
