/*
 * Keeps each player's friends and blocked players in one table and the refusal of notes in
 * another, and answers the client's requests to list, add, remove and configure. The tables are
 * read afresh each time, so there is no copy in memory to keep in step. The list and the answer to
 * an addition are built from the same entry, which adds the online state to the account's profile.
 * Signing in also uses the stored data: the admission is told whether notes are accepted, and the
 * list follows.
 */
#include "server/community/Buddies.h"

#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"

namespace server {
namespace {

// The pair is unique whatever its type, so a player can be on somebody's friend list or blocked
// list but not on both. A row in refusing_notes means refusal, so accounts without one accept
// notes. The index on `listed` lets SQLite find the rows to delete when a listed account goes.
constexpr const char* kBuddyTables = R"(
    CREATE TABLE IF NOT EXISTS buddies (
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        listed INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        type INTEGER NOT NULL, UNIQUE (account, listed));
    CREATE INDEX IF NOT EXISTS buddies_by_listed ON buddies (listed);
    CREATE TABLE IF NOT EXISTS refusing_notes (account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE))";

/// What follows the sender's own record in a packed request.
std::string_view afterSender(const Frame& frame) {
    // The minimum keeps substr from throwing on a body shorter than the record; the result is then
    // empty and the callers' own checks reject it. The view points into the frame and must not
    // outlive it.
    return std::string_view(frame.body)
        .substr(std::min(frame.body.size(), sizeof(COMMUNITY_GAME_SERVER_USER_INFO)));
}

} // namespace

Buddies::Buddies(Server& server) : m_store(server.store()), m_accounts(server.service<Accounts>()) {
    m_store.define(kBuddyTables);
    server.on<REQ_CM_FRIEND_LIST_TO_GAMESERVER>([this](Account& player, const auto&) { sendList(player); });
    server.onFrame(MsgId::CM_REQ_ADD_BUDDY, std::bind_front(&Buddies::add, this), From::Members);
    server.on(this, &Buddies::remove, From::Members);
    server.onFrame(MsgId::CM_UPDATE_CONFIG, std::bind_front(&Buddies::configure, this), From::Members);

    SignIn& signIn = server.service<SignIn>();
    signIn.admitting.subscribe(
        [this](Account& player, Admission& admission) { admission.receivesNotes = takesNotes(player); });
    // Unasked, since the client ignores blocked players only once it has the list.
    signIn.signedIn.subscribe([this](Account& player) { sendList(player); });
}

bool Buddies::takesNotes(const Account& player) {
    return !m_store.value("SELECT 1 FROM refusing_notes WHERE account = ?", player.key);
}

bool Buddies::reaches(const Account& sender, const Account& player) {
    // It is the receiver's list that is searched. If A has blocked B, B does not reach A, but A
    // still reaches B unless B has blocked A as well.
    return !player.isGuest() && &player != &sender &&
           !m_store.value("SELECT 1 FROM buddies WHERE account = ? AND listed = ? AND type = ?", player.key,
                          sender.key, eCommunityBuddyType::Blocked);
}

COMMUNITY_USER_DETAIL_INFO Buddies::describe(const Account& account) const {
    return {COMMUNITY_GAME_SERVER_USER_INFO::from(m_accounts.profile(account)), 0, 0};
}

void Buddies::refuse(const Account& player, eCommunityError error,
                     const std::vector<COMMUNITY_USER_BASE_INFO>& users) {
    MSG_CM_ERROR_TO_CLIENT refusal;
    refusal.set_user_num(player.userNum);
    refusal.set_unique_value(wireText(player.code));
    refusal.set_error(static_cast<int>(error));
    // The size is taken from the bytes just set, so it counts bytes and not users.
    if (!users.empty()) {
        refusal.set_etc_data(recordBytes(users));
        refusal.set_etc_data_size(std::ssize(refusal.etc_data()));
    }
    player.send(refusal);
}

COMMUNITY_BUDDY_INFO Buddies::entry(const Account& listed, eCommunityBuddyType type) const {
    // Starts zeroed, so somebody offline keeps zeros for state, group and location.
    COMMUNITY_BUDDY_INFO buddy{};
    static_cast<COMMUNITY_USER_DETAIL_INFO&>(buddy) = describe(listed);
    buddy.buddyType = type;
    if (listed.isOnline()) {
        buddy.onlineState = COMMUNITY_BUDDY_INFO::kInChannel;
        buddy.group = listed.channel.group;
        buddy.location = listed.channel.group > 0;
    }
    return buddy;
}

