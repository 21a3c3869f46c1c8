#pragma once

#include <cstdlib>

/// A number from the environment, by which a sweep is made longer or repeated in part.
inline int setting(const char* variable, int usual) {
    const char* value = std::getenv(variable);
    return value ? std::atoi(value) : usual;
}
