/*
 * Holds the player's notes in a map by id, and sends what the player does with them to the server.
 * A whole list replaces the map, while a single note is added to it. Keeping and deleting change
 * the map only when CallBack_ModifyNoteResult brings the answer, but flags are set here at once
 * and then sent. Since notes can vanish while a question is open, the questions hold ids and look
 * the note up again afterwards.
 */
#include "community/CommunityManager.h"
#include "community/CommunityPopup.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "platform_common/SerializeBuffer.h"
#include "platform_common/money/ZurivPremium.h"
#include "text/TableText.h"
#include "ui/ShownName.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

// True when the list is here or has just been asked for, false while another wait runs. The loaded
// flag is set by the answer and not here, so a request that got no answer can be made again.
bool CommunityManager::RequestNoteList() {
    if (m_bNoteListLoaded || CheckWaitMode())
        return m_bNoteListLoaded;
    BeginWait();
    GetPacketProcessMan()->SP_CM_REQ_NOTE_LIST();
    return true;
}

void CommunityManager::CallBack_RecvNoteList(std::string_view stream) {
    EndWait();
    m_mapNoteData.clear();
    for (const ClientNoteData& note : readNoteList(stream))
        m_mapNoteData[note.id] = note;

    std::map<eCommunityNoteType, int> unread;
    CheckNewNote(&unread);
    // Reads the old flag and sets it in one step, before the scene is checked. A first list that
    // arrives outside the lobby therefore uses up the chance: later lists do not open the box
    // until ClearCommunityData resets the flag.
    const bool isFirstList = !std::exchange(m_bNoteListLoaded, true);
    if (!isFirstList || GetSceneMgr()->getCurSceneEnum() != SCENE_LOBBY ||
        !unread[eCommunityNoteType::Administrator])
        return;
    // An open window is switched to the box, so that no second one is put over it.
    if (CommunityPopup* open = CommunityPopup::s_instance)
        open->ShowNoteBox(eCommunityNoteType::Administrator);
    else
        GameSystem()->ShowCommunityPopup(CommunityPopup::kNoteTab, eCommunityNoteType::Administrator);
}

void CommunityManager::CallBack_RecvNoteData(std::string_view stream) {
    SerializeBuffer items;
    ClientNoteData note;
    if (!items.SetDataStream(stream) || (!GetNoteDataStream(note, items) && note.id == 0))
        return;
    m_mapNoteData[note.id] = note;
    const auto inSameBox = [&](const auto& held) { return held.second.box == note.box; };
    // Ids rise with time and the map is ordered by id, so the first match is the oldest note of
    // that box. At most one note came in, so removing one restores the limit. Other boxes are not
    // touched.
    if (std::ranges::count_if(m_mapNoteData, inSameBox) > kMostNotesInABox)
        m_mapNoteData.erase(std::ranges::find_if(m_mapNoteData, inSameBox));
}

// Save moves the notes to the permanent box, and any other change removes them. Ids that are no
// longer in the map are passed over.
void CommunityManager::CallBack_ModifyNoteResult(eCommunityModifyNote change, const NoteIds& ids) {
    EndWait();
    for (const int64_t id : ids) {
        if (change != eCommunityModifyNote::Save)
            m_mapNoteData.erase(id);
        else if (ClientNoteData* note = FindNoteData(id))
            note->box = eCommunityNoteType::Permanent;
    }
}

// The pointer survives the arrival of other notes, since a map does not move its entries, but not
// the removal of this note or a new whole list.
ClientNoteData* CommunityManager::FindNoteData(int64_t id) {
    const auto found = m_mapNoteData.find(id);
    return found == m_mapNoteData.end() ? nullptr : &found->second;
}

bool CommunityManager::CheckNewNote(std::map<eCommunityNoteType, int>* unreadByBox) const {
    bool anyUnread = false;
    for (const auto& [id, note] : m_mapNoteData) {
        if (note.has(eCommunityNoteEtcFlag::Read))
            continue;
        anyUnread = true;
        // Adds to what the map already holds, so callers pass an empty one. Boxes without unread
        // notes get no entry.
        if (unreadByBox)
            ++(*unreadByBox)[note.box];
    }
    return anyUnread;
}