void Buddies::sendList(const Account& player) {
    std::vector<COMMUNITY_BUDDY_INFO> entries;
    // Row order is the order in which the entries were added.
    for (const auto& [key, type] : m_store.rows<int64_t, eCommunityBuddyType>(
             "SELECT listed, type FROM buddies WHERE account = ? ORDER BY rowid", player.key)) {
        // An account that cannot be found is passed over, and the count sent is that of the
        // entries built, not of the rows read.
        if (const Account* listed = m_accounts.byKey(key))
            entries.push_back(entry(*listed, type));
    }
    RES_CM_FRIEND_LIST list;
    list.set_buddy_count(std::ssize(entries));
    list.set_buddy_array(recordBytes(entries));
    player.send(list);
}

void Buddies::add(Account& player, const Frame& frame) {
    // The length of the id, the id, and the list.
    const std::string_view body = afterSender(frame);
    // A body too short for the length reads as 0 and then fails the size check.
    const size_t idBytes = readRecord<uint16_t>(body).value_or(0);
    // The size must match exactly, which is what makes the substr calls and the dereferenced
    // record below valid. A malformed request gets no answer.
    if (body.size() != sizeof(uint16_t) + idBytes + sizeof(eCommunityBuddyType))
        return;
    const Account* listed = m_accounts.byId(utf8Text(body.substr(sizeof(uint16_t), idBytes)));
    const auto type = *readRecord<eCommunityBuddyType>(body.substr(sizeof(uint16_t) + idBytes));

    // The type comes straight from the request and may hold any number, so just these two are let
    // through to the table.
    const bool knownList = type == eCommunityBuddyType::Friend || type == eCommunityBuddyType::Blocked;
    if (!knownList || !listed || listed == &player || listed->isGuest())
        return refuse(player, eCommunityError::CannotAdd);
    // Each type has its own limit. The count is taken before the insertion, so the list can reach
    // kLongestList but not pass it. A full list is reported even if the player is already on it.
    if (m_store.value("SELECT count(*) FROM buddies WHERE account = ? AND type = ?", player.key, type) >=
        kLongestList)
        return refuse(player, eCommunityError::ListFull);
    // No row is changed when the pair exists, even with the other type: a friend has to be removed
    // before being blocked.
    if (m_store.run("INSERT OR IGNORE INTO buddies (account, listed, type) VALUES (?, ?, ?)", player.key,
                    listed->key, type) == 0)
        return refuse(player, eCommunityError::AlreadyListed);
    player.send(Frame(MsgId::CM_ADD_BUDDY_SUCCESS, recordBytes<COMMUNITY_GAME_SERVER_USER_INFO>(describe(player)) +
                                                       recordBytes(entry(*listed, type))));
}

void Buddies::remove(Account& player, const REQ_CM_REMOVE_BUDDY& request) {
    // One whose account is gone has left the list already, and the client should follow.
    if (const Account* listed = m_accounts.byCode(utf8Text(request.buddy_unique())))
        m_store.run("DELETE FROM buddies WHERE account = ? AND listed = ?", player.key, listed->key);
    // Sent whether or not a row was deleted, with the code just as the client gave it.
    RES_CM_REMOVE_BUDDY answer;
    answer.set_buddy_unique(request.buddy_unique());
    player.send(answer);
}

void Buddies::configure(Account& player, const Frame& frame) {
    // The members follow the layout of the request; valueSize is there to put isOn in its place.
    struct Switch {
        eCommunityConfigType way;
        int32_t valueSize;
        int32_t isOn;
    };
    // A body too short for the switch gives no value and changes nothing. Turning notes on deletes
    // the row and turning them off writes it, and repeating either has no further effect.
    const auto flipped = readRecord<Switch>(afterSender(frame));
    // The chat switch belongs to the device, which refuses by itself.
    if (flipped && flipped->way == eCommunityConfigType::ReceiveNotes)
        m_store.run(flipped->isOn ? "DELETE FROM refusing_notes WHERE account = ?"
                                  : "REPLACE INTO refusing_notes (account) VALUES (?)",
                    player.key);
}

} // namespace server
