#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/ListModification.h"

#include <functional>
#include <map>
#include <memory_resource>
#include <string>
#include <vector>

/// The lobby's picture of the channel: its rooms and its waiting users. A pointer to a record lasts until that
/// record is deleted; whoever needs it for longer copies it.
class RoomDataMgr : public mirel2d::Ref, public cRefSingleton<RoomDataMgr> {
public:
    using Rooms = std::pmr::map<int, ROOM_MOD_INFO>;
    using Users = std::pmr::map<int, SMALLUSERINFO>;
    /// By UTF-8 nickname.
    using UsersByNick = std::map<std::string, const SMALLUSERINFO*, std::less<>>;

    /// Posted by `RefreshRoomUI`, for the lobby to show its rooms anew.
    static constexpr const char* kRoomsChanged = "REFRESH_ROOM_LIST";
    /// Posted by `SetRoomInfo` when the server has added a live match, the `newestLiveMatch`.
    static constexpr const char* kLiveMatchAdded = "NEW_LIVE_MATCH";

    enum Tab { kAllRooms, kProfessionalRooms, kNineDanRooms, kSameGradeRooms };

    /// A record of the full list. The four setters give the listed record, or null when they ignore theirs.
    const ROOM_MOD_INFO* SetRoomInfo(const ROOM_MOD_INFO& room);
    /// An addition or a modification; a partial one needs its room listed.
    const ROOM_MOD_INFO* SetRoomInfo(const ROOMMODINFO& change);
    void DeleteRoomInfo(int roomNum) { m_rooms.erase(roomNum); }
    void DeleteAllRoomInfo() { m_rooms.clear(); }
    const ROOM_MOD_INFO* GetRoomInfoByRoomNum(int roomNum) const;
    const Rooms& rooms() const { return m_rooms; }
    /// Null once it has gone.
    const ROOM_MOD_INFO* newestLiveMatch() const { return GetRoomInfoByRoomNum(m_newestLiveMatch); }

    /// What a tab of the lobby lists: group by group, and in a group the newest room first.
    std::vector<const ROOM_MOD_INFO*> roomsOfTab(int tab) const;
    void RefreshRoomUI();
    /// Whether the room list has been drawn.
    bool getRefreshUICheck() const { return m_listDrawn; }
    void setRefreshUICheck(bool drawn) { m_listDrawn = drawn; }

    /// Guests are never listed.
    const SMALLUSERINFO* SetUserInfo(const SMALLUSERINFO& user);
    const SMALLUSERINFO* SetUserInfo(const USERMODINFO& change);
    void DeleteUserInfo(int userNum);
    void DeleteAllUserInfo();
    const SMALLUSERINFO* GetUserInfoFromNick(Utf8View nickname) const;
    const SMALLUSERINFO* GetUserInfoFromUTF16Nick(Utf16View nickname) const;
    const Users& users() const { return m_users; }
    const UsersByNick& usersByNick() const { return m_usersByNick; }

private:
    /// A room with its group, which is worked out once.
    struct GroupedRoom {
        int group; ///< A GameSystemMgr::RoomGroup.
        const ROOM_MOD_INFO* room;
    };
    static bool SortFunc(const GroupedRoom& a, const GroupedRoom& b);
    void ForgetNickname(const SMALLUSERINFO& user);

    /// The lists change all the time, so the memory of deleted records is used again.
    std::pmr::unsynchronized_pool_resource m_pool;
    Rooms m_rooms{&m_pool};
    Users m_users{&m_pool};
    UsersByNick m_usersByNick;
    int m_newestLiveMatch = 0;
    bool m_listDrawn = false;
};

inline RoomDataMgr* GetRoomDataMgr() {
    return RoomDataMgr::sharedClass();
}
