#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

struct ItemMobileInfo;

/// An item in the own profile, with the count or the time that is left. One that the player lacks leads to the
/// shop.
class UserInfoPopupItemListItem : public CCZ4UILayerEx {
public:
    /// Null for an unknown item.
    static UserInfoPopupItemListItem* simpleUI(int itemId);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const ItemMobileInfo& item);
    void OfferInShop() const;

    int m_iItemId = 0;
};
