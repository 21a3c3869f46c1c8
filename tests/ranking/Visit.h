#pragma once

#include "mirel2d/scene/Scene.h"
#include "tests/support/Journey.h"
#include "ui/popup/BaseZ4Popup.h"

#include <gtest/gtest.h>

/// A journey from popup to popup, which waits for each to come and go.
class Visit : public Journey {
public:
    using Journey::Journey;

    /// Goes back until a popup of that class is on top, or none is left.
    template <class Popup>
    void dismissAllOver() {
        for (int left = 5; left > 0 && BaseZ4Popup::topmost() && !dynamic_cast<Popup*>(BaseZ4Popup::topmost());
             --left)
            goBack();
    }
    void dismissAll() { dismissAllOver<mirel2d::Scene>(); }
    /// For a popup that no button opens.
    void look(const std::string& picture, BaseZ4Popup* popup) {
        add(popup);
        shot(picture);
        popup->CloseForce();
    }
};
