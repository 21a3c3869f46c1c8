// A running game: turns, the AI's moves, passes, the helps, the count and the end.

#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/ResultNotice.h"
#include "facade/GameSystemMgr.h"
#include "lobby/ResultPopup.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "mirel2d/base/Clock.h"
#include "room/ai/AIPlayScene.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "room/ai/RoomAIPlay.h"
#include "room/board/BoardLayer.h"
#include "room/online/PlayerResult.h"
#include "rules/BDData.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/AIGameEnding.h"
#include "state/PlayerMgr.h"

#include <bit>

using namespace mirel2d;

namespace {

/// By the AI's power: the stronger, the longer it seems to think.
constexpr float kThinkingSeconds[AISettings::kPowers] = {2, 2, 1, 0.5f};
/// Passing and the estimate begin with this move.
constexpr int kOpeningMoves = 10;
constexpr int kPassesToCount = 2;
/// After this the spinner goes, and the count can be asked for again.
constexpr float kCountPatience = 60;

// With kOpeningMoves at 10, move 9 still belongs to the opening and move 10 does not.
bool isInOpening() {
    return GetRuleMgr()->GetCurrMove(RULEBOARD_AIPLAY) < kOpeningMoves;
}

// Answers from the server can arrive after the game has ended. Handlers that start from this get
// null then and do nothing.
RoomAIPlay* runningGame() {
    RoomAIPlay* room = AIPlayScene::GetRoom();
    return room && room->CheckOnGame() ? room : nullptr;
}

/// Of a rule board that is being counted.
int scoreTenths(eStone colour) {
    // Tenths keep the half point of the komi in whole numbers: 35 points for white with komi 6.5
    // are 350 + 65 = 415.
    KWBDRuleExMgr& rules = *GetRuleMgr();
    const int id = RULEBOARD_AIPLAY;
    const int points = rules.GetHouse(id, colour) + rules.GetCaptured(id, colour) + rules.GetDead(id, colour);
    return points * 10 + (colour == STONE_WHITE ? static_cast<int>(rules.GetDum(id) * 10) : 0);
}

} // namespace

// Turns

bool AIPlayScene::canMove() const {
    const RoomAIPlay* room = runningGame();
    return room && room->CheckMyTurn();
}

bool AIPlayScene::canCount() const {
    const RoomAIPlay* room = runningGame();
    return room && (room->CheckMyTurn() || room->GetPassCount() >= kPassesToCount);
}

void AIPlayScene::ChangeTurn() {
    RoomAIPlay* room = runningGame();
    if (!room)
        return;
    // The next side follows from the clock that runs now, so calling this twice for one move would
    // give the turn back.
    room->ChangeTurn(opponentOf(room->FindActiveColour()));
    if (room->FindActiveColour() != room->GetMyStone()) {
        room->AskForAIMove();
        m_boardLayer->HideTarget(true);
    }
    m_boardLayer->RefreshUI();
    // A hint belongs to the position before the move, so it goes with every change of turn.
    StopStrokeAni();
}

void AIPlayScene::ReceiveAIMove(int playerType) {
    // Each handicap stone gets its own reply, and only the last one passes the turn. With three
    // stones the count goes 3, 2, 1: the first two replies return here, the third brings it to 0
    // and goes on to ChangeTurn(). Without a handicap each reply passes the turn.
    if (playerType == kPlayerMove && m_handicapReplyCount > 0 && --m_handicapReplyCount > 0)
        return;
    ChangeTurn();
}

// The player's move

void AIPlayScene::OnClickChacksu() {
    if (!canMove() || !m_boardLayer->IsShowTarget())
        return;
    const auto [x, y] = GameSystem()->GetTargetPoint();
    GameSystem()->PutStone(x, y);
    // If the player still has the move, the stone was not played and the hint stays.
    if (!canMove())
        StopStrokeAni();
}

void AIPlayScene::OnClickPass() {
    if (!canMove())
        return;
    if (isInOpening())
        return showResultNotice("IDSM_PASS_1");
    RoomAIPlay* room = GetRoom();
    if (!room->PlayPass())
        return;
    StopStrokeAni();
    showResultNotice("IDS_ZURIV_GAMEDLG_17");
    m_boardLayer->HideTarget(true);
    // The count already includes this pass. A first pass is reported as a move; the second is not
    // sent, as the request for the count takes its place.
    if (room->GetPassCount() < kPassesToCount)
        room->SendPass();
    else
        ForceCountHouse();
}

