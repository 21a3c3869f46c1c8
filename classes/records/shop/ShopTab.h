#pragma once

/// The tabs of the shop.
enum SHOPITEM_TYPE : int {
    SHOPITEM_CASH = 1,  ///< diamonds
    SHOPITEM_BOARD = 2, ///< boards and gold
    SHOPITEM_ITEM = 3,
    SHOPITEM_PREMIUM = 4,
};
