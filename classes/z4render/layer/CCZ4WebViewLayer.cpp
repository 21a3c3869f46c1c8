/*
 * Ties a native web view to the place of a layer and draws a panel with the address in the scene
 * itself. m_url is what they share: the panel shows it, the native view is created from it, and a
 * tap opens it. Each visit brings the native view up to date through updateWebViewLayout, so no
 * caller has to announce a move. After the layer was hidden, the next visible visit creates the
 * view again from m_url.
 */
#include "z4render/layer/CCZ4WebViewLayer.h"

#include "JavaBridge.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/view/GLView.h"
#include "z4render/drawing/CCZ4Clipping.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/node/CCZ4Rects.h"

using namespace mirel2d;

CCZ4WebViewLayer* CCZ4WebViewLayer::createWebViewLayer(const std::string& url, const Rect& rect) {
    return makeInitialized<CCZ4WebViewLayer>(&CCZ4WebViewLayer::initWebViewLayer, url, rect);
}

bool CCZ4WebViewLayer::initWebViewLayer(const std::string& url, const Rect& rect) {
    if (!CCZ4Layer::init())
        return false;
    setContentSize(rect.size);
    setPosition(rect.origin);
    setTouchEnabled(true);
    // Comes after the size is set, because showPanel lays out the panel by it.
    updateURL(url);
    return true;
}

void CCZ4WebViewLayer::updateURL(const std::string& url) {
    m_url = url;
    // Before the native view exists, storing the address is enough: _create reads it later.
    if (isWebViewCreated())
        _update(m_url);
    showPanel();
}

void CCZ4WebViewLayer::showPanel() {
    constexpr Color4B kPaper{255, 252, 245, 255}, kLinkInk{20, 80, 160, 255};
    constexpr float kAddressSize = 16, kMargin = 12;
    // Builds the panel anew for each address, and removes every child of the layer to do so.
    removeAllChildren();
    const Size size = getContentSize();
    addChild(LayerColor::create(kPaper, size.width, size.height));
    CCZ4Font* address = CCZ4Font::fontWithFile(CCZ4UILayer::s_defaultFontName, kAddressSize);
    if (!address)
        return;
    // Leaves a margin on both sides: a layer 200 wide has 176 for the address.
    address->setTextCanonical(m_url, size.width - 2 * kMargin, "...");
    address->setLayoutContent(size, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    address->setTextColor(kLinkInk);
    address->setUnderLine(kLinkInk);
    addChild(address);
}

// Asked at the start and at the end of a touch, so a finger that slides off the panel opens
// nothing.
bool CCZ4WebViewLayer::isOnPanel(const Touch* touch) const {
    return isWebViewCreated() && isVisibleInTree() && ccz4TouchOfClippingArea(this, touch) &&
           Rect({}, getContentSize()).contains(convertTouchToNodeSpace(touch));
}

void CCZ4WebViewLayer::onTouchEnded(Touch* touch, Event*) {
    if (isOnPanel(touch))
        JUrlLink(m_url);
}

bool CCZ4WebViewLayer::_calcRect(Rect* rect) const {
    if (!rect || !getParent())
        return false;
    *rect = ccz4ConvertToWorldRectToFrameRect(getParent(), getBoundingBox());
    return true;
}

void CCZ4WebViewLayer::updateWebViewLayout() {
    Rect rect;
    if (!isVisible() || !_calcRect(&rect))
        return;
    const Frame frame{rect.origin.x, rect.origin.y, rect.size.width, rect.size.height};
    if (!isWebViewCreated())
        _create(m_url, frame);
    else if (frame != webViewFrame())
        _update(frame);
}

void CCZ4WebViewLayer::setVisible(bool visible) {
    CCZ4Layer::setVisible(visible);
    // updateWebViewLayout leaves early for a hidden layer, so the native view has to go here.
    if (!visible)
        destroyWebView();
}

void CCZ4WebViewLayer::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    CCZ4Layer::visit(renderer, parentTransform, flags);
    updateWebViewLayout();
}

void CCZ4WebViewLayer::keyboardWillShow(IMEKeyboardNotificationInfo&) {
    if (GLView* view = Director::getInstance()->getGLView())
        view->setIMEKeyboardState(false);
}
