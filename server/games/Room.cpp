/*
 * Answers who is in a room and who has its seats, passes frames on to its users, and describes it
 * in the records that clients get. Seats and users are kept apart: a player who is away still has
 * the seat but gets nothing that is sent here. Both records start from one template and then add
 * their own fields.
 */
#include "server/games/Room.h"

#include "server/core/Wire.h"

#include <algorithm>
#include <ranges>

namespace server {
namespace {

/// What the room's two records have in common.
template <class Record>
Record recordOf(const Room& room) {
    Record record{};
    record.roomNum = room.number;
    record.gameKind = static_cast<uint8_t>(room.terms.kind);
    record.userCount = static_cast<uint16_t>(room.users.size());
    // A finished game stays in the room, so after the first one the state goes between Playing and
    // Ended and does not return to Waiting.
    record.state = !room.game ? RoomState::Waiting : room.isPlaying() ? RoomState::Playing : RoomState::Ended;
    record.bettingRoom = room.billing.takesBets();
    record.isLiveMatch = room.billing.isLiveMatch;
    record.matchKind = static_cast<uint8_t>(room.billing.matchKind);
    return record;
}

} // namespace

bool Room::holds(const Account& account) const {
    return std::ranges::any_of(users, [&](const auto& user) { return user.second == &account; });
}

bool Room::hasPeople() const {
    return std::ranges::any_of(users, [](const auto& user) { return !user.second->isHouse(); });
}

int Room::seatOf(const Account& account) const {
    return seats[0] == &account ? 0 : seats[1] == &account ? 1 : -1;
}

// The seat is checked first, because -1 would otherwise turn into index 2, past the two seats.
Account* Room::opponentOf(const Account& account) const {
    return seatOf(account) < 0 ? nullptr : seats[1 - seatOf(account)];
}

void Room::send(const Frame& frame, const Account* except) const {
    for (const auto& [slot, user] : users) {
        if (user != except)
            user->send(frame);
    }
}

// The frame is completed once and then shared by all the users.
void Room::send(const google::protobuf::Message& message) const {
    send(completeFrame(message));
}

void Room::mention(const Frame& news) const {
    for (const auto& [slot, user] : users)
        user->mention(news);
}

// The start time tells apart games played in the same room; before the first game, room 12 gives
// "12-0".
std::string Room::gameIdentity() const {
    return std::to_string(number) + "-" + std::to_string(game ? game->startTime() : 0);
}

ROOMINFO Room::record() const {
    auto record = recordOf<ROOMINFO>(*this);
    record.ownerId.set(Utf8View(seats[0]->id));
    record.ownerNickname.set(Utf8View(seats[0]->nickname));
    record.bettingOption = static_cast<uint8_t>(billing.section);
    record.stake = static_cast<int32_t>(terms.stake);
    record.forbidsEstimates = terms.forbidsEstimates;
    record.komiIndex = static_cast<uint8_t>(terms.komiIndex);
    record.boardLineIndex = static_cast<uint8_t>(terms.linesIndex());
    return record;
}

ROOM_MOD_INFO Room::listRow() const {
    auto row = recordOf<ROOM_MOD_INFO>(*this);
    if (terms.isForRating()) // also one for money; the lists leave them out
        row.gameKind = static_cast<uint8_t>(GameKind::Rating);
    row.title.set(Utf8View(billing.title));
    for (const int place : {0, 1}) {
        // With a game the first place is Black's, whichever seat that player has; before one it is
        // the owner's.
        const Account& player = game ? game->player(place == 0 ? STONE_BLACK : STONE_WHITE) : *seats[place];
        row.playerId[place].set(Utf8View(player.id));
        row.playerNickname[place].set(Utf8View(player.nickname));
        row.playerRank[place] = static_cast<uint8_t>(player.rank);
        row.nation[place] = static_cast<uint8_t>(player.nation);
    }
    return row;
}

} // namespace server
