#include "flow/cSceneBase.h"

#include "flow/cSceneManager.h"
#include "ui/layout/cLayoutLayerColor.h"

#include <climits>

cSceneBase::cSceneBase() {
    setKeypadEnabled(true);
}

bool cSceneBase::init() {
    if (!Layer::init())
        return false;
    m_root = Layer::create();
    addChild(m_root);
    return true;
}

void cSceneBase::onEnterTransitionDidFinish() {
    GetSceneMgr()->setIsSceneTransition(false);
    Layer::onEnterTransitionDidFinish();
}

void cSceneBase::ShowSafeArea(bool show) {
    if (show && !m_safeAreaGuide) {
        m_safeAreaGuide = cLayoutLayerColor::create();
        addChild(m_safeAreaGuide, INT_MAX);
    }
    if (m_safeAreaGuide)
        m_safeAreaGuide->setVisible(show);
}
