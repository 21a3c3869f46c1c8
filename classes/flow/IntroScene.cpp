#include "flow/IntroScene.h"

#include "SceneHooks.h"

void IntroScene::StartScene() {
    CallBack_IntroSceneStart();
}
