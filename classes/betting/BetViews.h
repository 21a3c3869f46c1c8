#pragma once

#include "facade/GameSystemMgr.h"
#include "platform_common/records/SectionBetRecords.h"
#include <optional>
#include <vector>

class RoomBase;

// What the betting screens share.

inline constexpr int kBetSections = 4;

inline void showText(CCZ4UILayer* screen, Utf8View label, Utf8View text) {
    GameSystemMgr::SetFontString(screen, label, text);
}
/// Names go into `nameStem` 1 and 2, ranks into "<text>grade" 1 and 2.
void showBetPlayers(CCZ4UILayer* screen, const RoomBase& room, Utf8View nameStem);
/// By the moves played; it counts from 1.
int currentSection(int roomNum);
/// In hundredths, and never less than the stake. Sections count from 0.
int64_t betMultiplier(const RoomBase& room, int section, int colour);
Z4String multiplierText(int64_t hundredths);
/// What a won bet pays, the stake included.
int64_t betWinnings(int64_t stake, int64_t multiplier, int itemFlags);
/// Asks for the player's bets in a section.
void requestOwnBets(int roomNum, int section);

struct OwnBets {
    int section;
    std::vector<S_USERBET_LIST> bets;
};
/// The answer; nothing when it is about another room or player, or holds no bet.
std::optional<OwnBets> receiveOwnBets(char* frame, int length, int roomNum);
