/*
 * Logs title and text, with line feeds turned into spaces to keep one line, then calls the handler
 * before returning.
 */
#include "z4/system/Z4MessageBox.h"

#include "mirel2d/base/Log.h"

#include <algorithm>
#include <string>

void Z4MessageBox(Utf8View text, Utf8View title, Utf8View /*button*/, const std::function<void()>& onClosed) {
    std::string line(text);
    std::ranges::replace(line, '\n', ' ');
    mirel2d::log("[%s] %s", std::string(title).c_str(), line.c_str());
    if (onClosed)
        onClosed();
}
