// The roads from the lobby into a game: the automatic challenge, refusals, offers, and the room that the server
// opens.

#include "CommProtoMSG.pb.h"
#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "lobby/matching/MatchingPopup.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/money/ZurivPremium.h"
#include "ranking/notices/CommonPopup.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

#include <memory>

namespace {

// An invitation can leave this player in two ways, as one step of the automatic search or as a
// direct request, and refusals come back to the handlers here. StartAutoChallenge fills the search
// state, NextAutoChallenge sends one invitation at a time, and a timeout or a matching refusal
// calls it again until someone accepts or the names run out. An offer from another player is
// turned down, accepted on the spot during a search, or shown as a question. A new room from the
// server ends up in enterNewRoom, which may have to ask the player before leaving the current
// screen.
constexpr float kRefusalSeconds = 1;
/// How long an opponent is left waiting in the room for a player who has to give something up first.
constexpr float kPatienceSeconds = 11;
/// How often that player's client looks whether the opponent is still there.
constexpr float kLookSeconds = 1;

/// Empty for a refusal that is not worth a notice outside the lobby.
Z4String refusalText(int refusal, Utf16View nickname) {
    // The lambdas look a text up when they are called, so a case pays for its own text alone.
    const auto naming = [&](const char* id) { return tableText(id, shownName(nickname)); };
    // Outside the lobby this yields an empty text, which ShowMatchingRefuseMsg takes as a sign to
    // show no notice.
    const auto inLobby = [](const char* id) { return LobbyScene::current() ? tableText(id) : Z4String(); };
    switch (refusal) {
    case kRefusalNoAnswer:
        return naming("IDS_ZURIV_LOBBYINFO_47");
    case kRefusalOtherInvitation:
        return naming("IDS_ZURIV_LOBBYINFO_48");
    case kRefusalGone:
        return inLobby("IDS_ZURIV_LOBBYINFO_49");
    case kRefusalPlaying:
        return naming("IDS_ZURIV_LOBBYINFO_50");
    case kRefusalNotWanted:
        return naming("IDS_ZURIV_LOBBYINFO_51");
    case kRefusalNoRoom:
        return inLobby("IDS_ZURIV_LOBBYINFO_28");
    case kRefusalUnable:
        return naming("IDS_ZURIV_LOBBYINFO_53");
    case kRefusalInviterTooPoor:
    case kRefusalInvitedTooPoor:
    case kRefusalPlayedTooOften:
    case kRefusalSameConnection:
    case kRefusalNoGamesNow:
    case kRefusalBusy:
        // The refusal code itself becomes part of the text id, so renumbering these codes would
        // select other texts.
        return numberedText("IDSM_WITHGAME_ERROR_", refusal);
    case kRefusalStakeTooHigh:
        // This text needs the stake limit of the user's premium. If the user is no longer in the
        // list, control leaves the switch and reaches the general text below.
        if (const SMALLUSERINFO* user = GetRoomDataMgr()->GetUserInfoFromUTF16Nick(nickname)) {
            const PremiumInfo* premium = ZurivPremium::GetPremiumInfoPtr(user->premiumCode, user->premiumType);
            return tableText("IDSM_WITHGAME_ERROR_22", NumToStringByComma(premium->stakeLimit));
        }
    }
    return tableText("IDS_ZURIV_LOBBYINFO_82");
}

// The target of a refusal is the player who sent the invitation. Both refusal handlers check this
// first and drop refusals meant for someone else.
bool refusesThisPlayer(const auto& refusal) {
    return GetPlayerMgr()->IsOwnId(readText(refusal.target_id()));
}

/// Makes the message's room the active one, with both players seated, and goes there. The other player waits in it
/// already, and sees it when this one stays away.
template <class Message>
void enterNewRoom(const Message& message, GameScene::EnterRoomFlag due) {
    // All three records are needed. If one can't be read, the message is dropped before any room
    // or scene is touched.
    const auto info = readRecord<ROOMINFO>(message.ri());
    const auto first = readRecord<USERINFO_C>(message.ui1());
    const auto second = readRecord<USERINFO_C>(message.ui2());
    if (!info || !first || !second)
        return;
    const int roomNum = info->roomNum;
    // The flag is shared because enter is copied into the question before the flag is set. A plain
    // bool captured by value would stay false in that copy.
    const auto wasAsked = std::make_shared<bool>(false);
    // Everything is captured by value, since the question can be answered long after the message
    // and this call are gone.
    const auto enter = [=] {
        // Whoever was asked first may come late to a match that begins by itself.
        const ROOM_MOD_INFO* listed = *wasAsked ? GetRoomDataMgr()->GetRoomInfoByRoomNum(roomNum) : nullptr;
        // A game already under way is joined by asking the server for entry, instead of building
        // the room from records that are out of date by then.
        if (listed && listed->state == RoomState::Playing)
            return GetPacketProcessMan()->SP_SV_ASK_ENTERROOM(roomNum, {});
        auto* room = dynamic_cast<RoomGeneral*>(GameSystem()->CreateRoom(ROOMDATA_GENERAL, *info));
        if (!room)
            return;
        // The room is filled and the scene gets its flag before the scene changes, so both are
        // ready when the game scene starts.
        room->CreateActRoomProcess(*first, *second);
        if (auto* scene = dynamic_cast<GameScene*>(GetSceneMgr()->GetSceneBase(SCENE_GAME)))
            scene->SetEnterRoomFlag(due);
        if (GetSceneMgr()->getCurSceneEnum() != SCENE_GAME)
            GetSceneMgr()->ChangeScene(SCENE_GAME);
    };
    // No question is asked here, so wasAsked stays false and the room is built directly.
    if (GetSceneMgr()->getCurSceneEnum() == SCENE_GAME) // a room that the server has let the player out of
        return enter();
    // The server may list the two players in either order, so the opponent is whichever record
    // does not carry the player's own id.
    const USERINFO_C& opponent = GetPlayerMgr()->IsOwnId(first->id.utf16()) ? *second : *first;
    // Declining has to be told to the server, because the player is already seated in the room and
    // the opponent would go on waiting.
    const auto stayAway = [roomNum] { GetPacketProcessMan()->SP_SV_ASK_OUTROOM(roomNum); };
    CommonPopup* question = GetSceneMgr()->LeaveScreen(
        enter, stayAway, tableText("invite_opponent_waits", shownName(opponent.nickname)));
    if (!question)
        return;
    *wasAsked = true;
    question->AutoCloseAction(kPatienceSeconds);
    question->SetTimer(kLookSeconds, [roomNum](CommonPopup* asking) {
        const ROOM_MOD_INFO* room = GetRoomDataMgr()->GetRoomInfoByRoomNum(roomNum);
        // A room absent from the list proves nothing, so the question stays. A count of 2 means
        // the opponent still waits; a count of 1 means that one of the two has gone, and the
        // question closes.
        if (!room || room->userCount > 1)
            return;
        asking->AutoClose();
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_OPP_USER_OUTROOM"), 1);
    });
}

} // namespace