// The AI's move

void AIPlayScene::OnDelayAIPut(int x, int y, AIMoveKind kind) {
    const RoomAIPlay* room = GetRoom();
    if (kind == AIMoveKind::Resign && room && room->GetRoomState() == RoomState::Ended) {
        // It was on its way when the player resigned, too.
        const RecordResult won = RecordResult::byResignation(room->GetMyStone());
        GameSystem()->RemovePopup(kTagGameResult);
        GameSystem()->ShowPopup(ResultPopup::createPopup(room->DescribeResult(won)), kTagGameResult);
    }
    // The power serves as an index, so it must be from 0 to kPowers - 1. A move that comes after
    // the end is stored too, but playPendingAIMove() drops it.
    m_pendingAIMove = {{x, y}, kind, kThinkingSeconds[AIPlaySettingPopup::setting_data_.power]};
}

// With a delay of 0.5 and frames of 0.2 s, the first frame leaves 0.3 and waits; the second leaves
// 0.1, less than another frame, and plays the move.
void AIPlayScene::playPendingAIMove(float dt) {
    // It is shown a frame early rather than late.
    if (!m_pendingAIMove || (m_pendingAIMove->delay -= dt) > dt)
        return;
    // Taken out before it is played, because a move that ends the game runs resetGameState(),
    // which clears the field.
    const AIMove move = *std::exchange(m_pendingAIMove, std::nullopt);
    const RoomAIPlay* room = runningGame();
    if (!room || GetRuleMgr()->GetGameTurn(RULEBOARD_AIPLAY) == room->GetMyStone())
        return;

    OnAIPut(move.point.x, move.point.y, move.kind);
    // A pass is not reported, so no reply will come to change the turn and it is done here. After
    // a stone the turn waits for the reply, and if the move ended the game, nothing is sent.
    if (move.kind == AIMoveKind::Pass)
        ChangeTurn();
    else if (room->CheckOnGame())
        room->SendMove(move.point.x, move.point.y, kAIMove);
}

// Whatever is neither a pass nor a stone that the rules accept counts as the AI's resignation, and
// the player wins.
void AIPlayScene::OnAIPut(int x, int y, AIMoveKind kind) {
    RoomAIPlay* room = GetRoom();
    if (kind == AIMoveKind::Pass) {
        room->PlayPass();
        if (room->GetPassCount() < kPassesToCount)
            showResultNotice("IDS_ZURIV_AIGAME_8");
        else
            ForceCountHouse();
    } else if (kind != AIMoveKind::Put || !room->PlayAIStone(x, y)) {
        endByResignation(room->GetMyStone());
    }
    m_boardLayer->RefreshUI();
}

// Hint and estimate

void AIPlayScene::OnClickStroke() {
    if (canMove() && !m_strokePending)
        GameSystem()->UseAIStroke(true);
}

void AIPlayScene::RecvStroke(int x, int y) {
    // The request is settled even if the hint comes too late to be shown.
    StopStrokeAni();
    if (canMove())
        m_boardLayer->SetStrokeAni(x, y);
}

void AIPlayScene::StopStrokeAni() {
    // The small notice is closed only if a hint was pending, so that other notices stay up.
    if (std::exchange(m_strokePending, false))
        MsgInterfaceMgr()->CloseNoticeSmallPopup();
    m_boardLayer->StopStrokeAni();
}

void AIPlayScene::OnClickEstimate() {
    if (isInOpening())
        showResultNotice("IDSM_HUNGSEA_1");
    else
        GameSystem()->UseCalcPower(this, RULEBOARD_AIPLAY);
}

void AIPlayScene::OnEstimateResult(const CALCRESULT2& estimate) {
    // The bytes are taken over as they are. This compiles only while the map and the grid have the
    // same size.
    m_boardLayer->ShowEstimate(std::bit_cast<ByteGrid>(estimate.scoreMap));
    if (auto* popup = dynamic_cast<CalcPowerPopup*>(GameSystem()->FindPopup(kTagCalcPower)))
        popup->SetCalcPowerInfo(estimate);
}

// The end

