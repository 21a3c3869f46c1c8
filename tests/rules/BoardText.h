#pragma once

// Boards drawn as text, top row first: X is black, O is white, a dot is empty.

#include "rules/CKWBdRule.h"

#include <string>
#include <vector>

using Rows = std::vector<std::string>;

template <class CharAt>
Rows drawn(int lines, CharAt charAt) {
    Rows rows(lines, std::string(lines, ' '));
    for (int y = 0; y < lines; ++y)
        for (int x = 0; x < lines; ++x)
            rows[y][x] = charAt(x, y);
    return rows;
}

inline Rows stonesOf(const CBdRule& rules) {
    return drawn(rules.GetBoardSize(), [&](int x, int y) { return ".XO"[rules.GetBoard().GetStone(x, y)]; });
}

/// The stones of a square picture.
inline ByteGrid stonesIn(const Rows& rows) {
    ByteGrid stones{};
    for (std::size_t y = 0; y < rows.size(); ++y)
        for (std::size_t x = 0; x < rows.size(); ++x)
            stones[x][y] = static_cast<std::int8_t>(std::string_view(".XO").find(rows[y].at(x)));
    return stones;
}

/// Starts a game, with black to move, from a square picture.
inline void setUp(CBdRule& rules, const Rows& rows) {
    rules.Init(static_cast<int>(rows.size()), kDefaultKomi, 0);
    rules.SetBoard(stonesIn(rows));
}

/// The record's text without the opening and the close that every record has.
inline std::string textOf(const CSgf& record) {
    constexpr std::string_view opening = "(;GM[1]FF[4]";
    std::string text;
    record.WriteString(text);
    const bool isFramed = text.starts_with(opening) && text.ends_with(')');
    return isFramed ? text.substr(opening.size(), text.size() - opening.size() - 1) : "unframed: " + text;
}

inline std::string textOf(const CKWBdRule& board) {
    return textOf(board.GetRecord());
}
