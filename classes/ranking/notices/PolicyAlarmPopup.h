#pragma once

#include "ranking/notices/BannerPopup.h"

/// Confirms a change of the player's consent to push notifications.
class PolicyAlarmPopup : public BannerPopup {
public:
    static PolicyAlarmPopup* createPopup(Utf8View text);
};
