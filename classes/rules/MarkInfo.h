#pragma once

#include "rules/Stone.h"

#include <cstdint>

enum MarkMode : std::uint8_t {
    MARK_NONE = 0,
    MARK_CIRCLE = 1,
    MARK_TRIANGLE = 2,
    MARK_SQUARE = 3,
    MARK_CROSS = 4,
    MARK_LABEL = 5,
};

/// Where a label's text comes from. All but the first count up by themselves.
enum LabelKind : std::uint8_t {
    LABEL_TEXT = 0,
    LABEL_LATIN = 1,
    LABEL_KOREAN = 2,
    LABEL_NUMBER = 3,
};

/// What is drawn on a point besides its stone.
struct tagMARK_INFO {
    MarkMode type = MARK_NONE;
    LabelKind labelKind = LABEL_TEXT;
    char text[128]{}; ///< UTF-8, terminated.
};

using MarkGrid = BoardGrid<tagMARK_INFO>;
