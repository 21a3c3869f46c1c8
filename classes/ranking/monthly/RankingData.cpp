/*
 * Holds the calculations behind the rankings: moving between months, turning a rank into a
 * percentage, sharing ranks among equals and finding the reward of a place. RatingRanking asks for
 * the month it holds, and take() then replaces that month, the player's own figures and the
 * entries with the answer's. The month's offset is kept apart from its year and month: step()
 * moves all three, while take() and setSeason() leave the offset alone.
 */
#include "ranking/monthly/RankingData.h"

#include "CommProtoMSG.pb.h"
#include "SingletonPack.h"
#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/PacketProcessManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/PCTime.h"
#include "platform_common/data/DataFile.h"
#include "rules/Stone.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kMonthsInYear = 12;
constexpr int kEarliestOffset = -2;

// Null when no reward step covers the place.
const NINE_MONTH_REWARD_DATA* ratingStepOf(RankingPlace place) {
    return findRewardStep(Spec()->nineRankRewards(), place.rank, place.total);
}

} // namespace

RankingMonth RankingMonth::current() {
    const tagSYSTEMTIME now = GetClientTime()->GetLocalTime().GetSystemTime();
    return {now.year, now.month};
}

bool RankingMonth::canStep(int direction) const {
    // At offset 0 only the way back is open, at -2 only the way on, and at -1 both.
    return direction < 0 ? offset > kEarliestOffset : offset < 0;
}

bool RankingMonth::step(int direction) {
    if (!canStep(direction))
        return false;
    // Counting months from zero carries the step across a year's end. From January 2024 back: 2024
    // * 12 + 1 - 1 - 1 = 24287, which is year 2023 with remainder 11, so December.
    const int64_t months = int64_t{year} * kMonthsInYear + month - 1 + direction;
    year = static_cast<int>(months / kMonthsInYear);
    month = static_cast<int>(months % kMonthsInYear) + 1;
    offset += direction;
    return true;
}

int RankingMonth::seasonKey() const {
    return GetSeasonKey(year, month);
}

void RankingMonth::setSeason(int seasonKey) {
    // The key is the year times 100 plus the month: 202403 gives 2024 and 3.
    year = seasonKey / 100;
    month = seasonKey % 100;
}

void RankingMonth::countFrom(int currentYear, int currentMonth) {
    // An earlier year takes off twelve months: December seen from the following January is 12 - 1
    // - 12 = -1. A month later than the current one is clamped to 0.
    const int64_t months = int64_t{month} - currentMonth - (year < currentYear ? kMonthsInYear : 0);
    offset = static_cast<int>(std::clamp<int64_t>(months, -2 * kMonthsInYear, 0));
}

double RankingPlace::percent() const {
    // Meaningful only while isRanked() holds. Rank 2 of 8 is 25 and stays so; rank 3 of 8 is 37.5
    // and becomes 38.5, which text() cuts to 38. The small tolerance keeps rounding noise from
    // turning a whole number into the next one.
    const double exact = static_cast<double>(rank) / total * 100;
    return exact - std::trunc(exact) > 0.0001 ? exact + 1 : exact;
}

Z4String RankingPlace::text(int wholePercent) const {
    return formatText("%s (%d%%)", tableText("IDSM_NORMAL_RANK_FORMAT", NumToString(rank)), wholePercent);
}

void RatingRanking::take(const ProtoMSG::RES_SV_RATING_GAME_RANK& answer) {
    month.year = answer.year();
    month.month = answer.month();
    place = {answer.rank(), answer.total_count()};
    rating = answer.rating();
    wins = answer.win_count();
    losses = answer.lose_count();
    hasReward = answer.is_reward();
    entries = readRankRecords<UserRatingGameInfo>(answer.rank_user_info_list(), answer.rank_user_count());
    // Only neighbours are compared, so the entries must arrive ordered by rating. Ratings of 1800,
    // 1800 and 1700 with ranks 1, 2 and 3 become 1, 1 and 3; copying from the entry before carries
    // a rank through a longer tie.
    for (size_t i = 1; i < entries.size(); ++i) {
        if (entries[i].rating == entries[i - 1].rating)
            entries[i].rank = entries[i - 1].rank;
    }
}

void RatingRanking::request() const {
    GetPacketProcessMan()->SP_REQ_RATING_GAME_RANK(month.year, month.month, kNineLines);
}

void RatingRanking::requestReward() const {
    GetPacketProcessMan()->SP_REQ_RATING_GAME_GET_REWARD(month.year, month.month, kNineLines);
}

Z4String RatingRanking::playerLine() const {
    return formatText("%s (%s)", ownRankingName(), tableText("IDS_ZURIV_USERINFO_4", wins, losses));
}

int64_t RatingRanking::rewardAmount(ItemKind currency, int rewardId) const {
    // Without a place the amount is 0, even for a reward named by its id.
    if (!place.isRanked())
        return 0;
    // An id other than 0 is used as given; 0 is replaced by the reward of the place's step, if
    // there is one.
    if (const NINE_MONTH_REWARD_DATA* step = ratingStepOf(place); step && rewardId == 0)
        rewardId = step->rewardId;
    return Spec()->itemSpec().CountInReward(rewardId, currency);
}

void RatingRanking::logReward(ItemKind currency) const {
    const NINE_MONTH_REWARD_DATA* step = ratingStepOf(place);
    // A place without a step is still logged, with a default bound.
    const RankBound ranks = step ? step->ranks : RankBound{};
    GetLogAPI()->NineRankReward(mirel2d::Clock::wallSeconds(), GetPlayerMgr()->GetUserCN(),
                                GetPlayerMgr()->GetUserID(), ranks.kind, ranks.bound, month.year, month.month,
                                place.rank, static_cast<int>(rewardAmount(currency)));
}

void SortGoldRankList(std::vector<GoldRankRecord>& entries) {
    const auto standing = [](const GoldRankRecord& entry) {
        return std::pair(+entry.money_off, +entry.start_money);
    };
    // The largest money_off comes first, and start_money decides between equals. Being stable, the
    // sort leaves full ties in the order they came in.
    std::ranges::stable_sort(entries, std::greater(), standing);
    for (size_t i = 0; i < entries.size(); ++i) {
        // A tie takes the rank before it, and the next entry goes on from its position: (500,
        // 100), (500, 100), (400, 900) are ranked 1, 1, 3.
        const bool tied = i > 0 && standing(entries[i]) == standing(entries[i - 1]);
        entries[i].rank = tied ? entries[i - 1].rank : static_cast<int>(i + 1);
    }
}

Z4String ownRankingName() {
    return shownName(GetPlayerMgr()->GetUserInfo().nickname);
}
