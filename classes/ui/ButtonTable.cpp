/*
 * Looks up a screen's command in a table of button names and runs the first entry that fits,
 * unless the screen is a popup that takes no presses now. Numbered families go the same way, as a
 * table of one entry for each number.
 */
#include "ui/ButtonTable.h"

#include "STRINGUTIL.h"
#include "mirel2d/base/KeepAlive.h"
#include "state/SoundMgr.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4/text/Z4StringUtil.h"

#include <string>

namespace {

bool isOneOf(const char* command, std::string_view names) {
    for (const std::string& name : STRINGUTIL::Split(std::string(names), "|")) {
        if (z4stricmp(command, name) == 0)
            return true;
    }
    return false;
}

bool takesPresses(const mirel2d::Node* screen) {
    const auto* popup = dynamic_cast<const BaseZ4Popup*>(screen);
    return !popup || !(popup->getButtonTouchDisable() || popup->isClosing());
}

} // namespace

bool pressButton(mirel2d::Node* screen, const char* command, std::initializer_list<Button> table) {
    if (!command || !takesPresses(screen))
        return false;
    for (const Button& button : table) {
        if (!isOneOf(command, button.name))
            continue;
        // Taken before the action and held until the return, because the action may destroy the
        // screen.
        const auto alive = mirel2d::keepAlive(screen);
        if (button.click == Click::Heard)
            playClick();
        if (button.action)
            button.action();
        // The first match ends the search, even if it has no action.
        return true;
    }
    return false;
}

bool pressNumberedButton(mirel2d::Node* screen, const char* command, std::string_view stem, int first, int last,
                         const std::function<void(int number)>& action, Click click) {
    for (int number = first; number <= last; ++number) {
        const std::string name = std::string(stem) + std::to_string(number);
        // The action runs before pressButton() returns, so capturing the loop's variables by
        // reference holds.
        if (pressButton(screen, command, {{name, [&] { action(number); }, click}}))
            return true;
    }
    return false;
}

void playClick() {
    ZeviPlaySound(kSoundClick);
}
