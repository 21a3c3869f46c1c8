// The way into a room and out of it, its users and its chat.

#include "CommProtoMSG.pb.h"
#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "net/RawMessages.h"
#include "platform_common/ListModification.h"
#include "platform_common/RecordReader.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

namespace {

constexpr float kUserInfoWaitSeconds = 10;

// The spinner is taken down before the record is read, so an unreadable room still ends the
// waiting. In that case neither the connection manager nor roomIdentify hears of it.
void PP_SV_ACCEPT_ENTERROOM(const ProtoMSG::RES_SV_ENTERROOM_ACCEPT& message) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    const auto room = readRecord<ROOMINFO>(message.ri());
    if (!room)
        return;
    ConnectMgr()->RecvAcceptEnterRoom(*room);
    GetPlayerMgr()->roomIdentify = formatText("%s", readText(message.identify()));
}

void PP_SV_REFUSE_ENTERROOM(const ProtoMSG::RES_SV_ENTERROOM_REFUSE& message) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    ConnectMgr()->RecvRefuseEnterRoom(message.code());
}

void PP_SV_REFUSE_CREATEROOM(const CSV_REFUSE_CREATEROOM& message) {
    MsgInterfaceMgr()->ShowRefuseCreateRoomPopup(message.code());
}

// Only an active room is removed; an answer for a room that is already gone changes nothing.
void PP_SV_ACCEPT_OUTROOM(const ProtoMSG::RES_SV_OUTROOM& message) {
    if (GameSystem()->FindActiveRoom(message.room_num()))
        GameSystem()->RemoveRoomByRoomNum(message.room_num(), true);
}

/// Tells a room with bets that one of the best ten has come in.
void announceTopUser(const ROOMUSERINFO_C& user) {
    constexpr int kLastTopRank = 10;
    const std::u16string nickname = user.nickname.utf16();
    // The player's own entry is recognized by nickname and not announced.
    if (nickname == GetPlayerMgr()->GetUserInfo().nickname.utf16())
        return;
    // The two rankings are judged apart, so one user can cause two popups, one, or none. A rank of
    // 0 or below, like one of 11, stays silent.
    const auto announce = [&](const char* textId, int yearAndMonth, int rank) {
        if (rank >= 1 && rank <= kLastTopRank) {
            // The remainder keeps the last two digits of the period: 202407 is shown as 7.
            MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None,
                                              tableText(textId, yearAndMonth % 100, rank, shownName(nickname)));
        }
    };
    announce("IDSM_BETWIN_RANK_NOTIFICATION", user.ratingRecord.period, user.ratingRecord.rank);
    announce("IDSM_GOLDRANK_RANK_NOTIFICATION", user.goldRankPeriod, user.goldRank);
}

// Applies a list of changes to a general room, in the order in which they are stored. A deletion
// needs only the slot, an addition also the user's record; entries with another action are passed
// over.
void PP_SV_MODIFYUSERROOM(const ProtoMSG::MSG_SV_MODIFYUSERROOM& message) {
    RoomBase* room = GameSystem()->FindActiveRoom(message.room_num());
    if (!room || room->GetRoomType() != ROOMDATA_GENERAL)
        return;
    for (const ROOMUSERMODINFO& change :
         readModifications<ROOMUSERMODINFO>(message.rumi_data(), message.total_size())) {
        if (change.action == eListModAction::Delete) {
            room->OutUser(change.slot);
        } else if (change.action == eListModAction::Add) {
            // The user enters the room first and is announced afterwards, and only where the room
            // has bets.
            room->InUser(change.slot, change.info);
            if (room->GetRoomInfo().hasBets)
                announceTopUser(change.info);
        }
    }
}

void PP_SV_ROOM_CHATDATA(const ProtoMSG::MSG_SV_ROOM_CHATDATA& line) {
    // The cast keeps the low eight bits as a signed number, so a flag of 255 arrives in the chat
    // as -1.
    MsgInterfaceMgr()->AddRoomChatData(line.room_num(), static_cast<int8_t>(line.admin_flag()), line.rank(),
                                       readText(line.id()), readText(line.nickname()), readText(line.chat()));
}

void PP_CL_MACROCHATDATA(const ProtoMSG::MSG_SV_ROOM_MACROCHATDATA& line) {
    MsgInterfaceMgr()->AddRoomMacroChatData(line.room_num(), line.admin(), line.rank(), readText(line.id()),
                                            readText(line.nickname()), line.macro_idx(), line.macro_sub_idx());
}

} // namespace

// The handlers above have internal linkage, so each is reached only through its line here. A new
// one stays without messages until it is added.
void PacketProcessManager::AddRoomHandlers() {
    on(PP_SV_ACCEPT_ENTERROOM);
    on(PP_SV_REFUSE_ENTERROOM);
    on(PP_SV_ACCEPT_OUTROOM);
    on(PP_SV_MODIFYUSERROOM);
    on(PP_SV_ROOM_CHATDATA);
    on(PP_CL_MACROCHATDATA);
    on(PP_SV_REFUSE_CREATEROOM);
}

// Fills the same message type that PP_SV_ROOM_CHATDATA receives, with the sender's details from
// the player's own record and an admin flag of 0. Nothing is added to the chat at this point.
void PacketProcessManager::SP_SV_ROOM_CHATDATA(int roomNum, Utf16View text) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    ProtoMSG::MSG_SV_ROOM_CHATDATA line;
    line.set_room_num(roomNum);
    line.set_admin_flag(0);
    line.set_user_num(me.userNum);
    line.set_id(textBytes(me.id.utf16()));
    line.set_nickname(textBytes(me.nickname.utf16()));
    line.set_kind(0);
    line.set_chat(textBytes(text));
    line.set_rank(me.rank);
    sendToGameServer(line);
}

// The spinner comes up after the request has been handed over, and is given ten seconds at most.
void PacketProcessManager::SP_SV_ASK_USERINFO(int roomNum, int userNum, Utf16View id, int openFlag) {
    ProtoMSG::REQ_SV_USERINFO request;
    request.set_room_num(roomNum);
    request.set_user_num(userNum);
    request.set_id(textBytes(id));
    request.set_open_flag(openFlag);
    sendToGameServer(request);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kUserInfoWaitSeconds);
}
