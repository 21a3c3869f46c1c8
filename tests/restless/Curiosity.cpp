/*
 * Steers random play towards what has been tried least. freshest() weighs a screen's controls and
 * remembers the lowest wear, and pressed() records where a press led, so that later looks can
 * follow that link.
 */
#include "tests/restless/Curiosity.h"

#include <algorithm>

namespace {

/// What each screen on the way adds, so that going round in a circle wears it out.
constexpr float kWearOfAStep = 0.25f;

} // namespace

float Curiosity::wearOf(const Control& control) {
    const Use& use = m_uses[control.key];
    const auto own = static_cast<float>(use.presses);
    const auto beyond = m_leastWear.find(use.leadsTo);
    // A control pressed 5 times that leads to a screen whose least wear is 1 counts as 1.25, so a
    // worn door to fresh things is still chosen.
    return beyond == m_leastWear.end() ? own : std::min(own, beyond->second + kWearOfAStep);
}

std::vector<Control> Curiosity::freshest(const std::string& screen, const std::vector<Control>& controls) {
    std::map<float, std::vector<Control>> byWear;
    for (const Control& control : controls)
        byWear[wearOf(control)].push_back(control);
    if (byWear.empty())
        return {};
    m_leastWear[screen] = byWear.begin()->first;
    return byWear.begin()->second;
}

void Curiosity::pressed(const std::string& screen, const Control& control, const std::string& screenAfter) {
    Use& use = m_uses[control.key];
    ++use.presses;
    use.leadsTo = screenAfter == screen ? "" : screenAfter;
}

size_t Curiosity::controlsPressed() const {
    return std::ranges::count_if(m_uses, [](const auto& use) { return use.second.presses > 0; });
}
