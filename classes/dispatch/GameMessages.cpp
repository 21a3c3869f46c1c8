// What the players of an online game tell each other. The moves themselves are heard by the room.

#include "CommProtoMSG.pb.h"
#include "UTF16StringEx.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "net/RawMessages.h"
#include "platform_common/RecordReader.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "ui/ShownName.h"

namespace {

constexpr float kPlayerIsBackSeconds = 1;

/// A record of a message together with the room that it names; false when the field is too short or there is no
/// such room.
template <class Record>
struct RoomRecord {
    // Both failures end alike, with room left null: a field too short for Record, or a number that
    // no room has. In the first case record also keeps its zeroed start value. Record can be any
    // type with a roomNum.
    explicit RoomRecord(std::string_view field) {
        if (const auto read = readRecord<Record>(field)) {
            record = *read;
            room = GameSystem()->FindRoomByRoomNum(record.roomNum);
        }
    }
    explicit operator bool() const { return room; }
    // The first test matters when no room is active: without it, a missing room and a missing
    // active room would both be null and count as equal.
    bool isOfActiveRoom() const { return room && room == GameSystem()->FindActiveRoom(); }

    Record record{};
    RoomBase* room = nullptr;
};

// Turns and clocks

void PP_MSG_ZURIV_PASS(const ProtoMSG::MSG_SV_ZURIV_PASS& message) {
    // The object lives for the whole if statement and is tested through its operator bool. Being
    // const it fixes the pointer, not the room, so the room can still be changed through it.
    if (const RoomRecord<BDPASS> pass{message.bd_pass()})
        pass.room->PassLogic(pass.record);
}

void PP_MSG_ZURIV_TIMELIMIT(const ProtoMSG::MSG_SV_ZURIV_TIMELIMIT& message) {
    if (const RoomRecord<BDPASS> notice{message.bdpass()})
        notice.room->RecvMsgTimeLimit(notice.record, message.timeout_mode_start() > 0);
}

/// Takes moves of the active live match back, and gives the turn to the colour that the message names. Without the
/// number of moves to keep, none would be kept.
void takeBack(const auto& message, const std::function<void(RoomGeneral&)>& undo) {
    // The cast gives null for another kind of room as well as for no room at all, so the one test
    // below covers both.
    auto* room = dynamic_cast<RoomGeneral*>(GameSystem()->FindActiveRoom(message.room_num()));
    // The turn is checked here because it is used further down to look up a gamer, whose id is
    // read straight away.
    if (!room || !room->CheckOnGame() || !message.IsInitialized() || !isPlayer(message.turn()))
        return;
    undo(*room);
    RoomBase::WinRateMap& rates = room->GetWinRateMap();
    // Must run after the undo, as it relies on the new number of moves. With 50 moves left,
    // upper_bound finds the first key above 50, so rates up to 50 stay and those from 51 on go.
    rates.erase(rates.upper_bound(GetRuleMgr()->GetTotalMove(room->GetRoomNum())), rates.end());
    room->ChangeTurn(room->FindGamer(message.turn())->m_userInfo.id.utf16(), message.left_time());
}

void PP_RES_LIVEMATCH_GAMEMSG_UNDO(const ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_UNDO& message) {
    takeBack(message, [](RoomGeneral& room) { room.Undo(); });
}

void PP_RES_LIVEMATCH_GAMEMSG_SET_UNDO(const ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_SET_UNDO& message) {
    // Despite its look, set_move() changes nothing: the message is const, and this is the getter
    // of a field called set_move. Capturing by reference is fine because takeBack runs the
    // function before it returns.
    takeBack(message, [&](RoomGeneral& room) { room.SetUndo(message.set_move()); });
}

// Counting and draws

void PP_MSG_ZURIV_MARKDEAD(const ProtoMSG::MSG_SV_ZURIV_MARKDEAD& message) {
    // Marking dead stones concerns the game on screen, so a request for a room that is open but
    // not active is ignored. A pass or a draw offer is accepted for any room that is found.
    if (const RoomRecord<BDUSER> request{message.bduser()}; request.isOfActiveRoom())
        request.room->RecvMsgZurivMakeDead(request.record);
}

// A template because two message classes carry the same two fields, bduser and is_allow. Both
// versions are registered in AddGameHandlers.
template <class Message>
void PP_MSG_ZURIV_MARKDEADOK(const Message& message) {
    if (const auto answer = readRecord<BDUSER>(message.bduser()))
        GameSystem()->MakeDeadOKCommonLogic(*answer, message.is_allow());
}

void PP_MSG_ZURIV_AGREE_AUTOSCORE(const ProtoMSG::MSG_SV_ZURIV_AGREE_AUTOSCORE& message) {
    if (const RoomRecord<BDUSER> answer{message.bduser()}; answer.isOfActiveRoom())
        answer.room->RecvAgreeAutoScoreMsg(answer.record, message.is_agree());
}

void PP_SV_COUNT_HOUSE_RESULT(const ProtoMSG::MSG_SV_COUNT_HOUSE_RESULT& message) {
    if (const auto count = readRecord<CALCRESULT2>(message.result()))
        GameSystem()->ProcessCountHouseResult(message.room_num(), *count);
}

void PP_MSG_ZURIV_DRAW(const ProtoMSG::MSG_SV_ZURIV_DRAW& message) {
    if (const RoomRecord<BDUSER> offer{message.bduser()})
        offer.room->RecvMsgDraw(offer.record);
}

void PP_MSG_ZURIV_DRAWOK(const ProtoMSG::MSG_SV_ZURIV_DRAWOK& message) {
    if (const RoomRecord<BDUSER> answer{message.bduser()})
        answer.room->RecvMsgDrawResult(answer.record, message.is_allow());
}

void PP_MSG_ZURIV_FORCE_PUTEND(const ProtoMSG::MSG_SV_ZURIV_FORCE_PUTEND& message) {
    // The end is forced only if a game scene exists and the message names the active room, so a
    // late message for a room already left does nothing.
    if (GameScene::current() && message.room_num() == GameSystem()->GetActiveRoomNum())
        GameSystem()->ProcessForcePutEnd(message.room_num(), readText(message.msg()));
}

// Players who go and come, and what follows a game

void PP_MSG_GAMER_OUTROOM(const ProtoMSG::MSG_SV_GAMER_OUTROOM& message) {
    if (const RoomRecord<BDUSER> player{message.bduser()})
        player.room->RecvGamerOutRoom(player.record);
}

void PP_MSG_GAMER_INROOM(const ProtoMSG::MSG_SV_GAMER_INROOM& message) {
    const RoomRecord<BDUSER> player{message.bduser()};
    // Only 0 and 1 have a colour: 0 is black and 1 is white. Any other number is dropped here, or
    // the choice below would take it for white.
    if (!player || (message.last_gamer() != 0 && message.last_gamer() != 1))
        return;
    player.room->RecvGamerInRoom(player.record, message.last_gamer() == 0 ? STONE_BLACK : STONE_WHITE);
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_ZURIV_GAMEDLG_110", shownName(player.record.nickname)),
                                            kPlayerIsBackSeconds);
}

