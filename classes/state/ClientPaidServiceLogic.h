#pragma once

#include "mirel2d/base/Ref.h"

/// What the player's paid services allow.
/// Not built yet: the service pack only creates and releases it.
class ClientPaidServiceLogic : public mirel2d::Ref {};
