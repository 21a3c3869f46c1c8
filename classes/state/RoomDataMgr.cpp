/*
 * Keeps the rooms and users that the server announces, and picks and sorts the rooms for each tab.
 * Updates arrive as whole records or as masked changes, which are merged into the entry already
 * listed. Users are stored by number, and a second index by nickname points into that store. Each
 * change to a user must therefore keep the two in step. Listeners hear of changes through the
 * notification center.
 */
#include "state/RoomDataMgr.h"

#include "UTF16StringEx.h"
#include "facade/GameSystemMgr.h"
#include "mirel2d/base/NotificationCenter.h"
#include "rules/Rank.h"
#include "state/PlayerMgr.h"

#include <algorithm>

namespace {

bool isSameGradeGame(const ROOM_MOD_INFO& room) {
    const auto likeMine = [](int rank) { return gradeOf(rank) == gradeOf(GetPlayerMgr()->GetUserInfo().rank); };
    return room.state == RoomState::Playing && room.gameKind != BD_RULE::kNineLineRankingGame &&
           std::ranges::all_of(room.playerRank, likeMine);
}

// The tab for all rooms still hides some: ended betting games, rooms without a group, ended live
// matches that nobody watches, and ordinary games that are not of the player's own grade.
bool isOnTab(const ROOM_MOD_INFO& room, GameSystemMgr::RoomGroup group, int tab) {
    const auto shownOn = [&](int ownTab) { return tab == ownTab || tab == RoomDataMgr::kAllRooms; };
    using enum GameSystemMgr::RoomGroup;
    switch (group) {
    case kNoRoomGroup:
    case kEndedBettingGroup:
        return false;
    case kLiveGroup:
    case kEndedLiveGroup:
        return shownOn(RoomDataMgr::kProfessionalRooms) && !(room.state == RoomState::Ended && room.userCount == 0);
    case kOrdinaryGroup:
        return shownOn(RoomDataMgr::kSameGradeRooms) && isSameGradeGame(room);
    default:
        return shownOn(RoomDataMgr::kNineDanRooms);
    }
}

} // namespace

const ROOM_MOD_INFO* RoomDataMgr::SetRoomInfo(const ROOM_MOD_INFO& room) {
    // Number 0 marks no room, so nothing is stored for it. A known number has its record
    // overwritten.
    return room.roomNum == 0 ? nullptr : &(m_rooms[int{room.roomNum}] = room);
}

const ROOM_MOD_INFO* RoomDataMgr::SetRoomInfo(const ROOMMODINFO& change) {
    // A full mask carries the whole record, so it can add a room that is not listed, whatever the
    // action. A partial one needs an existing entry to merge into.
    if (change.mask.all()) {
        const ROOM_MOD_INFO* room = SetRoomInfo(change.info);
        if (change.action == eListModAction::Add &&
            GameSystemMgr::FindRoomGroup(room) == GameSystemMgr::kLiveGroup) {
            // Stored before the notification goes out, so that a listener already finds the new
            // number.
            m_newestLiveMatch = room->roomNum;
            mirel2d::NotificationCenter::getInstance()->postNotification(kLiveMatchAdded);
        }
        return room;
    }
    const auto listed = m_rooms.find(int{change.info.roomNum});
    if (change.action != eListModAction::Modify || listed == m_rooms.end())
        return nullptr;
    change.ApplyTo(listed->second);
    return &listed->second;
}

const ROOM_MOD_INFO* RoomDataMgr::GetRoomInfoByRoomNum(int roomNum) const {
    const auto found = m_rooms.find(roomNum);
    return found == m_rooms.end() ? nullptr : &found->second;
}

std::vector<const ROOM_MOD_INFO*> RoomDataMgr::roomsOfTab(int tab) const {
    std::vector<GroupedRoom> grouped;
    for (const auto& [number, room] : m_rooms) {
        // The group is worked out once for each room and kept for the sort.
        if (const auto group = GameSystemMgr::FindRoomGroup(&room); isOnTab(room, group, tab))
            grouped.push_back({group, &room});
    }
    std::ranges::sort(grouped, SortFunc);

    std::vector<const ROOM_MOD_INFO*> shown(grouped.size());
    std::ranges::transform(grouped, shown.begin(), &GroupedRoom::room);
    return shown;
}

bool RoomDataMgr::SortFunc(const GroupedRoom& a, const GroupedRoom& b) {
    // Groups come in the order of their enum values, and within one the higher number leads: room
    // 40 stands before room 12.
    return a.group != b.group ? a.group < b.group : a.room->roomNum > b.room->roomNum;
}

void RoomDataMgr::RefreshRoomUI() {
    mirel2d::NotificationCenter::getInstance()->postNotification(kRoomsChanged);
}

const SMALLUSERINFO* RoomDataMgr::SetUserInfo(const SMALLUSERINFO& user) {
    if (!user.isListable())
        return nullptr;
    SMALLUSERINFO& listed = m_users[int{user.userNum}];
    // Must come before the overwrite, since it looks up the old nickname. When user 7 changes from
    // "a" to "b", "a" leaves the index first, then "b" is entered. A nickname that another user
    // held now leads to this one.
    ForgetNickname(listed);
    listed = user;
    return m_usersByNick[listed.nickname.utf8()] = &listed;
}

const SMALLUSERINFO* RoomDataMgr::SetUserInfo(const USERMODINFO& change) {
    const auto listed = m_users.find(int{change.info.userNum});
    // Without an entry to merge into, a partial change has to be dropped.
    if (listed == m_users.end())
        return change.mask.all() ? SetUserInfo(change.info) : nullptr;
    const bool applies = change.mask.all() || (change.mask.any() && change.action == eListModAction::Modify);
    if (!applies || !change.info.isListable())
        return nullptr;
    // The change is made on a copy. Made in place, it would replace the old nickname before
    // SetUserInfo could remove it from the index.
    SMALLUSERINFO changed = listed->second;
    change.ApplyTo(changed);
    return SetUserInfo(changed);
}

void RoomDataMgr::DeleteUserInfo(int userNum) {
    if (const auto listed = m_users.find(userNum); listed != m_users.end()) {
        // The index holds a pointer to this entry, which would dangle if the entry were erased
        // first.
        ForgetNickname(listed->second);
        m_users.erase(listed);
    }
}

void RoomDataMgr::DeleteAllUserInfo() {
    m_usersByNick.clear();
    m_users.clear();
}

void RoomDataMgr::ForgetNickname(const SMALLUSERINFO& user) {
    // The nickname may lead to someone else by now: a user who comes back is listed before the old entry goes.
    const auto named = m_usersByNick.find(user.nickname.utf8());
    if (named != m_usersByNick.end() && named->second == &user)
        m_usersByNick.erase(named);
}

const SMALLUSERINFO* RoomDataMgr::GetUserInfoFromNick(Utf8View nickname) const {
    const auto found = m_usersByNick.find(std::string_view(nickname));
    return found == m_usersByNick.end() ? nullptr : found->second;
}

const SMALLUSERINFO* RoomDataMgr::GetUserInfoFromUTF16Nick(Utf16View nickname) const {
    return nickname.isGiven() ? GetUserInfoFromNick(UTF16StringEx(nickname).GetUTF8String()) : nullptr;
}
