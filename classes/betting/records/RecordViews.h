#pragma once

// What the rows of bets, lotto entries and games for money have in common.

#include "Z4String.h"
#include "platform_common/records/BettingRecords.h"

class CCZ4UILayer;

inline constexpr const char* kRecordListArt = "spr/popup_bettinglist.z4spr";

/// On one line, and shortened where it is wider than the label.
void showRecordText(CCZ4UILayer* row, const char* label, Utf8View text);
void showRecordPlayers(CCZ4UILayer* row, const UserName (&nicknames)[2]);
/// The words at a row's date, stake and total. The first two differ between the lists.
void showRecordCaptions(CCZ4UILayer* row, const char* dateId, const char* stakeId);
/// One of the marks for won, lost and void; none for any other result.
void showResultMark(CCZ4UILayer* row, BetResult result);
/// The mark of the colour that was backed; none for any other value.
void showBackedColour(CCZ4UILayer* row, int colour);
