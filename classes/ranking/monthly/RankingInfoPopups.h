#pragma once

// For each ranking, how it works and what it pays. The tables of rewards are filled from the data that the server
// pays by.

#include "ranking/InfoPopup.h"

struct RankBound;

/// What those below share.
class RankingHelpPopup : public InfoPopup {
protected:
    static PopupArt art(const char* multiScene) {
        return {.file = kFile,
                .multiScene = multiScene,
                .open = ePopupActionType::None,
                .touchPriority = kUpperTouchPriority};
    }
    /// A popup whose list holds the one row with the rules.
    template <class Popup>
    static Popup* createRules(const char* rowScene) {
        return makePopup<Popup>(art("rank_info"), [&](RankingHelpPopup& popup) { popup.addRow(rowScene); });
    }

    void addStep(Utf8View places, Utf8View gold, Utf8View diamonds);
    /// "No. 2 to 3": the step's places, without those of the step before it.
    Z4String placesOf(const RankBound& ranks);

private:
    int m_lastPlace = 0;
};

class RankingInfoPopup : public RankingHelpPopup, public Counted<RankingInfoPopup> {
public:
    static RankingInfoPopup* createPopup() { return createRules<RankingInfoPopup>("rank_info_list"); }
};

/// The single-tab ranking has the same rules.
using RankingInfoPopupIOS = RankingInfoPopup;

class GoldRankingInfoPopup : public RankingHelpPopup, public Counted<GoldRankingInfoPopup> {
public:
    static GoldRankingInfoPopup* createPopup() { return createRules<GoldRankingInfoPopup>("rank_info_list3"); }
};

class BetWinInfoPopup : public RankingHelpPopup, public Counted<BetWinInfoPopup> {
public:
    static BetWinInfoPopup* createPopup() { return createRules<BetWinInfoPopup>("rank_info_list2"); }
};

class RankingRewardInfoPopup : public RankingHelpPopup, public Counted<RankingRewardInfoPopup> {
public:
    static RankingRewardInfoPopup* createPopup();
};

/// And the same table, which names the diamonds beside the gold.
using RankingRewardInfoPopupIOS = RankingRewardInfoPopup;

class GoldRankRewardInfoPopup : public RankingHelpPopup, public Counted<GoldRankRewardInfoPopup> {
public:
    static GoldRankRewardInfoPopup* createPopup();
};

class BetWinRewardInfoPopup : public RankingHelpPopup, public Counted<BetWinRewardInfoPopup> {
public:
    static BetWinRewardInfoPopup* createPopup();
};
