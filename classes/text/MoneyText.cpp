/*
 * Writes money amounts as text, either as one number or split into trillions, hundred millions,
 * ten thousands and a rest. The public functions differ in how they cut the amount beforehand and
 * in what writes the digits; moneyInUnits does the splitting.
 */
#include "text/MoneyText.h"

#include "cUtil.h"
#include "text/TableText.h"

namespace {

struct MoneyUnit {
    std::uint64_t size;
    const char* wordId;
    const char* letterId;
};

constexpr std::int64_t kTenThousand = 10'000;
// Largest first, because each unit divides what the ones before it have left.
constexpr MoneyUnit kMoneyUnits[] = {{1'000'000'000'000, "IDSM_TRILLION", "t"},
                                     {100'000'000, "IDSM_HUNDREDMILLION", "b"},
                                     {kTenThousand, "IDSM_TENTHOUSAND", "k"}};

using DigitWriter = Z4String (*)(std::int64_t);

/// Moves the whole units out of `remaining` into the text. Without an id the unit has no name.
void AppendMoneyUnitPart(Z4String& text, std::uint64_t& remaining, const char* unitId, std::uint64_t unit,
                         DigitWriter digits) {
    if (remaining < unit)
        return;
    text += digits(static_cast<std::int64_t>(remaining / unit));
    if (unitId)
        text += tableText(unitId);
    remaining %= unit;
}

Z4String moneyInUnits(std::int64_t amount, bool letterUnits, DigitWriter digits) {
    // Zero would pass every unit by and give an empty text. Without the ten-thousand word in the
    // table, the amount is written as one number too.
    if (amount == 0 || tableText("IDSM_TENTHOUSAND").empty())
        return NumToStringByComma(amount);
    Z4String text = amount < 0 ? "-" : "";
    // Negated as unsigned, so that even the smallest 64-bit value has its magnitude. 123456789012
    // is then cut into 1234, 5678 and 9012.
    std::uint64_t remaining = amount < 0 ? -static_cast<std::uint64_t>(amount) : amount;
    for (const MoneyUnit& unit : kMoneyUnits)
        AppendMoneyUnitPart(text, remaining, letterUnits ? unit.letterId : unit.wordId, unit.size, digits);
    AppendMoneyUnitPart(text, remaining, nullptr, 1, digits);
    return text;
}

Z4String withCurrency(const Z4String& amount) {
    return tableText("IDSM_PROFILEINFO_2", amount);
}

} // namespace

Z4String NumToString(std::int64_t amount) {
    return std::to_string(amount);
}

Z4String NumToStringByComma(std::int64_t amount) {
    return cUtil::NumToMoney(amount);
}

Z4String NumToStringByCommaWithG(std::int64_t amount) {
    return withCurrency(NumToStringByComma(amount));
}

Z4String MoneyToString(std::int64_t amount, bool letterUnits) {
    return moneyInUnits(amount, letterUnits, NumToString);
}

Z4String MoneyToStringWithG(std::int64_t amount) {
    return withCurrency(MoneyToString(amount));
}

Z4String MoneyToStringEx(std::int64_t amount, bool letterUnits, bool keepSmall) {
    // The subtraction cuts toward zero to whole ten thousands: 123456 gives 120000. Without
    // keepSmall, 9999 becomes 0.
    return MoneyToString(keepSmall && amount < kTenThousand ? amount : amount - amount % kTenThousand, letterUnits);
}

Z4String NumToStringEx(std::int64_t amount, bool letterUnits, bool allowNegative) {
    // Negative amounts count as 0 unless allowed; -12345 otherwise becomes -10000.
    const std::int64_t shown = amount < 0 && !allowNegative ? 0 : amount - amount % kTenThousand;
    return moneyInUnits(shown, letterUnits, NumToStringByComma);
}

Z4String roundedGoldText(std::int64_t amount) {
    return formatText("%sG", NumToStringEx(amount, false, false));
}
