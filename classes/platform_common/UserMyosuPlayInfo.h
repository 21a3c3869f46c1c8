#pragma once

// A player's progress in problems and courses. Client and server apply the same rules to it.

#include "platform_common/records/MyosuRecords.h"

#include <cstdint>
#include <map>
#include <set>
#include <string_view>
#include <vector>

/// The stages of a group are solved in order, counting from 0.
class UserMyosuPlayInfo {
public:
    static constexpr int kFreeUsesPerDay = 3;

    enum ClearResult { kCleared, kClearedBefore, kNotTheNextStage };

    /// Replaces everything with the whole records of a message's field.
    void SetPlayInfoStream(std::string_view records) { m_groups = readMyosuProgress(records); }
    /// By group id.
    std::vector<USER_MYOSU_GROUP_INFO> GetPlayInfoStream() const;
    void SetGroupInfo(const USER_MYOSU_GROUP_INFO& record) { m_groups[int32_t{record.groupId}] = record; }
    /// An unknown group is added, without progress.
    USER_MYOSU_GROUP_INFO& GetGroupInfo(int group);
    void ResetData() { m_groups.clear(); }

    /// The next stage to solve.
    int GetCurrentStage(int group) const;
    bool CheckClearStage(int group, int stage) const;
    /// The cleared stages and the next one.
    bool CheckPlayable(int group, int stage) const;
    /// A solved stage gives the free uses back.
    ClearResult SetClearStage(int group, int stage, UTCTime now);

    /// Whether another attempt must be paid. The first check of a new day gives the free uses back.
    bool CheckPayMoney(int group, int stage, UTCTime now);
    void UseService(int group, UTCTime now);

private:
    std::map<int32_t, USER_MYOSU_GROUP_INFO> m_groups;
};

/// The courses that were bought.
class UserMyosuStudyBuyInfo {
public:
    /// Replaces everything with the whole ids of a message's field.
    void SetMyosuStudyBuyInfoStream(std::string_view ids);
    std::vector<int32_t> GetMyosuStudyBuyInfoStream() const { return {m_bought.begin(), m_bought.end()}; }
    bool CheckBuyInfo(int course) const { return m_bought.contains(course); }
    void SetBuyInfo(int course) { m_bought.insert(course); }
    void ResetData() { m_bought.clear(); }

private:
    std::set<int32_t> m_bought;
};
