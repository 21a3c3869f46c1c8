#pragma once

#include "mirel2d/render/FramePrint.h"
#include "mirel2d/view/GLView.h"
#include "mirel2d/view/WindowKeyboard.h"

#include <cstdint>
#include <optional>

struct SDL_MouseWheelEvent;
struct SDL_Window;
struct SDL_WindowEvent;
union SDL_Event;

namespace mirel2d {

/// A resizable window on the desktop. The left mouse button is the finger, Escape the back key, and closing it asks
/// the director to end. Ctrl+V pastes into a text field. Minimised, it goes on running and only draws nothing.
class WindowView : public GLView {
public:
    /// Whether the environment names a display.
    static bool isDisplayAvailable();
    /// The size is in the desktop's points and shrinks, keeping its shape, to fit the desktop. Autoreleased; null,
    /// and a log line, on failure.
    static WindowView* create(const std::string& title, int width, int height);
    ~WindowView() override;

    void pollEvents() override;
    /// A frame that would look like the last one is neither rasterised nor shown. Once the screen has stood still
    /// for a while, and until it changes or input comes, only every fourth frame is looked at.
    void present(const std::function<void()>& draw) override;
    std::string getClipboardText() const override;
    void setClipboardText(const std::string& text) override;
    void setIcon(const Image& icon) override;
    void finishComposition() override { m_keyboard.finishComposition(); }

private:
    struct Finger {
        std::int64_t device;
        std::int64_t id;
        bool operator==(const Finger&) const = default;
    };

    bool init(const std::string& title, int width, int height);
    bool createContext() override;
    void destroyContext() override;
    void resizeSurface(int width, int height) override;
    void textEntryChanged(bool open) override;

    void handleEvent(const SDL_Event& event);
    void handleWindowEvent(const SDL_WindowEvent& event);
    void handleFinger(std::uint32_t event, Finger finger, Vec2 pixel);
    void handleMouse(std::uint32_t fingerEvent, int x, int y);
    void handleWheel(const SDL_MouseWheelEvent& event);
    Size drawableSize() const;
    /// Above 1 on a high-density display.
    float pixelsPerPoint() const;
    void placeCandidates();

    SDL_Window* m_window = nullptr;
    void* m_context = nullptr;
    bool m_videoStarted = false;
    WindowKeyboard m_keyboard{*this};
    Vec2 m_caret;                   ///< Where the input method last heard that it is, in points.
    std::optional<Finger> m_finger; ///< The one that was pressed last, while it is down.
    Vec2 m_slideStart;              ///< Where it was pressed, or has last slid to, in the world.
    double m_keepsScreenUntil = 0;  ///< By the monotonic clock.
    bool m_minimised = false;
    FramePrint m_shown;
    std::uint64_t m_sameFrames = 0; ///< since the last change or input
};

} // namespace mirel2d
