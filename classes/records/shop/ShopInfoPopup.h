#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// How the shop works, in four sentences.
class ShopInfoPopup : public BaseZ4Popup, public Counted<ShopInfoPopup> {
public:
    static ShopInfoPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
