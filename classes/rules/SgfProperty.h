#pragma once

#include "rules/SgfElement.h"

#include <string_view>

/// How a property's values are read and written.
enum class SgfForm {
    Move,     ///< A point, or none for a pass.
    Points,   ///< A list of points and rectangles.
    Letters,  ///< The same, to be labelled A, B, C and so on.
    Labels,   ///< A list of "point:text".
    Text,     ///< Stays in its node.
    Title,    ///< The same, but dropped when empty.
    GameText, ///< Moves to the first node.
    Rules,
    Size,
    Handicap,
    Komi,
    Seconds,
    Count,
    Colour,
    Flag,
};

/// A property that we know, and the elements that stand for it.
struct SgfProperty {
    std::string_view name;
    SgfType type;
    eStone colour;
    SgfForm form;

    /// Null for a property we do not know.
    static const SgfProperty* named(std::string_view name);
    /// The property that an element is written as; null when there is none.
    static const SgfProperty* of(const tagSGF_ELEM& element);
};
