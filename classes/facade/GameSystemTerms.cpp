// The lobby's groups of rooms, and the terms of a game in words.

#include "community/CommunityManager.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/MatchBoard.h"
#include "platform_common/MatchKind.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

namespace {

// True only when exactly one of the two players belongs to site 8. Two players of that site give
// false, just as two players from elsewhere do.
bool isAcrossSites(const ROOM_MOD_INFO& room) {
    constexpr int kPartnerSite = 8;
    const auto isOfPartner = [](const UserName& id) {
        return GFUtil_SV::GetSiteNoFromID(id.utf16()) == kPartnerSite;
    };
    return isOfPartner(room.playerId[0]) != isOfPartner(room.playerId[1]);
}

/// Empty for an index that has no id.
Z4String textAt(std::initializer_list<const char*> ids, int index) {
    // std::ssize is signed, so the comparison with a negative index stays correct. With three ids,
    // 0 to 2 give a text, while -1 and 3 give the empty string.
    return index >= 0 && index < std::ssize(ids) ? tableText(ids.begin()[index]) : Z4String();
}

// Clock indices have a meaning only within one server type's table. The limit, second, count and
// play time methods all ask here, so they read the same table.
PlaySettingInfo::ServerType channelClocks() {
    return GetClientChannelMgr()->IsSpeedServer() ? PlaySettingInfo::kSpeedServer : PlaySettingInfo::kGeneralServer;
}

} // namespace

// The order of the tests decides the group. A live match goes by its state alone, a room without
// betting is ordinary whatever its match kind, and an ended betting room counts as ended even if
// it is featured. The match kind therefore matters only for a running betting room that is not
// featured.
GameSystemMgr::RoomGroup GameSystemMgr::FindRoomGroup(const ROOM_MOD_INFO* room) {
    if (!room || room->roomNum == 0)
        return kNoRoomGroup;
    const bool hasEnded = room->state == RoomState::Ended;
    if (room->isLiveMatch)
        return hasEnded ? kEndedLiveGroup : kLiveGroup;
    if (!room->bettingRoom)
        return kOrdinaryGroup;
    if (hasEnded)
        return kEndedBettingGroup;
    if (room->isFeatured)
        return kFeaturedGroup;
    switch (room->matchKind) {
    case kNormalMatch:
        return isAcrossSites(*room) ? kNormalAcrossGroup : kNormalGroup;
    case kBigMatch:
        return isAcrossSites(*room) ? kBigAcrossGroup : kBigGroup;
    case kLeaguerMatch:
        return isAcrossSites(*room) ? kLeaguerAcrossGroup : kLeaguerGroup;
    case kNineRankMatch:
        return kNineRankGroup;
    case kUnnamedMatch:
        return kOrdinaryGroup;
    }
    // Reached only with a match kind that none of the cases names.
    return kNoRoomGroup;
}

void GameSystemMgr::MakeRoomName(Z4String& name, const ROOM_MOD_INFO* room) {
    // The list is indexed by the group's distance from kLeaguerAcrossGroup, so its order has to
    // follow the enumerators from there on. A group before that one or more than six after it gets
    // an empty name.
    name = textAt({"IDS_ZURIV_MATCH_TYPE_LEAGUERMATCH_2", "IDS_ZURIV_MATCH_TYPE_LEAGUERMATCH_1",
                   "IDS_ZURIV_MATCH_TYPE_NINE_RANK_MATCH", "IDS_ZURIV_MATCH_TYPE_BIGMATCH_2",
                   "IDS_ZURIV_MATCH_TYPE_BIGMATCH_1", "IDS_ZURIV_MATCH_TYPE_NORMALMATCH_2",
                   "IDS_ZURIV_MATCH_TYPE_NORMALMATCH_1"},
                  FindRoomGroup(room) - kLeaguerAcrossGroup);
}

