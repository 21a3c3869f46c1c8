#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// What every screen asks of the game as a whole.
/// Not built yet: there are no popups whose tags it could list.
class GameSystemMgr : public mirel2d::Ref, public cRefSingleton<GameSystemMgr> {
public:
    void InitTagKind() {}
};

inline GameSystemMgr* GameSystem() {
    return GameSystemMgr::sharedClass();
}
