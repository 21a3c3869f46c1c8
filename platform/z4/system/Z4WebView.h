#pragma once

#include <string>

/// A web page laid over the window. There is no browser to embed here: the class keeps what it is asked to
/// show and where, and its host shows a panel that leads to the system's browser.
class Z4WebView {
public:
    /// In pixels of the window.
    struct Frame {
        float x = 0, y = 0, width = 0, height = 0;
        bool operator==(const Frame&) const = default;
    };

    virtual ~Z4WebView() = default;

    /// False when the view exists already.
    bool _create(const std::string& url, const Frame& frame);
    // These three are false when the view does not exist.
    bool _update(const Frame& frame);
    bool _update(const std::string& url);
    bool _remove();

    bool isWebViewCreated() const { return m_created; }
    const std::string& webViewUrl() const { return m_shownUrl; }
    const Frame& webViewFrame() const { return m_shownFrame; }

private:
    bool m_created = false;
    std::string m_shownUrl;
    Frame m_shownFrame;
};