void AIPlayScene::ForceCountHouse() {
    if (!canCount())
        return;
    StopStrokeAni();
    // Noted before the request: if the connection fails before the result, EndAsBefore() finds the
    // note and asks for the count again.
    noteEnding(false);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kCountPatience);
    GetPacketProcessMan()->SP_REQ_AI_HOUSE_COUNT(RULEBOARD_AIPLAY);
}

void AIPlayScene::OnCountHouseResult(const CALCRESULT2& result) {
    if (!runningGame())
        return;
    CalcPowerPopup::CloseOnScene();
    // Counting mode must be on before scoreTenths() reads the board.
    GetRuleMgr()->SetCalcHouseMode(RULEBOARD_AIPLAY, true);
    m_boardLayer->ShowEstimate(std::bit_cast<ByteGrid>(result.scoreMap));

    // In tenths, positive for black: 40 points against 35 and komi 6.5 give 400 - 415 = -15, so
    // white leads by one and a half.
    const int blackLead = scoreTenths(STONE_BLACK) - scoreTenths(STONE_WHITE);
    EndAIPlayLogic(GetRoom()->DescribeResult(RecordResult::byCount(blackLead)));
}

void AIPlayScene::Resign() {
    const RoomAIPlay* room = runningGame();
    if (!room)
        return;
    // The AI's resignation came first and is only waiting to be shown, so the player wins.
    if (m_pendingAIMove && m_pendingAIMove->kind == AIMoveKind::Resign) // and only seems to think
        return endByResignation(room->GetMyStone());
    endByResignation(opponentOf(room->GetMyStone()));
    // Must follow the ending, because EndAIPlayLogic() forgets any note and would erase this one.
    noteEnding(true);
}

void AIPlayScene::endByResignation(eStone winner) {
    EndAIPlayLogic(GetRoom()->DescribeResult(RecordResult::byResignation(winner)));
}

void AIPlayScene::noteEnding(bool isResigned) const {
    AIGameEnding{GetRuleMgr()->GetTurnData(RULEBOARD_AIPLAY), isResigned}.keep();
}

void AIPlayScene::EndAsBefore() {
    const std::optional<AIGameEnding> ending = AIGameEnding::kept();
    // The note is good for one resumption. Resign() and ForceCountHouse() below write a new one
    // where it is needed.
    AIGameEnding::forget();
    const std::string moves = GetRuleMgr()->GetTurnData(RULEBOARD_AIPLAY);
    // Only the last move can have been lost with the line. Anything else is another game, or was played on
    // elsewhere.
    const bool hadEnded =
        ending && ending->moves.starts_with(moves) && ending->moves.size() - moves.size() <= sizeof(BDMove);
    // The note matches if its moves begin with those on the board and go at most one move further.
    // One extra move is accepted; two extra moves mean another course of the game, and the note is
    // ignored.
    if (hadEnded && ending->isResigned)
        return Resign();
    if (hadEnded && ending->moves != moves) // the second pass in a row, which comes with the count
        GetRoom()->PlayPass();
    if (hadEnded || GetRoom()->GetPassCount() >= kPassesToCount)
        ForceCountHouse();
}

void AIPlayScene::EndAIPlayLogic(const RESULT_POPUP_INFO& result) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // A game ends once: after EndAIGame() a second result finds no running game and stops here.
    RoomAIPlay* room = runningGame();
    if (!room)
        return;
    GetLogAPI()->AIPlayEnd(m_startTime, Clock::wallSeconds());
    PlayerResult::playSounds(result.resultKind, result.winnerColour == room->GetMyStone());

    room->EndAIGame();
    AIGameEnding::forget();
    resetGameState();
    CalcPowerPopup::CloseOnScene();
    GameSystem()->ClosePopupsAbout(PopupSubject::Game);
    // Here the saved text survives and the player is asked about continuing instead of seeing the
    // result. In the other cases it is cleared, so that the next game begins with the settings.
    if (result.resultKind == RESULT_ENDING_I && !GetPlayerMgr()->aiGameSgf.empty())
        return AskToContinue("IDSM_AI_BROKE_OFF");
    GetPlayerMgr()->aiGameSgf.clear();
    room->SendRemove(false);
    GameSystem()->ShowPopup(ResultPopup::createPopup(result), kTagGameResult);
}
