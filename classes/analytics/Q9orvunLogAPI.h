#pragma once

#include "mirel2d/base/Ref.h"

/// Builds the analytics events.
/// Not built yet: the service pack only creates and releases it.
class Q9orvunLogAPI : public mirel2d::Ref {};
