/*
 * Writes an amount as counts with unit names, from the largest unit down, leaving out units with a
 * count of zero.
 */
#include "state/MoneyText.h"

#include "state/cStringTable.h"

namespace {

/// Moves the whole units out of `remaining` into the text. Without an id the unit has no name.
void AppendMoneyUnitPart(Z4String& text, std::uint64_t& remaining, const char* unitId, std::uint64_t unit) {
    if (remaining < unit)
        return;
    text += std::to_string(remaining / unit);
    if (unitId)
        text += cStringTable::sharedClass()->getText(unitId);
    remaining %= unit;
}

} // namespace

Z4String MoneyToString(std::int64_t amount) {
    // Zero is below every unit and would otherwise give an empty text.
    if (amount == 0)
        return "0";
    Z4String text = amount < 0 ? "-" : "";
    // Negated as unsigned, because the lowest 64-bit value has no positive counterpart in the
    // signed type.
    std::uint64_t remaining = amount < 0 ? -static_cast<std::uint64_t>(amount) : amount;
    // Each step leaves its remainder to the next: 120,030,005 gives 1 hundred million, 2003 ten
    // thousands and 5.
    AppendMoneyUnitPart(text, remaining, "IDSM_TRILLION", 1'000'000'000'000);
    AppendMoneyUnitPart(text, remaining, "IDSM_HUNDREDMILLION", 100'000'000);
    AppendMoneyUnitPart(text, remaining, "IDSM_TENTHOUSAND", 10'000);
    AppendMoneyUnitPart(text, remaining, nullptr, 1);
    return text;
}

Z4String MoneyToStringWithG(std::int64_t amount) {
    return formatText(cStringTable::sharedClass()->getText("IDSM_PROFILEINFO_2"), MoneyToString(amount));
}
