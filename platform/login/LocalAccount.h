#pragma once

#include <cstdint>
#include <string>

/// The one account behind the login SDK, kept in "account.ini" in the player's folder. It holds no secret. A file
/// that is missing or broken is an account that has not signed in yet.
struct LocalAccount {
    static LocalAccount load();
    /// False, with a line in the log, when the file cannot be written.
    bool save() const;

    /// Letters and digits; empty before the first sign-in.
    std::string playerId;
    /// The login channel that signs in by itself; empty when there is none.
    std::string channel = {};
    bool allowsPush = false;
    bool allowsAdvertisingPush = false;
    bool allowsPushAtNight = false;
    /// From this second since 1970 on the account is gone; 0 unless its deletion was asked for.
    std::int64_t deletionTime = 0;
};

/// Whether a text may be a player id or a channel's name: 1 to 32 letters and digits.
bool isAccountName(const std::string& text);
