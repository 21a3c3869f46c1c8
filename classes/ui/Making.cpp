/*
 * Loads the art before applying any setting, so a popup whose file or multi-scene fails is
 * returned as false with its settings untouched.
 */
#include "ui/Making.h"

bool PopupArt::build(BaseZ4Popup& popup) const {
    if (!popup.initWithMultiSceneOfFile(file, multiScene, dimmed, open, dimAlpha))
        return false;
    if (modal)
        popup.CreateBaseWin();
    popup.setKeypadEnabled(backKey);
    popup.setTakesKeyboard(takesKeyboard);
    popup.setTouchPriority(touchPriority);
    if (asks)
        popup.lockQuestion();
    return true;
}
