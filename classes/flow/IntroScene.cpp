#include "flow/IntroScene.h"

#include "SceneHooks.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/scene/LayerColor.h"
#include "z4render/sprite/CCZ4SpriteActions.h"

using namespace mirel2d;

namespace {

/// How far the ground reaches beyond the world, above and below, for tall screens.
constexpr float kGroundOverhang = 100;
constexpr float kLogoDelaySeconds = 0.3f;

} // namespace

void IntroScene::StartScene() {
    CallBack_IntroSceneStart();
    removeAllChildren();

    const Size world = getContentSize();
    auto* ground = LayerColor::create({255, 255, 255, 255}, world.width, world.height + 2 * kGroundOverhang);
    ground->setPosition(0, -kGroundOverhang);
    addChild(ground);

    if (auto* logo = CCZ4Sprite::spriteMultiSceneWithFile("spr/IntroBack2.z4spr", "CI")) {
        addChild(logo);
        logo->runAction(Sequence::create({DelayTime::create(kLogoDelaySeconds), CCZ4InstPlay::create()}));
    }
}
