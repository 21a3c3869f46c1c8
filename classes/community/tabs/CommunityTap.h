#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

/// One tab of the community popup, which hands it the presses of its buttons.
class CommunityTap : public CCZ4UILayerEx {
public:
    static constexpr char kArt[] = "spr/community_main.z4spr";

    /// The tab is being shown.
    virtual void ActiveTap() {}
    virtual void TapUICommand(const char* command) = 0;
    /// Shows the manager's data anew; what was selected no longer is.
    virtual void UpdateUIControl() {}
};
