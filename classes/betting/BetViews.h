#pragma once

// What the betting screens share. A section's index counts from 0, its number from 1.

#include "facade/GameSystemMgr.h"
#include "platform_common/records/SectionBetRecords.h"

#include <array>
#include <vector>

class RoomBase;

inline constexpr int kBetSections = 4;
inline constexpr const char* kBettingArt = "spr/popup1.z4spr";

/// On one line, at `fontSize` or as much smaller as the label's width asks for.
void showOnOneLine(CCZ4UILayer* screen, Utf8View label, Utf8View text, int fontSize);
/// Name, rank and flag. The name's label is `nameStem` followed by the colour's number.
void showBetPlayer(CCZ4UILayer* screen, const RoomBase& room, eStone colour, Utf8View nameStem);
/// The small picture of an item in a layer control; an unknown code leaves that empty.
void showSmallBetItem(CCZ4UILayer* screen, Utf8View layer, int itemCode);

bool playsOnNineLines(const RoomBase& room);
/// The number of the section that the moves played belong to; 5 after the last.
int GetSectionByRoomNum(int roomNum);
/// All zero where there is no such section.
S_BET_BASIC_INFO_SUB sectionState(const RoomBase& room, int index);

/// Odds as a number for a text with one decimal. A half goes up: "%.1f" alone makes 1.1 of 1.15, and 1.9 of 1.85.
double shownOdds(int64_t hundredths);
/// "× 1.5"
Z4String multiplierText(int64_t hundredths);

/// The player's own bets on one game, by section.
class OwnBets {
public:
    static void request(int roomNum, int index);

    /// Those of the answer take the place of their section's, unless it holds none of the player's.
    void replace(int index, std::vector<S_USERBET_LIST> bets);
    /// Unless it is somebody else's.
    void add(int index, const S_USERBET_LIST& bet);

    /// None where there is no such section.
    std::vector<S_USERBET_LIST> in(int index) const;
    int64_t stakedIn(int index) const;

private:
    std::array<std::vector<S_USERBET_LIST>, kBetSections> m_bets;
};
