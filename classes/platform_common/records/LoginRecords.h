#pragma once

// From the master server's answer to the entry into a channel.

#include "platform_common/records/SystemTime.h"
#include "platform_common/records/UserName.h"

#include <cstdint>
#include <string_view>

#pragma pack(push, 1)

/// The place that the master server reserved; the client hands it to the game server when it signs in.
struct LoginTicket {
    int32_t seq_no;
    int16_t group_no;
    int16_t chan_no;
    int16_t server_num;
    int16_t local_channel_no;
};
static_assert(sizeof(LoginTicket) == 12);

/// The game server to connect to.
struct Ms_DestServerInfo {
    uint8_t unread0[40];
    FixedUtf16<128> address;
    int32_t port;
    LoginTicket ticket;
};
static_assert(sizeof(Ms_DestServerInfo) == 312);

struct ASK_LOGININFO {
    UserName id;
    FixedUtf16<64> password;
    int32_t pushOut;
    uint16_t siteNo;
    uint8_t alwaysOne;
    uint8_t unread175;
    LoginTicket ticket;
    uint8_t unread188[64];

    static ASK_LOGININFO signIn(std::u16string_view id, std::u16string_view password,
                                const Ms_DestServerInfo& server);
    /// Asks the server to end the account's other connection.
    static ASK_LOGININFO pushOutOtherConnection(std::u16string_view id);
};
static_assert(sizeof(ASK_LOGININFO) == 252);

struct ASK_LOGININFO_MOBILE {
    uint8_t unread0[76];
    uint16_t siteNo;
    LoginTicket ticket;

    static ASK_LOGININFO_MOBILE signIn(int loginKind, const Ms_DestServerInfo& server);
};
static_assert(sizeof(ASK_LOGININFO_MOBILE) == 90);

/// The start of the answer to an accepted sign-in.
struct LOGININFO {
    uint8_t unread0[32];
    int16_t group; ///< 8 is the speed server, 9 the rating server
    int16_t channel;
    uint8_t unread36[84];
    int32_t receivesNotes;
};
static_assert(sizeof(LOGININFO) == 124);

/// The start of the answer to a channel entry.
struct ENTERCHANINFO {
    static constexpr int32_t kEntered = 0;
    static constexpr int32_t kInRoom = -8;
    static constexpr int32_t kNoSuchChannel = -14;

    int32_t result; ///< A refusal is below 0.

    /// The string-table key of the refusal's text; null when the channel was entered.
    const char* errorTextKey() const;
};
static_assert(sizeof(ENTERCHANINFO) == 4);

/// The pass for a move to another channel's server, shown there unchanged.
struct CONNECT_MOVECHANINFO {
    uint8_t unread0[40];
    uint16_t userNum; ///< the player's number on the new server
    uint8_t unread42[6];
};
static_assert(sizeof(CONNECT_MOVECHANINFO) == 48);

/// The start of what a game server tells about itself.
struct SERVERINFO {
    uint8_t unread0[4];
    tagSYSTEMTIME now;
};
static_assert(sizeof(SERVERINFO) == 20);

#pragma pack(pop)
