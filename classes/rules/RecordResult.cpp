/*
 * Turns a game's result into the short text of a record and back, and makes one from a count on
 * the board. Both directions share the kEndings table, so an ending added there is read and
 * written alike. Margins are held as whole tenths of a point: "W+6.5" has the score 65.
 */
#include "rules/RecordResult.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "rules/Stone.h"

#include <algorithm>

namespace {

struct Ending {
    ResultReason reason;
    char letter;
};

/// What may follow the winner's "+" in place of a margin.
constexpr Ending kEndings[] = {
    {RESULT_RESIGNATION, 'R'}, {RESULT_TIME, 'T'}, {RESULT_FORFEIT, 'F'}, {RESULT_ENDING_N, 'N'}};

/// In capitals; zero for the empty text.
char initialOf(std::string_view text) {
    const char first = text.empty() ? '\0' : text.front();
    return first >= 'a' && first <= 'z' ? static_cast<char>(first - 'a' + 'A') : first;
}

// Drops what is finer than a tenth. A negative margin becomes 0 and a huge one the limit, because
// converting a float that does not fit into unsigned is undefined.
unsigned tenthsOf(std::string_view margin) {
    constexpr float largest = 2e9f; // a blob's score is signed
    return static_cast<unsigned>(std::clamp(leadingFloat(margin) * 10, 0.0f, largest));
}

} // namespace

void GetResultFromStr(Utf8View text, unsigned& winner, unsigned& reason, unsigned& score) {
    const char initial = initialOf(text);
    if (text.empty() || initial == '?') {
        reason = RESULT_UNDECIDED;
    } else if (initial == 'I') {
        reason = RESULT_ENDING_I;
    } else if (initial == '0' || initial == 'D' || initial == 'V') { // "Draw", "Void"
        reason = RESULT_DRAW;
    } else {
        winner = initial == 'B' ? STONE_BLACK : initial == 'W' ? STONE_WHITE : STONE_EMPTY;
        const std::size_t plus = text.find('+');
        const std::string_view how = plus == text.npos ? std::string_view() : text.substr(plus + 1);
        // One letter settles it, so "B+Resign" reads like "B+R". An unlisted letter, or no "+" at
        // all, ends up as a score.
        const Ending* ending = std::ranges::find(kEndings, initialOf(how), &Ending::letter);
        reason = ending == std::end(kEndings) ? RESULT_SCORE : ending->reason;
        if (reason == RESULT_SCORE)
            score = tenthsOf(how);
    }
}

std::string GetStrFromResult(const RecordResult& result) {
    if (result.reason == RESULT_UNDECIDED)
        return "?";
    if (result.reason == RESULT_DRAW)
        return "0";
    if (result.reason == RESULT_ENDING_I)
        return "I";

    const char winner = result.winner == STONE_WHITE ? 'W' : 'B';
    for (const Ending& ending : kEndings)
        if (ending.reason == result.reason)
            return {winner, '+', ending.letter};
    // 65 splits into 6 and 5, giving "B+6.5"; a whole margin keeps its zero, as in "B+6.0".
    return formatText("%c+%u.%u", winner, result.score / 10, result.score % 10);
}

// A lead of -65 is a win for white by 65. A draw leaves the winner and the score at 0.
RecordResult RecordResult::byCount(int blackLead) {
    if (blackLead == 0)
        return {.reason = RESULT_DRAW};
    return {static_cast<unsigned>(blackLead > 0 ? STONE_BLACK : STONE_WHITE), RESULT_SCORE,
            static_cast<unsigned>(blackLead > 0 ? blackLead : -blackLead)};
}
