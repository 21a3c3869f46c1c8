#pragma once

#include "ui/popup/BalloonPopup.h"

/// Asks which of the shop's tabs to go to.
class StoreSelectPopup : public BalloonPopup {
public:
    static StoreSelectPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
