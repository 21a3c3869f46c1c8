#pragma once

#include "platform_common/money/RankRewards.h"
#include "platform_common/records/RankingRecords.h"
#include "server/core/Wire.h"
#include "server/rankings/Seasons.h"

namespace server {

class Items;

/// The three monthly rankings: by gold gained, by the longest streak of won bets, and by rating on nine lines.
/// Equal records share a place. A place's reward can be collected once, in the two months after its own.
class Rankings {
public:
    explicit Rankings(Server& server);

private:
    enum class Kind { Gold, Betting, Rating };

    struct Place {
        SeasonRecord record = {};
        int rank = 0; ///< 0: not ranked.
    };

    /// A ranking as one player sees it.
    struct Table {
        Kind kind;
        int season;
        std::vector<Place> places = {}; ///< The best first.
        Place own = {};

        int total() const { return static_cast<int>(places.size()); }
    };

    Table tableOf(Kind kind, int season, const Account& player) const;
    /// For the rating ranking; 0 when the own place earns none.
    int rewardIdOf(const Table& table) const;
    /// For the other two.
    RankPayout payoutOf(const Table& table) const;
    bool isCollectable(const Table& table) const;
    /// False, with nothing paid, unless it is collectable.
    bool collect(Account& player, const Table& table);
    BettingWinnerRank ownBettingEntry(const Table& table) const;

    void sendOwnGold(Account& player, const REQ_SV_USER_GOLD_RANK_INFO&);
    void listGold(Account& player, const REQ_SV_USER_GOLD_RANK_LIST& request);
    void payGold(Account& player, const REQ_SV_USER_GOLD_RANK_RECV_REWARD& request);
    void listBetting(Account& player, const REQ_BETTING_WINNER_RANK& request);
    void payBetting(Account& player, const REQ_BETTING_WINNER_REWARD& request);
    void protectStreak(Account& player, const REQ_BETTING_WINNER_PROTECT&);
    void listRating(Account& player, const REQ_SV_RATING_GAME_RANK& request);
    void payRating(Account& player, const REQ_SV_RATING_GAME_GET_REWARD& request);

    Store& m_store;
    Accounts& m_accounts;
    Items& m_items;
    Seasons& m_seasons;
    const std::vector<GoldRankRewardData> m_goldLadder;
    const std::vector<BettingWinnerRewardData> m_bettingLadder;
    const std::vector<NINE_MONTH_REWARD_DATA> m_ratingLadder;
    const std::vector<OptionData> m_options;
};

} // namespace server