void LobbyScene::listenForGames() {
    m_listening.message(&LobbyScene::PP_REQ_REFUSE_BDWITHGAME);
    m_listening.message(&LobbyScene::PP_REQ_NINE_LINE_RANKING_REFUSE);
    m_listening.message(&LobbyScene::PP_MSG_ACTROOM);
    m_listening.message(&LobbyScene::PP_REQ_AUTO_MATCHING);
    m_listening.message(&LobbyScene::PP_MSG_ACTROOM_AUTO_MATCHING);
    m_listening.message(&LobbyScene::PP_MSG_NINE_LINE_ACTROOM);
}

// The automatic challenge

void LobbyScene::StartAutoChallenge(const BD_RULE& rule, MatchBoard board) {
    // The board is remembered outside the search state, so StopAutoChallenge can name it to the
    // server even for a direct match that never filled that state.
    m_searchedBoard = board;
    GetPacketProcessMan()->SP_MSG_AUTO_MATCH_REGIST_REQ(board);
    m_autoChallenge.Init(rule, GetRoomDataMgr()->usersByNick(), board);
    // The timer must be set before NextAutoChallenge runs. That call may end the search at once,
    // and its unschedule would then come too early to stop a timer set afterwards.
    schedule(&LobbyScene::UpdateAutoChallenge);
    // The button that began the search ends it from now on.
    mirel2d::Director::getInstance()->getEventDispatcher()->expectSecondTap();
    // With half a user list the search could run out of names too soon, so it waits, and
    // noteListComplete starts it over with the full list.
    if (m_userListComplete)
        NextAutoChallenge();
    else
        m_autoChallenge.AwaitUsers();
}

