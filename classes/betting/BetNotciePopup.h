#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// A betting limit is reached, which a premium would raise.
class BetNotciePopup : public BaseZ4Popup, public Counted<BetNotciePopup> {
public:
    enum Kind : int { kCountUsedUp, kMoneyUsedUp };

    static BetNotciePopup* createPopup(int kind, int count);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(int kind, int count);
};
