#pragma once

#include <optional>
#include <vector>

/// Finds room for rectangles in a square texture, on shelves that each hold things of about one height.
class Z4ShelfPacker {
public:
    /// A top left corner.
    struct Place {
        int x;
        int y;
    };

    explicit Z4ShelfPacker(int side) : m_side(side) {}

    /// Nothing when there is no room left. No side may be longer than the texture's.
    std::optional<Place> reserve(int width, int height);
    void clear() { m_shelves.clear(); }

private:
    struct Shelf {
        int top;
        int height;
        int used;
    };

    int m_side;
    std::vector<Shelf> m_shelves;
};
