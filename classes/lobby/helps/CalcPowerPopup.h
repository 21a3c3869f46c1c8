#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

class BoardLayerBase;
struct CALCRESULT2;
struct CalcPowerInfo;

/// The figures of an estimate ("calc power"), below the board that shows its territory. Any touch closes it, and
/// the territory goes with it.
class CalcPowerPopup : public BaseZ4Popup, public Counted<CalcPowerPopup> {
public:
    static inline CalcPowerPopup* s_instance = nullptr;

    /// It waits until it is given the estimate.
    static CalcPowerPopup* createPopup(int boardId);

    /// On nine lines, late in a game and after it, the figures are the rule board's own count of the territory.
    void SetCalcPowerInfo(const CALCRESULT2& estimate);
    /// Shows the estimate of a replay or a try-out on that board, and in the popup that is open on its screen.
    /// False when it is not known.
    static bool ShowKnown(const mirel2d::Node& screen, BoardLayerBase& board);
    void CloseAction();
    /// Ends the estimate of the scene's own board, if one is open.
    static void CloseOnScene();

    void onCommand(mirel2d::Ref* sender, const char* command) override;
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;

private:
    void InitUI(int boardId);
    void Update(float);
    void UpdatePowerInfo(const CalcPowerInfo& info);
    void OnClickBenefits();

    InstanceMark<CalcPowerPopup> m_mark{this};
    int m_boardId = 0;
};
