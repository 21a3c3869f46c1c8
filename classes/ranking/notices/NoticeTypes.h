#pragma once

// What callers choose when they open a message box or a notice, without needing the popups themselves.

#include <cstdint>

enum class eCommonPopupKind : std::int32_t {
    Basic = 1,     ///< In the middle of a dimmed screen.
    OverBoard = 2, ///< Leaves the board in sight.
};

/// The buttons of a message box. The first gives the OK answer; the second, and the back key, the No answer.
enum class eCommonPopupBtn : std::int32_t { Confirm = 1, YesNo, ConfirmCancel, Reconnect, ReconnectClose };

/// What the connection notice waits for.
enum class NoticeState : std::int32_t { Plain, SigningIn, ConnectingServer };
