#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"
#include "room/board/BoardLayerExGibo.h"

#include <functional>

/// Replays the record on RULEBOARD_GIBO, and closes that board when it ends.
class GiboViewScene : public cSceneBase {
public:
    void StartScene() override;
    void EndScene() override;
    /// Follows the board, which also steps by itself when it is tapped.
    void UpdateScene(float seconds) override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

    std::function<void()> WayBack() const override;

    /// Shows the estimate of this position, if that is the board and it is known.
    bool CheckCalcPower(int boardId, int move);

private:
    void InitUI();
    void showPlayers();
    void showProgress();
    void showNumbers(bool show);

    /// That many moves on or back, as far as there are any. It stops the automatic replay.
    void step(int moves);
    void setAutoView(bool on);
    void UpdateAutoView(float = 0);

    void PP_RES_CALC_POWER_RESULT(const ProtoMSG::RES_SV_CALC_POWER_RESULT& message);

    mirel2d::RefPtr<BoardLayerExGibo> m_boardLayer;
    bool m_autoView = false;
    int m_shownNode = 0;
    int m_totalMoves = 0;
    Registrations m_listening{this};
};
