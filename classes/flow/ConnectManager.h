#pragma once

#include "mirel2d/base/Ref.h"

/// The way from the master server to a game server, and back in after a lost connection.
/// Not built yet: the service pack only creates and releases it.
class ConnectManager : public mirel2d::Ref {};
