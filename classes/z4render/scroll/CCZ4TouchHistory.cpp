/*
 * Turns the timed points of one touch into a fling: restart and add fill the list, then flingAt
 * takes the oldest record that is still recent and scales the way since then by how little time it
 * took.
 */
#include "z4render/scroll/CCZ4TouchHistory.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr float kStrokeSeconds = 0.15f;
constexpr float kShortestStrokeSeconds = 1.0f / 60;
constexpr float kFullStrokeStrength = 1.7f;

} // namespace

void CCZ4TouchHistory::restart(Vec2 point) {
    m_records.clear();
    add(point);
}

void CCZ4TouchHistory::add(Vec2 point) {
    const auto frameSeconds = static_cast<float>(Director::getInstance()->getFrameSeconds());
    m_records.push_back({point, Clock::monotonicMicros(), frameSeconds});
}

int CCZ4TouchHistory::findIndex(std::int64_t now, float maxAge) const {
    // Records are in time order, so a binary search can skip those that are too old.
    const auto oldest =
        std::ranges::partition_point(m_records, [&](const Record& record) { return record.ageAt(now) > maxAge; });
    return oldest == m_records.end() ? -1 : static_cast<int>(oldest - m_records.begin());
}

std::optional<CCZ4TouchHistory::Fling> CCZ4TouchHistory::flingAt(Vec2 liftedAt) const {
    const std::int64_t now = Clock::monotonicMicros();
    const int index = findIndex(now, kStrokeSeconds);
    if (index < 0)
        return std::nullopt;
    const Record& from = m_records[index];
    // An age of 0.075 seconds gives 0.15 / 0.075 * 1.7 = 3.4; the lower bounds cap the strength at
    // 15.3.
    const float seconds = std::max({from.ageAt(now), kShortestStrokeSeconds, from.frameSeconds});
    return Fling{liftedAt - from.point, kStrokeSeconds / seconds * kFullStrokeStrength};
}
