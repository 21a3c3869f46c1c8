// Challenges, invitations, automatic matching and position estimates.

#include "CommProtoMSG.pb.h"
#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/helps/NoabogiPopup.h"
#include "platform_common/MatchBoard.h"
#include "platform_common/RecordReader.h"
#include "platform_common/RoomCodes.h"
#include "records/gibo/GiboViewScene.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "rules/RuleBoardId.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

namespace {

constexpr float kDenialNoticeSeconds = 3;

// A challenge whose record cannot be read is dropped without a notice.
void PP_REQ_ZURIV_CHALLENGE(const ProtoMSG::REQ_SV_ZURIV_CHALLENGE& message) {
    if (const auto challenge = readRecord<BDPLAY>(message.bd_play()))
        GameSystem()->RecvChallengeLogic(*challenge);
}

// A denial counts only if it concerns the room the player is in now, no game has begun there, and
// somebody else sent it. One for room 12 that arrives when the player is already in room 15 is
// ignored.
void PP_REQ_ZURIV_DENY_CHALLENGE(const ProtoMSG::REQ_SV_ZURIV_CHALLENGE_DENY& message) {
    const auto from = readRecord<BDCLNT>(message.bd_clnt());
    RoomBase* room = GameSystem()->FindActiveRoom();
    // The null tests must stay in front, as the later conditions use both the record and the room.
    if (!from || !room || room->CheckOnGame() || from->roomNum != room->GetRoomNum() ||
        from->ownerId.utf16() != room->GetRoomInfo().ownerId.utf16() || GetPlayerMgr()->IsOwnId(from->id.utf16()))
        return;
    // The room stops waiting before the notice appears, whatever the reason for the denial.
    room->EndAwaitingAnswer();
    // Any kind other than the two named here falls through to the third text, so a new kind needs
    // its own branch to be told apart.
    const char* text = message.rkind() == kDenialDeclined   ? "IDS_ZURIV_GAMEDLG_74"
                       : message.rkind() == kDenialNoAnswer ? "IDS_ZURIV_GAMEDLG_75"
                                                            : "IDS_ZURIV_GAMEDLG_76";
    MsgInterfaceMgr()->CloseNoticeSmallPopup();
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(text, shownName(from->nickname)), kDenialNoticeSeconds);
}

// The common path of both kinds of invitation. The popup opens only if the inviter's record can be
// read and the game system's check agrees; otherwise the invitation is dropped and no refusal is
// sent from here.
void offerInvitation(std::string_view invitedId, std::string_view inviterField, int64_t sequence,
                     MatchBoard board) {
    const auto inviter = readRecord<USERINFO_C_INVITE>(inviterField);
    if (inviter && GameSystem()->WithGameConmmonCheck(readText(invitedId), *inviter, sequence, board))
        MsgInterfaceMgr()->ShowWithPlayRecvPopup(*inviter, sequence, board);
}

void PP_REQ_BDWITHGAME(const ProtoMSG::REQ_SV_BDWITHGAME& message) {
    offerInvitation(message.target_id(), message.my_ui(), message.auto_matching_seq(), kMatchNineteen);
}

void PP_REQ_NINE_LINE_RANKING_MATCH(const ProtoMSG::REQ_SV_NINE_LINE_RANKING_MATCH& message) {
    // This message has a flag where the other one has a sequence. It is passed on as the sequence
    // number, so true becomes 1 and false becomes 0.
    offerInvitation(message.target_user_id(), message.my_userinfo(), message.is_auto_matching(), kMatchNine);
}

// What many of the requests have in common

template <class Message>
Message addressedTo(int userNum, Utf16View id) {
    Message message;
    message.set_target_user_num(userNum);
    // The messages name the same field differently, so the compiler picks the setter that exists.
    // A type with neither field does not compile, which catches a wrong message type early.
    if constexpr (requires { message.target_id(); })
        message.set_target_id(textBytes(id));
    else
        message.set_target_user_id(textBytes(id));
    return message;
}

// Takes the message by value with an empty default, so it can start a new message or complete one
// that addressedTo has begun. The target fields stay as they were.
template <class Message>
Message signedByPlayer(Message message = {}) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    message.set_my_user_num(me.userNum);
    if constexpr (requires { message.my_id(); })
        message.set_my_id(textBytes(me.id.utf16()));
    else
        message.set_my_user_id(textBytes(me.id.utf16()));
    return message;
}

