/*
 * Keeps two scenes going while one replaces the other. Neither is added as a child, so entering,
 * leaving and drawing them is done by hand here. Input stays blocked from onEnter to onExit.
 */
#include "mirel2d/scene/TransitionScene.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"

namespace mirel2d {

bool TransitionScene::initWithDuration(float seconds, Scene* incoming) {
    m_duration = seconds;
    m_inScene = incoming;
    return incoming != nullptr;
}

void TransitionScene::setOutScene(Scene* outgoing) {
    // An empty scene stands in when nothing ran before, so hideOutShowIn and onExit have one to
    // work on.
    m_outScene = outgoing ? outgoing : Scene::create();
}

void TransitionScene::hideOutShowIn() {
    m_inScene->setVisible(true);
    m_outScene->setVisible(false);
}

void TransitionScene::onEnter() {
    Scene::onEnter();
    m_finished = false;
    EventDispatcher* events = Director::getInstance()->getEventDispatcher();
    events->setInputBlocked(true);
    events->cancelAllTouches(); // or a finger lifted now would press a button of the scene that has ended
    // Comes after the block, so the incoming scene starts with input already off.
    m_inScene->onEnter();
}

void TransitionScene::onExit() {
    Scene::onExit();
    Director::getInstance()->getEventDispatcher()->setInputBlocked(false);
    // The outgoing scene too: its owner may run it again.
    for (Scene* scene : {getInScene(), getOutScene()}) {
        // Undoes the hiding done at the swap and any shift a transition gave the scenes.
        scene->setVisible(true);
        scene->setPosition(0, 0);
    }
    // Skipped if the scene has already left. The incoming scene is not exited here and keeps
    // running.
    if (m_outScene->isRunning())
        m_outScene->onExit();
}

void TransitionScene::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    const bool inOnTop = isInSceneOnTop();
    // The scene visited last lies on top at equal global z-order.
    for (Scene* scene : {inOnTop ? getOutScene() : getInScene(), inOnTop ? getInScene() : getOutScene()}) {
        if (scene)
            scene->visit(renderer, parentTransform, flags);
    }
    // The transition's own children come after both scenes, which puts a veil over them.
    Scene::visit(renderer, parentTransform, flags);
}

} // namespace mirel2d
