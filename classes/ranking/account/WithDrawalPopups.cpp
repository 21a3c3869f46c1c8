/*
 * Takes the player through the deletion of an account in four popups that share one art file.
 * Asking for the deletion and taking it back both go through sendWithdrawal() and differ only in
 * the kind they send. The notice, and declining to cancel, both end in a logout, while the last
 * popup resets the session and returns to the intro.
 */
#include "ranking/account/WithDrawalPopups.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "platform_common/AccountCodes.h"
#include "state/ClientTime.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

// Callers differ in the scene they name. Only the request popup passes a touch priority of its
// own.
PopupArt withdrawalArt(const char* multiScene, int touchPriority = BaseZ4Popup::kTouchPriority) {
    return {.file = "spr/basic_popup2.z4spr",
            .multiScene = multiScene,
            .open = ePopupActionType::None,
            .touchPriority = touchPriority,
            .asks = true};
}

// The asking popup closes as soon as the request is out; the waiting popup covers the time until
// the answer.
void sendWithdrawal(BaseZ4Popup& asking, eMobileWithdrawal kind) {
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds,
                                         {MsgInterfaceMgr(), &MessageInterfaceManager::ShowDisconnectNetworkPopup});
    GetPacketProcessMan()->SP_REQ_MOBILE_WITHDRAWAL(kind);
    asking.closePopup();
}

// The popup is closed before the logout begins.
void closeAndLogOut(BaseZ4Popup& popup) {
    popup.closePopup();
    GetSceneMgr()->LogOutProcessLogic();
}

} // namespace

WithDrawalPopup* WithDrawalPopup::createPopup() {
    // Starting with false hides the tick and turns Yes off, in step with the initial m_bAgree.
    return makePopup<WithDrawalPopup>(withdrawalArt("popup5", kAccountTouchPriority),
                                      &WithDrawalPopup::UpdateButton, false);
}

// The one place that changes the consent, so that the flag, the tick and the Yes button cannot
// drift apart.
void WithDrawalPopup::UpdateButton(bool agree) {
    m_bAgree = agree;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check1", agree);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>yes", agree);
}

void WithDrawalPopup::onCommand(Ref*, const char* command) {
    const auto request = [&] {
        // Tested here as well as through the button's state, so a command that arrives without the
        // tick sends nothing.
        if (m_bAgree)
            sendWithdrawal(*this, eMobileWithdrawal::Request);
    };
    pressButton(this, command,
                {{"<btn>check1", [&] { UpdateButton(!m_bAgree); }},
                 {"<btn>yes", request},
                 {"<btn>no|<btn>close", [&] { closePopup(); }}});
}

WithDrawalNoticePopup* WithDrawalNoticePopup::createPopup() {
    return makePopup<WithDrawalNoticePopup>(withdrawalArt("popup4"));
}

void WithDrawalNoticePopup::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{"<btn>confirm|<btn>close", [&] { closeAndLogOut(*this); }}});
}

WithDrawalCancelPopup* WithDrawalCancelPopup::createPopup(int64_t requestTime) {
    return makePopup<WithDrawalCancelPopup>(withdrawalArt("popup2"), &WithDrawalCancelPopup::CreateWin,
                                            requestTime);
}

void WithDrawalCancelPopup::CreateWin(int64_t requestTime) {
    // The deadline is the request time plus the fixed waiting period. Once it has passed, the
    // difference is negative and max() makes it 0, so the countdown never runs below zero. Days
    // and hours go into separate texts, padded to two digits: 3 days show as 03.
    const PCTime due = PCTime(requestTime) + PCTimeSpan(kWithdrawalSeconds);
    const PCTimeSpan left(std::max<int64_t>(due - GetClientTime()->GetLocalTime(), 0));
    GameSystemMgr::SetFontString(this, "<text>text3", formatText("%02d", left.GetDays()));
    GameSystemMgr::SetFontString(this, "<text>text5", formatText("%02d", left.GetHour()));
}

void WithDrawalCancelPopup::onCommand(Ref*, const char* command) {
    // Yes sends the cancellation and does not log out here; both other ways out leave the deletion
    // pending and log out.
    pressButton(this, command,
                {{"<btn>yes", [&] { sendWithdrawal(*this, eMobileWithdrawal::Cancel); }},
                 {"<btn>no|<btn>close", [&] { closeAndLogOut(*this); }}});
}

WithDrawalCompletePopup* WithDrawalCompletePopup::createPopup() {
    return makePopup<WithDrawalCompletePopup>(withdrawalArt("popup7"));
}

void WithDrawalCompletePopup::onCommand(Ref*, const char* command) {
    const auto startOver = [] {
        // The deleted account's session is reset before the intro starts.
        KWMgr()->resetSessionAfterDeletion();
        GameSystem()->ForceIntro();
    };
    pressButton(this, command, {{"<btn>confirm|<btn>close", startOver}});
}
