/*
 * Copies user data between records of different layouts and answers two questions about them:
 * which channel group to show for a friend, and who the other side of a chat is. The three records
 * built field by field start zeroed, so whatever is not copied stays 0.
 */
#include "platform_common/records/CommunityRecords.h"

#include <algorithm>

COMMUNITY_GAME_SERVER_USER_INFO COMMUNITY_GAME_SERVER_USER_INFO::from(const USERINFO_C& profile) {
    COMMUNITY_GAME_SERVER_USER_INFO user{};
    user.id.set(profile.id.utf16());
    user.userCode.set(profile.userCode.utf16());
    user.nickname.set(profile.nickname.utf16());
    user.siteNo = profile.siteNo;
    user.communityValue = profile.communityValue;
    user.userNum = profile.userNum;
    user.memberLevel = profile.memberLevel;
    return user;
}

std::optional<size_t> COMMUNITY_BUDDY_INFO::shownGroupIndex(size_t groupCount) const {
    if (onlineState != kInChannel || (group <= 1 && location == 0))
        return std::nullopt;
    // Group 0 gets this far when location is set. Raising it to 1 before subtracting keeps the
    // unsigned index from wrapping, so it shows as the first group. Group 3 gives index 2, which
    // needs at least three groups.
    const size_t index = std::max<size_t>(group, 1) - 1;
    return index < groupCount ? std::optional(index) : std::nullopt;
}

COMMUNITY_ADD_BUDDY_DATA COMMUNITY_ADD_BUDDY_DATA::from(const COMMUNITY_BUDDY_INFO& buddy) {
    COMMUNITY_ADD_BUDDY_DATA entry{};
    entry.id.set(buddy.id.utf16());
    // The target field is wider, 20 units against 16, so the text is set anew instead of assigning
    // the field.
    entry.userCode.set(buddy.userCode.utf16());
    entry.nickname.set(buddy.nickname.utf16());
    entry.buddyType = buddy.buddyType;
    return entry;
}

COMMUNITY_CHATTING_USER_ETC_DATA COMMUNITY_CHATTING_USER_ETC_DATA::from(const USERINFO_C& profile) {
    // Aggregate initialisation: the values must stay in the order of the struct's members.
    return {profile.chatExtras, profile.rank, profile.money};
}

const COMMUNITY_CHATTING_START_USER_DATA::Participant*
COMMUNITY_CHATTING_START_USER_DATA::partnerOf(int ownIndex) const {
    // Subtracting from 1 swaps places 0 and 1; the check before it keeps other indexes out of the
    // array.
    return isChatUserIndex(ownIndex) ? &participants[1 - ownIndex] : nullptr;
}

void ConvertCommunityUserInfo(COMMUNITY_CHATTING_USER_INFO& shortForm, const COMMUNITY_USER_DETAIL_INFO& user) {
    shortForm.userNum = user.userNum;
    if (!user.userCode.empty())
        shortForm.userCode.set(user.userCode.utf16());
    shortForm.serverCode = user.serverCode;
    shortForm.serverNum = user.serverNum;
}
