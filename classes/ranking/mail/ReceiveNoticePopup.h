#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <vector>

/// Sums up what the player has just received.
class ReceiveNoticePopup : public BaseZ4Popup, public Counted<ReceiveNoticePopup> {
public:
    /// The mails must still be on the player's list.
    static ReceiveNoticePopup* createPopup(const std::vector<int64_t>& mailIds);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetUI(const std::vector<int64_t>& mailIds);
};
