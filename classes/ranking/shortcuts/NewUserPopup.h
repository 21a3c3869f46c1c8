#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// The welcome for a player who has linked an account.
class NewUserPopup : public BaseZ4Popup, public Counted<NewUserPopup> {
public:
    static NewUserPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
