/*
 * Seats the player and the AI, starts or resumes their game on the rule board of this room, and
 * sends the requests about it to the server. Both ways in go through takeSeats, which reads
 * AIPlaySettingPopup::setting_data_, so the terms must be set before. SetStage must also come
 * before StartAIGame, which already sends the handicap stones with those keys. A stone or pass
 * goes to the rule board first, and the pass count changes only when it is accepted.
 */
#include "room/ai/RoomAIPlay.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/GameTerms.h"
#include "room/ai/AIPlayScene.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "room/board/BoardLayer.h"
#include "rules/Board.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

#include <bit>

namespace {

/// What a game's record gives as the AI's rank, by its power. The last power keeps the rank before.
constexpr std::uint8_t kAIRanks[] = {21, 17, 13};

int ownUserNum() {
    return GetPlayerMgr()->GetUserInfo().userNum;
}

} // namespace

RoomAIPlay::RoomAIPlay() : RoomBase(ROOMDATA_AIPLAY) {
    m_aiUserInfo.id.set(tableText("IDS_ZURIV_AI_1"));
    m_aiUserInfo.nickname = m_aiUserInfo.id;
    m_aiUserInfo.rank = kAIRanks[1];
}

bool RoomAIPlay::takeSeats() {
    // Tested before anything is changed, so a false result leaves seats and state alone.
    if (!AIPlayScene::current())
        return false;
    const AISettings& settings = AIPlaySettingPopup::setting_data_;
    // Power 3 has no entry and keeps the rank from before: 17 from the constructor in a first
    // game, or 21 after a game with power 0.
    if (settings.power < std::size(kAIRanks))
        m_aiUserInfo.rank = kAIRanks[settings.power];
    FindGamer(settings.playerStone())->SetNewPlayer(0, GetPlayerMgr()->GetUserInfo());
    FindGamer(opponentOf(settings.playerStone()))->SetNewPlayer(0, m_aiUserInfo);
    m_passCount = 0;
    m_roomInfo.boardLineIndex = settings.lineIndex;
    m_roomInfo.state = RoomState::Playing;
    return true;
}

bool RoomAIPlay::StartAIGame() {
    if (!takeSeats())
        return false;
    ChangeTurn(STONE_BLACK);

    const AISettings& settings = AIPlaySettingPopup::setting_data_;
    KWBDRuleExMgr& rules = *GetRuleMgr();
    rules.Clear(GetRoomNum());
    // The records come from the seats, so takeSeats has to run first.
    rules.StartGame(GetRoomNum(), {.black = m_blackGamer.InRecord(),
                                   .white = m_whiteGamer.InRecord(),
                                   .lines = GetBoardLines(),
                                   .handicap = settings.handicapStones(),
                                   .komi = settings.komi()});

    // Handicap stones are sent as player moves, even if the player has white. The rule board is
    // asked for each point, so only stones that StartGame really placed are sent.
    for (const auto [x, y] : Board::HandyPoints(GetBoardLines(), settings.handicapStones()))
        if (rules.GetStone(GetRoomNum(), x, y) == STONE_BLACK)
            SendMove(x, y, kPlayerMove);
    return true;
}

bool RoomAIPlay::ContinuAIGame() {
    if (!takeSeats())
        return false;
    const AISettings& settings = AIPlaySettingPopup::setting_data_;
    KWBDRuleExMgr& rules = *GetRuleMgr();
    // This is deliberately the reverse of the rule board: if black is to move there, white's seat
    // is made active. CheckMyTurn is false while the two differ.
    ChangeTurn(rules.GetGameTurn(GetRoomNum()) == STONE_BLACK ? STONE_WHITE : STONE_BLACK);
    rules.ModifyGameInfo(GetRoomNum(), {.black = m_blackGamer.InRecord(),
                                        .white = m_whiteGamer.InRecord(),
                                        .handicap = settings.handicapStones(),
                                        .komi = settings.komi()});
    const Vpoint& moves = *rules.GetKibo(GetRoomNum());
    // Counts back from the end of the record and stops at the first stone. A record ending in
    // stone, pass, pass gives 2, an empty one 0; takeSeats has set the count to zero before.
    for (int last = moves.size() - 1; last >= 0 && moves[last].value == STONE_PASS; --last)
        ++m_passCount;
    return true;
}

// Moves

void RoomAIPlay::PutStone(int /*roomNum*/, int x, int y) {
    AIPlayScene* scene = AIPlayScene::current();
    // PlayOwnStone comes last because it changes the rule board. A stone it refuses is neither
    // sent nor counted.
    if (!scene || !CheckMyTurn() || !PlayOwnStone(x, y))
        return;
    m_passCount = 0;
    SendMove(x, y, kPlayerMove);
    scene->GetBoardLayer()->HideTarget(true);
    scene->GetBoardLayer()->RefreshUI();
}

bool RoomAIPlay::PlayAIStone(int x, int y) {
    // The rule board picks the colour whose turn it is. Nothing is sent from here, unlike in
    // PutStone.
    if (!GetRuleMgr()->Put(GetRoomNum(), x, y, STONE_TO_MOVE, 0, true))
        return false;
    m_passCount = 0;
    GameSystemMgr::GamePlayTurnSound(GetRuleMgr()->GetLastCaptureCount(GetRoomNum()));
    return true;
}

bool RoomAIPlay::PlayPass() {
    if (!GetRuleMgr()->Pass(GetRoomNum(), STONE_TO_MOVE, -1, true))
        return false;
    ++m_passCount;
    return true;
}

// The server

void RoomAIPlay::SetStage(std::string stageId, int aiKey) {
    m_stageId = std::move(stageId);
    m_aiKey = aiKey;
}

void RoomAIPlay::SendMove(int x, int y, AIGameMover mover) const {
    GetPacketProcessMan()->SP_REQ_AI_MOVE(ownUserNum(), m_aiKey, m_stageId, x, y, mover);
}

void RoomAIPlay::SendPass() const {
    GetPacketProcessMan()->SP_REQ_AI_PASS(ownUserNum(), m_aiKey, m_stageId, kPlayerMove);
}

void RoomAIPlay::AskForAIMove() const {
    GetPacketProcessMan()->SP_REQ_AI_ANALYZE(ownUserNum(), m_aiKey, m_stageId);
}

void RoomAIPlay::SendRemove(bool force) const {
    GetPacketProcessMan()->SP_REQ_AI_REMOVE_GAME(ownUserNum(), m_stageId, force);
}

// Seats and turns

bool RoomAIPlay::CheckMyTurn() const {
    const eStone active = FindActiveColour();
    // After the player's stone the rule board's turn has passed on while the seat is still active,
    // so the second test bars another stone.
    return active != STONE_EMPTY && active == GetRuleMgr()->GetGameTurn(GetRoomNum()) && active == GetMyStone();
}

bool RoomAIPlay::CheckGamer() const {
    const std::string& id = GetPlayerMgr()->GetUserID();
    return m_blackGamer.IsSet() && (id == m_blackGamer.m_id || id == m_whiteGamer.m_id);
}

void RoomAIPlay::OnSecTimer(int seconds) {
    // Time runs only for the active seat, and stands still while another scene is current.
    if (GameUser* seat = FindGamer(FindActiveColour()); seat && AIPlayScene::current())
        seat->m_time.secondsLeft += seconds;
}

void RoomAIPlay::ProcessCalculateResult(const ScoreMap& owners) {
    // The bytes are copied unchanged, which compiles only while both types have the same size.
    if (AIPlayScene* scene = AIPlayScene::current())
        scene->GetBoardLayer()->ShowEstimate(std::bit_cast<ByteGrid>(owners));
}
