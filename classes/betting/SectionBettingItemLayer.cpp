/*
 * Makes and draws one item cell of the bet popup's list. The cell keeps only the item's code, as
 * its tag, and reads the held count afresh on each redraw. Taps go straight to the popup, which
 * decides what is chosen and passes that back through the redraw.
 */
#include "betting/SectionBettingItemLayer.h"

#include "betting/SectionBettingPopup.h"
#include "facade/GameSystemMgr.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "ui/Making.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

SectionBettingItemLayer* SectionBettingItemLayer::simpleUI(SectionBettingPopup* popup, int itemCode) {
    return makeRow<SectionBettingItemLayer>({kBettingArt, "betting_scroll_item"}, &SectionBettingItemLayer::InitUI,
                                            popup, itemCode);
}

int64_t SectionBettingItemLayer::heldCount(int itemCode) {
    const MOBILE_ITEM_DATA* held = GetPlayerMgr()->GetMobileItemDataByItemCode(itemCode);
    return held ? held->count : 0;
}

void SectionBettingItemLayer::InitUI(SectionBettingPopup* popup, int itemCode) {
    constexpr const char* kButton = "<btn>item_btn";
    setCommandTarget(popup, &SectionBettingPopup::UseItemCallBack);
    if (const ItemMobileInfo* item = Spec()->itemSpec().GetItemMobileInfo(itemCode)) {
        const char* file = item->iconFile.c_str();
        GameSystemMgr::DisableSpriteMenuItem(this, kButton, file, (item->iconScene + "_d").c_str());
        // The popup reads the code from the tapped button's tag, while redraws read it from the
        // cell's own tag, so both must be set.
        if (auto* button = GameSystemMgr::NormalSpriteMenuItem(this, kButton, file, item->iconScene.c_str()))
            button->setTag(itemCode);
        setTag(itemCode);
    }
    UpdateUI(false);
}

// Counts up to 99 are shown as they are, and 100 becomes "99+". The two backgrounds exclude each
// other: one for a positive count, the other for none.
void SectionBettingItemLayer::UpdateUI(bool chosen) {
    constexpr int64_t kLargestCountShown = 99;
    const int64_t count = heldCount(getTag());
    GameSystemMgr::SetFontString(this, "<text>item_cnt",
                                 count > kLargestCountShown ? Z4String("99+") : NumToString(count));
    GameSystemMgr::ShowZ4Sprite(this, "<scene>num_bg", count > 0);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>num_bg_d", count <= 0);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>chosen", chosen);
}
