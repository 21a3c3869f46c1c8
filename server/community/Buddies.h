#pragma once

#include "platform_common/records/CommunityRecords.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;

/// Each member's friends and blocked players, and whether the member takes notes.
class Buddies {
public:
    static constexpr int kLongestList = 100;

    explicit Buddies(Server& server);

    /// Whether that is another player, and no guest, who has not blocked the sender.
    bool reaches(const Account& sender, const Account& player);
    bool takesNotes(const Account& player);
    /// The account as the community's records name it.
    COMMUNITY_USER_DETAIL_INFO describe(const Account& account) const;
    /// `users` are whom it is about, if that needs saying.
    static void refuse(const Account& player, eCommunityError error,
                       const std::vector<COMMUNITY_USER_BASE_INFO>& users = {});

private:
    COMMUNITY_BUDDY_INFO entry(const Account& listed, eCommunityBuddyType type) const;
    void sendList(const Account& player);
    void add(Account& player, const Frame& frame);
    void remove(Account& player, const REQ_CM_REMOVE_BUDDY& request);
    void configure(Account& player, const Frame& frame);

    Store& m_store;
    Accounts& m_accounts;
};

} // namespace server
