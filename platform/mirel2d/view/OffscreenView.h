#pragma once

#include "mirel2d/view/GLView.h"

namespace mirel2d {

/// A surface in memory, made through EGL without any display. On a machine without a GPU it is drawn in software.
class OffscreenView : public GLView {
public:
    /// Autoreleased; null, and a log line, on failure.
    static OffscreenView* create(int width, int height);
    ~OffscreenView() override;

    void present(const std::function<void()>& draw) override;
    std::string getClipboardText() const override { return m_clipboard; }
    void setClipboardText(const std::string& text) override { m_clipboard = text; }

private:
    bool init(int width, int height);
    bool createContext() override;
    void destroyContext() override;
    void resizeSurface(int width, int height) override;
    bool replaceSurface(int width, int height);

    // EGL's handles, which are all plain pointers.
    void* m_display = nullptr;
    void* m_config = nullptr;
    void* m_context = nullptr;
    void* m_surface = nullptr;
    std::string m_clipboard;
};

} // namespace mirel2d
