#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Says that a feature needs the premium service, and leads to it.
class ViewBenefitsPopup : public BaseZ4Popup, public Counted<ViewBenefitsPopup> {
public:
    static ViewBenefitsPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
