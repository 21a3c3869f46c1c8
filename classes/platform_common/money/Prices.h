#pragma once

// Prices that the server takes and the client names.

#include <cstdint>

/// In gold. A direct match is played for its stake when both can afford it.
inline constexpr std::int64_t kDirectMatchStake = 200'000;
inline constexpr std::int64_t kProblemTryPrice = 10'000;
inline constexpr std::int64_t kProblemHintPrice = 20'000;

/// In diamonds.
inline constexpr int kHintPriceInDiamonds = 3;
inline constexpr int kLottoEntryDiamonds = 10;
