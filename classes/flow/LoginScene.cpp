/*
 * Shows the sign-in screen with a random Go term and passes a pressed button on to the login
 * frame. Each press goes to a hook of its own first, and ManualLoginLogic() runs only if that hook
 * declines. StartScene() wipes what the last connection left behind before it lets the login frame
 * begin.
 */
#include "flow/LoginScene.h"

#include "RANDOM_VALUE.h"
#include "SceneHooks.h"
#include "SingletonPack.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/QuarvelinSLoginFrame.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "net/NetworkManager.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/label/CCZ4Font.h"

namespace {

constexpr const char* kLoginArt = "spr/login2.z4spr";
constexpr float kTermLineSpacing = 1.2f;

/// The server says anew what still holds of this: an unfinished game may have ended meanwhile.
void forgetLastConnection() {
    PlayerMgr& player = *GetPlayerMgr();
    player.aiGameSgf.clear();
    player.aiSceneEntered = false;
    player.hasAbandonedGame = false;
    player.connectionDenied = false;
    // This also stops ConnectManager::keepOfferingToReconnect(), which unschedules itself once the
    // flag is down.
    player.offersReconnect = false;
}

// Any result of the hook but 0 means that it has taken over the sign-in.
void signInUnless(int takenByHook, const char* channel) {
    if (!takenByHook)
        GetQuarvelinSLoginFrame()->ManualLoginLogic(channel);
}

} // namespace

bool LoginScene::init() {
    if (!cSceneBase::init())
        return false;
    Z4ResManager::Singleton()->Forget(kLoginArt); // the intro's copy is from before the patch
    setBG(addScreenLayer(kLoginArt, "login"));
    ShowTerm(static_cast<int>(RANDOM_VALUE::generate(1, kTermCount, mirel2d::Clock::wallMillis())));
    mirel2d::IMEDispatcher::getInstance()->setEditLineButtons(tableText("IDSM_INPUT"), tableText("IDSM_CANCEL"));
    return true;
}

// Title and explanation take the same number, so they belong to the same term.
void LoginScene::ShowTerm(int number) {
    GameSystemMgr::SetFontString(getBG(), "<text>title", numberedText("IDSM_TERM_", number));
    if (auto* info = GameSystemMgr::SetFontString(getBG(), "<text>info", numberedText("IDSM_TERM_DESC_", number)))
        info->setLineSpacing(kTermLineSpacing);
}

void LoginScene::StartScene() {
    GameSystem()->RequestNotificationPermission();
    // This has to come before OnLoginSceneStart(), which may sign in by itself and so bring new
    // values.
    forgetLastConnection();
    GameSystem()->CheckNetworkStateType1();
    GetNetworkMgr()->EndCheckNetworkState();
    GetQuarvelinSLoginFrame()->OnLoginSceneStart();
}

void LoginScene::OnCommand(mirel2d::Node*, const char* command) {
    // The hooks are called inside the lambdas, thus on the press of their button and not while the
    // table is built.
    pressButton(this, command,
                {{"<btn>signin", [] { signInUnless(CallBack_LoginSceneLogin(), LoginChannel::kPC); }},
                 {"<btn>google", [] { signInUnless(CallBack_LoginSceneGoogleLogin(), LoginChannel::kGoogle); }},
                 {"<btn>guest", [] { signInUnless(CallBack_LoginSceneGuestLogin(), LoginChannel::kGuest); }}});
}

void LoginScene::onKeyReleased(mirel2d::KeyCode key, mirel2d::Event*) {
    if (isOwnBackKey(key))
        MsgInterfaceMgr()->ShowEndPopup();
}
