#pragma once

#include "flow/cSceneBase.h"

/// The first screen. So far it plays the logo and stays: the start screen and the way on are not built yet.
class IntroScene : public cSceneBase {
public:
    void StartScene() override;
};
