// How the online room plays: moves and their echoes, boards from the server, and passes.

#include "CommProtoMSG.pb.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/RoomCodes.h"
#include "room/board/BoardLayer.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"

#include <utility>

namespace {

// As a move number for Play this means the end of the record, however long it is. Numbers from 0
// upwards mean a fixed position.
constexpr int kToLastMove = -1;
constexpr int kUnknownTime = -1;

} // namespace

// Plays the stone on the own board first and sends it afterwards, without waiting for consent. If
// the server refuses it, PP_RES_ZURIV_MOVE_ERROR takes it back.
void RoomGeneral::PutStone(int roomNum, int x, int y) {
    const GameUser* opponent = FindOppGameUser();
    if (roomNum != GetRoomNum() || !opponent || !CheckMyTurn())
        return;
    // A point that the rules forbid is never sent. The target mark is hidden and the turn stays
    // with the player, who can choose again.
    if (!PlayOwnStone(x, y)) {
        if (GameScene* scene = GameScene::current(); scene && scene->GetBoardLayer())
            scene->GetBoardLayer()->HideTarget(true);
        return;
    }
    const eStone colour = GetMyStone();
    BDSENDTURN move{};
    move.userNum = GetPlayerMgr()->GetUserInfo().userNum;
    move.roomNum = m_roomInfo.roomNum;
    move.roomUserIndex = static_cast<uint16_t>(FindGamer(colour)->m_seatNum);
    // The sender names who moves next. The receiving side passes this id to ChangeTurn.
    move.nextId = opponent->m_userInfo.id;
    move.setStone({x, y, colour});
    GetPacketProcessMan()->SP_REQ_ZURIV_MOVE(move);
    // The turn ends at once, so that a second tap fails at CheckMyTurn.
    EndTurn();
    refreshBoard();
}

void RoomGeneral::PP_REQ_ZURIV_MOVE(const ProtoMSG::REQ_SV_ZURIV_MOVE& echo) {
    const auto move = readExactRecord<BDSENDTURN>(sizedField(echo.bst(), echo.bst_size()));
    if (!move || move->roomNum != GetRoomNum() || move->nextId.empty())
        return;
    // The clocks and the turn are taken over before the stone is tried and whatever comes of it. A
    // stone that cannot be added thus costs only the sound, and the turn still passes.
    setClocks(move->blackTime, move->whiteTime);
    ChangeTurn(move->nextId.utf16(), move->nextSecondsLeft);
    if (playReportedMove(*move))
        PlayMoveSound();
    refreshBoard();
}

bool RoomGeneral::playReportedMove(const BDSENDTURN& move) {
    const auto stone = move.stone();
    if (!stone)
        return false;
    KWBDRuleExMgr* rules = GetRuleMgr();
    // Somebody may be looking back through the game when a move arrives. At the end of the record
    // the stone is played on the shown position; otherwise it is appended to the end and the view
    // stays where it is.
    if (rules->IsLastMove(GetRoomNum()))
        return rules->Put(GetRoomNum(), stone->x, stone->y, stone->colour, kUnknownTime, true);
    return rules->PutLast(GetRoomNum(), stone->x, stone->y, stone->colour, kUnknownTime);
}

void RoomGeneral::PP_RES_ZURIV_MOVE_ERROR(const ProtoMSG::RES_SV_ZURIV_MOVE_ERROR& refusal) {
    const std::u16string me = GetPlayerMgr()->GetUserInfo().id.utf16();
    GameUser* seat = FindGamer(GetMyStone());
    GameScene* scene = GameScene::current();
    if (!CheckOnGame() || refusal.room_num() != GetRoomNum() || readText(refusal.id()) != me || !seat || !scene)
        return;
    const auto clock = readExactRecord<GamerTime>(sizedField(refusal.etc_data(), refusal.etc_data_size()));
    if (refusal.result_flag() != kTakeStoneBack || !clock)
        return;

    seat->m_time = *clock;
    // The stone is gone already when the server's board came in between.
    if (GetRuleMgr()->GetGameTurn(GetRoomNum()) != GetMyStone())
        GetRuleMgr()->Undo(GetRoomNum(), STONE_TO_MOVE, true);
    // The turn returns with the seconds that the server gave, so the player can try another point.
    ChangeTurn(me, clock->secondsLeft);
    refreshBoard();
    GameSystem()->ShowMessageBox(scene, "IDS_PUT_ERROR", kTagGameBox);
}

