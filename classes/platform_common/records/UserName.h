#pragma once

#include "FixedText.h"

/// An id or a nickname in a record: 19 units and the terminator.
using UserName = FixedUtf16<20>;
