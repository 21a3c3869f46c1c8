#pragma once

// The files of the professional games were written by many hands. These make them look alike.

#include "platform_common/records/GiboRecords.h"

#include <filesystem>
#include <optional>
#include <string>

namespace server {

/// The record, with its ranks as the client reads them ("9p"). Empty when the file cannot be read.
std::string readProGame(const std::filesystem::path& file);

/// Its entry in the list, without a number; nothing for a file that is no game between two named players.
std::optional<PROGIBOLIST> describeProGame(const std::filesystem::path& file);

} // namespace server