void RoomGeneral::PP_MSG_ZURIV_DATA(const ProtoMSG::MSG_SV_ZURIV_DATA& snapshot) {
    const auto players = readRecord<ROOMGAMERINFO>(snapshot.room_gamer_info());
    const std::string_view boardData = sizedField(snapshot.bd_data(), snapshot.bd_size());
    if (!players || snapshot.room_num() != GetRoomNum())
        return;
    // After a standstill only the clocks are asked for. The board that comes with them may lack the latest moves.
    const bool forClocks = std::exchange(m_clocksAskedFor, false);
    // The flag was cleared as it was read, so only this one message counts as the reply and the
    // next one loads its board in full.
    if (forClocks && !hasNewMoves(boardData)) {
        // The colour is read before the clocks change and is then handed back to ChangeTurn, so
        // the same side goes on with its corrected time.
        const eStone toMove = FindActiveColour();
        setClocks(players->blackTime, players->whiteTime);
        ChangeTurn(toMove);
        return;
    }
    ConnectMgr()->EndReconnectToRoom();
    AnalysisBDData(boardData, *players);
    // A reply that did bring new moves replaces the record, but nobody may be on turn after the
    // standstill. The side to move then comes from the rules, except during a count, when nobody
    // moves.
    if (forClocks && FindActiveColour() == STONE_EMPTY && !isCounting())
        ChangeTurn(static_cast<eStone>(GetRuleMgr()->GetGameTurn(GetRoomNum())));
}

bool RoomGeneral::hasNewMoves(std::string_view boardData) const {
    // The blob is unpacked into a rule object of its own, which leaves the room's record
    // untouched. Only a longer game counts as new: 41 moves against 40 do, 40 against 40 do not.
    CKWBdRule told;
    told.SetBDData(boardData);
    return told.GetTotalMove() > GetRuleMgr()->GetTotalMove(GetRoomNum());
}

int RoomGeneral::AnalysisBDData(std::string_view boardData, const ROOMGAMERINFO& players) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    rules->Clear(GetRoomNum());
    rules->SetBDData(GetRoomNum(), boardData);
    rules->Play(GetRoomNum(), kToLastMove);
    m_blackGamer.SetNewPlayer(players.blackRoomUserIndex, players.black);
    m_whiteGamer.SetNewPlayer(players.whiteRoomUserIndex, players.white);
    setClocks(players.blackTime, players.whiteTime);
    // The scene is redrawn last, when the record, the seats and the clocks all belong to the same
    // board.
    refreshScene();
    return rules->GetTotalMove(GetRoomNum());
}

void RoomGeneral::PassLogic(const BDPASS& pass) {
    if (!CheckOnGame())
        return;
    setClocks(pass.blackTime, pass.whiteTime);
    // The pass is entered for the side to move, and that side is right only at the end of the
    // record. This is why it goes through changeRecordEnd.
    changeRecordEnd([this] { GetRuleMgr()->Pass(GetRoomNum(), STONE_TO_MOVE, kUnknownTime, true); });
    ChangeTurn(pass.nextId.utf16(), pass.nextSecondsLeft);
    refreshBoard();
    announce(textAbout("IDS_ZURIV_GAMEDLG_88", pass.name.utf16()));
}

void RoomGeneral::changeRecordEnd(const std::function<void()>& change) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    // The end is remembered as such and not as a number. With 80 moves on view at the end, a pass
    // brings the view to 81; a remembered 80 would leave it one behind. Somebody looking at move
    // 30 returns to move 30.
    const int shown = rules->IsLastMove(GetRoomNum()) ? kToLastMove : rules->GetCurrNode(GetRoomNum());
    rules->Play(GetRoomNum(), kToLastMove);
    change();
    rules->Play(GetRoomNum(), shown);
}
