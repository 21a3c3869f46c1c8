#pragma once

#include "text/cStringTable.h"

/// The string table's text of that id; with arguments, that text as their format.
template <class... Arguments>
Z4String tableText(Utf8View id, const Arguments&... arguments) {
    Z4String text = cStringTable::sharedClass()->getText(id);
    if constexpr (sizeof...(arguments) > 0)
        text.Format(text, arguments...);
    return text;
}

/// One of a family of texts: that of the id which is the stem followed by the number.
inline Z4String numberedText(Utf8View stem, int number) {
    return tableText(formatText("%s%d", stem, number));
}
