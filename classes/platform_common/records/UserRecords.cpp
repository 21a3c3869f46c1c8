/*
 * Builds the short forms of a user that go into other records, and tells usable room entries from
 * empty ones.
 */
#include "platform_common/records/UserRecords.h"

#include "platform_common/RecordReader.h"

USERINFO_C_INVITE USERINFO_C_INVITE::from(const USERINFO_C& sender, MatchBoard board) {
    // The braces zero the fields that are not set below, such as unread104.
    USERINFO_C_INVITE invite{};
    invite.userNum = sender.userNum;
    invite.rank = sender.rank;
    invite.id.set(sender.id.utf16());
    invite.nickname.set(sender.nickname.utf16());
    invite.invitationValue = sender.invitationValue;
    // With 30 wins overall and 12 in rating games, a kMatchNine invitation says 12 and one for
    // another board says 30.
    invite.wins = board == kMatchNine ? sender.rating.wins : sender.wins;
    invite.losses = board == kMatchNine ? sender.rating.losses : sender.losses;
    invite.money = sender.money;
    invite.energy = sender.rating.energy;
    return invite;
}

USERKEYINFO USERKEYINFO::from(const USERINFO_C& user) {
    USERKEYINFO key{};
    key.userNum = user.userNum;
    key.key.set(user.userCode.utf16());
    return key;
}

bool RoomUserEntry::isUsable() const {
    constexpr size_t kShortestId = 2;
    // An index of 519 passes and 520 does not.
    return isRoomUserIndex(index) && user.userNum != 0 && user.id.utf16().size() >= kShortestId;
}
