#pragma once

#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/input/Touch.h"

#include <functional>
#include <string>

namespace mirel2d {

class Image;

/// Bits for each pixel of the surface.
struct GLContextAttrs {
    int redBits = 8;
    int greenBits = 8;
    int blueBits = 8;
    int alphaBits = 8;
    int depthBits = 0;
    int stencilBits = 0;
};

/// The surface that the game is drawn on, with its OpenGL ES 2 context, and the source of the player's input.
/// There is one at a time. Device points are pixels of the frame from its top left corner.
class GLView : public Ref {
public:
    /// Holds for views made afterwards.
    static void setGLContextAttrs(const GLContextAttrs& attrs);
    static const GLContextAttrs& getGLContextAttrs();

    /// A window of the rectangle's size x zoom where there is a display, else an offscreen surface. Autoreleased,
    /// with its context current; null, and a log line, on failure.
    static GLView* createWithRect(const std::string& name, const Rect& rect, float frameZoomFactor = 1);

    /// In pixels.
    const Size& getFrameSize() const { return m_frameSize; }
    /// Gives the surface that size. The application is not told; see `handleResize`.
    void setFrameSize(float width, float height);

    /// Hands the input that has arrived to the `handle...` operations below.
    virtual void pollEvents() {}
    /// Has the frame drawn, and shows it.
    virtual void present(const std::function<void()>& draw) { draw(); }
    /// The frame just drawn, opaque. Of a window, it must have been drawn since the last `present`.
    Image readPixels() const;

    /// What the desktop shows for the window.
    virtual void setIcon(const Image& /*icon*/) {}

    /// Opens or closes text entry; for the text-entry dispatcher.
    void setIMEKeyboardState(bool open);
    bool isIMEKeyboardOpen() const { return m_keyboardOpen; }
    /// Makes what an input method is composing part of the text.
    virtual void finishComposition() {}
    /// The pixels that the soft keyboard covers while it is open; 0, the default, for a real keyboard.
    void setSoftKeyboardHeight(float pixels);
    float getSoftKeyboardHeight() const { return m_softKeyboardHeight; }

    /// The system's clipboard in a window, a private one offscreen. UTF-8.
    virtual std::string getClipboardText() const = 0;
    virtual void setClipboardText(const std::string& text) = 0;

    /// Throws the context away with all that is in it and makes a new one, as a phone does to an app in the
    /// background; then posts "event_renderer_recreated". False when no new context could be made.
    bool recreateSurface();

    // What the player and the system do. A window calls these for its events, a test calls them by hand.
    void handleTouch(TouchPhase phase, int id, Vec2 devicePoint);
    void handleBackKey();
    /// Typed text, UTF-8; "\n" is the enter key.
    void handleText(const std::string& text);
    void handleDeleteBackward();
    void handleResize(int width, int height);
    /// A notch or a system bar now covers so many pixels at the edges; the application lays itself out again.
    void handleSafeAreaInsets(int left, int top, int right, int bottom);
    /// Tells the application, once for each change.
    void handleBackground(bool inBackground);

protected:
    /// Makes a context current on the surface.
    virtual bool createContext() = 0;
    virtual void destroyContext() = 0;
    virtual void resizeSurface(int width, int height) = 0;
    virtual void textEntryChanged(bool /*open*/) {}

    /// Tells the application the size that the frame has now.
    void announceFrameSize();

    Size m_frameSize;

private:
    float m_softKeyboardHeight = 0;
    bool m_keyboardOpen = false;
    bool m_inBackground = false;
};

} // namespace mirel2d
