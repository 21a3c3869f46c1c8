#pragma once

#include "lobby/ResultPopupInfo.h"
#include "ui/popup/BaseZ4Popup.h"

/// Says how a game ended and offers another. It closes by itself after a while.
class ResultPopup : public BaseZ4Popup {
public:
    static ResultPopup* createPopup(const RESULT_POPUP_INFO& info);
};
