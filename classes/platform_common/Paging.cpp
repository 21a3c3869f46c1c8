#include "platform_common/Paging.h"

namespace {

constexpr int kLobbyPageSize = 400;
constexpr int kRoomUserPageSize = 330;
constexpr int kMorePages = 0;
constexpr int kLastPage = 1;

} // namespace

std::optional<PageRequest> nextPage(std::span<const SMALLUSERINFO> page, int endFlag) {
    // A page begins with the last record of the one before, so a single record is nothing new.
    if (endFlag != kMorePages || page.size() <= 1)
        return std::nullopt;
    return PageRequest{page.back().userNum, kLobbyPageSize};
}

std::optional<PageRequest> nextPage(std::span<const ROOM_MOD_INFO> page, int endFlag) {
    if (endFlag == kLastPage || page.empty())
        return std::nullopt;
    return PageRequest{page.back().roomNum, kLobbyPageSize};
}

std::optional<PageRequest> nextPage(std::span<const RoomUserEntry> page, int endFlag) {
    if (endFlag == kLastPage || page.empty() || !isRoomUserIndex(page.back().index))
        return std::nullopt;
    return PageRequest{page.back().index, kRoomUserPageSize};
}
