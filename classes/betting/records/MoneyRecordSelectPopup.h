#pragma once

#include "ui/popup/BalloonPopup.h"

/// Asks which of the money records to show.
class MoneyRecordSelectPopup : public BalloonPopup {
public:
    static MoneyRecordSelectPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void OnClickBattleBetRecord();
    void OnClickBettingRecord();
    void OnClickBetLottoRecord();
    void OnClickClose() { closePopup(); }
};
