/*
 * Keeps sets of points of an 11 by 11 corner as the low 121 bits of a 128-bit number, so that one
 * shift moves a whole set. Masked shifts give the neighbours of a set, repeating that step gives
 * strings and reach, and a move is judged by combining the two. Playing a move leaves the position
 * as it is and returns a new one, or nothing.
 */
#include "tests/study/Corner.h"

#include <bit>

namespace {

using Points = Corner::Points;

constexpr Points rectangle(int firstColumn, int lastColumn, int rows) {
    Points points = 0;
    for (int y = 0; y < rows; ++y)
        for (int x = firstColumn; x <= lastColumn; ++x)
            points |= Corner::only(Corner::point(x, y));
    return points;
}

constexpr Points kAllPoints = rectangle(0, Corner::kLines, Corner::kStride);
// Without this mask a step left from x = 0 would land in the row above: point 11 would turn into
// point 10.
constexpr Points kNotFirstColumn = rectangle(1, Corner::kLines, Corner::kStride);
constexpr Points kNotLastColumn = rectangle(0, Corner::kLines - 1, Corner::kStride);
constexpr Points kPlayable = rectangle(0, Corner::kLines - 1, Corner::kLines);

Points lowest(Points points) {
    return points & -points;
}

} // namespace

std::vector<int> Corner::list(Points points) {
    std::vector<int> found;
    for (; points; points ^= lowest(points)) {
        const auto low = static_cast<uint64_t>(points), high = static_cast<uint64_t>(points >> 64);
        found.push_back(low ? std::countr_zero(low) : 64 + std::countr_zero(high));
    }
    return found;
}

Points Corner::neighbours(Points points) {
    return ((points & kNotLastColumn) << 1 | (points & kNotFirstColumn) >> 1 | points << kStride |
            points >> kStride) &
           kAllPoints;
}

Points Corner::flood(Points seed, Points within) {
    Points reached = 0;
    // Ends because the set only ever gains points; a seed outside `within` is dropped and reaches
    // nothing.
    for (Points grown = seed & within; grown != reached; grown |= neighbours(grown) & within)
        reached = grown;
    return reached;
}

Points Corner::window() {
    return kPlayable;
}

Points Corner::empty() const {
    return kAllPoints & ~stones[kBlack] & ~stones[kWhite];
}

std::vector<Points> Corner::strings(Side side) const {
    std::vector<Points> found;
    for (Points left = stones[side]; left; left ^= found.back())
        found.push_back(flood(lowest(left), left));
    return found;
}

std::optional<Corner> Corner::after(int move) const {
    Corner next{{stones[kBlack], stones[kWhite]}, other(toMove)};
    if (move == kPass)
        return next;
    if (!(only(move) & empty()))
        return std::nullopt;
    Points &own = next.stones[toMove], &theirs = next.stones[next.toMove];
    own |= only(move);

    const Points touched = flood(neighbours(only(move)), theirs);
    // Enemy strings are filled again from the empty points beside them, so whatever stays unfilled
    // has no liberty. The new stone must be on the board by now, or its own point would still
    // count as one.
    const Points taken = touched & ~flood(neighbours(next.empty()), touched);
    theirs ^= taken;
    // Counted after the capture, because the points of the taken stones may be the only liberties.
    const Points string = flood(only(move), own), breath = next.liberties(string);
    if (!breath)
        return std::nullopt;
    // A lone stone whose one liberty is the single stone it took can be retaken at once.
    if (string == only(move) && breath == taken && taken == lowest(taken))
        next.ko = list(taken).front();
    return next;
}
