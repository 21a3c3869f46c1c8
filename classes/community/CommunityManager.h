#pragma once

#include "SingletonPack.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/NoteStream.h"
#include "platform_common/records/CommunityRecords.h"

#include <cstdint>
#include <map>
#include <string_view>
#include <vector>

/// A note as the client holds it.
using ClientNoteData = NoteData;

/// The player's friends (buddies), blocked users (bad men) and notes, and the way into a one-to-one chat. Reached
/// through CommunityMgr(). Each section names the source file of its operations.
class CommunityManager : public mirel2d::Ref {
public:
    using Buddies = std::vector<COMMUNITY_BUDDY_INFO>;
    using NoteIds = std::vector<int64_t>;

    CommunityManager();
    ~CommunityManager() override;

    /// Forgets the lists and the notes, which belong to the account that was signed in.
    void ClearCommunityData();
    static COMMUNITY_GAME_SERVER_USER_INFO MakeCommunityMyUserInfo();
    /// Tells the server, which has asked, what the client holds.
    void CallBack_MyCommunityInfo() const;

    /// Most requests wait for their answer, for three to four seconds at most. Meanwhile no list, no removal and
    /// no chat is asked for.
    void BeginWait() { m_iWaitCount = 4; }
    void EndWait() { m_iWaitCount = 0; }
    bool CheckWaitMode() const { return m_iWaitCount > 0; }

    // ---- Friends and blocked users (CommunityManager.cpp); names are compared without their site prefix ----

    /// False when the request did not go out.
    bool RequestBuddyList(int receiveError);
    /// Those who are online come first.
    void CallBack_RecvBuddyList(const Buddies& listed);
    /// Empty for an unknown type.
    const Buddies& GetBuddyInfoVectorByType(eCommunityBuddyType type) const;
    /// These give null for a user who is not in that list, and else a pointer that lasts until the list changes.
    const COMMUNITY_BUDDY_INFO* FindBuddyInfoByNickName(Utf16View nickname, eCommunityBuddyType type) const;
    const COMMUNITY_BUDDY_INFO* FindBuddyInfoByNickName(Utf8View nickname, eCommunityBuddyType type) const;
    const COMMUNITY_BUDDY_INFO* FindBuddyInfoByUserCode(Utf16View userCode, eCommunityBuddyType type) const;
    bool CheckBadManByID(Utf16View id) const;

    /// Asks the player whether to add or to block the user, who must be somebody else and in neither list.
    void AddBuddy(eCommunityBuddyType type, const SMALLUSERINFO* user) const;
    void AddBuddy(eCommunityBuddyType type, const USERINFO_C* user) const;
    void RequestAddBuddy(Utf16View id, eCommunityBuddyType type) const;
    void CallBack_AddBuddyResult(const COMMUNITY_BUDDY_INFO& added);
    void RequestRemoveBuddy(const COMMUNITY_BUDDY_INFO* listed);
    void CallBack_RemoveBuddyResult(Utf16View userCode);

    // ---- Notes (CommunityNotes.cpp) ----

    /// The list is asked for once after each sign-in. False when it is still to be asked for.
    bool RequestNoteList();
    /// These two take a message's field. The first list opens the administrators' box when that has news.
    void CallBack_RecvNoteList(std::string_view stream);
    void CallBack_RecvNoteData(std::string_view stream);
    void CallBack_ModifyNoteResult(eCommunityModifyNote change, const NoteIds& ids);

    /// By id, which rises with time.
    const std::map<int64_t, ClientNoteData>& notes() const { return m_mapNoteData; }
    ClientNoteData* FindNoteData(int64_t id);
    /// Whether any note is unread; those are also counted into the map, if there is one.
    bool CheckNewNote(std::map<eCommunityNoteType, int>* unreadByBox = nullptr) const;
    /// Sets a flag that the note does not have yet, and tells the server.
    void UpdateNoteEtcFlag(ClientNoteData* note, eCommunityNoteEtcFlag flag);

    /// Keeps the notes at once, or deletes them once the player has agreed. They change with the server's answer.
    void ProcessNoteModify(eCommunityModifyNote change, eCommunityNoteType box, const NoteIds& ids);
    void RequestModifyNote(eCommunityModifyNote change, eCommunityNoteType box, const NoteIds& ids);
    /// Asks whether to report it, once.
    void ProcessNoteReport(int64_t id);
    void SendNote(const std::vector<COMMUNITY_USER_BASE_INFO>& recipients, Utf16View title, Utf16View text) const;
    /// Others have got it.
    static void TellWhoRefusesNote(const std::vector<COMMUNITY_USER_BASE_INFO>& users);
    /// To how many users one of the player's notes may go.
    static int UserOnceSencNoteCount() { return MakeCommunityMyUserInfo().noteRecipientLimit(); }
    /// How many notes a user's premium allows.
    static int AllowSendNoteCount(const USERINFO_C& user);

    /// A note that the player has begun, until the server has taken it.
    struct Draft {
        std::string recipients = {};
        std::string text = {};
    } noteDraft;

    // ---- Chats, calls for an administrator, and errors (CommunityRequests.cpp) ----

    void RequestChatting(const COMMUNITY_BUDDY_INFO* buddy);
    /// Somebody asks for a chat: it is refused in silence when the player is busy, else the player decides.
    void ProcessAllowChat(const COMMUNITY_USER_DETAIL_INFO& requester, const COMMUNITY_CHATTING_USER_ETC_DATA& etc,
                          const COMMUNITY_USER_DETAIL_INFO& target) const;
    static void RefuseChat(const COMMUNITY_USER_DETAIL_INFO& requester, eCommunityError reason);
    void ProcessStartChatting(int chatRoomIndex, int ownIndex, std::string_view participants);

    /// Reasons count from 1.
    void RequestCallAdmin(int reason, int roomNum);
    void RecvPremiumCallAdminSuccess(int roomNum, Utf16View requesterId, Utf16View targetId) const;

    /// Shows the error's text; one that says that the chat is over also ends it. The times are the administrators'
    /// hours.
    void ProcessError(eCommunityError error, const tagSYSTEMTIME* start = nullptr,
                      const tagSYSTEMTIME* end = nullptr) const;
    void RecvErrorFromServer(eCommunityError error, const tagSYSTEMTIME* start, const tagSYSTEMTIME* end);

private:
    void Schedule_WaitTimeOut(float);
    void ReportNote(int64_t id);

    int m_iWaitCount = 0;
    bool m_bBuddyListLoaded = false;
    std::map<eCommunityBuddyType, Buddies> m_buddies{{eCommunityBuddyType::Friend, {}},
                                                     {eCommunityBuddyType::Blocked, {}}};
    bool m_bNoteListLoaded = false;
    std::map<int64_t, ClientNoteData> m_mapNoteData;
};