void PP_MSG_ZURIV_PLAYNOUSER(const ProtoMSG::MSG_SV_ZURIV_PLAYNOUSER& message) {
    // No room number is read from this message, so it goes to whichever room is active when it
    // arrives.
    if (RoomBase* room = GameSystem()->FindActiveRoom())
        room->RecvPlayNoUser(message.flag(), message.bet_money());
}

void PP_MSG_ZURIV_SPECIALMSG(const ProtoMSG::MSG_SV_ZURIV_SPECIALMSG& message) {
    RoomBase* room = GameSystem()->FindRoomByRoomNum(message.room_num());
    if (const auto notice = readRecord<SPECIALMESS>(message.bdspecial()); notice && room)
        room->RecvSpecialMsg(*notice);
}

void PP_MSG_ZURIV_REMATCHOK(const ProtoMSG::MSG_SV_ZURIV_REMATCHOK& message) {
    if (RoomBase* room = GameSystem()->FindRoomByRoomNum(message.room_num())) {
        room->RecvRematchResultMsg(message.is_allow(), UTF16StringEx(readText(message.target_nick())),
                                   UTF16StringEx(readText(message.challenger_nick())));
    }
}

void PP_SV_RES_GAME_CONTINUE(const CSV_RES_GAME_CONTINUE& message) {
    // The message names a player, and the money may belong to somebody else. Only the own id may
    // change the own balance.
    if (!GetPlayerMgr()->IsOwnId(message.userId().utf16()))
        return;
    // The balance is set before the notification, so that listeners who read it in response find
    // the new sum.
    GetPlayerMgr()->SetMoney(message.money());
    postNotification(Notification::kUserChanged);
}

void PP_SV_BADUSER(const ProtoMSG::RES_SV_BADUSER& message) {
    if (message.user_num() == GetPlayerMgr()->GetUserInfo().userNum)
        MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, tableText("IDS_BAD_RESULT"));
}

