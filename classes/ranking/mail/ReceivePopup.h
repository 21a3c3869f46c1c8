#pragma once

#include "ui/popup/BaseZ4Popup.h"

/// The mail box: the goods that wait for the player.
class ReceivePopup : public BaseZ4Popup {
public:
    /// Autoreleased, and already asking for the list; null when its art is missing.
    static ReceivePopup* createPopup();
};
