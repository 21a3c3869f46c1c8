#pragma once

#include "mirel2d/base/Ref.h"

/// When the player last had a daily problem. Not built yet: nothing is stored, so nothing is loaded.
class UserMyosuDayInfo {
public:
    void LoadUserMyosuDayInfo() {}
};

/// The daily problems. Not built yet, but for the place of the player's record.
class MyosuManager : public mirel2d::Ref {
public:
    UserMyosuDayInfo& dayInfo() { return m_dayInfo; }

private:
    UserMyosuDayInfo m_dayInfo;
};
