#pragma once

#include <functional>
#include <string_view>

// The game carries on without a control, a text or a sound that it asks for in vain. That is right for a player and
// hides mistakes from us, so such look-ups tell a listener, which the tests' stage sets.
namespace mirel2d {

using MissingListener = std::function<void(std::string_view kind, std::string_view name)>;

/// Gives the previous one.
MissingListener setMissingListener(MissingListener listener);
void reportMissing(std::string_view kind, std::string_view name);

/// While one lives, look-ups on its thread may rightly find nothing.
class MayBeMissing {
public:
    MayBeMissing();
    ~MayBeMissing();
    MayBeMissing(const MayBeMissing&) = delete;
    MayBeMissing& operator=(const MayBeMissing&) = delete;
};

} // namespace mirel2d
