/*
 * Turns a stream of group records into a map keyed by group id.
 */
#include "platform_common/records/MyosuRecords.h"

#include "platform_common/RecordReader.h"

std::map<int32_t, USER_MYOSU_GROUP_INFO> readMyosuProgress(std::string_view infoStream) {
    std::map<int32_t, USER_MYOSU_GROUP_INFO> progress;
    for (const auto& group : readRecords<USER_MYOSU_GROUP_INFO>(infoStream)) {
        // The braces copy the id out of the packed record, so the map never refers to a possibly
        // misaligned field.
        progress.try_emplace(int32_t{group.groupId}, group);
    }
    return progress;
}
