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

/// The same, and for nobody while the server is under maintenance.
inline std::function<void()> whileOpen(std::function<void()> action) {
    return forMembers([action = std::move(action)] {
        if (!GameSystem()->ProcessMaintance())
            action();
    });
}
