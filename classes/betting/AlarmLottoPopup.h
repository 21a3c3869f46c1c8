#pragma once

#include "ranking/notices/BannerPopup.h"
#include "ui/Instances.h"

/// The banner that reminds of the watched game's lotto.
class AlarmLottoPopup : public BannerPopup, public Counted<AlarmLottoPopup> {
public:
    static AlarmLottoPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetUI();
    void openOverview();
};
