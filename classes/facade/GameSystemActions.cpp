// A player's decisions in a room, and the sound of a move.

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "records/shop/ShopScene.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

#include <bit>

// Counting

void GameSystemMgr::SendMarkDead(bool allow) {
    if (const RoomBase* room = FindActiveRoom())
        GetPacketProcessMan()->SP_REQ_ZURIV_MARKDEADOK(room->MakeBasic(), allow);
}

// Answers the proposed count, and only while the dead stones are being settled. Agreeing also
// sends the owner map that ProcessCountHouseResult() stored last, so that result must have come
// before. Declining asks to return to the game instead.
void GameSystemMgr::SendAgresAutoScore(int roomNum, bool agree) {
    const RoomBase* room = FindRoomByRoomNum(roomNum);
    if (!room || !GetRuleMgr()->IsPointDeadStoneMode(m_activeRoomNum))
        return;
    PacketProcessManager* requests = GetPacketProcessMan();
    const BDCLNT head = room->MakeBasic();
    requests->SP_REQ_ZURIV_AGREE_AUTOSCORE(head, agree);
    if (agree)
        requests->SP_REQ_ZURIV_COMPARE_RESULT(head, GetRuleMgr()->GetBoardSize(roomNum), m_lastCalcOwnerMap);
    else
        requests->SP_REQ_ZURIV_RET_DAEGUKOK(head);
}

// False means that the game scene or the active room is not there and nothing was changed.
// Otherwise the decision is written to the room's chat, if it has one, and then carried out.
bool GameSystemMgr::MakeDeadOKCommonLogic(const BDUSER& user, bool allowed) {
    RoomBase* room = FindActiveRoom(user.roomNum);
    if (GetSceneMgr()->getCurSceneEnum() != SCENE_GAME || !room)
        return false;
    ClosePopups(kTagProtectScoreConfirm); // the server may have answered for who was asked
    const Z4String line =
        tableText(allowed ? "IDS_ZURIV_GAMEDLG_90" : "IDS_ZURIV_GAMEDLG_91", shownName(user.nickname));
    if (RoomChatDataList* lines = room->GetChatDataList())
        MsgInterfaceMgr()->AddRoomProgressTextData(lines, line);

    if (allowed) {
        // Consent switches the rule board to marking dead stones and ends the current turn.
        GetRuleMgr()->SetPointDeadStoneMode(m_activeRoomNum, true);
        room->EndTurn();
        return true;
    }
    const std::u16string asker = user.addresseeId.utf16();
    // After a refusal the turn goes back to the asker with the seconds that the message gives. The
    // asker gets a message box, a spectator an alarm, and the other player just the chat line.
    room->ChangeTurn(asker, user.secondsLeft);
    if (GetPlayerMgr()->IsOwnId(asker))
        ShowMessageBoxC(CurrentScene(), "IDS_BD_MES_OUTAL_CANCEL", kTagGameBox, eCommonPopupKind::OverBoard,
                        eCommonPopupBtn::Confirm);
    else if (!room->CheckGamer())
        MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, line);
    return true;
}

// Keeps the owner map beyond this call, since SendAgresAutoScore() sends it along when the player
// agrees. For an unknown room the popup stays open and the old map remains.
void GameSystemMgr::ProcessCountHouseResult(int roomNum, const CALCRESULT2& result) {
    if (RoomBase* room = FindRoomByRoomNum(roomNum)) {
        CalcPowerPopup::CloseOnScene();
        m_lastCalcOwnerMap = result.scoreMap;
        room->ProcessCalculateResult(m_lastCalcOwnerMap);
    }
}

// The text appears as an alarm and, where the room has a chat list, also there as a notice. An
// empty text shows neither.
void GameSystemMgr::ProcessForcePutEnd(int roomNum, Utf16View text) {
    RoomBase* room = FindRoomByRoomNum(roomNum);
    if (!room || text.empty())
        return;
    const std::string notice = formatText("%s", text);
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, notice);
    if (RoomChatDataList* lines = room->GetChatDataList())
        MsgInterfaceMgr()->AddRoomNoticeTextData(lines, notice);
}

// The sound of a move

