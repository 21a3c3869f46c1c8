#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Says that a feature needs the premium service, and leads to it.
class ViewBenefitsPopup : public BaseZ4Popup, public Counted<ViewBenefitsPopup> {
public:
    /// A player who is in a game is not let out of it to the shop.
    static ViewBenefitsPopup* createPopup(bool inGame);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void showBenefits();

    bool m_inGame = false;
};
