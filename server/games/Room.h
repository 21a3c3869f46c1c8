#pragma once

#include "platform_common/records/RoomRecords.h"
#include "server/accounts/Account.h"
#include "server/games/Game.h"

#include <array>
#include <map>
#include <memory>

namespace server {

/// How the lobby presents a room.
struct Billing {
    /// The kind of match on which watchers may bet; 0 where they may not.
    int matchKind = 0;
    /// Its moves come from a record, not from players.
    bool isLiveMatch = false;
    std::string title = {};
    /// That of the betting, from 1.
    int section = 0;

    bool takesBets() const { return matchKind != 0; }
};

/// A board with two seats, and whoever watches. A reference to it holds until `Rooms::closing`.
class Room {
public:
    uint16_t number = 0;
    /// The owner's first. They stay theirs while they are away.
    std::array<Account*, 2> seats{};
    /// Who is here, by slot; the seats are slots 0 and 1.
    std::map<int, Account*> users;
    /// The one that is running, or the last one; null before the first.
    std::unique_ptr<Game> game;
    /// Those of that game, or of the one to come.
    Terms terms;
    Billing billing;
    /// It stays open without any people.
    bool isPermanent = false;
    /// On its game, or on the last one until they are settled. The room and that game stay as long.
    bool hasOpenBets = false;

    bool isPlaying() const { return game && !game->isOver(); }
    bool holds(const Account& account) const;
    bool hasPeople() const;
    /// Somebody watches the game, or has a stake in it.
    bool isFollowed() const { return hasPeople() || hasOpenBets; }
    /// 0 or 1; -1 for anybody else.
    int seatOf(const Account& account) const;
    /// Whoever has the other seat; null for anybody who has none.
    Account* opponentOf(const Account& account) const;

    /// To everybody who is here.
    void send(const Frame& frame, const Account* except = nullptr) const;
    void send(const google::protobuf::Message& message) const;
    /// As `Account::mention`.
    void mention(const Frame& news) const;

    /// A text that no other game has, by which clients tell their bets apart.
    std::string gameIdentity() const;
    ROOMINFO record() const;
    ROOM_MOD_INFO listRow() const;
};

} // namespace server
