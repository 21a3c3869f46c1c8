#include "z4render/layer/CCZ4WebViewLayer.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/view/GLView.h"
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
    updateURL(url);
    return true;
}

void CCZ4WebViewLayer::updateURL(const std::string& url) {
    m_url = url;
    if (isWebViewCreated())
        _update(m_url);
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
