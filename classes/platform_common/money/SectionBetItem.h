#pragma once

#include <cstdint>
#include <vector>

/// The items that go with a section bet: a plus item adds its face value, a protect item guards the stake. In a
/// bet's record each is one bit of a flag word. An unknown code or flag gives 0.
class SectionBetItem {
public:
    static constexpr int kSmallestProtectItem = 1400001;

    static const SectionBetItem* Instance();

    int64_t GetFaceValue(int itemCode) const;
    int GetFlagByItemCode(int itemCode) const;
    int GetItemCodeByFlag(int flag) const;
    /// Desktop plus items, protect items, mobile plus items; each from the smallest.
    std::vector<int> GetItemCodeListFromFlags(int flags) const;

    static constexpr bool IsPlusItem(int code) { return IsMobilePlusItem(code) || IsPCPlusItem(code); }
    static constexpr bool IsMobilePlusItem(int code) { return code >= 10003 && code <= 10006; }
    static constexpr bool IsPCPlusItem(int code) { return code >= 1300001 && code <= 1300031; }
    static constexpr bool IsProtectItem(int code) { return code >= kSmallestProtectItem && code <= 1400031; }
};

inline const SectionBetItem* SBItem() {
    return SectionBetItem::Instance();
}

constexpr bool IsOnlineItem(int code) {
    return code >= 1100002 && code <= 1900001;
}
constexpr bool IsMobileItem(int code) {
    return code >= 10001 && code <= 49999;
}

/// 0 when a protect item may be used, else the number of the first condition that fails.
int CheckProtectItemUseCondition(int stateA, int stateB, int flags);

// The servers' two hooks; no channel group asks for a least amount, and no item comes in a pack.
constexpr int64_t GetMinimumMoneyByGroupCode(int /*group*/) {
    return 0;
}
constexpr int GetItemPackIndexByItemCode(int /*itemCode*/) {
    return -1;
}