/// A request that begins with the player's head.
template <class Message>
Message requestOf(const BDCLNT& player) {
    Message message;
    message.set_bdclnt(recordBytes(player));
    return message;
}

template <class Message>
Message answerOf(const BDCLNT& player, bool allow) {
    auto message = requestOf<Message>(player);
    message.set_is_allow(allow);
    return message;
}

template <class Message>
Message countOf(const BDCLNT& player, int boardSize, const ScoreMap& count) {
    auto message = requestOf<Message>(player);
    message.set_bd_size(boardSize);
    message.set_score_map(recordBytes(count));
    return message;
}

} // namespace

/// The server's notes on undos, compared counts and games that end by themselves ask nothing of this client, and so
/// have no handler.
void PacketProcessManager::AddGameHandlers() {
    on(PP_MSG_ZURIV_PASS);
    on(PP_MSG_ZURIV_TIMELIMIT);
    on(PP_RES_LIVEMATCH_GAMEMSG_UNDO);
    on(PP_RES_LIVEMATCH_GAMEMSG_SET_UNDO);
    on(PP_MSG_ZURIV_MARKDEAD);
    // The message class is written out because the bare name of a template does not say which
    // version is meant.
    on(&PP_MSG_ZURIV_MARKDEADOK<ProtoMSG::MSG_SV_ZURIV_MARKDEADOK>);
    on(&PP_MSG_ZURIV_MARKDEADOK<ProtoMSG::MSG_SV_ZURIV_MARKDEADOK_2>);
    on(PP_MSG_ZURIV_AGREE_AUTOSCORE);
    on(MsgId::MSG_SV_COUNT_HOUSE_RESULT, PP_SV_COUNT_HOUSE_RESULT);
    on(PP_MSG_ZURIV_DRAW);
    on(PP_MSG_ZURIV_DRAWOK);
    // One handler and one message class serve two ids here. The class alone could not tell the
    // entries apart, so each id is given explicitly.
    on(MsgId::MSG_SV_ZURIV_FORCE_PUTEND, PP_MSG_ZURIV_FORCE_PUTEND);
    on(MsgId::MSG_SV_ZURIV_FORCE_PUTEND_2, PP_MSG_ZURIV_FORCE_PUTEND);
    on(PP_MSG_GAMER_OUTROOM);
    on(PP_MSG_GAMER_INROOM);
    on(PP_MSG_ZURIV_PLAYNOUSER);
    on(PP_MSG_ZURIV_SPECIALMSG);
    on(PP_MSG_ZURIV_REMATCHOK);
    on(PP_SV_BADUSER);
    on(PP_SV_RES_GAME_CONTINUE);
}

