#pragma once

#include "Z4String.h"

/// What the estimate popup shows.
struct CalcPowerInfo {
    Z4String blackName = {};
    Z4String whiteName = {};
    Z4String text = {}; ///< Who leads by how much.
    int blackTotal = 0; ///< Territory and dead stones.
    int whiteTotal = 0;
    int blackCaptured = 0;
    int whiteCaptured = 0;
    float komi = 0;

    /// Words the lead that the totals give.
    void judgeByTotals();
    /// Words the server's lead, in tenths of a point for black, and raises one total so that they agree with it.
    void judgeByMargin(int tenths);

private:
    /// Without the half point of the komi.
    int wholeBlackLead() const;
    bool hasHalfPoint() const; ///< of komi
};
