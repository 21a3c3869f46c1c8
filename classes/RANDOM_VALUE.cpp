/*
 * Draws evenly spread whole numbers from a range.
 */
#include "RANDOM_VALUE.h"

#include <random>

std::int64_t RANDOM_VALUE::generate(std::int64_t low, std::int64_t high, std::int64_t seed) {
    if (low >= high)
        return low;
    // A new generator for each call leaves no state to share between threads and makes a seed
    // repeatable; 0 counts as a fixed seed too.
    std::mt19937_64 generator(seed < 0 ? std::random_device("/dev/urandom")() : seed);
    return std::uniform_int_distribution<std::int64_t>(low, high)(generator);
}
