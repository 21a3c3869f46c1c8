#include "server/games/Rooms.h"

#include "platform_common/ListModification.h"
#include "platform_common/RoomCodes.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Channels.h"
#include "server/accounts/SignIn.h"

namespace server {
namespace {

/// Clients keep the numbers from 10,000 on for boards of their own.
constexpr int kHighestRoomNumber = 9999;
constexpr int kFirstWatcherSlot = 2;

void refuseEntry(const Account& player, EntryRefusal code) {
    RES_SV_ENTERROOM_REFUSE refusal;
    refusal.set_code(code);
    player.send(refusal);
}

int slotFor(const Room& room, const Account& user) {
    if (room.seatOf(user) >= 0)
        return room.seatOf(user);
    int slot = kFirstWatcherSlot;
    while (room.users.contains(slot))
        ++slot;
    return slot;
}

Frame userChange(const Room& room, eListModAction action, const RoomUserEntry& entry) {
    const ROOMUSERMODINFO change{action, std::bitset<64>().set(), entry.index, entry.user};
    MSG_SV_MODIFYUSERROOM news;
    news.set_room_num(room.number);
    news.set_rumi_data(modificationBytes(std::vector{change}));
    news.set_total_size(static_cast<int>(news.rumi_data().size()));
    return news;
}

/// Only the players need to know of each other.
void tell(const Room& room, eListModAction action, const RoomUserEntry& entry) {
    if (entry.index < kFirstWatcherSlot)
        room.send(userChange(room, action, entry));
    else
        room.mention(userChange(room, action, entry));
}

template <class Message>
Message about(const Room& room) {
    Message message;
    message.set_room_num(room.number);
    return message;
}

} // namespace

Rooms::Rooms(Server& server) : m_accounts(server.service<Accounts>()) {
    server.on(this, &Rooms::enter);
    server.on(this, &Rooms::listUsers);
    server.on(this, &Rooms::leave);
    SignIn& signIn = server.service<SignIn>();
    signIn.seekingPlace.subscribe(
        [this](const Account& player, bool& hasPlace) { hasPlace |= gameRoomOf(player) != nullptr; });
    signIn.signedIn.subscribe([this](Account& player) { nameUnfinishedGame(player); });
    signIn.signedOut.subscribe([this](Account& player) { remove(player); });
    server.service<Channels>().leavingGroup.subscribe(
        [this](const Account& player, bool& isHeld) { isHeld |= roomOf(player) || gameRoomOf(player); });
    // Not at once, as whatever made a room idle may still be at work in it.
    server.turnEnded.subscribe([this] { closeIdleRooms(); });
}

Room& Rooms::open(Account& owner, Account& opponent) {
    do
        m_lastNumber = m_lastNumber % kHighestRoomNumber + 1;
    while (m_rooms.contains(m_lastNumber));

    Room& room = m_rooms[m_lastNumber];
    room.number = static_cast<uint16_t>(m_lastNumber);
    room.seats = {&owner, &opponent};
    room.users = {{0, &owner}, {1, &opponent}};
    changed();
    return room;
}

Room* Rooms::find(int number) {
    const auto found = m_rooms.find(number);
    return found != m_rooms.end() ? &found->second : nullptr;
}

Room* Rooms::roomOf(const Account& account) {
    for (auto& [number, room] : m_rooms) {
        if (room.holds(account))
            return &room;
    }
    return nullptr;
}

Room* Rooms::gameRoomOf(const Account& account) {
    for (auto& [number, room] : m_rooms) {
        if (room.seatOf(account) >= 0 && room.isPlaying())
            return &room;
    }
    return nullptr;
}

bool Rooms::isAnybodyPlaying() const {
    return std::ranges::any_of(m_rooms, [](const auto& entry) {
        const Room& room = entry.second;
        return room.isPlaying() && !std::ranges::all_of(room.seats, &Account::isHouse);
    });
}

void Rooms::enter(Account& player, const REQ_SV_ENTERROOM& request) {
    Room* room = find(request.room_num());
    const Room* own = gameRoomOf(player);
    if (!room)
        return refuseEntry(player, kRoomGone);
    if (own && own != room)
        return refuseEntry(player, kRoomWhilePlaying);
    if (!room->holds(player)) {
        const int slot = slotFor(*room, player);
        if (!isRoomUserIndex(slot))
            return refuseEntry(player, kRoomFull);
        remove(player);
        add(*room, player, slot);
    }
    RES_SV_ENTERROOM_ACCEPT acceptance;
    acceptance.set_ri(recordBytes(room->record()));
    acceptance.set_identify(wireText(room->gameIdentity()));
    player.send(acceptance);
}

// A client asks for this once it has made its room, and only from then on can it take a board. All the users that
// a room can have fit one frame.
void Rooms::listUsers(Account& player, const REQ_SV_ALLROOMUSERINFO& request) {
    Room* room = roomOf(player);
    if (!room || room->number != request.room_num())
        return;
    std::vector<RoomUserEntry> entries;
    for (auto user = room->users.upper_bound(request.start_num()); user != room->users.end(); ++user)
        entries.push_back(entryOf(user->first, *user->second));
    auto page = about<RES_SV_ALLROOMUSERINFO>(*room);
    page.set_total_num(static_cast<int>(entries.size()));
    page.set_array_rui(recordBytes(entries));
    page.set_end_flag(1);

    player.send(about<RES_SV_ALLROOMUSERINFO_START>(*room));
    player.send(page);
    player.send(about<RES_SV_ALLROOMUSERINFO_END>(*room));
    // Whoever has seen the last user knows them all, and wants only what comes with the list.
    (entries.empty() ? lookedAgain : entered)(*room, player);
}

// Leaving a room that the player is not in, as after a restart of the server, succeeds too.
void Rooms::leave(Account& player, const REQ_SV_OUTROOM& request) {
    if (Room* room = roomOf(player); room && room->number == request.room_num()) {
        leaving(*room, player);
        remove(player);
    }
    RES_SV_OUTROOM answer;
    answer.set_room_num(request.room_num());
    player.send(answer);
}

// A client asks for this after each sign-in. Told at once, it is back at the board a round trip earlier.
void Rooms::nameUnfinishedGame(const Account& player) {
    RES_SV_LASTABORT_DAEGUK answer;
    answer.set_room_pwd(wireText(""));
    answer.set_opp_nickname(wireText(""));
    if (const Room* room = gameRoomOf(player)) {
        const Account& opponent = *room->opponentOf(player);
        answer.set_is_exist(true);
        answer.set_group_num(player.channel.group);
        answer.set_channel_num(player.channel.number);
        answer.set_room_num(room->number);
        answer.set_opp_nickname(wireText(opponent.nickname));
        answer.set_opp_rank(opponent.rank);
        answer.set_play_type(static_cast<int>(room->terms.kind));
    }
    player.send(answer);
}

void Rooms::add(Room& room, Account& user, int slot) {
    tell(room, eListModAction::Add, entryOf(slot, user));
    room.users[slot] = &user;
    changed();
}

void Rooms::remove(Account& user) {
    Room* room = roomOf(user);
    if (!room)
        return;
    const auto place = std::ranges::find_if(room->users, [&](const auto& entry) { return entry.second == &user; });
    const RoomUserEntry entry = entryOf(place->first, user);
    room->users.erase(place);
    tell(*room, eListModAction::Delete, entry);
    left(*room, user);
    changed();
}

void Rooms::closeIdleRooms() {
    for (auto next = m_rooms.begin(); next != m_rooms.end();) {
        Room& room = (next++)->second;
        if (room.isPermanent || room.isPlaying() || room.isFollowed())
            continue;
        closing(room);
        m_rooms.erase(int{room.number});
        changed();
    }
}

RoomUserEntry Rooms::entryOf(int slot, const Account& user) const {
    // A room's record of a user is the start of the profile.
    return {slot, readRecord<ROOMUSERINFO_C>(recordBytes(m_accounts.profile(user))).value()};
}

} // namespace server
