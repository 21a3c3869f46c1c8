#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Both players' chances in the watched game.
class WinnerRate : public BaseZ4Popup, public Counted<WinnerRate> {
public:
    static WinnerRate* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void Update(float);
    void showRate();

    mirel2d::CCZ4Sprite* m_gauge = nullptr;
};
