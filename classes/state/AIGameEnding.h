#pragma once

#include <optional>
#include <string>

/// How the player ended a game against the AI. It is kept, also over a restart of the program, until the server is
/// known to have heard of it.
struct AIGameEnding {
    std::string moves; ///< As turn data.
    bool isResigned;   ///< Else the player asked for the count.

    /// This player's; none when there is nothing to tell the server.
    static std::optional<AIGameEnding> kept();
    void keep() const;
    static void forget();
};
