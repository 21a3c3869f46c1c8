/*
 * Works out what the rankings pay, decides which reward button to show and collects the rewards.
 * RefreshReward computes the payouts, and offerFor reduces the selected tab's state to one offer
 * by which the buttons are shown or hidden. CollectReward sends the request for a past month. The
 * gold and betting answers return to handlers here, which announce the payout, clear the mark of
 * an uncollected reward and refresh; the rating answer goes through the base class, which calls
 * OnRatingReward.
 */
#include "CommProtoMSG.pb.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "ranking/monthly/RankingInfoPopups.h"
#include "ranking/monthly/RankingPopup.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

namespace {

constexpr float kRewardNoticeSeconds = 3;

/// What stands in the place of a tab's reward.
enum class RewardOffer { Table, Collect, Nothing };

// A past month without an uncollected reward gives Nothing. A past month whose reward is
// uncollected gives Collect, but falls back to Table if the payout is empty. A month that is not
// past gives Table, whatever the other two arguments say.
RewardOffer offerFor(const RankingMonth& month, bool uncollected, RankPayout payout) {
    if (month.isPast() && !uncollected)
        return RewardOffer::Nothing;
    return month.isPast() && payout.paysAnything() ? RewardOffer::Collect : RewardOffer::Table;
}

Z4String rewardGoldText(int64_t gold) {
    return MoneyToStringEx(gold, false, false);
}

void announcePayout(RankPayout paid) {
    MsgInterfaceMgr()->ShowNoticeSmallPopup(
        tableText("IDSM_BETWIN_REWARD_INFO_TEXT", rewardGoldText(paid.gold), NumToString(paid.diamonds)),
        kRewardNoticeSeconds);
}

/// Null when the server has said nothing about that month.
bool* goldRewardMark(const RankingMonth& month) {
    // find is used because operator[] would add a mark for a month that was merely asked about.
    // The pointer leads to the stored mark, so the handler of the gold reward can clear it in
    // place.
    auto& marks = GetPlayerMgr()->goldRankRewards;
    const auto mark = marks.find(month.seasonKey());
    return mark == marks.end() ? nullptr : &mark->second;
}

} // namespace

RankPayout RankingPopup::GetGoldRankReward() const {
    // Without a place in that month the payout is empty. The total goes along with the rank
    // because the bound of a step may be a percent.
    const GoldRankRecord* own = OwnGoldRank();
    return own ? goldRankPayout(Spec()->goldRankRewards(), own->rank, m_iGoldTotalCount, own->money_off)
               : RankPayout{};
}

RankPayout RankingPopup::GetBetWinReward() const {
    // While no list is held the payout is empty, whatever the player's own line contains.
    if (m_vecBetWinRank.empty())
        return {};
    return bettingWinnerPayout(Spec()->bettingWinnerRewards(), m_myBetWinRank.rank, m_iBetWinTotalCount,
                               m_myBetWinRank.win_count);
}

