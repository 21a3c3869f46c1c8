#include "lobby/helps/CalcPowerInfo.h"

#include "text/TableText.h"

#include <cstdlib>

namespace {

/// With komi, every lead ends in a half point.
Z4String leadText(int blackTenths, bool withKomi) {
    if (blackTenths == 0)
        return tableText("IDS_ZURIV_CALCPOWER_6");
    const bool black = blackTenths > 0;
    const int points = std::abs(blackTenths) / 10;
    if (!withKomi)
        return tableText(black ? "IDS_ZURIV_CALCPOWER_4" : "IDS_ZURIV_CALCPOWER_5", points);
    if (points == 0)
        return tableText(black ? "IDS_ZURIV_CALCPOWER_8" : "IDS_ZURIV_CALCPOWER_7");
    return tableText(black ? "IDS_ZURIV_CALCPOWER_9" : "IDS_ZURIV_CALCPOWER_10", points);
}

} // namespace

int CalcPowerInfo::wholeBlackLead() const {
    return blackTotal + blackCaptured - whiteTotal - whiteCaptured - static_cast<int>(komi);
}

void CalcPowerInfo::judgeByTotals() {
    const bool withKomi = komi >= 1;
    text = leadText(wholeBlackLead() * 10 - (withKomi ? 5 : 0), withKomi);
}

void CalcPowerInfo::judgeByMargin(int tenths) {
    const bool withKomi = komi >= 1;
    // Black must be a whole point further ahead to make up for the komi's half.
    const int wanted = tenths / 10 + (tenths > 0 && withKomi ? 1 : 0);
    const int missing = wanted - wholeBlackLead();
    if (missing > 0)
        blackTotal += missing;
    else
        whiteTotal -= missing;
    text = leadText(tenths, withKomi);
}
