#pragma once

/// Counts frame time in whole seconds.
class WholeSeconds {
public:
    /// How many have become full with this frame.
    int pass(float seconds) {
        m_rest += seconds;
        const int full = static_cast<int>(m_rest);
        m_rest -= static_cast<float>(full);
        return full;
    }

private:
    float m_rest = 0;
};
