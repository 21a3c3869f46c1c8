#pragma once

#include "ui/Making.h"

/// The base of the choosers that rise from a bar. They dim nothing, and any touch that misses their buttons closes
/// them.
class BalloonPopup : public BaseZ4Popup {
public:
    static PopupArt art(const char* multiScene) {
        return {.file = "spr/waiting_room.z4spr",
                .multiScene = multiScene,
                .dimmed = false,
                .open = ePopupActionType::None};
    }

    bool onTouchBegan(mirel2d::Touch*, mirel2d::Event*) override {
        if (!getUINode() || isClosing())
            return false;
        closePopup();
        return true;
    }
};
