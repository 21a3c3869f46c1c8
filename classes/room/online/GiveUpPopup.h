#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Asks whether the player really resigns the online game.
class GiveUpPopup : public BaseZ4Popup, public Counted<GiveUpPopup> {
public:
    static GiveUpPopup* createPopup(int roomNum);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(int roomNum);

    int m_roomNum = 0;
};
