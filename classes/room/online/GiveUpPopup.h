#pragma once

#include "dispatch/Registrations.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Asks whether the player really resigns the online game. It closes when the game ends otherwise.
class GiveUpPopup : public BaseZ4Popup, public Counted<GiveUpPopup> {
public:
    static GiveUpPopup* createPopup(int roomNum);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(int roomNum);
    void RecvGameResult(mirel2d::Ref*) { closePopup(); }

    int m_roomNum = 0;
    Registrations m_listening{this};
};
