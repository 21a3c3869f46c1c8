#pragma once

#include "rules/Stone.h"

#include <algorithm>
#include <cstdint>
#include <iterator>

/// The terms of a game against the AI, as positions in the lists of the settings popup.
struct AISettings {
    /// Power 0 is the strongest.
    static constexpr int kPowers = 4;
    /// The server's level of power 0.
    static constexpr int kFirstLevel = 2;
    static constexpr float kKomis[] = {0, 6.5f, 10.5f, 20.5f, 30.5f, 40.5f, 50.5f};
    enum Handicap : std::uint8_t { kEven, kNoKomi }; ///< Any other is a number of stones.

    std::uint8_t lineIndex = 2; ///< Of `BoardLineInfo`: always 19 lines.
    std::uint8_t colour = 0;    ///< The player's: 0 black, 1 white.
    std::uint8_t power = 0;
    std::uint8_t handicap = kEven;
    std::uint8_t komiIndex = 1;

    static constexpr bool isLevel(long level) { return level >= kFirstLevel && level < kFirstLevel + kPowers; }
    /// No komi for an index or a komi that the list lacks.
    static constexpr float komiAt(int index) {
        return index >= 0 && index < std::ssize(kKomis) ? kKomis[index] : 0;
    }
    static constexpr std::uint8_t indexOfKomi(float komi) {
        const auto* found = std::ranges::find(kKomis, komi);
        return found == std::end(kKomis) ? 0 : static_cast<std::uint8_t>(found - std::begin(kKomis));
    }

    eStone playerStone() const { return colour == 0 ? STONE_BLACK : STONE_WHITE; }
    int handicapStones() const { return handicap > kNoKomi ? handicap : 0; }
    float komi() const { return komiAt(komiIndex); }
};
