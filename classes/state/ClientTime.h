#pragma once

#include "mirel2d/base/Ref.h"

/// The servers' time as the client knows it.
/// Not built yet: the service pack only creates and releases it.
class ClientTime : public mirel2d::Ref {};
