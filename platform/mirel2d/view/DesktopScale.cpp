/*
 * Derives the scale from the X server's `Xft.dpi` setting over a connection of its own, and gives
 * 1 for other video drivers.
 */
#include "mirel2d/view/DesktopScale.h"

#include <SDL.h>
#include <X11/Xlib.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace mirel2d {

float desktopScale() {
    constexpr float kUsualDpi = 96;
    const char* driver = SDL_GetCurrentVideoDriver();
    Display* display = driver && std::string_view(driver) == "x11" ? XOpenDisplay(nullptr) : nullptr;
    if (!display)
        return 1;
    const char* dpi = XGetDefault(display, "Xft", "dpi");
    // Parsed before the connection that owns the text is closed; 192 gives 2.
    const float scale = dpi ? std::strtof(dpi, nullptr) / kUsualDpi : 1;
    XCloseDisplay(display);
    return std::clamp(scale, 1.f, 4.f);
}

} // namespace mirel2d
