#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The lobby's lists of rooms and users.
/// Not built yet: it is only released at shutdown.
class RoomDataMgr : public mirel2d::Ref, public cRefSingleton<RoomDataMgr> {};