void LobbyScene::StopAutoChallenge() {
    GetPacketProcessMan()->SP_MSG_AUTO_MATCH_DELETE_REQ(m_searchedBoard);
    m_autoChallenge.Clear();
    unschedule(&LobbyScene::UpdateAutoChallenge);
}

void LobbyScene::NextAutoChallenge() {
    if (!GetNetworkMgr()->CheckGameServerSocket()) // which the player is told
        return StopAutoChallenge();
    // Names are used up until one can be invited, and then the method returns. If the next three
    // are a user who left, this player and a suitable user, one call skips two and invites the
    // third.
    for (std::string nickname; m_autoChallenge.GetNextNickName(nickname);) {
        const SMALLUSERINFO* user = GetRoomDataMgr()->GetUserInfoFromNick(nickname);
        if (!user || user->userNum == GetPlayerMgr()->GetUserInfo().userNum)
            continue;
        const std::u16string id = user->id.utf16();
        if (!GameSystem()->CheckInviteTargetUser(id, user->money, user->premiumCode, user->premiumType))
            continue;
        // The nine-line request marks itself as automatic with its last argument, while
        // RequestWithGame sends the serial of the search.
        if (m_autoChallenge.GetBoard() == kMatchNine)
            GetPacketProcessMan()->SP_REQ_NINE_LINE_RANKING_MATCH(user->userNum, id, true);
        else
            RequestWithGame(user->nickname.utf16());
        return;
    }
    // Reached when no name is left. Stopping also withdraws the registration, so the server no
    // longer looks for an opponent either.
    GameSystem()->ShowMessageBox(this, "IDSM_ZURIV_AUTO_INVITE_FAIL");
    StopAutoChallenge();
}

void LobbyScene::UpdateAutoChallenge(float dt) {
    m_autoChallenge.UpdateRequestTime(dt);
    // A lost connection takes the same way as a timeout, because NextAutoChallenge checks the
    // socket first and ends the search.
    if (m_autoChallenge.CheckRequestTimeOut() || !GetNetworkMgr()->CheckGameServerSocket())
        NextAutoChallenge();
}

// The user is looked up anew, and nothing is sent for a nickname that is not in the list.
void LobbyScene::RequestWithGame(Utf16View nickname) {
    if (const SMALLUSERINFO* user = GetRoomDataMgr()->GetUserInfoFromUTF16Nick(nickname))
        GetPacketProcessMan()->SP_REQ_BDWITHGAME(user->userNum, user->id.utf16(), m_autoChallenge.GetSerial());
}

// Refusals

bool LobbyScene::isBeingAsked(std::string_view nicknameField) const {
    // The message carries the nickname as UTF-16 bytes and the search keeps it as UTF-8, so it is
    // converted before the comparison.
    return m_autoChallenge.IsActive() &&
           readUtf16FieldAsUtf8(nicknameField.data(), nicknameField.size()) == m_autoChallenge.GetCurrentNickName();
}

void LobbyScene::PP_REQ_REFUSE_BDWITHGAME(const ProtoMSG::REQ_SV_BDWITHGAME_REFUSE& refusal) {
    if (!refusesThisPlayer(refusal))
        return;
    // Zero or less marks a direct invitation, whose refusal is shown. Otherwise serial and
    // nickname must both fit: with serial 8 running, a late refusal for 7 is ignored and does not
    // skip the user being asked now.
    if (refusal.auto_matching_seq() <= 0)
        ShowMatchingRefuseMsg(refusal.rkind(), kMatchNineteen, readText(refusal.my_nickname()));
    else if (refusal.auto_matching_seq() == m_autoChallenge.GetSerial() && isBeingAsked(refusal.my_nickname()))
        NextAutoChallenge();
}

