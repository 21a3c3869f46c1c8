#pragma once

#include "mirel2d/base/Geometry.h"

#include <cstdint>
#include <optional>
#include <vector>

/// Where a finger has been and when, to tell how hard it flings. Times are the clock's monotonic microseconds.
class CCZ4TouchHistory {
public:
    struct Fling {
        /// The finger's way in its last moments.
        mirel2d::Vec2 stroke;
        /// How many times that way the content glides on: the more, the shorter those moments were.
        float strength = 0;
    };

    void restart(mirel2d::Vec2 point);
    void add(mirel2d::Vec2 point);

    /// The oldest of the latest records that are at most `maxAge` seconds old; -1 when there is none.
    int findIndex(std::int64_t now, float maxAge) const;
    /// For a finger that is lifted now; nothing when it had come to rest.
    std::optional<Fling> flingAt(mirel2d::Vec2 liftedAt) const;

private:
    struct Record {
        mirel2d::Vec2 point;
        std::int64_t time = 0;
        /// Of the frame in which it was heard. All that the finger does in one carries the same time.
        float frameSeconds = 0;

        float ageAt(std::int64_t now) const { return static_cast<float>(now - time) / 1e6f; }
    };

    std::vector<Record> m_records;
};
