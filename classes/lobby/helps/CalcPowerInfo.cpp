#include "lobby/helps/CalcPowerInfo.h"

#include "text/TableText.h"

#include <cmath>
#include <cstdlib>

namespace {

/// With half a point in the komi, every lead ends in one.
Z4String leadText(int blackTenths, bool withHalfPoint) {
    if (blackTenths == 0)
        return tableText("IDS_ZURIV_CALCPOWER_6");
    const bool black = blackTenths > 0;
    const int points = std::abs(blackTenths) / 10;
    if (!withHalfPoint)
        return tableText(black ? "IDS_ZURIV_CALCPOWER_4" : "IDS_ZURIV_CALCPOWER_5", points);
    if (points == 0)
        return tableText(black ? "IDS_ZURIV_CALCPOWER_8" : "IDS_ZURIV_CALCPOWER_7");
    return tableText(black ? "IDS_ZURIV_CALCPOWER_9" : "IDS_ZURIV_CALCPOWER_10", points);
}

} // namespace

int CalcPowerInfo::wholeBlackLead() const {
    return blackTotal + blackCaptured - whiteTotal - whiteCaptured - static_cast<int>(komi);
}

bool CalcPowerInfo::hasHalfPoint() const {
    return komi != std::floor(komi);
}

void CalcPowerInfo::judgeByTotals() {
    text = leadText(wholeBlackLead() * 10 - (hasHalfPoint() ? 5 : 0), hasHalfPoint());
}

void CalcPowerInfo::judgeByMargin(int tenths) {
    // Black must be a whole point further ahead to make up for the komi's half.
    const int wanted = tenths / 10 + (tenths > 0 && hasHalfPoint() ? 1 : 0);
    const int missing = wanted - wholeBlackLead();
    if (missing > 0)
        blackTotal += missing;
    else
        whiteTotal -= missing;
    text = leadText(tenths, hasHalfPoint());
}
