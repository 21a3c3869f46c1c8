#pragma once

// Numbers that are shown as a row of pictures.

#include <cstdint>
#include <string>
#include <vector>

namespace mirel2d {
class Node;
}

/// Of decimal digits; 0 for a negative number.
int FigureCount(int64_t number);
/// The most significant first; none for a negative number.
std::vector<int> IntegerToVector(int64_t number);
/// The value, cut after that many decimals. The file's scene for a digit or for the point is `scenePrefix` followed
/// by that character.
mirel2d::Node* MakeDecimalNumberLayer(double value, int decimals, const char* file, const std::string& scenePrefix);
