#pragma once

#include "platform_common/AIMessageCodes.h"
#include "room/RoomBase.h"

#include <string>

/// The room of a game against the server's AI: two seats whose clocks count up, and the keys by which the server
/// knows the game. It hears no messages; `AIPlayScene` drives it. The terms are those of the settings popup.
class RoomAIPlay : public RoomBase {
public:
    RoomAIPlay();

    /// These two give false when the AI's scene is not the current one.
    bool StartAIGame();
    /// For a record that is on the rule board already. The turn stays with the side that moved last, until the
    /// server has taken the game up.
    bool ContinuAIGame();
    void EndAIGame() { m_roomInfo.state = RoomState::Ended; }

    /// These play for the side to move, and give false when the rules refuse.
    bool PlayAIStone(int x, int y);
    bool PlayPass();
    /// Passes in a row.
    int GetPassCount() const { return m_passCount; }

    void SetStage(std::string stageId, int aiKey);
    void SendMove(int x, int y, AIGameMover mover) const;
    void SendPass() const;
    void AskForAIMove() const;
    void SendRemove(bool force) const;

    void PutStone(int roomNum, int x, int y) override;
    /// A seat stays active until the server has answered its move, but the player cannot move again meanwhile.
    bool CheckMyTurn() const override;
    bool CheckGamer() const override;
    /// The seconds of these clocks are those used.
    void OnSecTimer(int seconds) override;
    void ProcessCalculateResult(const ScoreMap& owners) override;

private:
    bool takeSeats();

    USERINFO_C m_aiUserInfo{};
    int m_passCount = 0;
    std::string m_stageId;
    int m_aiKey = -1;
};
