#pragma once

#include "mirel2d/base/Ref.h"

/// The steps of signing in through the login SDK.
/// Not built yet: the service pack only creates and releases it.
class QuarvelinSLoginFrame : public mirel2d::Ref {};
