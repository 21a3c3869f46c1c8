#pragma once

#include "lobby/helps/StrokePopupBase.h"
#include "ui/Instances.h"

struct MOBILE_ITEM_DATA;

/// Asks whether to spend one of the player's hints. The player can switch this question off.
class StrokePopup1 : public StrokePopupBase, public Counted<StrokePopup1> {
public:
    static StrokePopup1* createPopup(const MOBILE_ITEM_DATA& hints, bool forAIPlay);
    static bool IsSwitchedOff();

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUi(const MOBILE_ITEM_DATA& hints, bool forAIPlay);
    void setTicked(bool ticked);
    void OnClickConfirm();

    bool m_ticked = false;
};