void GameSystemMgr::TurnCaptureStoneCount(int boardId, int moveNum, eStone& colour, int& count) {
    // Set before the first return, so a caller gets no colour and a count of 0 whenever the move
    // cannot be found.
    colour = STONE_EMPTY;
    count = 0;
    KWBDRuleExMgr* rules = GetRuleMgr();
    if (moveNum < 1 || !rules->IsValid(boardId))
        return;
    // The search replays the game on the board itself, so the node shown now is remembered and
    // restored at the end.
    const int shownNode = rules->GetCurrNode(boardId);
    rules->Play(boardId, 0);
    // Next() does the work in the condition. In a game of 3 moves a search for move 5 stops at 3,
    // and the results stay empty.
    while (rules->GetCurrMove(boardId) < moveNum && rules->Next(boardId)) {
    }
    if (rules->GetCurrMove(boardId) == moveNum) {
        // The turn has already passed on after the move, so the colour is the opposite one: a
        // white turn gives black.
        colour = opponentOf(rules->GetGameTurn(boardId));
        count = rules->GetLastCaptureCount(boardId);
    }
    rules->Play(boardId, shownNode);
}

// No capture gives the stone sound that the player has chosen. Captures of 1, 2 and 3 have a sound
// each, so their ids must follow one another from kSoundCaptureOne; 4 to 9 share one sound, and 10
// or more another.
void GameSystemMgr::GamePlayTurnSound(int captureCount) {
    constexpr int kFew = 4;
    constexpr int kMany = 10;
    if (captureCount <= 0)
        ZeviPlaySound(kSoundStone + GetPlayerMgr()->settings.movetype);
    else if (captureCount < kFew)
        ZeviPlaySound(kSoundCaptureOne + captureCount - 1);
    else
        ZeviPlaySound(captureCount < kMany ? kSoundCaptureFew : kSoundCaptureMany);
}

// Resigning, leaving and entering

void GameSystemMgr::RequestGiveup(int roomNum) {
    // Only a player of a running game can resign; a spectator's request ends here.
    const RoomBase* room = FindActiveRoom(roomNum);
    if (room && room->CheckOnGame() && room->CheckGamer())
        GetPacketProcessMan()->SP_REQ_ZURIV_FOLD(room->MakeBasic());
}

void GameSystemMgr::RequestOutRoom(mirel2d::Node*) {
    if (FindActiveRoom())
        GetPacketProcessMan()->SP_SV_ASK_OUTROOM(m_activeRoomNum);
}

void GameSystemMgr::RequestOutRoomMoveShop() {
    if (!FindActiveRoom() || ProcessMaintance())
        return;
    // The flag is set inside the callback, so it stays untouched unless LeaveScreen() runs it.
    GetSceneMgr()->LeaveScreen([this] {
        RequestOutRoom();
        m_moveShopAfterOutRoom = true;
    });
}

// A player who is in an online room but not in a game leaves the room first. During a game the
// shop opens directly and the room is kept.
void GameSystemMgr::ShowBenefitsInShop() {
    if (FindOnlineRoom() && !IsPlaying())
        RequestOutRoomMoveShop();
    else
        ShopScene::Open(SHOPITEM_PREMIUM);
}

// The password is copied into the callback, as the view may no longer be valid when that runs. The
// active room is also looked up only then.
void GameSystemMgr::RoomIn(int roomNum, Utf16View password) {
    GetSceneMgr()->LeaveScreen([this, roomNum, password = std::u16string(password)] {
        if (!FindActiveRoom())
            return GetPacketProcessMan()->SP_SV_ASK_ENTERROOM(roomNum, password);
        // The lobby enters the game to continue as soon as it opens.
        const ClientChannelMgr& channels = *GetClientChannelMgr();
        // The target room is stored before leaving is requested, so that it is there when the
        // lobby opens.
        GetPlayerMgr()->continueGame.SetData(true, channels.GetCurrentGroup(), channels.GetCurrentChannel(),
                                             roomNum, password, {}, 0);
        RequestOutRoom();
    });
}

// Each of the low 20 bits stands for one game. Played flags 0b111 with win flags 0b101 give 2 wins
// and 1 loss; a win bit without its played bit counts for neither.
void GameSystemMgr::GetRecentScore(std::uint32_t playedFlags, std::uint32_t winFlags, int& wins, int& losses) {
    constexpr std::uint32_t kLastTwenty = (1u << 20) - 1;
    wins = std::popcount(playedFlags & winFlags & kLastTwenty);
    losses = std::popcount(playedFlags & ~winFlags & kLastTwenty);
}
