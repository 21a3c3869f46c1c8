#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// A betting limit is reached: that of the count (kind 0) or that of the money.
class BetNotciePopup : public BaseZ4Popup, public Counted<BetNotciePopup> {
public:
    static BetNotciePopup* createPopup(int kind, int count);
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
