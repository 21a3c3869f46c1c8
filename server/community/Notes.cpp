#include "server/community/Notes.h"

#include "platform_common/SerializeBuffer.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/shop/Benefits.h"

#include <set>

namespace server {
namespace {

// AUTOINCREMENT: the client orders notes by their ids. The sender's names stay when the sender's account goes.
constexpr const char* kNoteTable = R"(
    CREATE TABLE IF NOT EXISTS notes (
        id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        box INTEGER NOT NULL, sender_id TEXT NOT NULL, sender_nickname TEXT NOT NULL, title TEXT NOT NULL,
        text TEXT NOT NULL, sent INTEGER NOT NULL, flags INTEGER NOT NULL DEFAULT 0);
    CREATE INDEX IF NOT EXISTS notes_of_account ON notes (account);
    CREATE INDEX IF NOT EXISTS notes_by_sender ON notes (sender_id, sent))";

constexpr char kHouseName[] = "Practice";
constexpr int kMostNamesSought = 100;
/// From one sender to one player. With more, a few senders could push out what all others wrote.
constexpr int kMostUnreadNotes = 20;

/// A text from the wire, cut to what a note's field holds.
template <class Field>
std::string fittedTo(const Field&, std::string_view wire) {
    Field field;
    field.set(readText(wire));
    return field.utf8();
}

} // namespace

Notes::Notes(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()), m_buddies(server.service<Buddies>()) {
    m_store.define(kNoteTable);
    server.on<REQ_CM_NOTE_LIST>([this](Account& player, const auto&) { sendList(player); });
    server.on(this, &Notes::findUsers, From::Members);
    server.on(this, &Notes::send, From::Members);
    server.on(this, &Notes::modify, From::Members);
    server.on(this, &Notes::flag, From::Members);
    // Unasked, for the lobby's mark.
    server.service<SignIn>().signedIn.subscribe([this](Account& player) { sendList(player); });
}

std::vector<NoteData> Notes::notesOf(const Account& player, int64_t firstId) {
    std::vector<NoteData> notes;
    Store::Statement rows(m_store,
                          "SELECT id, box, sent, flags, sender_id, sender_nickname, title, text FROM notes "
                          "WHERE account = ? AND id >= ?",
                          player.key, firstId);
    while (rows.step()) {
        NoteData& note = notes.emplace_back();
        rows.read(note.id, note.box, note.time, note.flags);
        note.senderId.set(rows.next<std::string>());
        note.senderNickname.set(rows.next<std::string>());
        note.title.set(rows.next<std::string>());
        note.text.set(rows.next<std::string>());
    }
    return notes;
}

void Notes::sendList(const Account& player) {
    const std::vector<NoteData> notes = notesOf(player);
    const auto count = static_cast<int32_t>(notes.size());
    SerializeBuffer stream;
    stream.PushData(sizeof count, &count);
    for (const NoteData& note : notes)
        SetNoteDataStream(stream, note);
    RES_CM_NOTE_LIST list;
    list.set_note_stream_size(stream.StreamSize());
    list.set_note_stream_data(std::string(stream.GetDataStream()));
    player.send(list);
}

void Notes::deliver(const Account& player, eCommunityNoteType box, const Account* sender, const std::string& title,
                    const std::string& text) {
    const int64_t id = m_store.insert("INSERT INTO notes (account, box, sender_id, sender_nickname, title, text, "
                                      "sent) VALUES (?, ?, ?, ?, ?, ?, ?)",
                                      player.key, box, sender ? sender->id : "",
                                      sender ? sender->nickname : kHouseName, title, text, epochSeconds());
    m_store.run("DELETE FROM notes WHERE id IN (SELECT id FROM notes WHERE account = ? AND box = ? ORDER BY id "
                "DESC LIMIT -1 OFFSET ?)",
                player.key, box, kMostNotesInABox);
    SerializeBuffer stream;
    SetNoteDataStream(stream, notesOf(player, id).at(0));
    MSG_CM_SEND_NOTE_TO_CLIENT news;
    news.set_note_stream_size(stream.StreamSize());
    news.set_note_stream_data(std::string(stream.GetDataStream()));
    m_store.afterCommit([&player, news] { player.send(news); });
}