void RankingPopup::RefreshReward() {
    // The labels of all three tabs are filled each time; just the buttons below depend on the
    // selected tab.
    const RankPayout gold = GetGoldRankReward(), betWin = GetBetWinReward(), rating = m_rating.reward();
    SetText("<_text>reward_gold_goldrank", rewardGoldText(gold.gold));
    SetText("<_text>reward_dia_goldrank", NumToString(gold.diamonds));
    SetText("<_text>reward_gold", rewardGoldText(betWin.gold));
    SetText("<_text>reward_dia", NumToString(betWin.diamonds));
    SetText("<_text>reward_9_gold", rewardGoldText(rating.gold));
    SetText("<_text>reward_9_dia", NumToString(rating.diamonds));

    // The mark is true while the reward is uncollected. No mark, or no place of the player's own,
    // counts as nothing to collect, so a past month then gives Nothing.
    const bool* goldMark = goldRewardMark(m_goldMonth);
    const RewardOffer offer =
        m_eTab == eRankingTab::Gold     ? offerFor(m_goldMonth, OwnGoldRank() && goldMark && *goldMark, gold)
        : m_eTab == eRankingTab::BetWin ? offerFor(m_betWinMonth, m_myBetWinRank.is_reward == 1, betWin)
                                        : offerFor(m_rating.month, m_rating.hasReward, rating);
    // A button shows only if both its tab and its offer match. The betting tab's Table offer is
    // the one that shows two buttons, the table and the protection.
    const auto show = [&](const char* button, eRankingTab tab, RewardOffer when) {
        GameSystemMgr::ShowZ4MenuItem(this, button, tab == m_eTab && when == offer);
    };
    show("<btn>reward_info_goldrank", eRankingTab::Gold, RewardOffer::Table);
    show("<btn>reward_goldrank", eRankingTab::Gold, RewardOffer::Collect);
    show("<btn>btn_reward", eRankingTab::BetWin, RewardOffer::Table);
    show("<btn>btn_protect", eRankingTab::BetWin, RewardOffer::Table);
    show("<btn>reward_betting", eRankingTab::BetWin, RewardOffer::Collect);
    show("<btn>reward_info", eRankingTab::Rating, RewardOffer::Table);
    show("<btn>reward_9", eRankingTab::Rating, RewardOffer::Collect);
    // This button appears for Nothing alone and is never enabled; it merely fills the place of the
    // reward.
    GameSystemMgr::ShowEnableZ4MenuItem(this, "<btn>reward", offer == RewardOffer::Nothing, false);
}

void RankingPopup::ShowRewardTable() const {
    if (m_eTab == eRankingTab::Gold)
        GameSystem()->ShowPopup(GoldRankRewardInfoPopup::createPopup(), kTagRankingDetail2);
    else if (m_eTab == eRankingTab::BetWin)
        GameSystem()->ShowPopup(BetWinRewardInfoPopup::createPopup(), kTagRankingDetail3);
    else
        GameSystem()->ShowPopup(RankingRewardInfoPopup::createPopup(), kTagRankingDetail2);
}

void RankingPopup::CollectReward() {
    const RankingMonth& month = ShownMonth();
    // A month that has not ended has nothing to collect yet, so the table opens and no request is
    // sent.
    if (!month.isPast())
        ShowRewardTable();
    else if (m_eTab == eRankingTab::Gold)
        GetPacketProcessMan()->SP_REQ_SV_USER_GOLD_RANK_RECV_REWARD(month.year, month.month);
    else if (m_eTab == eRankingTab::BetWin)
        GetPacketProcessMan()->SP_REQ_BATTING_WINNER_REWARD(month.year, month.month);
    else
        m_rating.requestReward();
}

void RankingPopup::OnRatingReward(int rewardId) {
    // The payout is looked up by the id from the server's answer.
    announcePayout(m_rating.reward(rewardId));
    m_rating.logReward(kItemGold);
}

void RankingPopup::PP_RES_SV_USER_GOLD_RANK_RECV_REWARD(const ProtoMSG::RES_SV_USER_GOLD_RANK_RECV_REWARD& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    const RankPayout paid{answer.reward_money(), answer.reward_dia()};
    // A success that pays nothing is not announced, and the mark stays as it is.
    if (answer.is_success() && paid.paysAnything()) {
        announcePayout(paid);
        // The mark has to be cleared before RefreshReward reads it, or the collect button would
        // stay. InitUI is not needed, since the list has not changed and would only be built anew.
        if (bool* mark = goldRewardMark(m_goldMonth))
            *mark = false;
        RefreshReward();
    }
}

void RankingPopup::PP_RES_BETTING_WINNER_REWARD(const ProtoMSG::RES_BETTING_WINNER_REWARD& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // No success flag is read here; a payout that is not empty counts as success. RefreshReward
    // takes is_reward 1 as uncollected, so 0 removes the collect button.
    if (const RankPayout paid{answer.money(), answer.diamond()}; paid.paysAnything()) {
        announcePayout(paid);
        m_myBetWinRank.is_reward = 0;
        RefreshReward();
    }
}
