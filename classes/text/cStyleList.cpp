/*
 * Turns a string-table entry into a letter style, with outline and shadow colours only where the
 * entry uses them.
 */
#include "text/cStyleList.h"

#include "text/cStringTable.h"

int cStyleList::push(const _stringTableData& entry, float glyphSize, float defaultScale) {
    stLetterStyle style;
    // Font size 24 at glyph size 48 gives 0.5; a glyph size of 0 gives 0 and no division.
    style.scale = glyphSize == 0 ? 0 : entry.fontSize != 0 ? entry.fontSize / glyphSize : defaultScale;
    style.textColor = entry.color;
    if (entry.isUsing(kStringTableOutline))
        style.outlineColor = entry.style.outlineColor;
    if (entry.isUsing(kStringTableShadow))
        style.shadowColor = entry.style.shadowColor;
    return append(style);
}
