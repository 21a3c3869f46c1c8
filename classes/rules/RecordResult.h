#pragma once

#include "z4/text/TextView.h"

#include <string>

/// How a game ended.
enum ResultReason : unsigned {
    RESULT_UNDECIDED = 1,
    RESULT_DRAW = 2,
    RESULT_RESIGNATION = 3,
    RESULT_SCORE = 4,
    RESULT_TIME = 5,
    RESULT_FORFEIT = 6,
    RESULT_ENDING_N = 7, ///< The servers' own, with a winner: "B+N".
    RESULT_ENDING_I = 8, ///< The servers' own, without one: "I".
};

struct RecordResult {
    unsigned winner = 0; ///< A colour, or none.
    unsigned reason = RESULT_UNDECIDED;
    unsigned score = 0; ///< The margin in tenths of a point.

    /// By black's lead in tenths of a point.
    static RecordResult byCount(int blackLead);
    static RecordResult byResignation(int winner) { return {static_cast<unsigned>(winner), RESULT_RESIGNATION}; }

    bool operator==(const RecordResult&) const = default;
};

/// Reads a record's result, such as "B+R" or "W+6.5". The winner and the score are written only when the text is of
/// a kind that has them.
void GetResultFromStr(Utf8View text, unsigned& winner, unsigned& reason, unsigned& score);
/// The reverse.
std::string GetStrFromResult(const RecordResult& result);
