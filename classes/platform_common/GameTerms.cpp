/*
 * Turns the indices and styles that rooms carry into board sizes, komi and handicap stones, and
 * decides whether a user may have a position estimated. Each lookup in a table goes through one
 * range check with a fallback of its own, so a number from outside cannot read past a table. The
 * estimate decision reads the room's board through the same lookup, so an index that is unknown
 * counts there as 19 lines.
 */
#include "platform_common/GameTerms.h"

#include "platform_common/records/RoomRecords.h"
#include "platform_common/records/UserRecords.h"
#include "rules/Stone.h"

#include <algorithm>

namespace {

constexpr int kBoardLines[] = {9, 13, 19};
constexpr int kFullBoardIndex = 2;

constexpr HandyInfo kHandyInfos[] = {{0, 0},       {6.5f, 65},   {7.5f, 75},   {2.5f, 25},  {3.5f, 35},
                                     {4.5f, 45},   {5.5f, 55},   {8.5f, 85},   {9.5f, 95},  {10.5f, 105},
                                     {20.5f, 205}, {30.5f, 305}, {40.5f, 405}, {50.5f, 505}};
constexpr int kNoKomiIndex = 0;
constexpr int kUsualKomiIndex = 1;

/// The index if the table has it, else the fallback.
int indexIn(const auto& table, std::ptrdiff_t index, int fallback) {
    return index >= 0 && index < std::ssize(table) ? static_cast<int>(index) : fallback;
}

} // namespace

std::span<const int> BoardLineInfo::GetBoardLineVec() {
    return kBoardLines;
}

int BoardLineInfo::GetBoardLineNumByIndex(int index) {
    return kBoardLines[indexIn(kBoardLines, index, kFullBoardIndex)];
}

int BoardLineInfo::GetBoardLineIndexByNum(int lines) {
    // A failed search yields the table's size as its index, which the range check turns into the
    // fallback: a search for 15 lines gives 3, and the result is 2, the index of 19 lines.
    return indexIn(kBoardLines, std::ranges::find(kBoardLines, lines) - kBoardLines, kFullBoardIndex);
}

std::span<const HandyInfo> ZurivHandyInfo::GetHandyInfoVec() {
    return kHandyInfos;
}

HandyInfo ZurivHandyInfo::GetHandyInfoByIndex(int index) {
    return kHandyInfos[indexIn(kHandyInfos, index, kNoKomiIndex)];
}

int ZurivHandyInfo::GetCompensationIndexByStyle(int style) {
    const HandyInfo* found = std::ranges::find(kHandyInfos, style, &HandyInfo::style);
    return indexIn(kHandyInfos, found - kHandyInfos, kUsualKomiIndex);
}

std::string GetHendySgf(int stones) {
    constexpr const char* kPlacements[] = {"",
                                           "",
                                           "B[dp];B[pd]",
                                           "B[dp];B[dd];B[pd]",
                                           "B[dd];B[pd];B[dp];B[pp]",
                                           "B[dd];B[pd];B[dp];B[pp];B[jj]",
                                           "B[dd];B[pd];B[dp];B[pp];B[dj];B[pj]",
                                           "B[dd];B[pd];B[dp];B[pp];B[dj];B[pj];B[jj]",
                                           "B[dd];B[pd];B[dp];B[pp];B[dj];B[pj];B[jd];B[jp]",
                                           "B[dd];B[pd];B[dp];B[pp];B[dj];B[pj];B[jd];B[jj];B[jp]"};
    // The count is the index, so 0 and 1 need their empty entries; -1 or 10 falls back to entry 0,
    // which is empty as well.
    return kPlacements[indexIn(kPlacements, stones, 0)];
}

ClientCommonLogic::CalcPowerStatus ClientCommonLogic::GetStatusCalcPower(const ROOMINFO& room,
                                                                         const USERINFO_C& user, bool asPlayer) {
    if (room.state != RoomState::Playing)
        return kCalcPowerFree;
    const bool othersBet = room.bettingRoom && !room.is8DanBetting;
    const bool onNineLines = BoardLineInfo::GetBoardLineNumByIndex(room.boardLineIndex) == kNineLines;
    // A watcher is never refused here. A player is refused on 13 or 19 lines while others bet, but
    // on 9 lines only where the room forbids estimates.
    if (asPlayer && (room.forbidsEstimates || (othersBet && !onNineLines)))
        return kCalcPowerUnavailable;
    return user.premiumCode == 0 && user.premiumType == 0 && user.rankFlag == 1 ? kCalcPowerForFee : kCalcPowerFree;
}
