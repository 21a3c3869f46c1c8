#pragma once

// The rows of the shop. They only ask the player whether to buy; the answer to that question sends the request.

#include "records/shop/ShopTab.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <array>

struct ShopMobileInfo;
struct ShopPremiumInfo;

inline constexpr char kShopArt[] = "spr/store.z4spr";

/// An offer of diamonds, a board, gold or an item.
class ShopItem : public CCZ4UILayerEx {
public:
    static ShopItem* simpleUI(const ShopMobileInfo& offer, SHOPITEM_TYPE tab);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const ShopMobileInfo& offer, SHOPITEM_TYPE tab);

    int m_shopId = 0;
};

/// A membership, which is sold for two lengths of time.
class ShopPremiumItem : public CCZ4UILayerEx {
public:
    static ShopPremiumItem* simpleUI(const ShopPremiumInfo& offer);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const ShopPremiumInfo& offer);

    int m_kind = 0;
    std::array<int, 2> m_shopIds{};
};
