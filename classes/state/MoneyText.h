#pragma once

// Amounts as the screens show them. So far only money with its currency.

#include "Z4String.h"

#include <cstdint>

/// In the string table's large units, which count groups of four digits.
Z4String MoneyToString(std::int64_t amount);
/// The same with the name of the currency.
Z4String MoneyToStringWithG(std::int64_t amount);
