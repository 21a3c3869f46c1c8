/*
 * Holds the clock choices of each kind of server and hands them out as whole lists or by index.
 * The public functions all go through listsOf, which selects one set of constant arrays. The spans
 * point into these arrays and so stay valid for the whole run.
 */
#include "platform_common/PlaySettingInfo.h"

#include "platform_common/ElementAt.h"

namespace PlaySettingInfo {
namespace {

struct ClockLists {
    std::span<const int> limitTimes, seconds, secondCounts;
    std::span<const PlayTimeInfo> presets;
    int defaultPreset = 0;
};

constexpr int kLimitTimes[] = {0, 300, 600, 900, 1200, 1800, 2400, 3600};
constexpr int kSeconds[] = {20, 30, 40, 60};
constexpr int kSecondCounts[] = {1, 3, 5, 0};
// Each entry holds positions, not seconds: {2, 1, 1} is 600 seconds, then 3 periods of 30 seconds.
// Reordering a list above changes what the presets mean.
constexpr PlayTimeInfo kPresets[] = {{1, 0, 1}, {1, 1, 1}, {2, 1, 1}, {3, 1, 1}, {4, 1, 1}};

constexpr int kSpeedLimitTimes[] = {60, 180, 300};
constexpr int kSpeedSeconds[] = {20};
constexpr int kSpeedSecondCounts[] = {3};
constexpr PlayTimeInfo kSpeedPresets[] = {{0, 0, 0}};

ClockLists listsOf(ServerType server) {
    switch (server) {
    case kGeneralServer:
    case kDizozServer:
        // The default, 2, is the position of {2, 1, 1} among the presets.
        return {kLimitTimes, kSeconds, kSecondCounts, kPresets, 2};
    case kSpeedServer:
        return {kSpeedLimitTimes, kSpeedSeconds, kSpeedSecondCounts, kSpeedPresets, 0};
    }
    // Reached by a value outside the enumeration; the empty lists make each lookup by index miss.
    return {};
}

} // namespace

std::span<const int> GetLimitTimeVec(ServerType server) {
    return listsOf(server).limitTimes;
}

std::span<const int> GetSecondVec(ServerType server) {
    return listsOf(server).seconds;
}

std::span<const int> GetSecondCountVec(ServerType server) {
    return listsOf(server).secondCounts;
}

std::span<const PlayTimeInfo> GetPlayTimeInfoVec(ServerType server) {
    return listsOf(server).presets;
}

int GetLimitTimeByIndex(ServerType server, int index) {
    return valueAt(GetLimitTimeVec(server), index);
}

int GetSecondByIndex(ServerType server, int index) {
    return valueAt(GetSecondVec(server), index);
}

// A result of 0 does not prove a bad index, as the general list itself holds 0 at index 3.
int GetSecondCountByIndex(ServerType server, int index) {
    return valueAt(GetSecondCountVec(server), index);
}

const PlayTimeInfo* GetPlayTimeInfoByIndex(ServerType server, int index) {
    return elementAt(GetPlayTimeInfoVec(server), index);
}

int DefaultPlayTimeInfoIndx(ServerType server) {
    return listsOf(server).defaultPreset;
}

} // namespace PlaySettingInfo
