/*
 * Colours as bytes or as floats, with tinting and conversions that round to the nearest value.
 */
#pragma once

#include <cstdint>

namespace mirel2d {

/// Colours are straight, not premultiplied, and white and opaque unless said otherwise.
struct Color3B {
    uint8_t r = 255;
    uint8_t g = 255;
    uint8_t b = 255;

    constexpr bool operator==(const Color3B&) const = default;
};

struct Color4B {
    uint8_t r = 255;
    uint8_t g = 255;
    uint8_t b = 255;
    uint8_t a = 255;

    static constexpr Color4B from(Color3B color, uint8_t alpha = 255) { return {color.r, color.g, color.b, alpha}; }

    constexpr Color3B rgb() const { return {r, g, b}; }
    constexpr bool operator==(const Color4B&) const = default;

    /// Tints: each component is scaled by the other's, 255 standing for 1.
    constexpr Color4B operator*(Color4B tint) const {
        // Adding 127, almost half of 255, rounds to the nearest: 100 tinted by 150 gives 15127 /
        // 255 = 59, where 15000 / 255 would give 58.
        constexpr auto scale = [](int value, int by) { return static_cast<uint8_t>((value * by + 127) / 255); };
        return {scale(r, tint.r), scale(g, tint.g), scale(b, tint.b), scale(a, tint.a)};
    }

    // Alpha is scaled by 255 and so stays unchanged.
    constexpr Color4B premultiplied() const { return *this * Color4B{a, a, a, 255}; }
};

/// Components from 0 to 1.
struct Color4F {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    static constexpr Color4F from(Color4B color) {
        return {color.r / 255.f, color.g / 255.f, color.b / 255.f, color.a / 255.f};
    }

    constexpr Color4B toBytes() const {
        constexpr auto byte = [](float v) {
            // Ranges come before the cast, which is undefined for floats a byte cannot hold; NaN
            // fails both tests and becomes 0. An input of 0.5 gives 127.5 + 0.5 = 128.
            return static_cast<uint8_t>(v >= 1 ? 255 : v > 0 ? v * 255 + 0.5f : 0);
        };
        return {byte(r), byte(g), byte(b), byte(a)};
    }

    constexpr bool operator==(const Color4F&) const = default;
};

} // namespace mirel2d
