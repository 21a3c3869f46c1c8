#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The game's sounds by number.
/// Not built yet: there is no sound table to load.
class SoundMgr : public mirel2d::Ref, public cRefSingleton<SoundMgr> {
public:
    void Init() {}
};
