/*
 * Shows notices, questions, the waiting spinner and the popups about the connection. Most are
 * created here and passed to ShowPopup with a tag that names their kind, and the same tag later
 * serves to find or remove them. The spinner is instead added to the current scene directly, and
 * the network popups are tracked through their own static instance. Questions carry their answers
 * as callbacks, which are set before the box is shown.
 */
#include "facade/MessageInterfaceManager.h"

#include "betting/AlarmPopup.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/storage/UserDefault.h"
#include "ranking/BadNetworkPopups.h"
#include "ranking/notices/CheckTimeNoticePopup.h"
#include "ranking/notices/CommonPopup.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "ranking/notices/NoticePopup.h"
#include "ranking/notices/PolicyAlarmPopup.h"
#include "ranking/notices/WattingPopup.h"
#include "ranking/profile/GradeInfoPopups.h"
#include "ranking/tutorial/TutorialPopup.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

using namespace mirel2d;

// Both sizes of notice and the connection notice share one tag.
NoticePopup* MessageInterfaceManager::ShowNoticeSmallPopup(Utf8View text, float seconds, bool closeOnTouch) {
    return GameSystem()->ShowPopup(NoticePopup::createPopup(text, NoticePopup::kSmall, seconds, closeOnTouch),
                                   kTagNotice);
}

NoticePopup* MessageInterfaceManager::ShowNoticeLargePoup(Utf8View text, float seconds) {
    return GameSystem()->ShowPopup(NoticePopup::createPopup(text, NoticePopup::kLarge, seconds, true), kTagNotice);
}

// Sent as a notification, so no pointer to an open notice has to be kept or looked up here.
void MessageInterfaceManager::CloseNoticeSmallPopup() {
    log("CLOSE_NOTICE_POPUP");
    postNotification(NoticePopup::kCloseNotification);
}

AlarmPopup* MessageInterfaceManager::ShowAlarmPopup(eAlarmType type, Utf8View text, bool immediate) {
    return GameSystem()->ShowPopup(AlarmPopup::createPopup(type, text, immediate), kTagAlarm);
}

void MessageInterfaceManager::ShowPolicyAlarmPopup(Utf8View text) {
    GameSystem()->ShowPopup(PolicyAlarmPopup::createPopup(text), kTagPolicyAlarm);
}

CommonPopup* MessageInterfaceManager::ShowQuestion(Utf8View textId, eCommonPopupBtn buttons, BoxAnswer ok,
                                                   BoxAnswer no) {
    CommonPopup* box = CommonPopup::createPopup(eCommonPopupKind::Basic, buttons, ePopupActionType::Fade);
    // Nothing was made, so there is no box to give the answers to, and the caller has to expect
    // null.
    if (!box)
        return nullptr;
    box->SetTextByTable(textId);
    box->SetOkBtnNotice(std::move(ok));
    box->SetNoBtnNotice(std::move(no));
    // Gives back the result of ShowPopup rather than the box itself, as without a scene the box is
    // not shown.
    return GameSystem()->ShowPopup(box, kTagMessageBox);
}

void MessageInterfaceManager::ShowStartOverQuestion() {
    // ShowQuestion takes its answers by value, so one answer can be handed over for both buttons.
    const BoxAnswer startOver{GetSceneMgr(), &cSceneManager::ZeviGameMoveIntro};
    ShowQuestion("IDSM_RECONNECT_MSG", eCommonPopupBtn::Reconnect, startOver, startOver);
}

void MessageInterfaceManager::ShowWaittingPopup(bool show, float seconds, TimeoutAnswer timeout) {
    ShowWaittingPopupEx(show, false, true, seconds, std::move(timeout));
}

void MessageInterfaceManager::ShowWaittingPopupEx(bool show, bool dim, bool spin, float seconds,
                                                  TimeoutAnswer timeout) {
    // Removal comes before the scene is looked at, and ignores the seconds and the time-out.
    if (!show)
        return GameSystem()->RemovePopup(kTagWaiting);
    Node* scene = GetSceneMgr()->getCurScene();
    // An open spinner keeps the time and the time-out it was started with, so a second request
    // does not make it wait longer.
    if (!scene || GameSystem()->FindPopup(kTagWaiting))
        return;
    if (WattingPopup* spinner = WattingPopup::CreatePopup(dim, spin)) {
        spinner->AutoCloseAction(seconds);
        spinner->SetTimeoutCallBack(std::move(timeout));
        // Added under the tag that the check above and the removal look for. With another tag, a
        // second spinner could be made and the first would not be found.
        scene->addChild(spinner, kTagWaiting, kTagWaiting);
    }
}

