#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Geometry.h"

class CCZ4ScrollLayer;

/// Runs on a scroll layer and moves its container evenly to a position. On any other node it only takes time.
class CCScrollMoveTo : public mirel2d::ActionInterval {
public:
    static CCScrollMoveTo* create(float duration, const mirel2d::Vec2& end);
    static CCScrollMoveTo* actionWithDuration(float duration, const mirel2d::Vec2& end) {
        return create(duration, end);
    }
    bool initWithDuration(float duration, const mirel2d::Vec2& end);

    void startWithTarget(mirel2d::Node* target) override;
    void update(float progress) override;

private:
    CCZ4ScrollLayer* m_layer = nullptr;
    mirel2d::Vec2 m_start;
    mirel2d::Vec2 m_end;
};