void CommunityManager::UpdateNoteEtcFlag(ClientNoteData* note, eCommunityNoteEtcFlag flag) {
    // A flag that is already set ends here, so opening a note again does not send the same message
    // twice.
    if (!note || note->has(flag))
        return;
    note->flags |= static_cast<int32_t>(flag);
    GetPacketProcessMan()->SP_CM_UPDATE_NOTE_ETC_FLAG(note->id, flag);
    if (flag == eCommunityNoteEtcFlag::Read && CommunityPopup::s_instance)
        CommunityPopup::s_instance->UpdateNewNoteSpr();
}

void CommunityManager::ProcessNoteModify(eCommunityModifyNote change, eCommunityNoteType box, const NoteIds& ids) {
    if (ids.empty())
        ProcessError(eCommunityError::NothingSelected);
    else if (change == eCommunityModifyNote::Delete)
        GameSystem()->AskYesNo(tableText("IDS_CHECK_DEL_NOTE"), kTagMessageBox,
                               [=](mirel2d::Node*) { CommunityMgr()->RequestModifyNote(change, box, ids); });
    else
        RequestModifyNote(change, box, ids);
}

// Does not look at CheckWaitMode: it goes out even during another wait, and sets the count back to
// 4.
void CommunityManager::RequestModifyNote(eCommunityModifyNote change, eCommunityNoteType box, const NoteIds& ids) {
    if (ids.empty())
        return;
    BeginWait();
    GetPacketProcessMan()->SP_CM_REQ_MODIFY_NOTE(change, box, ids);
}

// Does nothing for an unknown id. The Reported flag, which ReportNote sets, is what limits a note
// to one report.
void CommunityManager::ProcessNoteReport(int64_t id) {
    const ClientNoteData* note = FindNoteData(id);
    if (note && note->has(eCommunityNoteEtcFlag::Reported))
        GameSystem()->Tell(tableText("IDS_ALREADY_NOTE_REPORT"));
    else if (note)
        GameSystem()->AskYesNo(tableText("IDS_CHECK_NOTE_REPORT"), kTagMessageBox,
                               [id](mirel2d::Node*) { CommunityMgr()->ReportNote(id); });
}

void CommunityManager::ReportNote(int64_t id) {
    ClientNoteData* note = FindNoteData(id); // it may have gone while the question was open
    if (!note)
        return;
    FixedUtf16<201> reported;
    reported.set(note->text.utf16());
    GetPacketProcessMan()->SP_SV_ASK_BADUSER(
        false, GameSystemMgr::kNoRoom, note->senderId.utf16(), note->senderNickname.utf16(),
        Z4StringConvert::Utf8ToUtf16(tableText("IDSM_NOTE_REPORT_STR")), u"", reported.utf16());
    UpdateNoteEtcFlag(note, eCommunityNoteEtcFlag::Reported);
    GameSystem()->Tell(tableText("IDS_SUCCESS_NOTE_REPORT"));
}

void CommunityManager::SendNote(const std::vector<COMMUNITY_USER_BASE_INFO>& recipients, Utf16View title,
                                Utf16View text) const {
    if (recipients.empty() || title.empty() || text.empty())
        return;
    // All or nothing: with a limit of 5, six recipients bring an error and nobody gets the note,
    // while five all get it.
    if (std::ssize(recipients) > UserOnceSencNoteCount())
        ProcessError(eCommunityError::TooManyRecipients);
    else
        GetPacketProcessMan()->SP_CM_SEND_NOTE(recipients, title, text);
}

void CommunityManager::TellWhoRefusesNote(const std::vector<COMMUNITY_USER_BASE_INFO>& users) {
    std::string names;
    // The separator goes before every name but the first, giving "A, B, C".
    for (const COMMUNITY_USER_BASE_INFO& user : users)
        names += (names.empty() ? "" : ", ") + plainName(user.nickname);
    GameSystem()->Tell(tableText("IDSM_NOTE_REFUSED_BY", asWritten(names)));
}

int CommunityManager::AllowSendNoteCount(const USERINFO_S& user) {
    return ZurivPremium::benefitsOf(user).noteAllowance;
}
