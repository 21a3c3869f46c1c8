#pragma once

#include <string>
#include <utility>
#include <vector>

/// A zip archive of these names and contents, stored as they are.
std::string zipOf(const std::vector<std::pair<std::string, std::string>>& entries);
