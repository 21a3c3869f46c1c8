/*
 * Leads the player from a stalled connection back to the intro scene in two steps. The first popup
 * only waits; when its patience runs out it asks the message manager for the second, which counts
 * down and leaves by a button press or at the end of the count.
 */
#include "ranking/BadNetworkPopups.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "text/TableText.h"
#include "ui/Making.h"

namespace {

constexpr float kBadNetworkPatienceSeconds = 10;

} // namespace

BadNetworkNotifyPopup* BadNetworkNotifyPopup::createPopup() {
    const PopupArt art{"spr/noticepopup.z4spr", "bad_network_notify_popup", false, ePopupActionType::None};
    return makePopup<BadNetworkNotifyPopup>(art, [](BadNetworkNotifyPopup& notice) {
        notice.schedule(&BadNetworkNotifyPopup::BadNetworkTimeout, kBadNetworkPatienceSeconds);
    });
}

void BadNetworkNotifyPopup::BadNetworkTimeout(float) {
    // A scheduled call repeats, as OnSecond relies on; without this the second popup would be
    // asked for again every ten seconds.
    unschedule(&BadNetworkNotifyPopup::BadNetworkTimeout);
    MsgInterfaceMgr()->ShowBadNetworkReconnectPopup();
}

BadNetworkReconnectPopup* BadNetworkReconnectPopup::CreatePopup() {
    return makePopup<BadNetworkReconnectPopup>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "err", .open = ePopupActionType::None, .asks = true},
        &BadNetworkReconnectPopup::CreateWin);
}

void BadNetworkReconnectPopup::CreateWin() {
    for (const auto& [name, control] : getControls()) {
        // Of the controls named as buttons only the centre one stays visible; texts and other
        // controls are left alone.
        if (name.starts_with("<btn>"))
            control->setVisible(name == "<btn>reconnect_center");
    }
    // Shows the full 60 at once, since the first tick comes a second later.
    UpdateText();
    schedule(&BadNetworkReconnectPopup::OnSecond, 1);
}

void BadNetworkReconnectPopup::UpdateText() {
    GameSystemMgr::SetFontString(this, "<text>text",
                                 tableText("IDSM_RECONNECT_MSG") + "\n  \n" +
                                     tableText("IDSM_BAD_NETWORK_RECONNECT_FMT", m_secondsLeft));
}

void BadNetworkReconnectPopup::OnSecond(float) {
    // Counts down before it compares: the first tick shows 59, the 60th shows 0, and the 61st
    // reaches -1 and leaves.
    if (--m_secondsLeft < 0)
        GetSceneMgr()->ZeviGameMoveIntro();
    else
        UpdateText();
}

// The command is not looked at, because every one of them means to reconnect.
void BadNetworkReconnectPopup::onCommand(mirel2d::Ref*, const char*) {
    GetSceneMgr()->ZeviGameMoveIntro();
}