void LobbyScene::PP_REQ_NINE_LINE_RANKING_REFUSE(const ProtoMSG::REQ_SV_NINE_LINE_RANKING_REFUSE& refusal) {
    if (!refusesThisPlayer(refusal))
        return;
    // These invitations carry no sequence number, only whether they were automatic.
    if (refusal.auto_matching_seq() <= 0)
        ShowMatchingRefuseMsg(refusal.rkind(), kMatchNine, readText(refusal.my_nickname()));
    else if (isBeingAsked(refusal.my_nickname()))
        NextAutoChallenge();
}

void LobbyScene::ShowMatchingRefuseMsg(int refusal, MatchBoard board, Utf16View nickname) {
    // An open play menu reports the refusal itself and gets the nickname and board, but not the
    // reason.
    if (auto* menu = dynamic_cast<MatchingPopup*>(GameSystem()->FindPopup(kTagPlayMenu)))
        return menu->RecvRefuseInvite(formatText("%s", nickname), board);
    MsgInterfaceMgr()->CloseRequestPlayPopup();
    if (const Z4String text = refusalText(refusal, nickname); !text.empty())
        MsgInterfaceMgr()->ShowNoticeSmallPopup(text, kRefusalSeconds);
}

// Offers and rooms

void LobbyScene::PP_REQ_AUTO_MATCHING(const ProtoMSG::REQ_SV_AUTO_MATCHING& offer) {
    const auto from = readRecord<USERINFO_C_INVITE>(offer.my_info());
    const auto rule = readRecord<BD_RULE>(offer.bd_rule());
    if (!from || !rule)
        return;

    const std::u16string id = from->id.utf16();
    const std::int64_t sequence = offer.auto_matching_seq();
    const MatchBoard board = rule->gameKind == BD_RULE::kNineLineRankingGame ? kMatchNine : kMatchNineteen;
    // A blocked sender is turned down before the player's own situation is looked at. Zero means
    // that nothing stands against the offer.
    if (const int refusal =
            CommunityMgr()->CheckBadManByID(id) ? kRefusalNotWanted : GameSystem()->CheckPossibilityMatching()) {
        // The sequence goes back unchanged, because the inviter's client compares it with the
        // serial of its search.
        GameSystem()->SendRefuseLogic(from->userNum, id, refusal, sequence, board);
        return;
    }
    // A player who is searching has already agreed to play, so the offer is accepted without a
    // question, and the search ends so that no further users are invited.
    if (m_autoChallenge.IsActive()) {
        GetPacketProcessMan()->SP_REQ_ALLOW_AUTO_MATCHING(*rule, from->userNum, id, sequence);
        StopAutoChallenge();
    } else {
        MsgInterfaceMgr()->ShowWithPlayRecvPopup(*from, sequence, board);
    }
}

void LobbyScene::PP_MSG_ACTROOM(const ProtoMSG::MSG_SV_ACTROOM& room) {
    // The flag in the message decides which side opens with the challenge; rooms from the other
    // two messages are entered without that step.
    enterNewRoom(room, room.jjang() ? GameScene::kEnterAndChallenge : GameScene::kEnterAndAwaitChallenge);
}

void LobbyScene::PP_MSG_ACTROOM_AUTO_MATCHING(const ProtoMSG::MSG_SV_ACTROOM_AUTO_MATCHING& room) {
    enterNewRoom(room, GameScene::kEnterPlainly);
}

void LobbyScene::PP_MSG_NINE_LINE_ACTROOM(const ProtoMSG::MSG_SV_NINE_LINE_ACTROOM& room) {
    enterNewRoom(room, GameScene::kEnterPlainly);
}
