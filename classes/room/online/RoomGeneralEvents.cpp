// What happens around the game in the online room: lost connections, the rematch, and notices.

#include "CommProtoMSG.pb.h"
#include "UTF16StringEx.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/RoomHandlers.h"
#include "platform_common/RecordReader.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/Waits.h"
#include "ranking/notices/CommonPopup.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

namespace {

bool isMyNickname(Utf16View nickname) {
    return GetPlayerMgr()->GetUserInfo().nickname.utf16() == nickname;
}

} // namespace

// A player who lost the connection

RoomDisconnectInfo& RoomGeneral::absenceOf(const UserName& player) {
    // The comparison itself is the index: White's id gives 1 and any other id gives 0, so the
    // argument has to be one of the two players.
    return m_disconnectInfo[m_whiteGamer.m_userInfo.id.utf16() == player.utf16()];
}

// Marks the player as absent and stops the turn, so that no stone is played until RecvGamerInRoom
// hands the turn on again. Players and watchers get different popups.
void RoomGeneral::RecvGamerOutRoom(const BDUSER& player) {
    if (!CheckOnGame() || !hasBoard()) // after the board the server says again who is away
        return;
    absenceOf(player.id).SetDisconnectMode(player.id.utf16(), player.nickname.utf16());
    checkClocks();
    EndTurn();
    GameSystem()->ClosePopups(kTagProtectScoreConfirm);
    MsgInterfaceMgr()->ShowRoomDisconnectPopup(GetRoomNum(), CheckGamer() ? RoomDisconnectPopupType::Opponent
                                                                          : RoomDisconnectPopupType::WatchedPlayer);
}

void RoomGeneral::RecvGamerInRoom(const BDUSER& player, eStone turn) {
    if (!CheckOnGame() || !hasBoard() || player.roomNum != GetRoomNum())
        return;
    // The popup goes away for whoever came back. If the other player is still missing, it is shown
    // anew further down, and play stays stopped.
    MsgInterfaceMgr()->CloseRoomDisconnectPopup();
    absenceOf(player.id).Clear();
    for (GameUser* seat : {&m_blackGamer, &m_whiteGamer}) {
        // The message carries the time of the returning player only, so the other seat keeps its
        // own.
        if (seat->m_id == player.id.utf8())
            seat->m_time.secondsLeft = player.secondsLeft;
    }
    if (CheckWaitMode()) { // for the other one, in a game that is watched
        MsgInterfaceMgr()->ShowRoomDisconnectPopup(GetRoomNum(), RoomDisconnectPopupType::WatchedPlayer);
        return;
    }
    // A count that was agreed on goes on; nobody moves in it.
    if (!isCounting()) {
        askForClocks(); // who has waited may have been given time
        ChangeTurn(turn);
        refreshBoard();
    }
}

// The rematch

void RoomGeneral::RequestRematch() {
    // The checks run from the own side outwards: no game may be running, the own money must
    // suffice, and then the opponent must be there. Only the first one fails without a popup.
    if (CheckOnGame())
        return;
    const GameUser* opponent = FindOppGameUser();
    if (!GetPlayerMgr()->CheckMyPlayMoney())
        return MsgInterfaceMgr()->ShowMakeBDRuleError(kTooLittleToPlay);
    // A seat can still name somebody who has left the room, so the opponent is looked up among the
    // room's users as well.
    if (!opponent || !FindRoomUserByNickName(opponent->m_nickName))
        return MsgInterfaceMgr()->ShowRematchErrorPopup(kOpponentHasLeft, 0);
    GetPacketProcessMan()->SP_REQ_ZURIV_REMATCH(GetRoomNum(), opponent->m_userInfo.id.utf16());
    // The wait begins once the request is sent. It ends with a rival offer, with the result of the
    // offer or with RecvPlayNoUser, whichever handler runs first.
    AwaitAnswerOf(opponent->m_nickName);
}

// Puts the challenger's offer to the one user it is meant for. Everybody else in the room drops
// out at the comparison with the target's id.
void RoomGeneral::PP_MSG_ZURIV_REMATCH(const ProtoMSG::MSG_SV_ZURIV_REMATCH& message) {
    GameScene* scene = GameScene::current();
    if (message.room_num() != GetRoomNum() || !scene)
        return;
    CLINET_REMATCH_DATAINFO offer{};
    offer.challengerId.set(readText(message.challenger_id()));
    offer.challengerNickname.set(readText(message.challenger_nick()));
    offer.targetId.set(readText(message.target_id()));
    if (!isMe(offer.targetId))
        return;

    // An own request may be pending when the other player's offer arrives. Its wait is ended
    // first, so that only the question remains on the screen.
    EndAwaitingAnswer();
    // The cast gives null both when no result is shown and when the popup is of another type, and
    // then nothing is closed.
    if (auto* result = dynamic_cast<BaseZ4Popup*>(GameSystem()->FindPopup(kTagGameResult)))
        result->closePopup();
    // The handler is made from the room number and the offer, so the answer does not depend on the
    // message, which is gone by the time a button is pressed.
    auto* handler = RematchAllowHandler::CreateHandler(GetRoomNum(), offer);
    Z4String question = textAbout("IDS_ZURIV_GAMEDLG_42", offer.challengerNickname.utf16());
    // A game without a stake gets the bare question; otherwise the amount follows on a second
    // line.
    if (m_roomInfo.stake > 0)
        question += "\n" + tableText("IDSM_STARTPOPUP_FORMAT_1", NumToStringByComma(m_roomInfo.stake));
    CommonPopup* box =
        GameSystem()->ShowMessageBoxCText(scene, question, kTagAcceptConfirm, eCommonPopupKind::Basic,
                                          eCommonPopupBtn::YesNo, handler->yes(), handler->no());
    if (box)
        box->AutoCloseAction(kRematchSeconds);
}

/// An offer that was accepted needs no word: the new game follows.
void RoomGeneral::RecvRematchResultMsg(bool accepted, const UTF16StringEx& targetNickname,
                                       const UTF16StringEx& challengerNickname) {
    // This comes before the early return, because the wait has to end for an accepted offer too.
    EndAwaitingAnswer();
    if (CheckOnGame() || accepted)
        return;
    // For the target, a refusal can also mean that the question was left unanswered, so it may
    // still be open and is closed here without a further notice.
    if (isMyNickname(targetNickname)) {
        GameSystem()->ClosePopups(kTagAcceptConfirm); // The server has waited long enough.
        return;
    }
    // The challenger reads only who declined. Watchers need both names to follow what happened.
    if (isMyNickname(challengerNickname))
        announce(textAbout("IDS_ZURIV_GAMEDLG_79", targetNickname));
    else
        announce(textAbout("IDS_ZURIV_GAMEDLG_80", targetNickname, shownName(challengerNickname)));
}

// The wait ends in any case, but the error is withheld while a game is running.
void RoomGeneral::RecvPlayNoUser(int flag, long long stake) {
    EndAwaitingAnswer();
    if (!CheckOnGame())
        MsgInterfaceMgr()->ShowRematchErrorPopup(flag, stake);
}

void RoomGeneral::RecvSpecialMsg(const SPECIALMESS& notice) {
    const char* textId = notice.textKey();
    // A notice without a text key has nothing to show, and one that names another user is ignored.
    if (!textId || !isMyNickname(notice.nickname.utf16()))
        return;
    Z4String grade;
    GameSystemMgr::GetZurivRankString(notice.rank, grade, true, true);
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, textAbout(textId, notice.nickname.utf16(), grade));
}
