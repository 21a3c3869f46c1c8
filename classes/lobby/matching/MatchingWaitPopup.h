#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Shows that an opponent is being sought. Its button stops the search; closing it is left to whoever opened it.
class MatchingWaitPopup : public BaseZ4Popup, public Counted<MatchingWaitPopup> {
public:
    static MatchingWaitPopup* CreatePopup();

    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void AutoClose() override { closePopup(); }

private:
    void ClearUI();
    void UpdateUI(float dt);
};
