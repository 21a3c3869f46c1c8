#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

class SectionBettingPopup;

/// One kind of item in the bet popup, with how many of it the player holds. Its tag is the item's code.
class SectionBettingItemLayer : public CCZ4UILayerEx {
public:
    /// The popup hears its taps, and must outlive it.
    static SectionBettingItemLayer* simpleUI(SectionBettingPopup* popup, int itemCode);
    static int64_t heldCount(int itemCode);

    void UpdateUI(bool chosen);

private:
    void InitUI(SectionBettingPopup* popup, int itemCode);
};
