#pragma once

#include "mirel2d/input/IMEDelegate.h"
#include "z4/system/Z4WebView.h"
#include "z4render/node/CCZ4Layer.h"

#include <string>

/// Keeps a native web view over the layer's rectangle. The view is made when the layer is first drawn, and removed
/// when the layer is hidden or destroyed. In place of the page it shows the address, and a tap opens that in the
/// browser.
class CCZ4WebViewLayer : public CCZ4Layer, public mirel2d::IMEDelegate, public Z4WebView {
public:
    static CCZ4WebViewLayer* createWebViewLayer(const std::string& url, const mirel2d::Rect& rect);
    ~CCZ4WebViewLayer() override { destroyWebView(); }
    bool initWebViewLayer(const std::string& url, const mirel2d::Rect& rect);

    void updateURL(const std::string& url);
    void destroyWebView() { _remove(); }
    /// The layer's rectangle in pixels of the window; false without a parent.
    bool _calcRect(mirel2d::Rect* rect) const;
    /// Makes the native view, or moves it to where the layer is now.
    void updateWebViewLayout();

    void setVisible(bool visible) override;
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;
    /// The page brings its own keyboard, so the engine's is closed again.
    void keyboardWillShow(mirel2d::IMEKeyboardNotificationInfo& info) override;

    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event*) override { return isOnPanel(touch); }
    void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event*) override;

private:
    void showPanel();
    bool isOnPanel(const mirel2d::Touch* touch) const;

    std::string m_url;
};
