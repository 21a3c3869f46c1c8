#pragma once

#include "mirel2d/base/Ref.h"

/// The player's premium service.
/// Not built yet: the service pack only creates and releases it.
class ZurivPremiumClient : public mirel2d::Ref {};
