#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The signed-in player and the stored settings.
/// Not built yet: there are no settings to load.
class PlayerMgr : public mirel2d::Ref, public cRefSingleton<PlayerMgr> {
public:
    void LoadSetting() {}
};
