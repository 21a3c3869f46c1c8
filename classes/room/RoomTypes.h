#pragma once

#include <cstdint>

/// Who lost the connection.
enum class RoomDisconnectPopupType : std::int32_t { Own = 0, Opponent = 1, WatchedPlayer = 2 };
