#pragma once

#include <array>
#include <string>

struct USERINFO_C;

/// A user's last twenty games, and what it takes from there to move up or down a grade.
class CUserRecentGameResultInfo {
public:
    static constexpr int kWindow = 20;
    enum Result { kNoResult = -1, kLoss = 0, kWin = 1 };

    CUserRecentGameResultInfo() { ResetInfo(); }

    /// Keeps the texts.
    void ResetInfo();
    /// Results and conditions.
    void SetUserInfo(const USERINFO_C& user);
    /// The results and their counts only.
    void CalculateScoreResult(const USERINFO_C& user);
    void CalculateRankUpDownCondition(const USERINFO_C& user);
    /// How many such results in a row it takes until `target` of them are among the last twenty.
    int CalculateRankUpDownCount(int target, Result kind) const;
    /// A target of 0 leaves its count as it is.
    void CalculateRankUpDownCondition_RankUpDownNeedCount(int winsTarget, int lossesTarget);

    std::array<Result, kWindow> results; ///< the oldest first
    int resultCount;
    int wins;
    int losses;
    int winsToRankUp;     ///< 0 where no condition applies
    int lossesToRankDown; ///< the same
    std::array<std::string, 2> rankUpLines;
    std::array<std::string, 2> rankDownLines;
};
