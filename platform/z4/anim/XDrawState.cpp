#include "z4/anim/XDrawState.h"

#include "z4/anim/XItems.h"

const XOVERRIDEINFO& z4FindOverride(const XOverrideLists* lists, int listNo, int itemNo) {
    static const XOVERRIDEINFO kNone;
    const auto* list = lists ? z4ItemAt(*lists, listNo) : nullptr;
    const auto* record = list ? z4ItemAt(*list, itemNo) : nullptr;
    return record ? *record : kNone;
}
