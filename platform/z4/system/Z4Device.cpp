/*
 * Keeps the network status and passes clipboard and keyboard requests to the hooks; before hooks
 * are set, those requests do nothing.
 */
#include "z4/system/Z4Device.h"

#include <atomic>
#include <utility>

namespace {

// Atomic, so one thread can set it while another reads it.
std::atomic<int> s_networkStatus = kZ4NetworkAvailable;
Z4DeviceHooks s_hooks;

} // namespace

int z4CheckNetworkStatus() {
    return s_networkStatus;
}
void z4SetNetworkStatus(int status) {
    s_networkStatus = status;
}

void z4SetClipboardString(const std::string& text) {
    if (s_hooks.setClipboard)
        s_hooks.setClipboard(text);
}

void z4HideSoftKeyboard() {
    if (s_hooks.hideSoftKeyboard)
        s_hooks.hideSoftKeyboard();
}

void z4SetDeviceHooks(Z4DeviceHooks hooks) {
    s_hooks = std::move(hooks);
}
