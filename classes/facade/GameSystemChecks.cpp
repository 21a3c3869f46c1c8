// Small questions about the sign-in, the network and maintenance.

#include "JavaBridge.h"
#include "community/CommunityPopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "lobby/matching/InviteSettings.h"
#include "mirel2d/base/Log.h"
#include "net/NetworkManager.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/records/LoginRecords.h"
#include "ranking/settings/SettingPopup.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

namespace {

constexpr int kBusyForMatching = 100;
constexpr int kSiteWithoutMatching = 7;
constexpr float kMaintenanceNoticeSeconds = 3;
constexpr float kPleaseWaitSeconds = 1;

} // namespace

// When this gives false, the question about starting over is already on the screen, so the caller
// only has to stop.
bool GameSystemMgr::CheckNetworkStateType1() {
    if (NetworkManager::CheckNetworkValid())
        return true;
    MsgInterfaceMgr()->ShowStartOverQuestion();
    return false;
}

bool GameSystemMgr::IsGuestMode() const {
    return KWMgr()->getLoginType() == kLoginGuest;
}

// True means that the player is a guest and has been asked to sign in, so the caller drops its
// action, as forMembers() does. Yes leads to the scene manager's logout.
bool GameSystemMgr::ProcessGuestCheck() {
    if (!IsGuestMode())
        return false;
    MsgInterfaceMgr()->ShowQuestion("IDSM_RELOGIN_WITH_GUEST", eCommonPopupBtn::YesNo,
                                    {GetSceneMgr(), &cSceneManager::LogOutProcessLogic});
    return true;
}

void GameSystemMgr::ForceIntro(mirel2d::Node*) {
    GetSceneMgr()->ZeviGameMoveIntro();
}

// True stands for an error. A code without a text key counts as none, and then the text keeps what
// it held.
bool GameSystemMgr::CheckError_EnterChannel(Z4String& text, int code) {
    const char* textId = ENTERCHANINFO{code}.errorTextKey();
    if (textId)
        text = tableText(textId);
    return textId != nullptr;
}

// No platform is tested, whatever the name suggests: the answer is whether the sign-in is
// authenticated.
bool GameSystemMgr::CheckIOSConnectedChannel() const {
    return KWMgr()->IsAuthenticated();
}

/// The invitation popups are among the interrupters.
int GameSystemMgr::CheckPossibilityMatching() const {
    PlayerMgr& player = *GetPlayerMgr();
    const LobbyScene* lobby = LobbyScene::current();
    const bool searches = lobby && lobby->GetAutoChallengeState().IsActive();
    // During a search the board being searched for decides. Otherwise both invitation settings
    // must be on; with one of them off the player counts as busy.
    const bool wanted = searches ? acceptsInvitations(lobby->GetAutoChallengeState().GetBoard())
                                 : player.settings.invite && player.settings.invite9;
    // All of these must hold together: a single entry among the interrupters, or a scene other
    // than the lobby, is enough to give 100 instead of 0.
    const bool available = wanted && GetSceneMgr()->getCurSceneEnum() == SCENE_LOBBY &&
                           GFUtil_SV::GetSiteNoFromID(player.GetUserInfo().id.utf16()) != kSiteWithoutMatching &&
                           m_interruptMatchingObjs.empty();
    return available ? 0 : kBusyForMatching;
}

// Works like ProcessGuestCheck(): true means that the notice has been shown and the action must
// not go on. whileOpen() asks this second, so a guest is sent to sign in before hearing of
// maintenance.
bool GameSystemMgr::ProcessMaintance() {
    if (!GetPlayerMgr()->connectionDenied)
        return false;
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_MAINTANCE_MSG"), kMaintenanceNoticeSeconds);
    return true;
}

void GameSystemMgr::RequestNotificationPermission() {
    mirel2d::debugLog("GameSystemMgr::RequestNotificationPermission()");
    JRequestNotificationPermission();
}

void GameSystemMgr::ShowWaitPopup() {
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_PLEASEWAIT"), kPleaseWaitSeconds);
}

void GameSystemMgr::ShowSettingPopup() {
    ShowPopup(SettingPopup::createPopup(), kTagSetting);
}

void GameSystemMgr::ShowCommunityPopup(int tab, eCommunityNoteType noteBox) {
    ShowPopup(CommunityPopup::createPopup(tab, noteBox), kTagCommunity);
}
