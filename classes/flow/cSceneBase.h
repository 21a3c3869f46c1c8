#pragma once

#include "mirel2d/scene/Layer.h"

enum SCENE : int { SCENE_NONE = 0, SCENE_INTRO = 1, SCENE_PATCH = 2, SCENE_LOBBY = 4 };

/// The one layer of a screen's scene. It lives as long as the program and is started anew for each visit.
/// So far it has only what the application shell calls.
class cSceneBase : public mirel2d::Layer {
public:
    virtual void OnScreenSizeChanged() {}
    /// The scene becomes the current one.
    virtual void StartScene() {}
    /// The program goes to the background, and comes back.
    virtual void PauseScene() {}
    virtual void ResumeScene() {}

    SCENE getSceneID() const { return m_sceneId; }
    void setSceneID(SCENE id) { m_sceneId = id; }

private:
    SCENE m_sceneId = SCENE_NONE;
};
