/*
 * Gives the screens their common base: a root layer for their nodes and delayed actions, UI layers
 * wired to OnCommand, and a way out to the lobby when a needed control is missing. init has to
 * succeed before the other helpers are used, since they build on the root.
 */
#include "flow/cSceneBase.h"

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "text/TableText.h"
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
    // Ends the manager's transition state; an override that skips this method would leave it set.
    GetSceneMgr()->setIsSceneTransition(false);
    Layer::onEnterTransitionDidFinish();
}

void cSceneBase::after(float seconds, std::function<void()> action) {
    using namespace mirel2d;
    // Run on the root, so the action ends with the scene's nodes.
    m_root->runAction(Sequence::create({DelayTime::create(seconds), CallFunc::create(std::move(action))}));
}

void cSceneBase::ShowSafeArea(bool show) {
    // Built on first use and then just shown or hidden; INT_MAX draws it above its siblings.
    if (show && !m_safeAreaGuide) {
        m_safeAreaGuide = cLayoutLayerColor::create();
        addChild(m_safeAreaGuide, INT_MAX);
    }
    if (m_safeAreaGuide)
        m_safeAreaGuide->setVisible(show);
}

CCZ4UILayerEx* cSceneBase::addScreenLayer(const char* file, const char* multiScene) {
    auto* layer = mirel2d::makeAutoreleased<CCZ4UILayerEx>();
    layer->initWithMultiSceneOfFile(file, multiScene);
    layer->setCommandTarget(this, &cSceneBase::OnCommand);
    m_root->addChild(layer);
    return layer;
}

mirel2d::Node* cSceneBase::neededControl(Utf8View name) {
    mirel2d::Node* control = m_bg->getControl(name);
    // Deferred, so that the caller can handle the null and return before the scene changes. The
    // main layer must have been set with setBG.
    if (!control)
        after(0, [this] { leaveForLobby(); });
    return control;
}

void cSceneBase::leaveForLobby() {
    GetSceneMgr()->ZeviGameMoveLobby(); // first, since it closes every popup
    GameSystem()->Tell(tableText("screen_incomplete"));
}

bool cSceneBase::isOwnBackKey(mirel2d::KeyCode key) const {
    return key == mirel2d::KeyCode::Back && GetSceneMgr()->GetKeyBackEnable() && !BaseZ4Popup::topmost();
}
