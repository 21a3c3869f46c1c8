#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Offers the shop's items to a player who lacks one.
class OpenShopPopup : public BaseZ4Popup, public Counted<OpenShopPopup> {
public:
    static OpenShopPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
