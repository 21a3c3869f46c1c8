#pragma once

/// Why the rules refused the last operation. The screens turn these into their own texts.
enum RuleError : int {
    RULE_OK = 0,
    RULE_NO_RECORD = 1, ///< Also the answer for a board that is not open.
    RULE_OCCUPIED = 2,
    RULE_SUICIDE = 3,
    RULE_KO = 4,
    RULE_OFF_BOARD = 5,
    RULE_BAD_COLOUR = 6,
    RULE_NOTHING_TO_UNDO = 7,
    RULE_NOT_COUNTING = 9,
};
