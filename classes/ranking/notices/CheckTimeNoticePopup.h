#pragma once

#include "ui/popup/BaseZ4Popup.h"

struct CheckTimeNotice;

/// Says when and why the servers are closed. Closing it ends the program.
class CheckTimeNoticePopup : public BaseZ4Popup {
public:
    static CheckTimeNoticePopup* createPopup(const CheckTimeNotice& notice);

    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
