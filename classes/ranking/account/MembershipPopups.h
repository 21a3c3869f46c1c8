#pragma once

// The silver and the gold star, the memberships of the shop's premium tab.

#include "ranking/InfoPopup.h"

/// The membership has ended. Every way out tells the server that the player has seen this.
class PremiumExpirePopup : public BaseZ4Popup, public Counted<PremiumExpirePopup> {
public:
    static PremiumExpirePopup* createPopup(std::int64_t endTime);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(std::int64_t endTime);
};

/// What a membership gives.
class PremiumInfoPopup : public InfoPopup, public Counted<PremiumInfoPopup> {
public:
    static constexpr int kSilverStar = 1;

    /// Any other kind is the gold star.
    static PremiumInfoPopup* createPopup(int kind);

private:
    void InitUI(bool silver);
};
