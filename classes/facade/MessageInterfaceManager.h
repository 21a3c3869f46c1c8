#pragma once

#include "mirel2d/base/Ref.h"

/// Opens every message popup.
/// Not built yet: the service pack only creates and releases it.
class MessageInterfaceManager : public mirel2d::Ref {};
