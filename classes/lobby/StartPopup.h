#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4/text/TextView.h"

#include <cstdint>

/// Announces a game for three seconds: what is at stake, and who begins with which colour.
class StartPopup : public BaseZ4Popup, public Counted<StartPopup> {
public:
    static StartPopup* createPopup(int64_t stake, Utf8View nickname, int colour);

    void AutoClose() override { closePopup(); }

private:
    void InitUI(int64_t stake, Utf8View nickname, int colour);
};
