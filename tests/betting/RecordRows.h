#pragma once

#include "tests/support/Stage.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

/// The list of the open record popup.
inline CCZ4ScrollLayer& recordList() {
    return *Stage::findAll<CCZ4ScrollLayer>().back();
}

inline mirel2d::Node* recordRow(int index) {
    return recordList().getItemByIndex(index);
}

/// A place on a row that is in view.
inline mirel2d::Node* onRecord(int index) {
    return Stage::find("<text>date2", recordRow(index));
}

/// All words on a row that is in view, each between bars: "|Won|Mirae|Dolsori|Date|...|".
inline std::string wordsOfRecord(int index) {
    std::string words = "|";
    if (mirel2d::Node* row = recordRow(index)) {
        for (const mirel2d::CCZ4Font* label : Stage::findAll<mirel2d::CCZ4Font>(row))
            words += label->getText() + "|";
    }
    return words;
}