// Both refusals are built here and differ in type alone. The sender appears by nickname, without
// the number and id that signedByPlayer would add.
template <class Message>
Message refusalTo(int userNum, Utf16View id, int kind, int64_t sequence) {
    auto message = addressedTo<Message>(userNum, id);
    message.set_my_nickname(textBytes(GetPlayerMgr()->GetUserInfo().nickname.utf16()));
    message.set_rkind(kind);
    message.set_msg(textBytes({}));
    message.set_auto_matching_seq(sequence);
    return message;
}

// Registering and deleting share this, so both name the player and the board in the same way.
template <class Message>
Message aboutMatching(MatchBoard board) {
    auto message = signedByPlayer<Message>();
    message.set_auto_match_type(board);
    return message;
}

// The record depends on the board, so the caller must pass the one that its message is about:
// nineteen for BDWITHGAME and automatic matching, nine for the ranking match.
std::string ownInviteRecord(MatchBoard board) {
    return recordBytes(GetPlayerMgr()->MakeInviteMyInfo(board));
}

/// Whoever shows that board does so.
void showKnownEstimate(int boardId) {
    // The three calls do not exclude each other. The board id goes to whichever of the viewers
    // exist and to the game system in any case, so each has to tell by the id whether it is
    // concerned.
    if (auto* replay = GetSceneMgr()->getCurSceneAs<GiboViewScene>())
        replay->CheckCalcPower(boardId, GetRuleMgr()->GetCurrMove(boardId));
    if (NoabogiPopup* tryOut = NoabogiPopup::s_instance)
        tryOut->CheckCalcPower(boardId);
    GameSystem()->CheckCalcPower(boardId);
}

} // namespace

// The types received here are also sent by functions below, so a change in how a field is filled
// there must match how it is read here.
void PacketProcessManager::AddMatchingHandlers() {
    on(PP_REQ_ZURIV_CHALLENGE);
    on(PP_REQ_ZURIV_DENY_CHALLENGE);
    on(PP_REQ_BDWITHGAME);
    on(PP_REQ_NINE_LINE_RANKING_MATCH);
}

