#include "flow/IntroScene.h"

#include "SceneHooks.h"
#include "mirel2d/scene/LayerColor.h"

using namespace mirel2d;

namespace {

/// How far the ground reaches beyond the world, above and below, for tall screens.
constexpr float kGroundOverhang = 100;

} // namespace

void IntroScene::StartScene() {
    CallBack_IntroSceneStart();
    removeAllChildren();

    const Size world = getContentSize();
    auto* ground = LayerColor::create({255, 255, 255, 255}, world.width, world.height + 2 * kGroundOverhang);
    ground->setPosition(0, -kGroundOverhang);
    addChild(ground);
}
