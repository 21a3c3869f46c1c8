#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Asks whether the player really resigns against the AI.
class AIGiveUpPopup : public BaseZ4Popup, public Counted<AIGiveUpPopup> {
public:
    static AIGiveUpPopup* createPopup();

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetContents();
    void OnClickConfirm();
};
