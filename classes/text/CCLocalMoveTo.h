#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Geometry.h"

class CCScrollText;

/// Runs on a scrolling text box and moves its text, not the node. On any other node it only takes time.
class CCLocalMoveTo : public mirel2d::ActionInterval {
public:
    static CCLocalMoveTo* create(float duration, const mirel2d::Vec2& end);
    bool initWithDuration(float duration, const mirel2d::Vec2& end);

    void startWithTarget(mirel2d::Node* target) override;
    void update(float progress) override;

private:
    CCScrollText* m_box = nullptr;
    mirel2d::Vec2 m_start;
    mirel2d::Vec2 m_end;
};
