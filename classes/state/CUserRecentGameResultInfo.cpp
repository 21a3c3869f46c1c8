/*
 * Turns two bit masks of recent games into an ordered list of results, then works out how many
 * further wins or losses would reach the score set for the user's grade. SetUserInfo keeps the
 * needed order, since the counts are simulated on the results that CalculateScoreResult leaves
 * behind. The condition texts come from a table searched by rank, and a user with a rank change
 * state gets a row without conditions.
 */
#include "state/CUserRecentGameResultInfo.h"

#include "platform_common/records/UserRecords.h"
#include "text/TableText.h"

#include <algorithm>
#include <deque>

namespace {

/// One line of the conditions.
struct RankCondition {
    enum Form { kNone, kScore, kStreak, kBlank } form = kNone;
    int wins = 0;
    int losses = 0;
};

struct GradeConditions {
    int firstGrade;
    RankCondition up[2];
    RankCondition down[2];
};

using enum RankCondition::Form;
constexpr GradeConditions kFixedRank{};
// Sorted from the highest first grade down, because the search takes the first row that the rank
// reaches: rank 45 passes 60, 58 and 50 and stops at 43. The last row starts at 0, so the search
// relies on a rank of at least 0.
constexpr GradeConditions kGradeConditions[] = {
    {60, {{kNone}, {kNone}}, {{kScore, 7, 13}, {kScore, 4, 16}}},
    {58, {{kScore, 14, 6}, {kNone}}, {{kScore, 7, 13}, {kScore, 4, 16}}},
    {50, {{kScore, 14, 6}, {kScore, 20, 0}}, {{kScore, 7, 13}, {kScore, 4, 16}}},
    {43, {{kScore, 14, 6}, {kStreak}}, {{kScore, 7, 13}, {kStreak}}},
    {8, {{kScore, 9, 6}, {kStreak}}, {{kScore, 5, 10}, {kStreak}}},
    {0, {{kScore, 9, 6}, {kStreak}}, {{kNone}, {kBlank}}},
};

std::string conditionLine(const RankCondition& condition, int grades, const char* labelId, const char* streakId) {
    constexpr int kStreakLength = 5;
    if (condition.form == kBlank)
        return "";
    if (condition.form == kStreak)
        return tableText(streakId, kStreakLength, 1);
    const std::string label = tableText(labelId, grades);
    if (condition.form == kNone)
        return label + tableText("IDS_ZURIV_ADD_26");
    return label + tableText("IDS_ZURIV_USERINFO_4", condition.wins, condition.losses);
}

} // namespace

void CUserRecentGameResultInfo::ResetInfo() {
    results.fill(kNoResult);
    resultCount = wins = losses = winsToRankUp = lossesToRankDown = 0;
}

void CUserRecentGameResultInfo::SetUserInfo(const USERINFO_C& user) {
    CalculateScoreResult(user);
    CalculateRankUpDownCondition(user);
}

void CUserRecentGameResultInfo::CalculateScoreResult(const USERINFO_C& user) {
    ResetInfo();
    // The highest bit is the oldest game. A clear bit in recentGames is skipped without leaving a
    // gap: recentGames 0b101 with recentWins 0b001 gives a loss, then a win.
    for (int game = kWindow - 1; game >= 0; --game) {
        if (!(user.recentGames >> game & 1))
            continue;
        const bool won = user.recentWins >> game & 1;
        results[resultCount++] = won ? kWin : kLoss;
        if (won)
            ++wins;
        else
            ++losses;
    }
}

void CUserRecentGameResultInfo::CalculateRankUpDownCondition(const USERINFO_C& user) {
    const auto reached = [&](const GradeConditions& row) { return user.rank >= row.firstGrade; };
    const GradeConditions& row =
        user.rankChangeState ? kFixedRank : *std::ranges::find_if(kGradeConditions, reached);
    for (const int line : {0, 1}) {
        rankUpLines[line] = conditionLine(row.up[line], line + 1, "IDS_ZURIV_ADD_22", "IDS_ZURIV_ADD_NEW_01");
        rankDownLines[line] = conditionLine(row.down[line], line + 1, "IDS_ZURIV_ADD_23", "IDS_ZURIV_ADD_NEW_02");
    }
    // Only the first line of each direction feeds the counts. A row without a score there has a
    // target of 0.
    CalculateRankUpDownCondition_RankUpDownNeedCount(row.up[0].wins, row.down[0].losses);
}

int CUserRecentGameResultInfo::CalculateRankUpDownCount(int target, Result kind) const {
    std::deque<Result> window(results.begin(), std::ranges::find(results, kNoResult));
    int needed = 0;
    // Old results fall out as new ones come in, so the answer can exceed the plain difference.
    // With twenty results, 13 wins, a target of 14 and a win as the oldest, the first new win only
    // replaces that one; if a loss is next to go, the second reaches 14 and the answer is 2. The
    // target is capped at the window, or the loop could not end.
    for (; std::ranges::count(window, kind) < std::min(target, kWindow); ++needed) {
        window.push_back(kind);
        if (window.size() > kWindow)
            window.pop_front();
    }
    return needed;
}

void CUserRecentGameResultInfo::CalculateRankUpDownCondition_RankUpDownNeedCount(int winsTarget, int lossesTarget) {
    if (winsTarget > 0)
        winsToRankUp = CalculateRankUpDownCount(winsTarget, kWin);
    if (lossesTarget > 0)
        lossesToRankDown = CalculateRankUpDownCount(lossesTarget, kLoss);
}
