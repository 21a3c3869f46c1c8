#pragma once

#include "platform_common/NoteStream.h"
#include "server/community/Buddies.h"

namespace server {

/// The members' notes. A box keeps its newest hundred; the box of kept notes refuses more. A house player answers
/// every note. A sender has an allowance for a day.
class Notes {
public:
    explicit Notes(Server& server);

    /// Without a sender it comes from the house.
    void deliver(const Account& player, eCommunityNoteType box, const Account* sender, const std::string& title,
                 const std::string& text);

private:
    /// The player's notes from that id on.
    std::vector<NoteData> notesOf(const Account& player, int64_t firstId = 0);
    void sendList(const Account& player);
    /// The player should read that sender's notes before more of them arrive.
    bool hasUnreadEnough(const Account& player, const Account& sender);
    /// Those that their recipients still have.
    int64_t sentToday(const Account& player);
    void findUsers(Account& player, const MSG_CM_NOTE_FIND_USER& request);
    void send(Account& player, const REQ_CM_SEND_NOTE& request);
    void modify(Account& player, const REQ_CM_NOTE_MODIFY& request);
    void flag(Account& player, const REQ_CM_UPDATE_NOTE_ETC_FLAG& request);

    Store& m_store;
    Accounts& m_accounts;
    Buddies& m_buddies;
};

} // namespace server
