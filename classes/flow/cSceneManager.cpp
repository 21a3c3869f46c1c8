/*
 * Creates the scenes, keeps them by id in a map for as long as the manager lives, and hands one
 * after another to the director. Init comes first, RestoreScene once the patched data is there,
 * and after that the move functions check their conditions and end in ChangeScene. ChangeScene
 * ends the old layer, replaces the scene and starts the new layer, in that order. Logout and quit
 * first go to the game server if its socket is up. Once Exit has set m_exited, lookups fail, so
 * later changes of scene come to nothing.
 */
#include "flow/cSceneManager.h"

#include "SingletonPack.h"
#include "cUtil.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/SceneList.h"
#include "flow/cZodazaSlideTransition.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/NotificationCenter.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/scene/RenderTexture.h"
#include "net/NetworkManager.h"
#include "ranking/notices/CommonPopup.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/drawing/CCZ4Capture.h"

using namespace mirel2d;

namespace {

constexpr int kSceneLayerTag = 5000;
constexpr float kCrossFadeSeconds = 0.1f;
/// After longer in the background, the system may have taken the surface that a capture needs.
constexpr std::uint32_t kLongestStayForCaptureSeconds = 300;

// The cast holds because AddScene gives this tag to a cSceneBase and to nothing else here. A null
// scene gives a null layer.
cSceneBase* layerOf(const Scene* scene) {
    return scene ? static_cast<cSceneBase*>(scene->getChildByTag(kSceneLayerTag)) : nullptr;
}

/// A clock that was set back counts as a long stay.
RenderTexture* screenCaptureForChangeScene(cSceneBase* shown, std::int64_t backgroundTime) {
    // The subtraction is cut to 32 unsigned bits: a clock set back by 10 seconds gives -10, which
    // becomes 4294967286 and so exceeds 300. A time of 0 means the foreground and skips the test.
    if (backgroundTime != 0 &&
        static_cast<std::uint32_t>(Clock::wallSeconds() - backgroundTime) > kLongestStayForCaptureSeconds)
        return nullptr;
    return ccz4CreateCaptureImageFromScreen(shown ? static_cast<Node*>(shown)
                                                  : Director::getInstance()->getRunningScene());
}

/// The server's answer leads to the login scene, or else ends the program.
void tellServerOfLeaving(bool toLoginScene) {
    ConnectMgr()->AwaitLogout();
    // Written in both cases, since a true left by an earlier logout would turn a quit into a
    // return to the login scene.
    GetPlayerMgr()->logoutRequested = toLoginScene;
    GetPacketProcessMan()->SP_SV_ASK_LOGOUT();
    GetPlayerMgr()->offersReconnect = false;
}

} // namespace

cSceneManager::cSceneManager() {
    NotificationCenter& center = *NotificationCenter::getInstance();
    center.addObserver(this, &cSceneManager::Exit, Notification::kExitGame);
    center.addObserver(this, &cSceneManager::MoveGibo, Notification::kGoToRecords);
    center.addObserver(this, &cSceneManager::MoveStore, Notification::kGoToShop);
}

cSceneManager::~cSceneManager() {
    NotificationCenter::getInstance()->removeAllObservers(this);
}

void cSceneManager::Init() {
    createScenes(SCENE_INTRO, SCENE_PATCH);
}

void cSceneManager::RestoreScene() {
    createScenes(SCENE_LOGIN, SCENE_MYOSU_LOBBY);
}

// Both ends belong to the range, so the order of the SCENE values decides what is created. An id
// that has a scene is skipped before its layer is made.
void cSceneManager::createScenes(SCENE first, SCENE last) {
    for (int number = first; number <= last && !m_exited; ++number) {
        if (const auto id = static_cast<SCENE>(number); !m_scenes.contains(id))
            AddScene(id, createSceneLayer(id));
    }
}

void cSceneManager::AddScene(SCENE id, cSceneBase* layer) {
    if (!layer || m_scenes.contains(id))
        return;
    layer->setTag(kSceneLayerTag);
    layer->setSceneID(id);
    // The map's RefPtr keeps the scene alive while the director shows another one, so it can be
    // started again later.
    m_scenes[id] = Scene::create();
    m_scenes[id]->addChild(layer);
}

Scene* cSceneManager::GetScene(SCENE id, bool start) {
    const auto found = m_scenes.find(id);
    if (found == m_scenes.end() || m_exited) {
        log("Not Exist Scene = %d", id);
        return nullptr;
    }
    if (start) {
        // Set before StartScene, so that code which runs there and asks for the current scene gets
        // the new one.
        m_current = layerOf(found->second);
        m_current->StartScene();
    }
    return found->second;
}

cSceneBase* cSceneManager::GetSceneBase(SCENE id) {
    return layerOf(GetScene(id));
}

Scene* cSceneManager::ChangeScene(SCENE id) {
    // Looked up without starting, so that an unknown id returns before the old scene has been
    // ended.
    Scene* scene = GetScene(id);
    if (!scene)
        return nullptr;
    if (m_current) {
        m_current->EndScene();
        // A scene that starts again never leaves the screen, which would have ended what its last visit put off.
        m_current->getRoot()->stopAllActions();
    }

    // These two scenes appear without a cross-fade. For the others a restart of the shown scene
    // needs no replacement; m_running is compared because the director was given the transition,
    // not the scene itself.
    if (id == SCENE_LOBBY || id == SCENE_AI_PLAY)
        Director::getInstance()->replaceScene(scene);
    else if (scene != m_running)
        TransitionReplaceScene(scene);
    m_running = scene;

    // Must come before the start below, or popups that the new scene opens in StartScene would be
    // closed again.
    BaseZ4Popup::RemoveAllPopup();
    Director::getInstance()->getEventDispatcher()->expectSecondTap();
    m_changedTo = id;
    scene = GetScene(id, true);
    MsgInterfaceMgr()->RepeatUnreadNews();
    return scene;
}

