#pragma once

#include "rules/Stone.h"

#include <array>
#include <cstdint>

/// Which stones hang together and whether they can breathe, kept up move by move, so that judging a move takes a
/// look at four neighbours and no flood. This is `Board`'s index: all of it can be rebuilt from the stones.
///
/// The board lies in one row of cells inside a border, so no step needs a bounds test. Liberties are counted once
/// for every stone that touches them; that is no count a player would give, but it is zero exactly when the true
/// one is.
class BoardStrings {
public:
    void rebuild(const ByteGrid& stones, int lines);

    /// Puts a stone on an empty point and lifts what it captures, calling `onCaptured(x, y)` for each of those
    /// stones. False, with nothing changed, for suicide.
    template <class OnCaptured>
    bool play(int x, int y, int colour, OnCaptured onCaptured) {
        const int cell = cellAt(x, y);
        const int opponent = opponentOf(colour);
        changeLibertiesAround(cell, -1);

        // No short cuts in these tests: on a crowded board a branch costs more than the look it saves.
        bool captures = false;
        bool breathes = false;
#pragma GCC unroll 4
        for (const int step : kSteps) {
            const int other = m_colour[cell + step];
            const bool isFree = libertiesAt(cell + step) != 0;
            captures |= (other == opponent) & !isFree;
            breathes |= (other == STONE_EMPTY) | ((other == colour) & isFree);
        }
        if (!(captures | breathes)) {
            changeLibertiesAround(cell, +1);
            return false;
        }

        add(cell, colour);
        if (captures)
            for (const int step : kSteps)
                if (m_colour[cell + step] == opponent && libertiesAt(cell + step) == 0)
                    lift(cell + step, opponent, onCaptured);
        return true;
    }

    /// Whether the stone at a point stands alone with a single liberty: the shape of a ko.
    bool isLoneStoneInAtari(int x, int y) const {
        const String& string = m_strings[m_head[cellAt(x, y)]];
        return string.stones == 1 && string.liberties == 1;
    }

private:
    /// Neighbouring columns share one border cell.
    static constexpr int kStride = kMaxBoardLines + 1;
    static constexpr int kCells = (kMaxBoardLines + 2) * kStride;
    static constexpr std::array<int, 4> kSteps{-kStride, kStride, -1, 1};
    static constexpr std::uint8_t kBorder = 3;

    struct String {
        std::uint16_t liberties;
        std::uint16_t stones;
    };

    static constexpr int cellAt(int x, int y) {
        return (x + 1) * kStride + y + 1;
    }
    int libertiesAt(int cell) const {
        return m_strings[m_head[cell]].liberties;
    }

    void changeLibertiesAround(int cell, int change) {
#pragma GCC unroll 4
        for (const int step : kSteps)
            m_strings[m_head[cell + step]].liberties += change;
    }

    /// Makes a string of a new stone and joins it to its friends. The liberty it takes is already accounted for.
    void add(int cell, int colour);
    void join(int head, int otherHead);

    template <class OnCaptured>
    void lift(int cell, int colour, OnCaptured& onCaptured) {
        m_colour[cell] = STONE_EMPTY;
        m_head[cell] = cell;
        changeLibertiesAround(cell, +1);
        onCaptured(cell / kStride - 1, cell % kStride - 1);
        for (const int step : kSteps)
            if (m_colour[cell + step] == colour)
                lift(cell + step, colour, onCaptured);
    }

    std::array<std::uint8_t, kCells> m_colour{};
    /// The stone that stands for a cell's string. Empty and border cells are their own heads, with counts nobody
    /// uses.
    std::array<std::uint16_t, kCells> m_head{};
    /// The stones of a string form a ring.
    std::array<std::uint16_t, kCells> m_next{};
    /// By head.
    std::array<String, kCells> m_strings{};
};
