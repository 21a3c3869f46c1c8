#pragma once

#include "flow/cSceneBase.h"
#include "records/shop/ShopTab.h"

/// Where goods are bought with gold or diamonds. They arrive in the mail box.
class ShopScene : public cSceneBase {
public:
    /// Changes to the shop, on that tab.
    static void Open(SHOPITEM_TYPE tab);

    /// The tab that the next visit starts on.
    void SetStartTap(SHOPITEM_TYPE tab) { m_startTab = tab; }
    void ChangeTab(SHOPITEM_TYPE tab);

private:
    SHOPITEM_TYPE m_startTab = SHOPITEM_ITEM;
};
