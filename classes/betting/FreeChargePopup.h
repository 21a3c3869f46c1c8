#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// What came of asking for a free refill. `count` is how many are left.
class FreeChargePopup : public BaseZ4Popup, public Counted<FreeChargePopup> {
public:
    static FreeChargePopup* createPopup(int kind, int64_t amount, int count);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(int kind, int64_t amount, int count);
};
