#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The zone, its servers and their state.
/// Not built yet: it is only released at shutdown.
class cZoneManager : public mirel2d::Ref, public cRefSingleton<cZoneManager> {};
