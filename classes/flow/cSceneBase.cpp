#include "flow/cSceneBase.h"

#include "flow/cSceneManager.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/layout/cLayoutLayerColor.h"
#include "ui/popup/BaseZ4Popup.h"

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

void cSceneBase::after(float seconds, std::function<void()> action) {
    using namespace mirel2d;
    m_root->runAction(Sequence::create({DelayTime::create(seconds), CallFunc::create(std::move(action))}));
}

void cSceneBase::ShowSafeArea(bool show) {
    if (show && !m_safeAreaGuide) {
        m_safeAreaGuide = cLayoutLayerColor::create();
        addChild(m_safeAreaGuide, INT_MAX);
    }
    if (m_safeAreaGuide)
        m_safeAreaGuide->setVisible(show);
}

CCZ4UILayerEx* cSceneBase::addScreenLayer(const char* file, const char* multiScene) {
    CCZ4UILayerEx* layer = CCZ4UILayerEx::simpleUI(file, multiScene);
    if (layer) {
        layer->setCommandTarget(this, &cSceneBase::OnCommand);
        m_root->addChild(layer);
    }
    return layer;
}

bool cSceneBase::isOwnBackKey(mirel2d::KeyCode key) const {
    return key == mirel2d::KeyCode::Back && GetSceneMgr()->GetKeyBackEnable() && !BaseZ4Popup::topmost();
}
