#pragma once

#include "mirel2d/scene/Layer.h"
#include "z4/text/TextView.h"

#include <functional>

class CCZ4UILayerEx;

enum SCENE : int {
    SCENE_NONE = 0,
    SCENE_INTRO = 1,
    SCENE_PATCH = 2,
    SCENE_LOGIN = 3,
    SCENE_LOBBY = 4,
    SCENE_SHOP = 5,
    SCENE_GAME = 6,
    SCENE_GIBO = 7,      ///< the list of game records
    SCENE_GIBO_VIEW = 8, ///< the replay of one
    SCENE_AI_PLAY = 9,
    SCENE_MYOSU_PLAY = 10, ///< a problem
    SCENE_MYOSU_STUDY = 11,
    SCENE_MYOSU_LOBBY = 12,
};

/// The one layer of a screen's scene; popups are its children. It lives as long as the program and is started anew
/// for each visit, so `StartScene` refreshes whatever it shows. Its timers and actions end when it leaves the
/// screen.
class cSceneBase : public mirel2d::Layer {
public:
    /// A new scene layer of that class, autoreleased; null when its `init` fails.
    template <class Scene>
    static Scene* node() {
        return mirel2d::makeInitialized<Scene>([](cSceneBase& scene) { return scene.init(); });
    }

    /// The layer hears the back key in `onKeyReleased`.
    cSceneBase();
    /// Makes the root.
    bool init() override;

    virtual void OnScreenSizeChanged() {}
    /// The scene becomes the current one; it comes onto the screen at the end of the frame.
    virtual void StartScene() {}
    /// Another scene is about to become the current one.
    virtual void EndScene() {}
    /// The id of the question that comes before the player leaves, since something would be lost; null when nothing
    /// would be.
    virtual const char* questionBeforeLeaving() const { return nullptr; }
    /// The program goes to the background, and comes back.
    virtual void PauseScene() {}
    virtual void ResumeScene() {}
    /// Leads back to what the scene shows now, once the player has been elsewhere; null for the lobby.
    virtual std::function<void()> WayBack() const { return nullptr; }
    /// For scenes that schedule it.
    virtual void UpdateScene(float /*seconds*/) {}
    /// For scenes that make it the command target of their UI layers.
    virtual void OnCommand(mirel2d::Node* /*sender*/, const char* /*command*/) {}

    /// An override calls this one.
    void onEnterTransitionDidFinish() override;

    SCENE getSceneID() const { return m_sceneId; }
    void setSceneID(SCENE id) { m_sceneId = id; }

    /// Holds all of the scene's own nodes.
    mirel2d::Layer* getRoot() const { return m_root; }
    /// The scene's main UI layer, and its second one; null where it has none. Not owned.
    CCZ4UILayerEx* getBG() const { return m_bg; }
    void setBG(CCZ4UILayerEx* layer) { m_bg = layer; }
    CCZ4UILayerEx* getInfor() const { return m_infor; }
    void setInfor(CCZ4UILayerEx* layer) { m_infor = layer; }

    /// Draws the outlines of screen, safe area and design over the scene, to check a layout on a device.
    void ShowSafeArea(bool show);

protected:
    /// Builds a UI layer on top of the root, with `OnCommand` as its command target. Without its art it is empty.
    CCZ4UILayerEx* addScreenLayer(const char* file, const char* multiScene);
    /// A control of the main layer that the scene cannot do without. Where the art lacks it, this gives null, and
    /// the scene leads back to the lobby in the next frame, and says why.
    mirel2d::Node* neededControl(Utf8View name);
    /// How it does that.
    virtual void leaveForLobby();
    /// Whether the key is the back key and meant for the scene: no popup is open and no transition is running.
    bool isOwnBackKey(mirel2d::KeyCode key) const;
    /// Once, unless the scene leaves the screen before.
    void after(float seconds, std::function<void()> action);

private:
    SCENE m_sceneId = SCENE_NONE;
    mirel2d::Layer* m_root = nullptr;
    CCZ4UILayerEx* m_bg = nullptr;
    CCZ4UILayerEx* m_infor = nullptr;
    mirel2d::Node* m_safeAreaGuide = nullptr;
};
