/*
 * Keeps the player's friends and blocked users as one vector per type, and joins the requests to
 * the server with the answers that change those vectors. Asking for the list or for a removal
 * starts a wait that holds off further ones; the answer ends it, or else a tick once a second runs
 * it down. AddBuddy only asks the player, so a new entry appears when CallBack_AddBuddyResult or a
 * whole new list comes in. The searches share findBuddy and return pointers into the vectors.
 */
#include "community/CommunityManager.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/CommunityHandlers.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "net/CommunityPackets.h"
#include "net/NetworkManager.h"
#include "platform_common/GFUtil_SV.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

namespace {

const COMMUNITY_BUDDY_INFO* findBuddy(const CommunityManager::Buddies& list, auto matches) {
    const auto found = std::ranges::find_if(list, matches);
    return found == list.end() ? nullptr : &*found;
}

// Strips the site prefix from both sides, so a name matches whether or not either one carries it.
bool isSameName(const UserName& listed, Utf16View name) {
    return GFUtil_SV::RemoveSitePrefix(listed.utf16()) == GFUtil_SV::RemoveSitePrefix(name);
}

} // namespace

CommunityManager::CommunityManager() {
    mirel2d::scheduler().schedule(this, &CommunityManager::Schedule_WaitTimeOut, 1);
}

CommunityManager::~CommunityManager() {
    // Takes the tick back, so that it cannot outlive the object it calls.
    mirel2d::scheduler().unscheduleAllForTarget(this);
}

void CommunityManager::Schedule_WaitTimeOut(float) {
    // BeginWait sets 4 and the first tick may come at once or a full second later, so 4, 3, 2, 1,
    // 0 takes three to four seconds. The floor of 0 keeps an idle manager from counting below
    // zero.
    m_iWaitCount = std::max(m_iWaitCount - 1, 0);
}

void CommunityManager::ClearCommunityData() {
    m_bBuddyListLoaded = m_bNoteListLoaded = false;
    // Empties the vectors but keeps the map's keys: AddBuddy and CallBack_AddBuddyResult ignore a
    // type that has no key.
    for (auto& [type, list] : m_buddies)
        list.clear();
    m_mapNoteData.clear();
    noteDraft = {};
}

COMMUNITY_GAME_SERVER_USER_INFO CommunityManager::MakeCommunityMyUserInfo() {
    return COMMUNITY_GAME_SERVER_USER_INFO::from(GetPlayerMgr()->GetUserInfo());
}

void CommunityManager::CallBack_MyCommunityInfo() const {
    std::vector<COMMUNITY_ADD_BUDDY_DATA> listed;
    for (const auto& [type, list] : m_buddies) {
        // Before the list has come, the server gets an empty one together with a false flag, even
        // if single entries were added already.
        if (m_bBuddyListLoaded)
            std::ranges::transform(list, std::back_inserter(listed), COMMUNITY_ADD_BUDDY_DATA::from);
    }
    const PlayerMgr* player = GetPlayerMgr();
    GetPacketProcessMan()->SP_CM_RES_CLIENT_COMMUNITY_INFO(MakeCommunityMyUserInfo(), m_bBuddyListLoaded, listed,
                                                           m_bNoteListLoaded, player->receivesNotes,
                                                           player->settings.bCommunityTalkOn);
}

bool CommunityManager::RequestBuddyList(int receiveError) {
    if (CheckWaitMode())
        return false;
    BeginWait();
    GetPacketProcessMan()->SP_CM_REQ_FRIEND_LIST_TO_GAME_SERVER(receiveError);
    return true;
}

void CommunityManager::CallBack_RecvBuddyList(const Buddies& listed) {
    EndWait();
    m_bBuddyListLoaded = true;
    for (auto& [type, list] : m_buddies)
        list.clear();
    Buddies onlineFirst = listed;
    // Sorts by falling onlineState; being stable, it keeps the server's order among equals. States
    // 0, 1, 0, 1 become 1, 1, 0, 0.
    std::ranges::stable_sort(onlineFirst, std::greater(), [](const auto& buddy) { return buddy.onlineState; });
    for (const COMMUNITY_BUDDY_INFO& buddy : onlineFirst)
        CallBack_AddBuddyResult(buddy);
}

const CommunityManager::Buddies& CommunityManager::GetBuddyInfoVectorByType(eCommunityBuddyType type) const {
    // Static, because the caller gets a reference that must outlive this call.
    static const Buddies kNone;
    return m_buddies.contains(type) ? m_buddies.at(type) : kNone;
}

