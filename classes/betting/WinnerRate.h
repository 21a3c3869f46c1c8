#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Both players' chances in the watched game, under the board, which stays in sight. It follows the game for as
/// long as the player may see them.
class WinnerRate : public BaseZ4Popup, public Counted<WinnerRate> {
public:
    static constexpr int kLastFreeMove = 30;
    /// With a premium.
    static constexpr int kLastMove = 250;

    static WinnerRate* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUi();
    void Update(float);
    /// From 0 to 1; 0 also while no rate is known.
    void UpdateGauge(double blackShare);
    void openBetting();
    void ZeviFinishAction();

    mirel2d::Node* m_gaugeLayer = nullptr;
    mirel2d::CCZ4Sprite* m_gauge = nullptr;
};
