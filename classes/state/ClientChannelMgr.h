#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// The game server's channels.
/// Not built yet: it is only released at shutdown.
class ClientChannelMgr : public mirel2d::Ref, public cRefSingleton<ClientChannelMgr> {};