void PacketProcessManager::SP_REQ_ZURIV_CHALLENGE(const BDPLAY& challenge) {
    ProtoMSG::REQ_SV_ZURIV_CHALLENGE message;
    message.set_bd_play(recordBytes(challenge));
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ZURIV_ALLOW_CHALLENGE(const BDPLAY& challenge) {
    ProtoMSG::REQ_SV_ZURIV_CHALLENGE_ALLOW message;
    message.set_bd_play(recordBytes(challenge));
    sendToGameServer(message);
}

// The other side compares the record's room number and owner id with its own room, so both must be
// filled in or the denial is ignored. The kind selects the text shown there.
void PacketProcessManager::SP_REQ_ZURIV_DENY_CHALLENGE(const BDCLNT& player, int kind) {
    ProtoMSG::REQ_SV_ZURIV_CHALLENGE_DENY message;
    message.set_bd_clnt(recordBytes(player));
    message.set_rkind(kind);
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_BDWITHGAME(int targetNum, Utf16View targetId, int64_t sequence) {
    auto message = addressedTo<ProtoMSG::REQ_SV_BDWITHGAME>(targetNum, targetId);
    // The receiver reads this back as a USERINFO_C_INVITE; without a readable record it shows no
    // invitation.
    message.set_my_ui(ownInviteRecord(kMatchNineteen));
    message.set_msg(textBytes({}));
    message.set_auto_matching_seq(sequence);
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_SV_BDWITHGAME_ALLOW(const USERINFO_C_INVITE& inviter) {
    // Two people are named: the inviter as the target, then the player as the sender.
    sendToGameServer(
        signedByPlayer(addressedTo<ProtoMSG::REQ_SV_BDWITHGAME_ALLOW>(inviter.userNum, inviter.id.utf16())));
}

void PacketProcessManager::SP_REQ_REFUSE_BDWITHGAME(int targetNum, Utf16View targetId, int kind, int64_t sequence) {
    sendToGameServer(refusalTo<ProtoMSG::REQ_SV_BDWITHGAME_REFUSE>(targetNum, targetId, kind, sequence));
}

void PacketProcessManager::SP_REQ_NINE_LINE_RANKING_MATCH(int targetNum, Utf16View targetId, bool automatic) {
    auto message = addressedTo<ProtoMSG::REQ_SV_NINE_LINE_RANKING_MATCH>(targetNum, targetId);
    message.set_my_userinfo(ownInviteRecord(kMatchNine));
    // The receiving handler passes this on in place of a sequence.
    message.set_is_auto_matching(automatic);
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_NINE_LINE_RANKING_MATCH_ALLOW(const USERINFO_C_INVITE& inviter) {
    using Allow = ProtoMSG::REQ_SV_NINE_LINE_RANKING_MATCH_ALLOW;
    sendToGameServer(signedByPlayer(addressedTo<Allow>(inviter.userNum, inviter.id.utf16())));
}

void PacketProcessManager::SP_REQ_NINE_LINE_RANKING_REFUSE(int targetNum, Utf16View targetId, int kind,
                                                           int64_t sequence) {
    sendToGameServer(refusalTo<ProtoMSG::REQ_SV_NINE_LINE_RANKING_REFUSE>(targetNum, targetId, kind, sequence));
}

void PacketProcessManager::SP_REQ_AUTO_MATCHING(const BD_RULE& rule, int targetNum, Utf16View targetId,
                                                int64_t sequence) {
    auto message = addressedTo<ProtoMSG::REQ_SV_AUTO_MATCHING>(targetNum, targetId);
    // The record is always the one for the nineteen board, whatever the rule says.
    message.set_my_info(ownInviteRecord(kMatchNineteen));
    message.set_bd_rule(recordBytes(rule));
    message.set_auto_matching_seq(sequence);
    sendToGameServer(message);
}

void PacketProcessManager::SP_REQ_ALLOW_AUTO_MATCHING(const BD_RULE& rule, int targetNum, Utf16View targetId,
                                                      int64_t sequence) {
    // Unlike the request, the consent carries no invite record, just number and id; the rule and
    // the sequence go with it.
    auto message = signedByPlayer(addressedTo<ProtoMSG::REQ_SV_AUTO_MATCHING_ALLOW>(targetNum, targetId));
    message.set_bd_rule(recordBytes(rule));
    message.set_auto_matching_seq(sequence);
    sendToGameServer(message);
}

void PacketProcessManager::SP_MSG_AUTO_MATCH_REGIST_REQ(MatchBoard board) {
    sendToGameServer(aboutMatching<ProtoMSG::REQ_SV_AUTO_MATCH_REGIST>(board));
}

// Uses the same message type as the plain registration. The two extra fields make the difference,
// and the plain one leaves them unset.
void PacketProcessManager::SP_MSG_AUTO_MATCH_REGIST_REQ_DIRECT(MatchBoard board, int index) {
    auto message = aboutMatching<ProtoMSG::REQ_SV_AUTO_MATCH_REGIST>(board);
    message.set_is_direct(true);
    message.set_direct_match_idx(index);
    sendToGameServer(message);
}

void PacketProcessManager::SP_MSG_AUTO_MATCH_DELETE_REQ(MatchBoard board) {
    sendToGameServer(aboutMatching<ProtoMSG::REQ_SV_AUTO_MATCH_DELETE>(board));
}

// The message names no player; it holds the setting and the board to which it applies.
void PacketProcessManager::SP_SV_NOINVITE(bool noInvite, MatchBoard board) {
    ProtoMSG::MSG_SV_NOINVITE message;
    message.set_is_no_invite(noInvite);
    message.set_invite_deny_type(board);
    sendToGameServer(message);
}

// Describes the board's present position to the server, notes the request with the estimates and
// then has the known estimate shown.
void PacketProcessManager::SP_REQ_CALC_POWER(int roomNum, int boardId) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    // Where no estimate is possible, nothing is sent and no viewer is called.
    if (!EstimateCache::isPossible(boardId))
        return;

    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    ProtoMSG::REQ_SV_CALC_POWER message;
    // The server knows no rooms for the boards that are only the client's.
    message.set_room_num(roomNum < RULEBOARD_NOABOGI ? roomNum : 0);
    message.set_user_num(me.userNum);
    message.set_id(textBytes(me.id.utf16()));
    message.set_line_cnt(rules.GetBoardSize(boardId));
    // Sent in tenths as a whole number: 6.5 becomes 65. The cast cuts off anything finer.
    message.set_dum(static_cast<int>(rules.GetDum(boardId) * 10));
    message.set_turn(opponentOf(rules.GetGameTurn(boardId))); // who moved last
    message.set_data(rules.GetTurnData(boardId));
    // Measured on the field itself, so the data must be set before this line.
    message.set_data_size(static_cast<int>(message.data().size()));
    message.set_mobile_sub_num(boardId);
    // The callback holds its own copy of the message, so it stays valid even if it is called after
    // this function has returned. Whether and when to send is left to the estimates.
    GameSystem()->GetEstimates().noteRequest(boardId, [message] { sendToGameServer(message); });
    showKnownEstimate(boardId);
}
