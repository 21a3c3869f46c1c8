#pragma once

#include "platform_common/AISettings.h"
#include "platform_common/PCTime.h"

#include <optional>
#include <string>
#include <string_view>

/// A game against the AI as the server keeps it. Its text looks like SGF, but counts rows from the bottom, has the
/// handicap stones as black's first moves, may be strewn with at signs, and names the player's colour and the level
/// in its game comment: "b,5".
struct SavedAIGame {
    /// A game is taken up again unasked for this long, and not at all after a day.
    static constexpr int kFreshSeconds = 300;
    static constexpr int64_t kKeptSeconds = kSecondsPerDay;

    AISettings settings = {};
    std::string sgf; ///< The same game as a proper record.

    /// Nothing for a text that is malformed or is no such game.
    static std::optional<SavedAIGame> read(std::string_view text);
};
