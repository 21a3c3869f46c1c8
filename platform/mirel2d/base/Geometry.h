/*
 * Small value types for points, sizes and upright rectangles, computed in floats without checks or
 * tolerance. Rectangles are stored as corner and size, while intersection() and united() work on
 * the four edges and go back through fromEdges(). Nothing keeps a size from being negative;
 * isEmpty() treats such a size as empty.
 */
#pragma once

#include <algorithm>
#include <cmath>

namespace mirel2d {

/// A point or an offset; x goes to the right and y upwards.
struct Vec2 {
    float x = 0;
    float y = 0;

    constexpr Vec2 operator+(Vec2 other) const { return {x + other.x, y + other.y}; }
    constexpr Vec2 operator-(Vec2 other) const { return {x - other.x, y - other.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float factor) const { return {x * factor, y * factor}; }
    // A divisor of 0 is not caught and gives infinities or NaN.
    constexpr Vec2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    constexpr Vec2& operator+=(Vec2 other) { return *this = *this + other; }
    constexpr Vec2& operator-=(Vec2 other) { return *this = *this - other; }
    // Compares exactly, so values reached by different arithmetic may differ in their last bits.
    constexpr bool operator==(const Vec2&) const = default;

    float length() const { return std::hypot(x, y); }
};

struct Vec3 {
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr Vec3 operator+(Vec3 other) const { return {x + other.x, y + other.y, z + other.z}; }
    constexpr Vec3 operator-(Vec3 other) const { return {x - other.x, y - other.y, z - other.z}; }
    constexpr Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    constexpr bool operator==(const Vec3&) const = default;
};

struct Size {
    float width = 0;
    float height = 0;

    constexpr Size operator*(float factor) const { return {width * factor, height * factor}; }
    constexpr bool operator==(const Size&) const = default;

    constexpr Vec2 center() const { return {width / 2, height / 2}; }
    constexpr bool isEmpty() const { return width <= 0 || height <= 0; }
};

/// An upright rectangle, by its lower left corner and its size.
struct Rect {
    Vec2 origin;
    Size size;

    constexpr Rect() = default;
    constexpr Rect(Vec2 origin, Size size) : origin(origin), size(size) {}
    constexpr Rect(float x, float y, float width, float height) : origin{x, y}, size{width, height} {}

    static constexpr Rect fromEdges(float left, float bottom, float right, float top) {
        // Edges 10, 20, 50, 80 give the corner (10, 20) and a size of 40 by 60; edges in the wrong
        // order give a negative size.
        return {left, bottom, right - left, top - bottom};
    }

    constexpr float minX() const { return origin.x; }
    constexpr float minY() const { return origin.y; }
    constexpr float maxX() const { return origin.x + size.width; }
    constexpr float maxY() const { return origin.y + size.height; }
    constexpr Vec2 center() const { return origin + size.center(); }
    constexpr bool isEmpty() const { return size.isEmpty(); }
    constexpr bool operator==(const Rect&) const = default;

    /// The edges count as inside.
    constexpr bool contains(Vec2 point) const {
        // A point on the edge between two neighbours is therefore in both.
        return point.x >= minX() && point.x <= maxX() && point.y >= minY() && point.y <= maxY();
    }

    /// Touching edges count.
    constexpr bool intersects(const Rect& other) const {
        return minX() <= other.maxX() && other.minX() <= maxX() && minY() <= other.maxY() && other.minY() <= maxY();
    }

    /// What both cover; empty when they do not meet.
    constexpr Rect intersection(const Rect& other) const {
        const float left = std::max(minX(), other.minX());
        const float bottom = std::max(minY(), other.minY());
        // The outer max() keeps the size from going negative: for spans 0 to 10 and 20 to 30, left
        // is 20 and right is max(20, 10) = 20, a width of 0.
        return fromEdges(left, bottom, std::max(left, std::min(maxX(), other.maxX())),
                         std::max(bottom, std::min(maxY(), other.maxY())));
    }

    /// The smallest rectangle around both.
    constexpr Rect united(const Rect& other) const {
        // An empty rectangle still counts: a default one united with (10, 10, 5, 5) reaches from
        // (0, 0) to (15, 15).
        return fromEdges(std::min(minX(), other.minX()), std::min(minY(), other.minY()),
                         std::max(maxX(), other.maxX()), std::max(maxY(), other.maxY()));
    }
};

} // namespace mirel2d
