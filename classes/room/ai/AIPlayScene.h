#pragma once

#include "flow/cSceneBase.h"
#include "platform_common/AIMessageCodes.h"
#include "room/PlayerPanel.h"
#include "room/WholeSeconds.h"
#include "room/board/BoardLayer.h"
#include "rules/Stone.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>

class RoomAIPlay;
struct CALCRESULT2;
struct RESULT_POPUP_INFO;

/// The game against the server's AI. The client keeps the board and the turn; the server answers each reported
/// move, and says on request what the AI plays:
///
///     the player's stone -> reply -> ask for the AI's move -> answer -> a moment's thought -> the AI's stone ->
///     reply
class AIPlayScene : public cSceneBase {
public:
    /// Null unless this scene is the current one.
    static AIPlayScene* current();

    void StartScene() override;
    void EndScene() override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

    BoardLayer* GetBoardLayer() const { return m_boardLayer; }
    /// Null unless the active room is the AI's.
    static RoomAIPlay* GetRoom();

    // Starting and resuming (AIPlayScene.cpp)

    /// The server has made the game. The point is the AI's first move when it has black.
    void ForcePlayAIGame(int aiKey, const std::string& stageId, int x, int y);
    /// The server has taken the saved game up.
    void RecvContinue(const std::string& stageId, int aiKey);

    // The game (AIPlaySceneMoves.cpp)

    /// Gives the turn to the other side, and asks for the AI's move if that is the AI.
    void ChangeTurn();
    void ReceiveAIMove(int playerType);
    /// Plays the AI's answer once it has seemed to think.
    void OnDelayAIPut(int x, int y, AIMoveKind kind);
    /// While a hint is on its way the player cannot move.
    void SetStrokePending(bool pending) { m_strokePending = pending; }
    /// A point off the board means that there is nothing better than a pass.
    void RecvStroke(int x, int y);
    void StopStrokeAni();
    /// Marks the board and fills the estimate popup, if one is open.
    void OnEstimateResult(const CALCRESULT2& estimate);
    void ForceCountHouse();
    void OnCountHouseResult(const CALCRESULT2& result);
    /// The player gives up.
    void Resign();
    /// Ends a running game and shows its result.
    void EndAIPlayLogic(const RESULT_POPUP_INFO& result);

private:
    struct AIMove {
        tagPOINTTTYPE point;
        AIMoveKind kind;
        float delay; ///< The seconds until it is shown.
    };

    void CreateBackUI();
    void Update(float dt);
    void OnClickPlay();
    bool ProcessContinue();
    bool ContinueAI();
    void AskToContinue(const char* textId = "IDSM_AI_CONTINUE");
    void Handle_AI_CountinueYes();
    void Handle_AI_CountinueNo();
    void resetGameState();
    void announceStart();

    bool canMove() const;
    bool canCount() const;
    void playPendingAIMove(float dt);
    void OnAIPut(int x, int y, AIMoveKind kind);
    void OnClickChacksu();
    void OnClickPass();
    void OnClickEstimate();
    void OnClickStroke();
    void endByResignation(eStone winner);
    /// In case the server never hears of it.
    void noteEnding(bool isResigned) const;
    /// A game that has come back ends if it had ended already.
    void EndAsBefore();

    // What follows the game every frame (AIPlaySceneDisplay.cpp)

    void UpdateUserInfoUI();
    void UpdateButtonState();
    void UpdateTitle();

    mirel2d::RefPtr<BoardLayer> m_boardLayer;
    std::array<PlayerPanel, 2> m_panels; ///< Black's, then white's.

    std::int64_t m_startTime = 0; ///< Names the game in the analytics.
    WholeSeconds m_secAccum;
    std::optional<AIMove> m_pendingAIMove;
    int m_handicapReplyCount = 0; ///< The replies to handicap stones that are still to come.
    bool m_strokePending = false;
};
