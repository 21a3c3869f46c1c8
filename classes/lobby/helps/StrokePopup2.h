#pragma once

#include "lobby/helps/StrokePopupBase.h"
#include "ui/Instances.h"

/// Asks a player who has no hints whether to pay diamonds for one.
class StrokePopup2 : public StrokePopupBase, public Counted<StrokePopup2> {
public:
    static StrokePopup2* createPopup(bool forAIPlay);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(bool forAIPlay);
    void OnClickConfirm();
};
