#pragma once

#include "dispatch/Registrations.h"
#include "ui/popup/BaseZ4Popup.h"

/// The player's latest bets, lotto entries or games for money.
class BetRecordPopup : public BaseZ4Popup {
public:
    enum class Kind { Bets, Lotto, MoneyGames };
    static BetRecordPopup* createPopup(Kind kind);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(Kind kind);
    void RefreshUI(mirel2d::Ref*);

    Registrations m_listening{this};
};