void PacketProcessManager::SP_REQ_ZURIV_MOVE(const BDSENDTURN& move) {
    ProtoMSG::REQ_SV_ZURIV_MOVE message;
    // move is a reference, and sizeof then gives the size of the record itself. The size therefore
    // matches the bytes set below.
    message.set_bst_size(sizeof move);
    message.set_bst(recordBytes(move));
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_PASS(const BDCLNT& player) {
    ProtoMSG::REQ_SV_ZURIV_PASS message;
    message.set_bd_clnt(recordBytes(player));
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_FOLD(const BDCLNT& player) {
    sendToGameServer(requestOf<ProtoMSG::REQ_SV_ZURIV_FOLD>(player));
}

void PacketProcessManager::SP_REQ_ZURIV_UNDO(const BDCLNT& player) {
    sendToGameServer(requestOf<ProtoMSG::REQ_SV_ZURIV_UNDO>(player));
}

void PacketProcessManager::SP_REQ_ZURIV_UNDOOK(int roomNum, bool allow) {
    // The head is made from the active room instead of being passed in. If the player has left
    // that room by the time of the answer, nothing is sent.
    if (const RoomBase* room = GameSystem()->FindActiveRoom(roomNum))
        sendToGameServer(answerOf<ProtoMSG::REQ_SV_ZURIV_UNDOOK>(room->MakeBasic(), allow));
}

void PacketProcessManager::SP_REQ_ZURIV_MARKDEAD(const BDCLNT& player) {
    sendToGameServer(requestOf<ProtoMSG::REQ_SV_ZURIV_MARKDEAD>(player));
}

void PacketProcessManager::SP_REQ_ZURIV_MARKDEADOK(const BDCLNT& player, bool allow) {
    sendToGameServer(answerOf<ProtoMSG::REQ_SV_ZURIV_MARKDEADOK>(player, allow));
}

void PacketProcessManager::SP_REQ_ZURIV_AGREE_AUTOSCORE(const BDCLNT& player, bool agree) {
    auto message = requestOf<ProtoMSG::REQ_SV_ZURIV_AGREE_AUTOSCORE>(player);
    message.set_is_agree(agree);
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_RET_DAEGUKOK(const BDCLNT& player) {
    sendToGameServer(answerOf<ProtoMSG::REQ_SV_ZURIV_RET_DAEGUKOK>(player, true));
}

void PacketProcessManager::SP_REQ_ZURIV_COMPARE_RESULT(const BDCLNT& player, int boardSize, const ScoreMap& count) {
    sendToGameServer(countOf<ProtoMSG::REQ_SV_ZURIV_COMPARE_RESULT>(player, boardSize, count));
}

void PacketProcessManager::SP_REQ_ZURIV_AUTO_GAMEOVER(const BDCLNT& player, int boardSize, const ScoreMap& count) {
    auto message = countOf<ProtoMSG::REQ_SV_ZURIV_AUTO_GAMEOVER>(player, boardSize, count);
    // The room number is sent twice, in the head and in a field of its own. Both come from player,
    // so they cannot disagree.
    message.set_room_num(player.roomNum);
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_PAUSEGAME(const BDCLNT& player) {
    sendToGameServer(requestOf<ProtoMSG::REQ_SV_ZURIV_PAUSEGAME>(player));
}

void PacketProcessManager::SP_REQ_ZURIV_DRAW(const BDCLNT& player) {
    sendToGameServer(requestOf<ProtoMSG::REQ_SV_ZURIV_DRAW>(player));
}

void PacketProcessManager::SP_REQ_ZURIV_DRAWOK(const BDCLNT& player, bool allow) {
    sendToGameServer(answerOf<ProtoMSG::REQ_SV_ZURIV_DRAWOK>(player, allow));
}

void PacketProcessManager::SP_MSG_ZURIV_CLIENT_TIMEOUT(int roomNum) {
    ProtoMSG::MSG_SV_ZURIV_CLIENT_TIMEOUT message;
    message.set_user_id(textBytes(GetPlayerMgr()->GetUserInfo().id.utf16()));
    message.set_room_num(roomNum);
    // Tells the server at which move the time ran out, as counted by this client's rule manager
    // for the room.
    message.set_turn_count(GetRuleMgr()->GetTotalMove(roomNum));
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_REMATCH(int roomNum, Utf16View targetId) {
    ProtoMSG::REQ_SV_ZURIV_REMATCH message;
    message.set_room_num(roomNum);
    // The player who asks for the rematch is the challenger, so that id comes from PlayerMgr and
    // only the opponent's is passed in.
    message.set_challenger_id(textBytes(GetPlayerMgr()->GetUserInfo().id.utf16()));
    message.set_target_id(textBytes(targetId));
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_REMATCHOK(int roomNum, const CLINET_REMATCH_DATAINFO& rematch, bool allow) {
    ProtoMSG::REQ_SV_ZURIV_REMATCHOK message;
    message.set_room_num(roomNum);
    message.set_is_allow(allow);
    // Here the challenger comes from the record of the offer, not from PlayerMgr, since the one
    // who answers is the other side. Taking the own id as above would swap the two roles.
    message.set_challenger_id(textBytes(rematch.challengerId.utf16()));
    message.set_challenger_nick(textBytes(rematch.challengerNickname.utf16()));
    message.set_target_id(textBytes(rematch.targetId.utf16()));
    sendToGameServer(message);
}

void PacketProcessManager::SP_SV_ASK_BADUSER(bool announce, int roomNum, Utf16View targetId,
                                             Utf16View targetNickname, Utf16View reason, Utf16View watchId,
                                             Utf16View chat) {
    // Who reports is taken from PlayerMgr and cannot be chosen by the caller; the other values are
    // passed on as given. PP_SV_BADUSER shows its popup only if the answer carries this same user
    // number.
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    ProtoMSG::REQ_SV_BADUSER message;
    message.set_is_announce(announce);
    message.set_room_num(roomNum);
    message.set_user_num(me.userNum);
    message.set_id(textBytes(me.id.utf16()));
    message.set_target_id(textBytes(targetId));
    message.set_target_nickname(textBytes(targetNickname));
    message.set_submit_reason(textBytes(reason));
    message.set_watch_id(textBytes(watchId));
    message.set_chat(textBytes(chat));
    sendToGameServer(message);
}
