#pragma once

#include "server/Frame.h"

#include <cstdint>
#include <string>
#include <vector>

namespace server {

class Session;

/// Amounts of the two currencies, both of them game money.
struct Money {
    int64_t gold = 0;
    int64_t diamonds = 0;

    bool operator==(const Money&) const = default;
};

struct Tally {
    int wins = 0;
    int losses = 0;
    int draws = 0;
};

struct Channel {
    int group = 0;
    int number = 0;

    bool operator==(const Channel&) const = default;
};

/// What the store keeps of an account, but for its money. Changed through `Accounts::update`.
struct Standing {
    std::string nickname; ///< "$" and a number until the player has chosen one. No site prefix.
    int rank = 0;         ///< As in rules/Rank.h; 0 until the player has chosen one.
    int nation = 22;      ///< People name none: this code has no flag, and allows a nickname in any script.
    Tally games = {};
    Tally gamesAtRank = {};   ///< The graded ones since the rank last changed.
    uint32_t recentWins = 0;  ///< Bit 0 is the latest of twenty games.
    uint32_t recentGames = 0; ///< A bit for each of those that there are.
    Tally ratingGames = {};   ///< Those on nine lines.
    int rating = 1500;
    int premiumCode = 0;
    int64_t premiumEnd = 0; ///< These two in epoch seconds.
    int64_t premiumNotice = 0;

    /// The games that decide on the next rank count from here.
    void startAtRank(int newRank) {
        rank = newRank;
        gamesAtRank = {};
        recentWins = recentGames = 0;
    }
};

/// A person, a guest or a house player. The object lives as long as the server, even once the account is removed,
/// so a pointer to it never dangles. Texts are UTF-8.
class Account : public Standing {
public:
    enum class Kind { Member, Guest, House };
    enum class Presence { Away, HeldBack, Online };

    int64_t key = 0; ///< For the tables of other services; never given twice.
    Kind kind = Kind::Member;
    std::string id;   ///< The user id of the wire. No site prefix.
    std::string code; ///< The user code of the wire, `user_cn`.

    Presence presence = Presence::Away; ///< House players are always online.
    uint16_t userNum = 0;               ///< Given at a sign-in. Another may get that of somebody who is away.
    Channel channel;                    ///< None for house players, who are in all of them.
    Session* session = nullptr;
    /// What was sent between two connections. The next one begins with it, unless the player never arrives.
    mutable std::vector<Frame> undelivered;

    const Money& money() const { return m_money; }
    bool isGuest() const { return kind == Kind::Guest; }
    bool isHouse() const { return kind == Kind::House; }
    bool isOnline() const { return presence == Presence::Online; }
    bool isSetUp() const { return rank != 0; }
    /// A client is there, or on its way from one connection to another.
    bool isReachable() const { return session || (isOnline() && !isHouse()); }

    /// These do nothing while no client is reachable. Required fields that are not set travel as 0 or empty.
    void send(const Frame& frame) const;
    void send(const google::protobuf::Message& message) const;
    /// For what others say and who watches: the player does not hear it while much else waits to be sent.
    void mention(const Frame& news) const;
    /// Whether others are to hear what the player says now: so much at once, and then so much in a second.
    [[nodiscard]] bool mayTalk();

private:
    friend class Accounts;
    Money m_money;
    int64_t m_goldSetAside = 0;
    double m_talkedUntil = 0;
};

} // namespace server
