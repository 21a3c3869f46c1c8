#pragma once

#include "tests/support/Screen.h"

#include <map>
#include <string>
#include <vector>

/// Knows which controls are the least worn: those pressed least, and those that led to a screen that has such.
class Curiosity {
public:
    /// The least worn of a screen's controls.
    std::vector<Control> freshest(const std::string& screen, const std::vector<Control>& controls);
    void pressed(const std::string& screen, const Control& control, const std::string& screenAfter);

    size_t controlsSeen() const { return m_uses.size(); }
    size_t controlsPressed() const;

private:
    struct Use {
        int presses = 0;
        std::string leadsTo; ///< empty when the screen stayed
    };

    float wearOf(const Control& control);

    std::map<std::string, Use> m_uses;        ///< by the control's key
    std::map<std::string, float> m_leastWear; ///< of each screen, when it was last seen
};
