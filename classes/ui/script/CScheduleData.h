#pragma once

#include "mirel2d/base/Ref.h"

/// A script function that the scheduler calls at an interval. Its ticks go to the script engine as events.
class CScheduleData : public mirel2d::Ref {
public:
    /// The target is not retained.
    CScheduleData(int functionId, mirel2d::Ref* target, float interval, bool once);
    ~CScheduleData() override { stop(); }
    void stop();

    int getIdFun() const { return m_functionId; }
    unsigned getIdEntry() const { return static_cast<unsigned>(getInstanceId()); }
    bool getIsOnce() const { return m_once; }
    mirel2d::Ref* getTargetObject() const { return m_target; }

private:
    void tick(float elapsed);

    int m_functionId;
    mirel2d::Ref* m_target;
    bool m_once;
};
