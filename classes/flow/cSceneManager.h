#pragma once

#include "cSingleton.h"
#include "flow/cSceneBase.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/scene/Scene.h"

#include <cstdint>
#include <functional>
#include <map>

class CommonPopup;

/// Owns the twelve screens, knows the current one and is the only way from one to another. It also carries out the
/// three ways of leaving: logout, quit, and the return to the start.
///
/// The operations that take a node or an object fit the callbacks of popups and notifications.
class cSceneManager : public mirel2d::Ref, public cRefSingleton<cSceneManager> {
public:
    cSceneManager();
    ~cSceneManager() override;

    /// Creates the intro and the patch scene.
    void Init();
    /// Creates the other scenes, which need the patched data; those that exist stay.
    void RestoreScene();
    /// Puts the layer into a new scene under that id, unless the id has one.
    void AddScene(SCENE id, cSceneBase* layer);

    /// Null, with a line in the log, for an id without a scene. With `start` it becomes current and is started.
    mirel2d::Scene* GetScene(SCENE id, bool start = false);
    cSceneBase* GetSceneBase(SCENE id);

    /// Null before the first start and after `Exit`.
    cSceneBase* getCurScene() const { return m_current; }
    /// The current scene if it is of that class.
    template <class Scene>
    Scene* getCurSceneAs() const {
        return dynamic_cast<Scene*>(m_current);
    }
    SCENE getCurSceneEnum() const { return m_current ? m_current->getSceneID() : SCENE_NONE; }
    /// The id of the last `ChangeScene` that succeeded.
    SCENE getCurSceneID() const { return m_changedTo; }

    /// Ends the current scene, closes every popup and starts the new scene, also when it is the current one. Null,
    /// with nothing changed, for an id without a scene.
    mirel2d::Scene* ChangeScene(SCENE id);
    bool getIsSceneTransition() const { return m_inTransition; }
    void setIsSceneTransition(bool running) { m_inTransition = running; }
    bool GetKeyBackEnable() const { return !m_inTransition; }

    /// For all that leads the player elsewhere, be it a button, a banner or somebody else's answer. Goes on at once
    /// where nothing is lost, and else once the player has agreed; gives that question, which begins with the
    /// reason. An own running game is not left, and the player is told so. `stay` hears that the player did not
    /// agree, also when another screen has ended the question.
    CommonPopup* LeaveScreen(std::function<void()> goOn, std::function<void()> stay = {}, Utf8View reason = {});

    /// These leave every room, and do nothing in the scene that they lead to.
    void ZeviGameMoveLogin(mirel2d::Node* = nullptr) { leaveRoomsFor(SCENE_LOGIN); }
    void ZeviGameMoveLobby(mirel2d::Node* = nullptr) { leaveRoomsFor(SCENE_LOBBY); }
    void ZeviGameMoveGibo(mirel2d::Node* = nullptr) { leaveRoomsFor(SCENE_GIBO); }
    /// For answers, which may come late: by then the player may have a seat in an online room, and keeps it.
    void MoveLobbyUnlessSeated(mirel2d::Node* = nullptr);
    /// Every way to the shop. Not for guests, during maintenance or out of an own running game, which is said. The
    /// rooms stay.
    void ZeviGameMoveStore(mirel2d::Node* = nullptr);
    /// Drops the connections and the rooms; the intro then leads through patching and sign-in again.
    void ZeviGameMoveIntro(mirel2d::Node* = nullptr);

    /// To the login scene, once the server has been told.
    void LogOutProcessLogic(mirel2d::Node* = nullptr);
    /// Quits, once the server has been told. `popup` is the one that asked, if any.
    void EndProcessLogic(mirel2d::Node* popup = nullptr);
    /// Ends the program. Frames may still run, but there are no scenes and no messages any more.
    void Exit(mirel2d::Ref* = nullptr);

    void PauseScene();
    void ResumeScene();
    /// When the program went to the background, in seconds since 1970; 0 while it is in the foreground.
    std::int64_t getBackgroundTime() const { return m_backgroundTime; }
    void setBackgroundTime(std::int64_t seconds) { m_backgroundTime = seconds; }

private:
    void MoveGibo(mirel2d::Ref*) { ZeviGameMoveGibo(); }
    void MoveStore(mirel2d::Ref*) { ZeviGameMoveStore(); }
    void leaveRoomsFor(SCENE id);
    void createScenes(SCENE first, SCENE last);
    void TransitionReplaceScene(mirel2d::Scene* scene);

    std::map<SCENE, mirel2d::RefPtr<mirel2d::Scene>> m_scenes;
    cSceneBase* m_current = nullptr;
    mirel2d::Scene* m_running = nullptr; ///< the last one handed to the director
    SCENE m_changedTo = SCENE_NONE;
    bool m_inTransition = false;
    bool m_exited = false;
    std::int64_t m_backgroundTime = 0;
};

inline cSceneManager* GetSceneMgr() {
    return cSceneManager::sharedClass();
}
