#pragma once

#include "mirel2d/base/Ref.h"

/// The static data files.
/// Not built yet: the service pack only creates and releases it.
class SpecMgr : public mirel2d::Ref {};
