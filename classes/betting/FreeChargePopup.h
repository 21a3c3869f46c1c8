#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// What came of asking for a free refill. `count` is how many are left.
class FreeChargePopup : public BaseZ4Popup, public Counted<FreeChargePopup> {
public:
    /// What it says. The first three are the numbers of their texts too.
    enum Kind : int {
        kRefilled = 1,
        kNotShortOfGold = 2,
        kRefillsUsedUp = 3,
        kBetIsOpen = 5,
        kStockBetIsOpen = 6,
        kTooPoorToPlay = 7,
    };

    static FreeChargePopup* createPopup(int kind, int64_t amount, int count);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(int kind, int64_t amount, int count);
};
