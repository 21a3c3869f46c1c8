#pragma once

#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Catalogue;
class Items;

/// The mail box, in which rewards and bought goods wait until the player receives them.
class Mail {
public:
    explicit Mail(Server& server);

    /// A reward of the catalogue. Without a number of days it waits for ever.
    void send(const Account& player, int rewardId, std::optional<int> keptDays = {});
    /// The rewards that wait.
    std::vector<int> rewardsOf(const Account& player) const;

private:
    struct Letter {
        int64_t id;
        int rewardId;
        int64_t sent;
        int64_t expires; ///< 0: never
    };

    std::vector<Letter> lettersOf(const Account& player) const;
    void read(Account& player, const PROTO_REQ_READ_MAIL& request);
    void sendList(const Account& player) const;

    Store& m_store;
    const Catalogue& m_catalogue;
    Items& m_items;
};

} // namespace server
