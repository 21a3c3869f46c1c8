/*
 * Passes failed look-ups to one listener, unless the calling thread is inside a `MayBeMissing`
 * scope.
 */
#include "mirel2d/base/Missing.h"

#include <utility>

namespace mirel2d {
namespace {

MissingListener s_missingListener;
// A count and not a flag, so that the end of an inner scope leaves the outer one in force.
thread_local int s_optionalScopes = 0;

} // namespace

MissingListener setMissingListener(MissingListener listener) {
    return std::exchange(s_missingListener, std::move(listener));
}

void reportMissing(std::string_view kind, std::string_view name) {
    if (s_optionalScopes == 0 && s_missingListener)
        s_missingListener(kind, name);
}

MayBeMissing::MayBeMissing() {
    ++s_optionalScopes;
}

MayBeMissing::~MayBeMissing() {
    --s_optionalScopes;
}

} // namespace mirel2d
