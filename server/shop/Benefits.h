#pragma once

#include "platform_common/MatchKind.h"
#include "platform_common/money/ZurivPremium.h"

#include <string>

namespace server {

/// The kind of match that a replay is offered as. The client has a limit of its own for it.
inline constexpr int kReplayMatch = kBigMatch;

/// What a player with this premium code may do and pays: limits, fees, refills. Code 0 is no premium.
const PremiumInfo& benefitsOf(int premiumCode);

/// The benefits of all codes, as the client is sent them.
std::string benefitRecords();

} // namespace server
