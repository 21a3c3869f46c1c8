#include "z4/system/Z4Device.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "mirel2d/base/Clock.h"

namespace {

std::atomic<int> s_networkStatus = kZ4NetworkAvailable;
std::string s_clipboard;
Z4DeviceHooks s_hooks;

} // namespace

std::int64_t z4SystemTimeTick() {
    return std::max<std::int64_t>(mirel2d::Clock::monotonicMillis(), 1);
}

std::int64_t z4AppTimeTick() {
    static const std::int64_t start = z4SystemTimeTick();
    return z4SystemTimeTick() - start;
}

int z4CheckNetworkStatus() {
    return s_networkStatus;
}
void z4SetNetworkStatus(int status) {
    s_networkStatus = status;
}

void z4SetClipboardString(const std::string& text) {
    s_clipboard = text;
    if (s_hooks.setClipboard)
        s_hooks.setClipboard(text);
}

const std::string& z4GetClipboardString() {
    return s_clipboard;
}

void z4HideSoftKeyboard() {
    if (s_hooks.hideSoftKeyboard)
        s_hooks.hideSoftKeyboard();
}

void z4SetDeviceHooks(Z4DeviceHooks hooks) {
    s_hooks = std::move(hooks);
}