void Notes::findUsers(Account& player, const MSG_CM_NOTE_FIND_USER& request) {
    auto users = readRecords<COMMUNITY_USER_BASE_INFO>(request.find_user_array(),
                                                       std::min(request.find_user_count(), kMostNamesSought));
    for (COMMUNITY_USER_BASE_INFO& user : users) {
        const UserName asTyped = user.nickname; // by which the client knows it again
        const Account* found = m_accounts.byNickname(asTyped.utf8());
        user = found && !found->isGuest() ? m_buddies.describe(*found) : COMMUNITY_USER_DETAIL_INFO{};
        user.nickname = asTyped;
    }
    MSG_CM_NOTE_FIND_USER answer;
    answer.set_find_user_count(std::ssize(users));
    answer.set_find_user_array(recordBytes(users));
    player.send(answer);
}

bool Notes::hasUnreadEnough(const Account& player, const Account& sender) {
    return m_store.value("SELECT count(*) FROM notes WHERE account = ? AND sender_id = ? AND flags & ? = 0",
                         player.key, sender.id, eCommunityNoteEtcFlag::Read) >= kMostUnreadNotes;
}

int64_t Notes::sentToday(const Account& player) {
    return *m_store.value("SELECT count(*) FROM notes WHERE sender_id = ? AND sent > ?", player.id,
                          epochSeconds() - kSecondsPerDay);
}

void Notes::send(Account& player, const REQ_CM_SEND_NOTE& request) {
    const auto named = readRecords<COMMUNITY_USER_BASE_INFO>(request.recv_user_array(), request.recv_user_count());
    const std::string title = fittedTo(NoteData().title, request.title_data());
    const std::string text = fittedTo(NoteData().text, request.note_data());
    if (std::ssize(named) > m_buddies.describe(player).noteRecipientLimit())
        return Buddies::refuse(player, eCommunityError::TooManyRecipients);
    std::set<const Account*> recipients;
    std::vector<COMMUNITY_USER_BASE_INFO> refusing;
    for (const COMMUNITY_USER_BASE_INFO& user : named) {
        const Account* other = m_accounts.byCode(user.userCode.utf8());
        if (other && m_buddies.reaches(player, *other) && m_buddies.takesNotes(*other) &&
            !hasUnreadEnough(*other, player))
            recipients.insert(other);
        else
            refusing.push_back(user);
    }
    if (recipients.empty() || text.empty())
        return Buddies::refuse(player, eCommunityError::NoteRefused);
    if (sentToday(player) + std::ssize(recipients) > benefitsOf(player.premiumCode).noteAllowance)
        return Buddies::refuse(player, eCommunityError::NoteFailed);

    m_store.transaction([&] {
        for (const Account* other : recipients) {
            if (!other->isHouse())
                deliver(*other, eCommunityNoteType::Normal, &player, title, text);
            else if (m_buddies.reaches(*other, player) && m_buddies.takesNotes(player))
                deliver(player, eCommunityNoteType::Normal, other, "Thank you",
                        "I am a computer, and better at Go than at letters. Invite me to a game!");
        }
    });
    player.send(RES_CM_SEND_NOTE());
    if (!refusing.empty())
        Buddies::refuse(player, eCommunityError::NoteRefused, refusing);
}

void Notes::modify(Account& player, const REQ_CM_NOTE_MODIFY& request) {
    const bool keeps = eCommunityModifyNote{request.modify_type()} == eCommunityModifyNote::Save;
    const auto ids =
        readRecords<int64_t>(request.note_unique_no_array(), std::min(request.note_count(), kMostNotesInABox));
    const bool done = m_store.transaction([&] {
        for (const int64_t id : ids) {
            if (keeps)
                m_store.run("UPDATE notes SET box = ? WHERE account = ? AND id = ?", eCommunityNoteType::Permanent,
                            player.key, id);
            else
                m_store.run("DELETE FROM notes WHERE account = ? AND id = ?", player.key, id);
        }
        return m_store.value("SELECT count(*) FROM notes WHERE account = ? AND box = ?", player.key,
                             eCommunityNoteType::Permanent) <= kMostNotesInABox;
    });
    if (!done)
        return Buddies::refuse(player, eCommunityError::KeptNotesFull);
    RES_CM_NOTE_MODIFY answer;
    answer.set_modify_type(request.modify_type());
    answer.set_note_type(request.note_type());
    answer.set_note_count(std::ssize(ids));
    answer.set_note_unique_no_array(recordBytes(ids));
    player.send(answer);
}

void Notes::flag(Account& player, const REQ_CM_UPDATE_NOTE_ETC_FLAG& request) {
    m_store.run("UPDATE notes SET flags = flags | ? WHERE account = ? AND id = ?", request.etc_flag(), player.key,
                request.note_unique());
}

} // namespace server
