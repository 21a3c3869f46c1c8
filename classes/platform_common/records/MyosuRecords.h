#pragma once

#include "platform_common/PCTime.h"

#include <cstdint>
#include <map>
#include <string_view>

#pragma pack(push, 1)

/// The player's progress in one group of problems.
struct USER_MYOSU_GROUP_INFO {
    int32_t groupId;
    int32_t currentStage; ///< the stages below it are cleared
    int32_t useCount;     ///< since the day changed; three uses are free
    UTCTime lastUseTime;
};
static_assert(sizeof(USER_MYOSU_GROUP_INFO) == 20);

#pragma pack(pop)

/// The progress by group id. A group that is given twice keeps its first record.
std::map<int32_t, USER_MYOSU_GROUP_INFO> readMyosuProgress(std::string_view infoStream);
