#pragma once

#include "platform_common/money/RankRewards.h"
#include "ranking/monthly/RankingPopupBase.h"
#include "ui/Instances.h"

enum class eRankingTab : std::int32_t { Gold, BetWin, Rating };

/// The three monthly rankings, each with a month of its own, and the rewards of months that have ended. Answers
/// are stored whenever they come; only the selected tab is drawn.
class RankingPopup : public RankingPopupBase, public Counted<RankingPopup> {
public:
    static RankingPopup* createPopup(eRankingTab tab);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    // The tabs and their lists: RankingPopup.cpp

    void CreateWin(eRankingTab tab);
    void ChangeTab(eRankingTab tab);
    void ChangeDate(int direction);
    /// The month may turn while the popup is open. One that is past already stays.
    void followMonth(float);
    RankingMonth& ShownMonth();
    /// Asks for the selected tab's month.
    void StartProcess();
    void ShowHelp() const;

    void InitUI() override;
    void InitUIRating();
    void InitUIGoldRank();
    void InitUIBetWin();
    /// Null when the player has no place in the gold tab's month.
    const GoldRankRecord* OwnGoldRank() const;

    void MSG_SV_USER_GOLD_RANK_INFO(mirel2d::Ref*) { InitUI(); }
    void PP_RES_SV_USER_GOLD_RANK_LIST(const ProtoMSG::RES_SV_USER_GOLD_RANK_LIST& message);
    void PP_RES_BETTING_WINNER_INFO(const ProtoMSG::RES_BETTING_WINNER_RANK& message);
    void PP_RES_BETTING_WINNER_PROTECT(const ProtoMSG::RES_BETTING_WINNER_PROTECT& message);

    // The rewards: RankingPopupRewards.cpp

    RankPayout GetGoldRankReward() const;
    RankPayout GetBetWinReward() const;
    void RefreshReward();
    void ShowRewardTable() const;
    void CollectReward();

    void OnRatingReward(int rewardId) override;
    void PP_RES_SV_USER_GOLD_RANK_RECV_REWARD(const ProtoMSG::RES_SV_USER_GOLD_RANK_RECV_REWARD& message);
    void PP_RES_BETTING_WINNER_REWARD(const ProtoMSG::RES_BETTING_WINNER_REWARD& message);

    eRankingTab m_eTab = eRankingTab::Gold;
    int m_season = RankingMonth::current().seasonKey();

    RankingMonth m_goldMonth = RankingMonth::current();
    std::vector<GoldRankRecord> m_vecGoldRank;
    int m_iGoldTotalCount = 0;

    RankingMonth m_betWinMonth = RankingMonth::current();
    std::vector<BettingWinnerRank> m_vecBetWinRank;
    BettingWinnerRank m_myBetWinRank{};
    int m_iBetWinTotalCount = 0;
};
