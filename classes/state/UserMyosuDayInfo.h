#pragma once

#include "platform_common/PCTime.h"

#include <bitset>

/// Chooses the day's problems, two for each level, by a number that moves on every day of the game's zone. That
/// number and the day's solved slots last in the user-defaults store.
class UserMyosuDayInfo {
public:
    static constexpr int kLevelCount = 3;

    /// Stored values that make no sense give the defaults.
    void LoadUserMyosuDayInfo();
    void SaveUserMyosuDayInfo() const;
    /// Draws the first number, or steps to a new day's; either leaves no slot solved.
    void UpdateMyosuDaySequence();

    /// The ids of a level's problem groups. An unknown level leaves the outputs as they are.
    static void GetMyosuDayLevelGroupRange(int level, int& first, int& last);
    /// Today's two problems by group and number; -1 where there is none. False for a level without problems.
    bool GetMyosuDayInfo(int level, int& group1, int& number1, int& group2, int& number2) const;

    void SetCurrentPlay(int slot) { m_currentPlay = slot; }
    /// Marks the current slot as solved.
    void SuccessCurrentPlay();
    bool CheckClearStage(int slot) const { return IsSlot(slot) && m_solved[slot]; }

private:
    static constexpr int kNotDrawn = -1;
    static constexpr int kSlotCount = 32;
    static bool IsSlot(int slot) { return slot >= 0 && slot < kSlotCount; }

    UTCTime m_updateTime{};
    int m_sequence = 0;
    std::bitset<kSlotCount> m_solved;
    int m_currentPlay = -1;
};
