/*
 * Decides from one record per group which stages are cleared or playable and whether an attempt is
 * still free. Stages below currentStage are cleared and the one equal to it is next. CheckPayMoney
 * has to run before UseService: it alone notices a new day, and UseService overwrites the time by
 * which it does so.
 */
#include "platform_common/UserMyosuPlayInfo.h"

#include "platform_common/RecordReader.h"

std::vector<USER_MYOSU_GROUP_INFO> UserMyosuPlayInfo::GetPlayInfoStream() const {
    std::vector<USER_MYOSU_GROUP_INFO> records;
    for (const auto& [group, record] : m_groups)
        records.push_back(record);
    return records;
}

USER_MYOSU_GROUP_INFO& UserMyosuPlayInfo::GetGroupInfo(int group) {
    // An existing record is left as it is; the defaults serve only a new group.
    return m_groups.try_emplace(group, USER_MYOSU_GROUP_INFO{group, 0, 0, {}}).first->second;
}

int UserMyosuPlayInfo::GetCurrentStage(int group) const {
    const auto found = m_groups.find(group);
    return found == m_groups.end() ? 0 : found->second.currentStage;
}

bool UserMyosuPlayInfo::CheckClearStage(int group, int stage) const {
    return m_groups.contains(group) && stage < GetCurrentStage(group);
}

bool UserMyosuPlayInfo::CheckPlayable(int group, int stage) const {
    // For an unknown group the current stage is 0, so its first stage is playable.
    return CheckClearStage(group, stage) || stage == GetCurrentStage(group);
}

UserMyosuPlayInfo::ClearResult UserMyosuPlayInfo::SetClearStage(int group, int stage, UTCTime now) {
    if (CheckClearStage(group, stage))
        return kClearedBefore;
    if (stage != GetCurrentStage(group))
        return kNotTheNextStage;
    // Replaces the whole record, and creates it when the first stage of an unknown group is
    // solved.
    SetGroupInfo({group, stage + 1, 0, now});
    return kCleared;
}

bool UserMyosuPlayInfo::CheckPayMoney(int group, int stage, UTCTime now) {
    if (!m_groups.contains(group) || CheckClearStage(group, stage))
        return false;
    USER_MYOSU_GROUP_INFO& record = GetGroupInfo(group);
    if (PCTimeUtil::CheckOverDayKor(record.lastUseTime, now)) {
        record.useCount = 0;
        // Stored at the check already, so that a second check on the same day does not reset the
        // count again.
        record.lastUseTime = now;
    }
    return record.useCount >= kFreeUsesPerDay;
}

void UserMyosuPlayInfo::UseService(int group, UTCTime now) {
    USER_MYOSU_GROUP_INFO& record = GetGroupInfo(group);
    // The count stops at 3, so paid attempts do not raise it further.
    if (record.useCount < kFreeUsesPerDay)
        ++record.useCount;
    record.lastUseTime = now;
}

void UserMyosuStudyBuyInfo::SetMyosuStudyBuyInfoStream(std::string_view ids) {
    const std::vector<int32_t> bought = readRecords<int32_t>(ids);
    m_bought = {bought.begin(), bought.end()};
}
