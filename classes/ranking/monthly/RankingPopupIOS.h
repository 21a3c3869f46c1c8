#pragma once

#include "ranking/monthly/RankingPopupBase.h"
#include "ui/Instances.h"

/// The rating ranking alone, with its rewards counted in diamonds.
class RankingPopupIOS : public RankingPopupBase, public Counted<RankingPopupIOS> {
public:
    static RankingPopupIOS* createPopup();

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void CreateWin();
    void ChangeDate(int direction);
    void InitUI() override;
    void RefreshReward();
    void OnRatingReward(int rewardId) override;
};
