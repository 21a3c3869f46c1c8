#pragma once

#include "mirel2d/base/Log.h"

#include <exception>

namespace server {

/// Work whose failure is nobody else's: it is logged. False when the work threw.
bool attempt(const auto& work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        mirel2d::log("practice server: %s", error.what());
        return false;
    }
}

} // namespace server
