#pragma once

#include "ui/popup/BalloonPopup.h"

/// Asks which game records to browse, and goes to them.
class GiboSelectPopup : public BalloonPopup {
public:
    static GiboSelectPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
