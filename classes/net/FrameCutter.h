#pragma once

#include <optional>
#include <string_view>

/// Cuts received bytes into frames, and skips whatever stands between them.
class FrameCutter {
public:
    FrameCutter(std::string_view received, int maxFrameLength)
        : m_rest(received), m_maxFrameLength(maxFrameLength) {}

    /// The next whole frame. A header that is not scrambled counts as a frame without a body.
    std::optional<std::string_view> next();

    /// What must be kept until more bytes arrive.
    std::string_view rest() const { return m_rest; }
    /// Whether cutting stopped at a frame that can never be whole.
    bool foundOversizedFrame() const { return m_oversized; }

private:
    bool skipToHeader();

    std::string_view m_rest;
    int m_maxFrameLength;
    bool m_oversized = false;
};
