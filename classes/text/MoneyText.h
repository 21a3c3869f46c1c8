#pragma once

// Amounts as the screens show them.
//
// Money counts in groups of four digits where the string table has words for them ("IDSM_TENTHOUSAND",
// "IDSM_HUNDREDMILLION", "IDSM_TRILLION"; with `letterUnits` those of the ids "k", "b" and "t"). English has no
// word for ten thousand: where that text is empty, the same amount is written with thousands commas.

#include "Z4String.h"

#include <cstdint>

Z4String NumToString(std::int64_t amount);
/// "1,234,567"
Z4String NumToStringByComma(std::int64_t amount);
/// The same with the name of the currency.
Z4String NumToStringByCommaWithG(std::int64_t amount);

Z4String MoneyToString(std::int64_t amount, bool letterUnits = false);
/// The same with the name of the currency.
Z4String MoneyToStringWithG(std::int64_t amount);
/// Cut to whole ten thousands; with `keepSmall` an amount below the first of them stays as it is.
Z4String MoneyToStringEx(std::int64_t amount, bool letterUnits, bool keepSmall);
/// Cut to whole ten thousands, with commas inside the groups. A negative amount is 0 unless it is allowed.
Z4String NumToStringEx(std::int64_t amount, bool letterUnits, bool allowNegative);
/// That amount with a "G", as stakes and payouts are written.
Z4String roundedGoldText(std::int64_t amount);
