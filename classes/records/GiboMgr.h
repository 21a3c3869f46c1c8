#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The lists and downloads of game records.
/// Not built yet: it is only released at shutdown.
class GiboMgr : public mirel2d::Ref, public cRefSingleton<GiboMgr> {};
