#pragma once

#include "rules/Stone.h"

#include <array>
#include <string>
#include <string_view>

/// What an element of a game record is. "Colour" is its value, "number" its second value.
enum SgfType : int {
    SGF_NODE = 0,          ///< The ";" that starts a node.
    SGF_RAW = 1,           ///< A property we do not know, whole in its text; also the record's root.
    SGF_SYSTEM = 2,        ///< SY
    SGF_SIZE = 3,          ///< SZ: number
    SGF_RULES = 4,         ///< RU
    SGF_HANDICAP = 5,      ///< HA: number
    SGF_KOMI = 6,          ///< KM: number, in half points
    SGF_TIME_LIMIT = 7,    ///< TM
    SGF_COPYRIGHT = 8,     ///< CP
    SGF_PLAYER = 9,        ///< PB, PW: colour
    SGF_DATE = 10,         ///< DT, RD
    SGF_PLACE = 11,        ///< PC
    SGF_TITLE = 12,        ///< GN, TE
    SGF_RANK = 13,         ///< BR, WR: colour
    SGF_EVENT = 14,        ///< EV
    SGF_SOURCE = 15,       ///< SO
    SGF_GAME_COMMENT = 16, ///< GC
    SGF_TURN = 17,         ///< PL: colour
    SGF_MOVE = 18,         ///< B, W: colour, point
    SGF_PASS = 19,         ///< B, W without a point: colour
    SGF_TIME_LEFT = 20,    ///< BL, WL: colour, number of seconds
    SGF_MOVES_LEFT = 21,   ///< OB, OW: colour, number
    SGF_SETUP = 22,        ///< AB, AW, AE: colour, point
    SGF_TERRITORY = 23,    ///< TB, TW: colour, point
    SGF_TRIANGLE = 24,     ///< TR: point
    SGF_SQUARE = 25,       ///< SQ: point
    SGF_CIRCLE = 26,       ///< CR: point
    SGF_LABEL = 27,        ///< LB, L: point
    SGF_COMMENT = 28,      ///< C
    SGF_RESULT = 29,       ///< RE
    SGF_OVERTIME = 30,     ///< OT
    SGF_CROSS = 31,        ///< MA: point
    SGF_NODE_NAME = 32,    ///< N
    SGF_KO = 33,           ///< KO
    SGF_USER = 34,         ///< US
};

/// A point as records write it: the column's letter, then the row's, from "a". A move that was read with a second
/// point keeps that one's letters too. May be empty.
class SgfLetters {
public:
    SgfLetters() = default;
    SgfLetters(const char* letters) : SgfLetters(std::string_view(letters)) {}
    SgfLetters(std::string_view letters) { letters.copy(m_letters.data(), m_letters.size() - 1); }
    SgfLetters(int x, int y) : m_letters{static_cast<char>('a' + x), static_cast<char>('a' + y)} {}

    bool empty() const { return m_letters[0] == '\0'; }
    std::string_view view() const { return m_letters.data(); }
    /// The first point; no letters stand for (0, 0).
    tagPOINTTTYPE point() const {
        return empty() ? tagPOINTTTYPE{} : tagPOINTTTYPE{m_letters[0] - 'a', m_letters[1] - 'a'};
    }

    bool operator==(const SgfLetters&) const = default;

private:
    std::array<char, 5> m_letters{};
};

/// One element of a record's tree: the start of a node, or one value of one property.
struct tagSGF_ELEM {
    SgfType type = SGF_RAW;
    int value = 0;
    int secondValue = 0;
    SgfLetters letters;
    std::string text;
    /// Of RU only: the name as it was read, since the text holds just what we made of it.
    std::string ruleName;

    tagSGF_ELEM* parent = nullptr;
    tagSGF_ELEM* firstChild = nullptr;
    tagSGF_ELEM* lastChild = nullptr;
    tagSGF_ELEM* activeChild = nullptr; ///< Continues the line being followed.
    tagSGF_ELEM* nextSibling = nullptr;

    bool isNode() const { return type == SGF_NODE; }
    bool isMoveOrPass() const { return type == SGF_MOVE || type == SGF_PASS; }
    /// Null where the line ends or branches.
    tagSGF_ELEM* onlyChild() const { return firstChild == lastChild ? firstChild : nullptr; }
};
