#pragma once

// Rooms and challenges name their clocks by indexes into these lists. The servers have the same ones, so values
// and order are part of the protocol.

#include <cstdint>
#include <span>

/// A ready-made clock, as indexes into the three lists.
struct PlayTimeInfo {
    int32_t limitTimeIndex;
    int32_t secondIndex;
    int32_t secondCountIndex;
};

/// An unknown kind of server has empty lists, and an index that a list does not have gives 0 or null.
namespace PlaySettingInfo {

enum ServerType : int32_t { kGeneralServer, kSpeedServer, kDizozServer };

/// The main time, in seconds.
std::span<const int> GetLimitTimeVec(ServerType server);
/// The length of a byo-yomi period, in seconds.
std::span<const int> GetSecondVec(ServerType server);
/// The number of byo-yomi periods.
std::span<const int> GetSecondCountVec(ServerType server);
std::span<const PlayTimeInfo> GetPlayTimeInfoVec(ServerType server);

int GetLimitTimeByIndex(ServerType server, int index);
int GetSecondByIndex(ServerType server, int index);
int GetSecondCountByIndex(ServerType server, int index);
const PlayTimeInfo* GetPlayTimeInfoByIndex(ServerType server, int index);
int DefaultPlayTimeInfoIndx(ServerType server);

} // namespace PlaySettingInfo
