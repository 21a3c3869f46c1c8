/*
 * Builds the waiting popup, with or without a turning spinner, and reports a timeout to the caller
 * who set an answer for it.
 */
#include "ranking/notices/WattingPopup.h"

#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/KeepAlive.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

constexpr float kSpinnerSeconds = 2;
// The turn is relative and repeated, so the wheel goes on from where it stands, at 80 degrees a
// second, and needs no full circle.
constexpr float kSpinnerDegrees = 160;

} // namespace

WattingPopup* WattingPopup::CreatePopup(bool dimmed, bool spinner) {
    const PopupArt art{.file = "spr/loading.z4spr",
                       .multiScene = "loading2",
                       .dimmed = dimmed,
                       .open = ePopupActionType::None,
                       .backKey = false,
                       .touchPriority = kUrgentTouchPriority};
    return makePopup<WattingPopup>(art, &WattingPopup::InitSpinner, spinner);
}

void WattingPopup::InitSpinner(bool shown) {
    Node* hub = getControl("<scene>loading_small1");
    Node* wheel = getControl("<scene>loading_small2");
    if (!hub || !wheel)
        return;
    hub->setVisible(shown);
    wheel->setVisible(shown);
    if (shown)
        wheel->runAction(RepeatForever::create(RotateBy::create(kSpinnerSeconds, kSpinnerDegrees)));
}

void WattingPopup::AutoClose() {
    // Closing could release the popup, yet the answer is a member read afterwards, so the object
    // must be held until the answer has returned.
    const auto alive = keepAlive(this);
    closePopup();
    if (m_timeoutAnswer)
        m_timeoutAnswer();
}
