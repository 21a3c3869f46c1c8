#pragma once

// What makes lists and scrolling texts feel alike under a finger.

/// The share of a finger's way that content follows beyond its end.
inline constexpr float kScrollPullDamping = 0.3f;
/// From beyond an end back to it.
inline constexpr float kScrollSpringSeconds = 0.075f;
/// Units a second, averaged over the glide after a fling.
inline constexpr float kScrollGlideSpeed = 900;
