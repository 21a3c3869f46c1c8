#pragma once

#include <functional>
#include <optional>
#include <string_view>

/// The value of a formula of numbers, names, + - * / and brackets. Nothing when it is malformed or not finite.
std::optional<double> artEvaluate(std::string_view formula, const std::function<double(std::string_view)>& valueOf);
