/*
 * Fills the reward tables of the rankings. Each createPopup walks its list of reward steps from
 * Spec(), turns the step's rank bound into text with placesOf and adds a row with addStep.
 * placesOf remembers the last place it was given, so the steps have to arrive from the best places
 * down.
 */
#include "ranking/monthly/RankingInfoPopups.h"

#include "facade/GameSystemMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

void RankingHelpPopup::addStep(Utf8View places, Utf8View gold, Utf8View diamonds) {
    if (CCZ4UILayerEx* row = addRow("reward_step")) {
        GameSystemMgr::SetFontString(row, "<text>places", places);
        GameSystemMgr::SetFontString(row, "<text>gold", gold);
        GameSystemMgr::SetFontString(row, "<text>diamonds", diamonds);
    }
}

Z4String RankingHelpPopup::placesOf(const RankBound& ranks) {
    // A percent step returns before the exchange below and so leaves m_lastPlace as it was.
    if (ranks.kind == RankBound::kPercent)
        return tableText("reward_best_percent", ranks.bound);
    // The exchange gives the bound of the step before. Bounds 1, 3 and 10 give the single place 1,
    // then 2 to 3, then 4 to 10. The sum is made in 64 bits so that adding 1 cannot overflow an
    // int.
    const int64_t first = int64_t{std::exchange(m_lastPlace, ranks.bound)} + 1;
    return first >= ranks.bound ? tableText("IDSM_NORMAL_RANK_FORMAT", NumToString(ranks.bound))
                                : tableText("reward_places", first, ranks.bound);
}

RankingRewardInfoPopup* RankingRewardInfoPopup::createPopup() {
    return makePopup<RankingRewardInfoPopup>(art("info_reward"), [](RankingRewardInfoPopup& popup) {
        for (const NINE_MONTH_REWARD_DATA& step : Spec()->nineRankRewards()) {
            const auto amount = [&](ItemKind currency) {
                return NumToStringByComma(Spec()->itemSpec().CountInReward(step.rewardId, currency));
            };
            popup.addStep(popup.placesOf(step.ranks), amount(kItemGold), amount(kItemDiamond));
        }
    });
}

GoldRankRewardInfoPopup* GoldRankRewardInfoPopup::createPopup() {
    return makePopup<GoldRankRewardInfoPopup>(art("gold_ranking_reward"), [](GoldRankRewardInfoPopup& popup) {
        // A divisor of 0 means no share of gold; it shows as a dash.
        for (const GoldRankRewardData& step : Spec()->goldRankRewards())
            popup.addStep(popup.placesOf(step.ranks), step.divisor ? tableText("reward_share", step.divisor) : "-",
                          NumToStringByComma(step.diamonds));
    });
}

BetWinRewardInfoPopup* BetWinRewardInfoPopup::createPopup() {
    return makePopup<BetWinRewardInfoPopup>(art("betiing_reward"), [](BetWinRewardInfoPopup& popup) {
        for (const BettingWinnerRewardData& step : Spec()->bettingWinnerRewards())
            popup.addStep(popup.placesOf(step.ranks), tableText("reward_per_win", NumToStringByComma(step.factor)),
                          NumToStringByComma(step.diamonds));
    });
}
