#include "flow/cSceneManager.h"

#include "flow/IntroScene.h"
#include "flow/PatchScene.h"
#include "mirel2d/base/Log.h"

namespace {

constexpr int kSceneLayerTag = 5000;

} // namespace

void cSceneManager::Init() {
    AddScene(SCENE_INTRO, mirel2d::makeInitialized<IntroScene>(&IntroScene::init));
    AddScene(SCENE_PATCH, mirel2d::makeInitialized<PatchScene>(&PatchScene::init));
}

void cSceneManager::AddScene(SCENE id, cSceneBase* layer) {
    if (!layer || m_scenes.contains(id))
        return;
    layer->setTag(kSceneLayerTag);
    layer->setSceneID(id);
    m_scenes[id] = mirel2d::Scene::create();
    m_scenes[id]->addChild(layer);
}

mirel2d::Scene* cSceneManager::GetScene(SCENE id, bool start) {
    const auto found = m_scenes.find(id);
    if (found == m_scenes.end()) {
        mirel2d::log("Not Exist Scene = %d", id);
        return nullptr;
    }
    if (start) {
        m_current = static_cast<cSceneBase*>(found->second->getChildByTag(kSceneLayerTag));
        m_current->StartScene();
    }
    return found->second;
}

void cSceneManager::PauseScene() {
    if (m_current)
        m_current->PauseScene();
}

void cSceneManager::ResumeScene() {
    if (m_current)
        m_current->ResumeScene();
}
