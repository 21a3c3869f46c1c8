#pragma once

#include "z4render/popup/CCZ4Popup.h"

#include <algorithm>

/// Whether an extended popup acts on a key: it is the back key, popups hear that, and no popup that closes on it
/// lies above.
inline bool ccz4HearsAsBackKey(const CCZ4Popup& popup, mirel2d::KeyCode key) {
    const auto closesAbove = [&](const mirel2d::Node* sibling) {
        const auto* other = dynamic_cast<const CCZ4Popup*>(sibling);
        if (!other || !other->getIsKeypad_closePopupEnabled())
            return false;
        if (other->getLocalZOrder() != popup.getLocalZOrder())
            return other->getLocalZOrder() > popup.getLocalZOrder();
        return other->getTouchPriority() < popup.getTouchPriority();
    };
    return key == mirel2d::KeyCode::Back && CCZ4Popup::s_bKeypad_allPopupEnabled && popup.isVisibleInTree() &&
           !(popup.getParent() && std::ranges::any_of(popup.getParent()->getChildren(), closesAbove));
}
