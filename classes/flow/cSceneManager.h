#pragma once

#include <cstdint>
#include <map>

#include "cSingleton.h"
#include "flow/cSceneBase.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/scene/Scene.h"

/// Owns the screens and knows the current one. So far it has only what the application shell calls: changing from
/// one scene to another is not built yet.
class cSceneManager : public mirel2d::Ref, public cRefSingleton<cSceneManager> {
public:
    /// Creates the intro and the patch scene.
    void Init();
    /// Puts the layer into a new scene under that id, unless the id has one.
    void AddScene(SCENE id, cSceneBase* layer);

    /// Null, with a line in the log, for an id without a scene. With `start` it becomes current and is started.
    mirel2d::Scene* GetScene(SCENE id, bool start = false);
    /// Null before the first start.
    cSceneBase* getCurScene() const { return m_current; }
    SCENE getCurSceneEnum() const { return m_current ? m_current->getSceneID() : SCENE_NONE; }

    void PauseScene();
    void ResumeScene();

    /// When the program went to the background, in seconds since 1970; 0 while it is in the foreground.
    std::int64_t getBackgroundTime() const { return m_backgroundTime; }
    void setBackgroundTime(std::int64_t seconds) { m_backgroundTime = seconds; }

private:
    std::map<SCENE, mirel2d::RefPtr<mirel2d::Scene>> m_scenes;
    cSceneBase* m_current = nullptr;
    std::int64_t m_backgroundTime = 0;
};

inline cSceneManager* GetSceneMgr() {
    return cSceneManager::sharedClass();
}