void MessageInterfaceManager::ShowConnectNoticePopup(NoticeState state) {
    // The open notice is closed before the new one is created, so that this does not close the new
    // one.
    if (ConnectNoticePopup::s_instance)
        ConnectNoticePopup::s_instance->closePopup();
    debugLog("ShowConnectNoticePopup");
    GameSystem()->ShowPopup(ConnectNoticePopup::createPopup(state), kTagNotice);
}

void MessageInterfaceManager::CloseConnectNoticePopup() {
    debugLog("CloseConnectNoticePopup");
    postNotification(ConnectNoticePopup::kCloseNotification);
}

void MessageInterfaceManager::ShowDisconnectNetworkPopup() {
    ShowWaittingPopup(false); // for an answer that will not come
    // The handler's yes answer serves both buttons, so there is no way to decline.
    const BoxAnswer reconnect = DisconnectNetworkHandler::CreateHandler()->yes();
    GameSystem()->ShowMessageBoxC(GetSceneMgr()->getCurScene(), "IDSM_RECONNECT_MSG", kTagMessageBox,
                                  eCommonPopupKind::Basic, eCommonPopupBtn::Reconnect, reconnect, reconnect);
}

void MessageInterfaceManager::ShowServerCheckTimePopup(const CheckTimeNotice& notice) {
    // A further notice that arrives while one is open is dropped, and the open one keeps its first
    // contents.
    if (!GetSceneMgr()->getCurScene() || GameSystem()->FindPopup(kTagServerCheckTime))
        return;
    GameSystem()->ShowPopup(CheckTimeNoticePopup::createPopup(notice), kTagServerCheckTime);
}

BadNetworkNotifyPopup* MessageInterfaceManager::ShowBadNetworkNotifyPopup() {
    if (BadNetworkNotifyPopup::s_instance)
        return BadNetworkNotifyPopup::s_instance;
    return GameSystem()->ShowPopup(BadNetworkNotifyPopup::createPopup(), kTagBadNetworkNotify);
}

BadNetworkReconnectPopup* MessageInterfaceManager::ShowBadNetworkReconnectPopup() {
    if (BadNetworkReconnectPopup::s_instance)
        return BadNetworkReconnectPopup::s_instance;
    return GameSystem()->ShowPopup(BadNetworkReconnectPopup::CreatePopup(), kTagBadNetworkReconnect);
}

void MessageInterfaceManager::CloseBadNetworkNotifyPopup() {
    if (BadNetworkNotifyPopup::s_instance)
        BadNetworkNotifyPopup::s_instance->closePopup();
}

void MessageInterfaceManager::CloseBadNetworkReconnectPopup() {
    if (BadNetworkReconnectPopup::s_instance)
        BadNetworkReconnectPopup::s_instance->closePopup();
}

void MessageInterfaceManager::ShowEndPopup() {
    // No second answer is given, so only yes has an action, which is EndProcessLogic.
    if (!BaseZ4Popup::topmost())
        ShowQuestion("IDSM_EXIT_POPUP", eCommonPopupBtn::YesNo, {GetSceneMgr(), &cSceneManager::EndProcessLogic});
}

void MessageInterfaceManager::ShowTutorialPopup(bool force) {
    // Either mark is enough: the one kept with the player or the one stored on the device, which
    // counts as false if it was never written. Forcing shows the tutorial in spite of both.
    const bool seen =
        GetPlayerMgr()->tutorialDone || UserDefault::getInstance()->getBool(TutorialPopup::kSeenKey, false);
    if (force || !seen)
        GameSystem()->ShowPopup(TutorialPopup::createPopup(), kTagTutorial);
}

void MessageInterfaceManager::ShowGameGradePopup() {
    GameSystem()->ShowPopup(GameGradeInfoPopup::createPopup(), kTagGameGrade);
}
