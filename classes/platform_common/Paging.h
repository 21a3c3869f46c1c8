#pragma once

// The lists of users and rooms come in pages, and the client asks for each next one. An empty page ends the asking,
// whatever its end flag says.

#include "platform_common/records/RoomRecords.h"
#include "platform_common/records/UserRecords.h"

#include <optional>
#include <span>

struct PageRequest {
    int start;
    int count;
    bool operator==(const PageRequest&) const = default;
};

/// What to ask for after this page; nothing when the list is complete.
std::optional<PageRequest> nextPage(std::span<const SMALLUSERINFO> page, int endFlag);
std::optional<PageRequest> nextPage(std::span<const ROOM_MOD_INFO> page, int endFlag);
std::optional<PageRequest> nextPage(std::span<const RoomUserEntry> page, int endFlag);
