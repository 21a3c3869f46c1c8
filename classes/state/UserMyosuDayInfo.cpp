/*
 * Picks two problems for each level from one running number and remembers which slots are solved.
 * LoadUserMyosuDayInfo comes first, as the number otherwise starts at 0 and not as undrawn.
 * UpdateMyosuDaySequence then draws or advances it, and GetMyosuDayInfo turns it into places in
 * the level's list of problems, for which the Spec() catalogue must be loaded.
 */
#include "state/UserMyosuDayInfo.h"

#include "RANDOM_VALUE.h"
#include "SingletonPack.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/storage/UserDefault.h"
#include "state/ClientTime.h"
#include "state/SpecMgr.h"

#include <charconv>

using mirel2d::UserDefault;

namespace {

constexpr char kUpdateTimeKey[] = "myosu_day_update_time";
constexpr char kSequenceKey[] = "myosu_day_sequence";
constexpr char kSolvedKey[] = "myosu_day_clear_bit_flag";

constexpr int kLastSequence = 1 << 20;
constexpr int kProblemsPerDay = 2;
constexpr int kGroupsPerLevel = 100;

} // namespace

void UserMyosuDayInfo::LoadUserMyosuDayInfo() {
    const UserDefault* store = UserDefault::getInstance();
    const std::string time = store->getString(kUpdateTimeKey);
    // from_chars leaves its target alone when the text is no number, so this old date then stays
    // in force.
    m_updateTime = {PCTime::MakeTime64(2000, 10, 10, 10, 10, 10)};
    std::from_chars(time.data(), time.data() + time.size(), m_updateTime.value);
    m_sequence = store->getInteger(kSequenceKey, kNotDrawn);
    if (m_sequence < 0 || m_sequence > kLastSequence)
        m_sequence = kNotDrawn;
    m_solved = static_cast<std::uint32_t>(store->getInteger(kSolvedKey));
}

void UserMyosuDayInfo::SaveUserMyosuDayInfo() const {
    UserDefault* store = UserDefault::getInstance();
    store->setString(kUpdateTimeKey, std::to_string(m_updateTime.value));
    store->setInteger(kSequenceKey, m_sequence);
    // Slot 31 ends up in the sign bit of the stored int, and the cast to uint32_t on loading
    // brings it back. More than 32 slots would no longer fit.
    store->setInteger(kSolvedKey, static_cast<int>(m_solved.to_ulong()));
    store->flush();
}

void UserMyosuDayInfo::UpdateMyosuDaySequence() {
    const UTCTime now = GetClientTime()->GetUTCTime();
    // A new day moves on by the two problems used up, in a single step however many days have
    // passed. 1048574 still goes to 1048576, the last value; from there it starts again at 0.
    if (m_sequence == kNotDrawn)
        m_sequence = static_cast<int>(RANDOM_VALUE::generate(0, kLastSequence, mirel2d::Clock::wallMillis()));
    else if (PCTimeUtil::CheckOverDayKor(m_updateTime, now))
        m_sequence = m_sequence + kProblemsPerDay > kLastSequence ? 0 : m_sequence + kProblemsPerDay;
    else
        return;
    m_updateTime = now;
    m_solved.reset();
    SaveUserMyosuDayInfo();
}

void UserMyosuDayInfo::GetMyosuDayLevelGroupRange(int level, int& first, int& last) {
    if (level < 0 || level >= kLevelCount)
        return;
    // Level 0 has the groups 1 to 100, level 2 those from 201 to 300.
    first = level * kGroupsPerLevel + 1;
    last = (level + 1) * kGroupsPerLevel;
}

bool UserMyosuDayInfo::GetMyosuDayInfo(int level, int& group1, int& number1, int& group2, int& number2) const {
    group1 = number1 = group2 = number2 = -1;
    int first = 0, last = 0;
    GetMyosuDayLevelGroupRange(level, first, last);
    std::vector<const MyosuInfo*> problems;
    for (const auto& [id, group] : Spec()->myosuGroups()) {
        for (const MyosuInfo& problem : group.problems) {
            if (id >= first && id <= last)
                problems.push_back(&problem);
        }
    }
    const auto choose = [&](std::size_t place, int& group, int& number) {
        // An undrawn -1 must not reach the unsigned sum below. The check of `place` also rules out
        // a division by zero and keeps a single problem from being given twice.
        if (m_sequence == kNotDrawn || place >= problems.size())
            return;
        // With five problems and the number 9 the places are 4 and 0; the next day, with 11, they
        // are 1 and 2.
        const MyosuInfo* problem = problems[(m_sequence + place) % problems.size()];
        group = problem->groupId;
        number = problem->number;
    };
    choose(0, group1, number1);
    choose(1, group2, number2);
    return !problems.empty();
}

void UserMyosuDayInfo::SuccessCurrentPlay() {
    // The current slot is -1 until one is set, and bitset::set throws for a position out of range.
    if (!IsSlot(m_currentPlay))
        return;
    m_solved.set(m_currentPlay);
    UserDefault* store = UserDefault::getInstance();
    store->setInteger(kSolvedKey, static_cast<int>(m_solved.to_ulong()));
    store->flush();
}