// An empty result means that nothing stands against playing with this user. Otherwise the first
// check that fails supplies the words, so a busy user who also refuses invitations is reported as
// busy.
Z4String GameSystemMgr::CheckWithPlayError(const SMALLUSERINFO* user, MatchBoard board) const {
    if (!user)
        return tableText("IDS_ZURIV_LOBBYINFO_34");
    const std::u16string id = user->id.utf16();
    if (id.empty() || GetPlayerMgr()->IsOwnId(id))
        return tableText("IDS_ZURIV_LOBBYINFO_33");
    if (user->stateBits & SMALLUSERINFO::kStateBusy)
        return tableText("IDS_ZURIV_LOBBYINFO_35", shownName(user->nickname));
    // The nine-line board has a refusal setting of its own, and the other boards share the general
    // one.
    if (board == kMatchNine ? user->refusesNineLineInvitations : user->refusesInvitations)
        return tableText("IDS_ZURIV_LOBBYINFO_36", shownName(user->nickname));
    return CommunityMgr()->CheckBadManByID(id) ? tableText("IDSM_CHECK_REGISTERED_BADMAN") : Z4String();
}

Z4String GameSystemMgr::ColourSetIndexToString(int index) {
    return textAt({"IDS_ZURIV_PLAYDLG_30", "IDS_ZURIV_PLAYDLG_31", "IDS_ZURIV_PLAYDLG_32"}, index);
}

Z4String GameSystemMgr::PlayTypeIndexToString(int index) {
    return textAt({"IDS_ZURIV_PLAYDLG_33", "IDS_ZURIV_PLAYDLG_34", "IDS_ZURIV_COMMON_STR_27", "IDS_DIZOZ_PLAY"},
                  index);
}

Z4String GameSystemMgr::DumIndexToString(int index) {
    return textAt({"IDS_ZURIV_PLAYDLG_1", "IDS_ZURIV_PLAYDLG_3", "IDS_ZURIV_PLAYDLG_4"}, index);
}

Z4String GameSystemMgr::DumIndexToString2(int index) {
    return numberedText("IDS_ZURIV_DUM_", index);
}

Z4String GameSystemMgr::HandicapDumIndexToString(int index) {
    // The index counts from 0 but the texts from 1, so index 0 asks for number 1.
    return numberedText("IDSM_HANDICAP_DUM_", index + 1);
}

Z4String GameSystemMgr::HandicapIndexToString(int index) {
    // Index 0 asks for number 5. The prefix is shared with other terms: DumIndexToString takes
    // numbers 1, 3 and 4, and LimitTimeIndexToString takes 15.
    return numberedText("IDS_ZURIV_PLAYDLG_", index + 5);
}

Z4String GameSystemMgr::LimitTimeIndexToString(int index) {
    const int seconds = PlaySettingInfo::GetLimitTimeByIndex(channelClocks(), index);
    // No main time needs a text of its own, because SecondToTimeString gives an empty string for
    // 0.
    return seconds == 0 ? tableText("IDS_ZURIV_PLAYDLG_15") : SecondToTimeString(seconds);
}

Z4String GameSystemMgr::SecondTimeIndexToString(int index) {
    return SecondToTimeString(PlaySettingInfo::GetSecondByIndex(channelClocks(), index));
}

Z4String GameSystemMgr::SecondCountIndexToString(int index) {
    return tableText("IDS_ZURIV_STOCKBET_12", PlaySettingInfo::GetSecondCountByIndex(channelClocks(), index));
}

Z4String GameSystemMgr::PlayTimeIndexString(int index) {
    // The entry holds indices, not seconds or counts, so each one goes through its own method,
    // which looks it up for the same server type.
    const PlayTimeInfo* clock = PlaySettingInfo::GetPlayTimeInfoByIndex(channelClocks(), index);
    if (!clock)
        return {};
    return formatText("%s %s %s", LimitTimeIndexToString(clock->limitTimeIndex),
                      SecondTimeIndexToString(clock->secondIndex),
                      SecondCountIndexToString(clock->secondCountIndex));
}

// Parts that are 0 are left out. 3690 seconds split into 3690 / 3600 = 1 hour, 61 % 60 = 1 minute
// and 30 seconds, while 3600 gives the hour alone. Zero or a negative number gives an empty
// string.
Z4String SecondToTimeString(int seconds) {
    const std::pair<const char*, int> parts[] = {{"IDS_HOUR_FMT1", seconds / 3600},
                                                 {"IDS_MINUTE_FMT1", seconds / 60 % 60},
                                                 {"IDS_SECOND_FMT1", seconds % 60}};
    Z4String text;
    for (const auto& [format, count] : parts) {
        if (count > 0)
            text += tableText(format, count);
    }
    return text;
}
