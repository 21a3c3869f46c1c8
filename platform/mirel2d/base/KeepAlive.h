#pragma once

#include "mirel2d/base/Ref.h"

namespace mirel2d {

/// A reference for the length of a call that may release `object`. Empty for null, and for an object whose
/// destructor is running: letting go of that one again would delete it twice.
[[nodiscard]] inline RefPtr<Ref> keepAlive(Ref* object) {
    return object && object->getReferenceCount() > 0 ? object : nullptr;
}

} // namespace mirel2d
