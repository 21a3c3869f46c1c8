#pragma once

#include "platform_common/RoomCodes.h"

/// The two kinds of game that matching and invitations are for, as the wire counts them.
enum MatchBoard : int { kMatchNineteen = 0, kMatchNine = 1 };

/// The error of a player who cannot afford a game, for MessageInterfaceManager::ShowMakeBDRuleError.
inline constexpr int kTooLittleToPlay = 1;
