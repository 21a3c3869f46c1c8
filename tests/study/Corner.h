#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <vector>

/// A position in one corner of a board, made for searching. It shares no code with the game's rules. Points are
/// numbered row by row from the corner; the last row and column stay empty and stand for the rest of the board.
struct Corner {
    using Points = unsigned __int128;
    enum Side { kBlack, kWhite };

    static constexpr int kLines = 10;
    static constexpr int kStride = kLines + 1;
    static constexpr int kPass = -1;

    static constexpr int point(int x, int y) { return y * kStride + x; }
    static constexpr Points only(int point) { return Points{1} << point; }
    static constexpr Side other(Side side) { return side == kBlack ? kWhite : kBlack; }
    static std::vector<int> list(Points points);
    static Points neighbours(Points points);
    /// What `seed` reaches through `within`.
    static Points flood(Points seed, Points within);
    /// The points that may be played.
    static Points window();

    Points empty() const;
    std::vector<Points> strings(Side side) const;
    Points liberties(Points string) const { return neighbours(string) & empty(); }
    /// Nothing for an occupied point and for suicide. Whether `ko` may be taken is the caller's to decide.
    std::optional<Corner> after(int move) const;

    Points stones[2] = {};
    Side toMove = kBlack;
    /// Where a stone would take a ko straight back.
    std::optional<int> ko = {};

    bool operator==(const Corner&) const = default;
};