const COMMUNITY_BUDDY_INFO* CommunityManager::FindBuddyInfoByNickName(Utf16View nickname,
                                                                      eCommunityBuddyType type) const {
    return findBuddy(GetBuddyInfoVectorByType(type),
                     [&](const auto& buddy) { return isSameName(buddy.nickname, nickname); });
}

const COMMUNITY_BUDDY_INFO* CommunityManager::FindBuddyInfoByNickName(Utf8View nickname,
                                                                      eCommunityBuddyType type) const {
    // The converted name lives only for this call, but the result points into m_buddies and so
    // stays usable.
    return nickname.isGiven() ? FindBuddyInfoByNickName(Z4StringConvert::Utf8ToUtf16(nickname), type) : nullptr;
}

const COMMUNITY_BUDDY_INFO* CommunityManager::FindBuddyInfoByUserCode(Utf16View userCode,
                                                                      eCommunityBuddyType type) const {
    // Unlike names, user codes must match exactly.
    return findBuddy(GetBuddyInfoVectorByType(type),
                     [&](const auto& buddy) { return userCode.compare(buddy.userCode.utf16()) == 0; });
}

bool CommunityManager::CheckBadManByID(Utf16View id) const {
    return findBuddy(GetBuddyInfoVectorByType(eCommunityBuddyType::Blocked),
                     [&](const auto& blocked) { return isSameName(blocked.id, id); });
}

void CommunityManager::AddBuddy(eCommunityBuddyType type, const USERINFO_C* user) const {
    if (!user)
        return;
    SMALLUSERINFO named{};
    named.id = user->id;
    named.nickname = user->nickname;
    AddBuddy(type, &named);
}

void CommunityManager::AddBuddy(eCommunityBuddyType type, const SMALLUSERINFO* user) const {
    using enum eCommunityBuddyType;
    // Ends in silence for no user or for the player's own id. A user found in either list gets a
    // notice, whichever type was asked for, so a blocked user must be removed before becoming a
    // friend.
    if (!user || GetPlayerMgr()->IsOwnId(user->id.utf16()))
        return;
    const std::u16string nickname = user->nickname.utf16();
    if (FindBuddyInfoByNickName(nickname, Friend) || FindBuddyInfoByNickName(nickname, Blocked))
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_ALREADY_REGIST_BUDDY"), 1);
    else if (m_buddies.contains(type))
        GameSystem()->AskYesNo(
            tableText(type == Friend ? "IDS_ZURIV_BUDDY_2" : "IDS_ZURIV_BUDDY_3", shownName(nickname)),
            kTagLowMessageBox, AddFriendHandler::CreateHandler(*user, type)->yes());
}

// Sends nothing when there is no id or the packet cannot be filled. It shows a waiting popup
// instead of calling BeginWait, so it does not hold off the manager's other requests.
void CommunityManager::RequestAddBuddy(Utf16View id, eCommunityBuddyType type) const {
    constexpr float kLongestWait = 10;
    PacketCMReqAddBuddy request;
    if (!id.isGiven() || !request.Set(MakeCommunityMyUserInfo(), VSTRING(id), type))
        return;
    GetNetworkMgr()->SendPacketToGameServer(&request);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kLongestWait);
}

// Also takes each entry of a whole list from CallBack_RecvBuddyList. An entry whose type has no
// key in the map is dropped.
void CommunityManager::CallBack_AddBuddyResult(const COMMUNITY_BUDDY_INFO& added) {
    if (const auto list = m_buddies.find(eCommunityBuddyType{added.buddyType}); list != m_buddies.end())
        list->second.push_back(added);
}

void CommunityManager::RequestRemoveBuddy(const COMMUNITY_BUDDY_INFO* listed) {
    if (!listed || listed->userCode.empty() || CheckWaitMode())
        return;
    BeginWait();
    GetPacketProcessMan()->SP_CM_REQ_REMOVE_BUDDY(listed->userCode.utf16());
}

void CommunityManager::CallBack_RemoveBuddyResult(Utf16View userCode) {
    EndWait();
    for (auto& [type, list] : m_buddies) {
        // The distance from the vector's start turns the found pointer into an iterator: the third
        // entry gives 2. Erasing makes pointers from earlier searches in that list unusable.
        if (const COMMUNITY_BUDDY_INFO* removed = FindBuddyInfoByUserCode(userCode, type))
            list.erase(list.begin() + (removed - list.data()));
    }
}
