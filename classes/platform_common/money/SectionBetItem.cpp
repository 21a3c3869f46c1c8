/*
 * Translates between item codes, flag bits and face values by searching one constant table. The
 * shared instance holds no data of its own: its single lookups go through betItemWith, while the
 * expansion of a flag word walks the table itself.
 */
#include "platform_common/money/SectionBetItem.h"

#include <algorithm>

namespace {

struct BetItemRow {
    int code;
    int64_t faceValue;
    int flag;
};

constexpr int kLargestPCPlusFlag = 64;

constexpr BetItemRow kBetItems[] = {
    {1300001, 5'000'000, 1}, {1300011, 10'000'000, 4},  {1300021, 30'000'000, 16}, {1300031, 50'000'000, 64},
    {1400001, 5'000'000, 2}, {1400011, 10'000'000, 8},  {1400021, 30'000'000, 32}, {1400031, 50'000'000, 128},
    {10003, 5'000'000, 512}, {10004, 10'000'000, 1024}, {10005, 30'000'000, 2048}, {10006, 50'000'000, 4096},
};

BetItemRow betItemWith(int BetItemRow::*column, int value) {
    // The member pointer serves as the projection, so one search covers both the code and the flag
    // column. A miss gives a zeroed row, from which the callers read their 0.
    const BetItemRow* found = std::ranges::find(kBetItems, value, column);
    return found == std::end(kBetItems) ? BetItemRow{} : *found;
}

} // namespace

const SectionBetItem* SectionBetItem::Instance() {
    static const SectionBetItem table;
    return &table;
}

int64_t SectionBetItem::GetFaceValue(int itemCode) const {
    return betItemWith(&BetItemRow::code, itemCode).faceValue;
}

int SectionBetItem::GetFlagByItemCode(int itemCode) const {
    return betItemWith(&BetItemRow::code, itemCode).flag;
}

int SectionBetItem::GetItemCodeByFlag(int flag) const {
    // Matches a whole flag, not a bit within a word: 3 finds no row and gives 0.
    return betItemWith(&BetItemRow::flag, flag).code;
}

std::vector<int> SectionBetItem::GetItemCodeListFromFlags(int flags) const {
    std::vector<int> codes;
    // Table order decides the result, not bit order: flags 66 (2 + 64) give 1300031 before
    // 1400001.
    for (const BetItemRow& item : kBetItems) {
        if (flags & item.flag)
            codes.push_back(item.code);
    }
    return codes;
}

int CheckProtectItemUseCondition(int stateA, int stateB, int flags) {
    return !(stateA & 1) ? 1 : (stateB & 1) ? 2 : (flags & kLargestPCPlusFlag) ? 3 : 0;
}
