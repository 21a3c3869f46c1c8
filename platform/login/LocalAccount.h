#pragma once

#include <cstdint>
#include <string>

/// The one account behind the login SDK, kept in "account.ini" in the player's folder. A file that is missing or
/// broken is an account that has not signed in yet.
struct LocalAccount {
    static LocalAccount load();
    /// False, with a line in the log, when the file cannot be written.
    bool save() const;

    /// What players may show to each other: the token's first half.
    std::string playerId() const { return token.substr(0, (token.size() + 1) / 2); }

    /// The secret that opens the account. Letters and digits; empty before the first sign-in. In the file it is
    /// "player_id", as older copies of the game know it.
    std::string token;
    /// The login channel that signs in by itself; empty when there is none.
    std::string channel = {};
    bool allowsPush = false;
    bool allowsAdvertisingPush = false;
    bool allowsPushAtNight = false;
    /// From this second since 1970 on the account is gone; 0 unless its deletion was asked for.
    std::int64_t deletionTime = 0;
};

/// Whether a text may be a token or a channel's name: 1 to 32 letters and digits.
bool isAccountName(const std::string& text);
