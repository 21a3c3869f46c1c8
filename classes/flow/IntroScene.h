#pragma once

#include "flow/cSceneBase.h"

/// The first screen: the logo, the start screen, and on to the patch scene. The game also comes back here after a
/// lost connection.
class IntroScene : public cSceneBase {
public:
    bool init() override;
    void StartScene() override;
    bool onTouchBegan(mirel2d::Touch*, mirel2d::Event*) override { return true; }

private:
    void EndIntro(mirel2d::Node* logo);
};
