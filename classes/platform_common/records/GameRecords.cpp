/*
 * Converts raw values of game records into forms the client can use: board points counted from 0,
 * string-table keys for notices, and the margin of a counted game.
 */
#include "platform_common/records/GameRecords.h"

#include <cstdlib>

std::optional<BDSENDTURN::Stone> BDSENDTURN::stone() const {
    const auto onBoard = [](int line) { return line >= 1 && line <= kWireBoardLines; };
    // Wire values 4, 16 and colour 0 become x 3, y 15, colour 1. The limit is 19 lines even when
    // the game's board is smaller.
    if (!onBoard(wireX) || !onBoard(wireY) || wireColour > 1)
        return std::nullopt;
    return Stone{wireX - 1, wireY - 1, wireColour + 1};
}

void BDSENDTURN::setStone(const Stone& stone) {
    // Nothing is checked here, so the caller must pass a colour of 1 or 2 and coordinates from 0
    // to 18.
    wireColour = static_cast<uint8_t>(stone.colour - 1);
    wireX = static_cast<uint8_t>(stone.x + 1);
    wireY = static_cast<uint8_t>(stone.y + 1);
}

const char* BDPASS::timeLimitTextKey() const {
    if (periodsLeft < 1)
        return nullptr;
    return periodsLeft == 1 ? "IDS_ZURIV_GAMEDLG_87" : "IDS_ZURIV_GAMEDLG_85";
}

const char* SPECIALMESS::textKey() const {
    constexpr int kFirstHighRank = 42;
    const bool isHigh = rank >= kFirstHighRank;
    if (kind == kPromoted)
        return isHigh ? "IDSM_ZURIV_GAMEDLG_112" : "IDSM_ZURIV_GAMEDLG_111";
    if (kind == kDemoted)
        return isHigh ? "IDSM_ZURIV_GAMEDLG_113" : "IDSM_ZURIV_GAMEDLG_114";
    return nullptr;
}

int64_t BDENDGAME::marginTenths() const {
    // Widening before the subtraction prevents overflow; 705 against 740 gives 35, or 3.5 points.
    return std::abs(int64_t{blackTenths} - whiteTenths);
}
