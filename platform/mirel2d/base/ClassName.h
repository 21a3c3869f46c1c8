#pragma once

#include <string>
#include <typeinfo>

namespace mirel2d {

/// A class's name as it is written in the code. What no demangler knows comes back as it is.
std::string classNameOf(const char* mangled);
inline std::string classNameOf(const std::type_info& type) {
    return classNameOf(type.name());
}

} // namespace mirel2d
