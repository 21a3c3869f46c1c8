/*
 * Plays the logo on a white ground, then shows the start screen for three seconds and changes to
 * the patch scene. EndIntro() is the single way on, reached when the animation ends, when the time
 * limit runs out, or at once if the logo could not be made.
 */
#include "flow/IntroScene.h"

#include "SceneHooks.h"
#include "flow/cSceneManager.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/LayerColor.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

/// How far the ground reaches beyond the world, above and below, for tall screens.
constexpr float kGroundOverhang = 100;
constexpr float kLogoDelaySeconds = 0.3f;
/// However long its art would play: a patch may have brought it, and the next one comes after it.
constexpr float kLongestLogoSeconds = 5;
constexpr float kStartScreenSeconds = 3;

// Moves the icon by the gap between the top right corners of its box and of the visible area. With
// a visible area of 1280 x 720 from (0, 0) and a box of 100 x 50 at (1000, 600), the icon moves by
// (180, 70).
void placeInTopRightCorner(Node& icon) {
    const Rect visible = Director::getInstance()->getVisibleRect();
    const Rect box = icon.getBoundingBox();
    const Vec2 corner = visible.origin + Vec2{visible.size.width, visible.size.height};
    icon.setPosition(icon.getPosition() + corner - box.origin - Vec2{box.size.width, box.size.height});
}

} // namespace

bool IntroScene::init() {
    setTouchEnabled(true);
    return cSceneBase::init();
}

void IntroScene::StartScene() {
    CallBack_IntroSceneStart();
    GetPlayerMgr()->firstLobbyEntry = true;
    getRoot()->removeAllChildren();

    const Size world = getContentSize();
    auto* ground = LayerColor::create({255, 255, 255, 255}, world.width, world.height + 2 * kGroundOverhang);
    ground->setPosition(0, -kGroundOverhang);
    getRoot()->addChild(ground);

    auto* logo = CCZ4Sprite::spriteMultiSceneWithFile("spr/IntroBack2.z4spr", "CI");
    after(kLogoDelaySeconds, [logo] {
        // The sound plays even without a logo, so the check covers the animation alone.
        if (logo)
            logo->playAnimation();
        ZeviPlaySound(kSoundIntro);
    });
    if (!logo)
        return EndIntro(nullptr);
    logo->playEndTarget(this, &IntroScene::EndIntro);
    getRoot()->addChild(logo);
    // The limit of 5.3 seconds is an action of the logo itself, which EndIntro() takes away.
    logo->runAction(Sequence::create({DelayTime::create(kLogoDelaySeconds + kLongestLogoSeconds),
                                      CallFunc::create([this, logo] { EndIntro(logo); })}));
}

void IntroScene::EndIntro(Node* logo) {
    if (logo)
        logo->removeFromParent();
    if (Node* icon = addScreenLayer("spr/login2.z4spr", "18")->getControl("<scene>icon"))
        placeInTopRightCorner(*icon);
    after(kStartScreenSeconds, [] { GetSceneMgr()->ChangeScene(SCENE_PATCH); });
}
