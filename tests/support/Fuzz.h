#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Feeds `target` damaged copies of the seeds for some seconds; the sanitizers and the target's own checks judge.
/// Each input lies in a heap block of exactly its size, so that one byte too many is noticed. Gives the number
/// of inputs tried.
///
/// Every run tries the same inputs in the same order. ZURIV_FUZZ_SEED chooses others, ZURIV_FUZZ_SECONDS more.
int fuzz(const std::vector<std::string>& seeds, double seconds,
         const std::function<void(std::string_view)>& target);
