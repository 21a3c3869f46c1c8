/*
 * Merges a separately received betting record into the room it names.
 */
#include "platform_common/records/RoomRecords.h"

#include "platform_common/records/BettingRecords.h"

bool ROOMINFO::applyBetting(const BETROOM_INFO& betting) {
    if (betting.roomNum != roomNum)
        return false;
    bettingValue = betting.bettingValue;
    // The flag is only ever raised here: a value of 0 leaves hasBets as it was.
    if (bettingValue != 0)
        hasBets = 1;
    bettingOption = betting.bettingOption;
    isFeatured = betting.isFeatured;
    isLiveMatch = betting.isLiveMatch;
    bettingSetting = betting.bettingSetting;
    matchKind = betting.matchKind;
    return true;
}
