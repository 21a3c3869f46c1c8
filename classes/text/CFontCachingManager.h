#pragma once

#include "cSingleton.h"

/// Knows the living styled labels, to have them drawn again on a new GL surface. Not built yet: there are none.
class CFontCachingManager : public cSingleton<CFontCachingManager> {
public:
    void FontRestore() {}
};