void cSceneManager::TransitionReplaceScene(Scene* scene) {
    // Needs m_current to be still the old layer, which is why ChangeScene calls this before it
    // starts the new one.
    RenderTexture* capture = screenCaptureForChangeScene(m_current, m_backgroundTime);
    // Turns the back key off through GetKeyBackEnable. This class does not reset the flag itself;
    // that takes a call of setIsSceneTransition.
    m_inTransition = true;
    Director::getInstance()->replaceScene(
        cZodazaSlideTransition::create(kCrossFadeSeconds, scene, cZodazaSlideTransition::Type::None, capture));
}

// Null has two meanings: a running game has refused and stay was called, or nothing was at stake
// and goOn has already run. Only a returned popup means that the decision is still open.
CommonPopup* cSceneManager::LeaveScreen(std::function<void()> goOn, std::function<void()> stay, Utf8View reason) {
    if (GameSystem()->IsPlaying()) {
        MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDS_ZURIV_MAINSTR_54"), 1);
        if (stay)
            stay();
        return nullptr;
    }
    const char* question = m_current ? m_current->questionBeforeLeaving() : nullptr;
    if (!question) {
        goOn();
        return nullptr;
    }
    const std::string text =
        reason.empty() ? tableText(question) : formatText("%s\n%s", reason, tableText(question));
    CommonPopup* box = GameSystem()->AskYesNo(text, kTagLowMessageBox, [goOn = std::move(goOn)](Node*) { goOn(); });
    if (box && stay) // also when another screen ends the question; only a Yes takes its place
        box->setOnClosePopupTarget([stay = std::move(stay)](Node*) { stay(); });
    return box;
}

void cSceneManager::leaveRoomsFor(SCENE id) {
    // Checked first, because otherwise a player already in that scene would lose the rooms.
    if (getCurSceneEnum() == id)
        return;
    // A game can still be taken up again, but who only watched would be in that room for the server.
    if (const RoomBase* room = GameSystem()->FindOnlineRoom(); room && !room->CheckGamer())
        GameSystem()->RequestOutRoom();
    // Only after the request above, which depends on a room that is still in the list.
    GameSystem()->RemoveAllRoom();
    ChangeScene(id);
}

void cSceneManager::MoveLobbyUnlessSeated(Node*) {
    // Someone who only watches does go to the lobby, and leaveRoomsFor then tells the server.
    if (const RoomBase* room = GameSystem()->FindOnlineRoom(); !room || !room->CheckGamer())
        ZeviGameMoveLobby();
}

void cSceneManager::ZeviGameMoveStore(Node*) {
    // The order matters: in the shop itself neither check runs, and a guest is stopped before
    // maintenance is looked at.
    if (getCurSceneEnum() == SCENE_SHOP || GameSystem()->ProcessGuestCheck() || GameSystem()->ProcessMaintance())
        return;
    if (GameSystem()->IsPlaying())
        MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDSM_HUNGSEA_NOTICE"), 1);
    else
        ChangeScene(SCENE_SHOP);
}

void cSceneManager::ZeviGameMoveIntro(Node*) {
    // leaveRoomsFor has the same test, but it would come too late: the connections would be cut by
    // then.
    if (getCurSceneEnum() == SCENE_INTRO)
        return;
    ConnectMgr()->HangUp();
    GetPlayerMgr()->offersReconnect = false;
    leaveRoomsFor(SCENE_INTRO);
}

void cSceneManager::LogOutProcessLogic(Node*) {
    GetPlayerMgr()->firstLobbyEntry = true;
    if (GetNetworkMgr()->CheckGameServerSocket())
        return tellServerOfLeaving(true);
    // Without a socket no answer can arrive, so the logout is processed here at once, with the
    // flag that the other path sets before its request.
    GetPlayerMgr()->logoutRequested = true;
    GetPacketProcessMan()->ProcessLogout();
}

void cSceneManager::EndProcessLogic(Node* popup) {
    if (GetNetworkMgr()->CheckGameServerSocket())
        return tellServerOfLeaving(false);
    if (auto* question = dynamic_cast<BaseZ4Popup*>(popup))
        question->setPopupCloseActionType(ePopupActionType::None);
    // Comes back to Exit through the observer registered in the constructor.
    NotificationCenter::getInstance()->postNotification(Notification::kExitGame);
}

/// The scenes themselves go with the manager: the caller may be one of them.
void cSceneManager::Exit(Ref*) {
    // From here GetScene gives null although the map is still full, and with m_current null,
    // pausing and resuming do nothing.
    m_exited = true;
    m_current = nullptr;
    GetNetworkMgr()->StopPacketProcess();
    cUtil::Terminate();
}

void cSceneManager::PauseScene() {
    if (m_current)
        m_current->PauseScene();
}

void cSceneManager::ResumeScene() {
    if (m_current)
        m_current->ResumeScene();
}
