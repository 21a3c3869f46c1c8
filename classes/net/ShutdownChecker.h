#pragma once

#include "mirel2d/base/Ref.h"

/// Counts down to an announced shutdown of the server, and warns the player at every whole minute and at ten and
/// five seconds.
class ShutdownChecker : public mirel2d::Ref {
public:
    ~ShutdownChecker() override;

    /// Starts counting anew; a negative time cancels.
    void SetShutdown(int seconds);
    void OnSecond(float);
    /// Shows the warning for the time that is left, if that time has one.
    void Update();

private:
    int m_secondsLeft = -1;
};
