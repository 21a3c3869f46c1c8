#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>

namespace mirel2d {

/// Tells whether a frame would look like the last one without rasterising it, by a digest of all that it draws.
class FramePrint {
public:
    /// Runs `draw` with the screen's pixels left alone. True when the result differs from that of the last call.
    bool differs(const std::function<void()>& draw);
    /// The screen no longer shows the last frame.
    void forget() { m_last.reset(); }

    // For the drawing code.

    static bool isBeingTaken();
    static void add(const void* bytes, std::size_t size);
    /// Something has changed that no vertex shows: a texture's pixels, or what raw GL calls draw.
    static void noteChange();

private:
    std::optional<std::uint64_t> m_last;
};

} // namespace mirel2d
