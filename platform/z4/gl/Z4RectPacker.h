#pragma once

#include <optional>
#include <vector>

/// Finds room for rectangles in a texture: each goes as near to the top as those before it allow.
class Z4RectPacker {
public:
    /// A top left corner.
    struct Place {
        int x;
        int y;
    };

    Z4RectPacker(int width, int height);

    /// Nothing when there is no room left.
    std::optional<Place> reserve(int width, int height);

private:
    int m_height;
    std::vector<int> m_filled; ///< How far down each column of a few pixels is taken.
};
