#pragma once

#include "TextFormat.h"
#include "z4/system/Z4MessageBox.h"

#include <string>

/// Reports faults in the art of buttons.
namespace CCZ4MenuItemSpriteUtil {

/// Formats into `out` and gives the length.
template <class... Arguments>
int _stringToPrintV(std::string& out, Utf8View format, const Arguments&... arguments) {
    out = formatText(format, arguments...);
    return static_cast<int>(out.size());
}

/// Gives `condition` back; when it is false, the formatted text is shown in a message box unless it is empty.
template <class... Arguments>
bool _AssertMsgBox(bool condition, Utf8View title, Utf8View format, const Arguments&... arguments) {
    if (std::string text; !condition && _stringToPrintV(text, format, arguments...) > 0)
        Z4MessageBox(text, title);
    return condition;
}

} // namespace CCZ4MenuItemSpriteUtil
