#pragma once

// Rooms and challenges name their board and their komi by an index into these tables. The servers have the same
// ones, so values and order are part of the protocol.

#include <cstdint>
#include <span>
#include <string>

struct ROOMINFO;
struct USERINFO_C;

namespace BoardLineInfo {

/// The line counts.
std::span<const int> GetBoardLineVec();
/// 19 for an index that the table does not have.
int GetBoardLineNumByIndex(int index);
/// That of 19 lines for a count that the table does not have.
int GetBoardLineIndexByNum(int lines);

} // namespace BoardLineInfo

/// A komi (dum).
struct HandyInfo {
    float compensation;
    int32_t style; ///< the same in tenths of a point
};

namespace ZurivHandyInfo {

std::span<const HandyInfo> GetHandyInfoVec();
/// No komi for an index that the table does not have.
HandyInfo GetHandyInfoByIndex(int index);
/// That of 6.5 points for a style that the table does not have.
int GetCompensationIndexByStyle(int style);

} // namespace ZurivHandyInfo

/// Black's handicap stones on 19 lines as SGF moves, "B[dp];B[pd]"; empty unless there are 2 to 9.
std::string GetHendySgf(int stones);

namespace ClientCommonLogic {

enum CalcPowerStatus { kCalcPowerUnavailable, kCalcPowerForFee, kCalcPowerFree };

/// Whether the user, at the board or watching, may have the position estimated in this room.
CalcPowerStatus GetStatusCalcPower(const ROOMINFO& room, const USERINFO_C& user, bool asPlayer);

} // namespace ClientCommonLogic
