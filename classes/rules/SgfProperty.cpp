/*
 * Maps the names of record properties to element types and back through one constant table.
 * Reading goes by name through named(), writing by an element's type and colour through of(); both
 * take the first row that matches, so the order of the rows matters. The pointers they return lead
 * into the table: they stay valid for the whole run, and equal pointers mean the same property,
 * which the writer relies on to join lists.
 */
#include "rules/SgfProperty.h"

#include <algorithm>

namespace {

using enum SgfForm;

// The frequent ones come first. Where two names make the same element, the first is the one written.
constexpr SgfProperty kProperties[] = {
    {"B", SGF_MOVE, STONE_BLACK, Move},
    {"W", SGF_MOVE, STONE_WHITE, Move},
    {"BL", SGF_TIME_LEFT, STONE_BLACK, Seconds},
    {"WL", SGF_TIME_LEFT, STONE_WHITE, Seconds},
    {"OB", SGF_MOVES_LEFT, STONE_BLACK, Count},
    {"OW", SGF_MOVES_LEFT, STONE_WHITE, Count},
    {"C", SGF_COMMENT, STONE_EMPTY, Text},
    {"N", SGF_NODE_NAME, STONE_EMPTY, Text},
    {"AB", SGF_SETUP, STONE_BLACK, Points},
    {"AW", SGF_SETUP, STONE_WHITE, Points},
    {"AE", SGF_SETUP, STONE_EMPTY, Points},
    {"TB", SGF_TERRITORY, STONE_BLACK, Points},
    {"TW", SGF_TERRITORY, STONE_WHITE, Points},
    {"TR", SGF_TRIANGLE, STONE_EMPTY, Points},
    {"SQ", SGF_SQUARE, STONE_EMPTY, Points},
    {"CR", SGF_CIRCLE, STONE_EMPTY, Points},
    {"MA", SGF_CROSS, STONE_EMPTY, Points},
    {"LB", SGF_LABEL, STONE_EMPTY, Labels},
    {"L", SGF_LABEL, STONE_EMPTY, Letters},
    {"PL", SGF_TURN, STONE_EMPTY, Colour},
    {"KO", SGF_KO, STONE_EMPTY, Flag},
    {"SZ", SGF_SIZE, STONE_EMPTY, Size},
    {"HA", SGF_HANDICAP, STONE_EMPTY, Handicap},
    {"KM", SGF_KOMI, STONE_EMPTY, Komi},
    {"RU", SGF_RULES, STONE_EMPTY, Rules},
    {"GN", SGF_TITLE, STONE_EMPTY, Title},
    {"TE", SGF_TITLE, STONE_EMPTY, Title},
    {"DT", SGF_DATE, STONE_EMPTY, Text},
    {"RD", SGF_DATE, STONE_EMPTY, Text},
    {"SY", SGF_SYSTEM, STONE_EMPTY, Text},
    {"PB", SGF_PLAYER, STONE_BLACK, GameText},
    {"PW", SGF_PLAYER, STONE_WHITE, GameText},
    {"BR", SGF_RANK, STONE_BLACK, GameText},
    {"WR", SGF_RANK, STONE_WHITE, GameText},
    {"RE", SGF_RESULT, STONE_EMPTY, GameText},
    {"TM", SGF_TIME_LIMIT, STONE_EMPTY, GameText},
    {"OT", SGF_OVERTIME, STONE_EMPTY, GameText},
    {"EV", SGF_EVENT, STONE_EMPTY, GameText},
    {"PC", SGF_PLACE, STONE_EMPTY, GameText},
    {"SO", SGF_SOURCE, STONE_EMPTY, GameText},
    {"CP", SGF_COPYRIGHT, STONE_EMPTY, GameText},
    {"US", SGF_USER, STONE_EMPTY, GameText},
    {"GC", SGF_GAME_COMMENT, STONE_EMPTY, GameText},
};

// Turns the search's end position into null, so that callers never get a pointer past the table.
template <class Matches>
const SgfProperty* firstThat(Matches matches) {
    const SgfProperty* found = std::ranges::find_if(kProperties, matches);
    return found == std::end(kProperties) ? nullptr : found;
}

} // namespace

const SgfProperty* SgfProperty::named(std::string_view name) {
    return firstThat([&](const SgfProperty& property) { return property.name == name; });
}

const SgfProperty* SgfProperty::of(const tagSGF_ELEM& element) {
    // A pass has no row of its own: it is written as a B or W too.
    const SgfType type = element.type == SGF_PASS ? SGF_MOVE : element.type;
    return firstThat([&](const SgfProperty& property) {
        // PL has one row for both colours, so its colour is not compared. Elsewhere it must match:
        // a setup element with STONE_WHITE gives AW, not AB. A label gives LB even if it was read
        // from L, as that row comes first.
        return property.type == type && (property.colour == element.value || property.form == Colour);
    });
}
