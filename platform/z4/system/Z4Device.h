#pragma once

#include <functional>
#include <string>

inline constexpr int kZ4NoNetwork = 0;
inline constexpr int kZ4NetworkAvailable = 1;

/// kZ4NoNetwork, or a value that stays the same while the connection does. A desktop always reports a network (its
/// sockets tell when there is none) until z4SetNetworkStatus says otherwise.
int z4CheckNetworkStatus();
void z4SetNetworkStatus(int status);

/// Copies a UTF-8 text to the clipboard.
void z4SetClipboardString(const std::string& text);
void z4HideSoftKeyboard();

/// What only the view can do. Whoever opens the view hands these over; an empty one is skipped.
struct Z4DeviceHooks {
    std::function<void(const std::string&)> setClipboard;
    std::function<void()> hideSoftKeyboard;
};
void z4SetDeviceHooks(Z4DeviceHooks hooks);
