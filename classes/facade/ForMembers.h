#pragma once

#include "facade/GameSystemMgr.h"

#include <functional>

/// A button's action, unless the player is a guest, who is asked to sign in.
inline std::function<void()> forMembers(std::function<void()> action) {
    return [action = std::move(action)] {
        if (!GameSystem()->ProcessGuestCheck())
            action();
    };
}
