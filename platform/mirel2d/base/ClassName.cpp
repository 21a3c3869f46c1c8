/*
 * Turns a mangled type name into readable form; the result is copied before the demangler's buffer
 * is freed.
 */
#include "mirel2d/base/ClassName.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

std::string mirel2d::classNameOf(const char* mangled) {
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, nullptr),
                                                      std::free);
    return name ? name.get() : mangled;
}
