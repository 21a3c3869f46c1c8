#include "mirel2d/view/WindowView.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/input/Wheel.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/view/DesktopScale.h"

#include <SDL.h>

#include <algorithm>
#include <cstdlib>

namespace mirel2d {
namespace {

constexpr int kTouchId = 0;
/// The mouse's finger where SDL reports none.
constexpr SDL_FingerID kUnannounced = -1;
/// In world points: farther than a tap or a resting palm shifts.
constexpr float kSlide = 40;
constexpr double kSlideKeepsScreenSeconds = 3;
/// In world points: about a row of a list.
constexpr float kWheelNotch = 64;
/// In points: a blinking caret moves the end of the text by less.
constexpr float kCaretSlack = 8;
constexpr int kMinWindowSide = 200;
/// Room for the title bar, in points.
constexpr int kDecorationHeight = 40;
/// Longer than a second at any frame rate, so that a screen with a running clock never counts as still.
constexpr int kFramesUntilStill = 90;
constexpr int kFramesPerLookWhileStill = 4;

bool noWindow(const char* step) {
    log("no window: %s failed (%s)", step, SDL_GetError());
    return false;
}

bool isSet(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
}

void requestContextAttributes() {
    const GLContextAttrs& attrs = GLView::getGLContextAttrs();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_RED_SIZE, attrs.redBits);
    SDL_GL_SetAttribute(SDL_GL_GREEN_SIZE, attrs.greenBits);
    SDL_GL_SetAttribute(SDL_GL_BLUE_SIZE, attrs.blueBits);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, attrs.alphaBits);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, attrs.depthBits);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, attrs.stencilBits);
}

/// Where a window of so many of the desktop's points opens: in the middle of what panels leave free, and smaller
/// where it would not fit.
SDL_Rect placeOnDesktop(int width, int height) {
    const float scale = desktopScale();
    const float titleBar = kDecorationHeight * scale;
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(0, &desktop) != 0 || desktop.h <= titleBar)
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height};
    const float fitting = std::min({scale, static_cast<float>(desktop.w) / width, (desktop.h - titleBar) / height});
    const SDL_Rect window{0, 0, static_cast<int>(width * fitting), static_cast<int>(height * fitting)};
    return {desktop.x + (desktop.w - window.w) / 2,
            desktop.y + static_cast<int>(desktop.h - titleBar - window.h) / 2, window.w, window.h};
}

} // namespace

bool WindowView::isDisplayAvailable() {
    return isSet("DISPLAY") || isSet("WAYLAND_DISPLAY");
}

WindowView* WindowView::create(const std::string& title, int width, int height) {
    WindowView* window = makeInitialized<WindowView>(&WindowView::init, title, width, height);
    // The driver that the environment names may suit other programs only, or another desktop.
    if (!window && isSet("SDL_VIDEODRIVER")) {
        SDL_setenv("SDL_VIDEODRIVER", "", 1); // SDL 3 below SDL 2 would not hear of it from unsetenv
        window = makeInitialized<WindowView>(&WindowView::init, title, width, height);
    }
    return window;
}

bool WindowView::init(const std::string& title, int width, int height) {
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    // The mouse comes as a finger: as a mouse, a button that was released outside would count as held, and its next
    // press would not be reported.
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    m_videoStarted = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    if (!m_videoStarted)
        return noWindow("starting the video system");
    // With an unreachable display the library falls back to a window that nobody can see.
    if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen" && !isSet("SDL_VIDEODRIVER")) {
        log("no window: the display cannot be reached");
        return false;
    }

    requestContextAttributes();
    const SDL_Rect place = placeOnDesktop(width, height);
    m_window = SDL_CreateWindow(title.c_str(), place.x, place.y, place.w, place.h,
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!m_window)
        return noWindow("opening the window");
    SDL_SetWindowMinimumSize(m_window, kMinWindowSide, kMinWindowSide);
    SDL_StopTextInput();
    if (!createContext())
        return false;
    m_frameSize = drawableSize();
    return true;
}

WindowView::~WindowView() {
    destroyContext();
    if (m_window)
        SDL_DestroyWindow(m_window);
    if (m_videoStarted)
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool WindowView::createContext() {
    m_context = SDL_GL_CreateContext(m_window);
    if (!m_context)
        return noWindow("making the OpenGL ES 2 context");
    SDL_GL_SetSwapInterval(1);
    gl::contextCreated();
    return true;
}

void WindowView::destroyContext() {
    if (!m_context)
        return;
    gl::contextDestroyed();
    SDL_GL_DeleteContext(std::exchange(m_context, nullptr));
}

Size WindowView::drawableSize() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(m_window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

float WindowView::pixelsPerPoint() const {
    int width = 0;
    SDL_GetWindowSize(m_window, &width, nullptr);
    return width > 0 ? drawableSize().width / width : 1;
}

void WindowView::resizeSurface(int width, int height) {
    const float density = pixelsPerPoint();
    SDL_SetWindowSize(m_window, static_cast<int>(width / density), static_cast<int>(height / density));
    m_frameSize = drawableSize();
}

void WindowView::present(const std::function<void()>& draw) {
    // A hidden window may never be given another frame, and the swap would wait for it.
    if (!m_context || m_minimised)
        return;
    const bool isStill = ++m_sameFrames > kFramesUntilStill;
    if ((isStill && m_sameFrames % kFramesPerLookWhileStill != 0) || !m_shown.differs(draw))
        return;
    m_sameFrames = 0;
    draw();
    SDL_GL_SwapWindow(m_window);
}

std::string WindowView::getClipboardText() const {
    char* held = SDL_GetClipboardText();
    std::string text = held ? held : "";
    SDL_free(held);
    return text;
}

void WindowView::setClipboardText(const std::string& text) {
    SDL_SetClipboardText(text.c_str());
}

void WindowView::setIcon(const Image& icon) {
    if (icon.empty())
        return;
    std::vector<uint8_t> pixels(icon.bytes().begin(), icon.bytes().end());
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), icon.width(), icon.height(), 32,
                                           icon.width() * Image::kBytesPerPixel, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(m_window, surface);
    SDL_FreeSurface(surface);
}

void WindowView::textEntryChanged(bool open) {
    m_keyboard.setOpen(open);
}

void WindowView::pollEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        m_sameFrames = 0;
        handleEvent(event);
    }
    m_keyboard.endOfEvents();
    if (isIMEKeyboardOpen())
        placeCandidates();
}

/// The input method shows its list of candidates there.
void WindowView::placeCandidates() {
    const Rect caret = IMEDispatcher::getInstance()->getCaretBox();
    const auto inPoints = [this](Vec2 point) {
        return Director::getInstance()->glToDeviceScreen(point) * (1 / pixelsPerPoint());
    };
    const Vec2 top = inPoints({caret.minX(), caret.maxY()});
    if ((top - m_caret).length() < kCaretSlack)
        return;
    m_caret = top;
    const float height = inPoints(caret.origin).y - top.y;
    const SDL_Rect place{static_cast<int>(top.x), static_cast<int>(top.y), 1, static_cast<int>(height)};
    SDL_SetTextInputRect(&place);
}

void WindowView::handleEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT:
        Director::getInstance()->requestEnd();
        break;
    case SDL_WINDOWEVENT:
        handleWindowEvent(event.window);
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        handleFinger(event.type, {event.tfinger.touchId, event.tfinger.fingerId},
                     {event.tfinger.x * m_frameSize.width, event.tfinger.y * m_frameSize.height});
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
            handleMouse(event.type == SDL_MOUSEBUTTONDOWN ? SDL_FINGERDOWN : SDL_FINGERUP, event.button.x,
                        event.button.y);
        break;
    case SDL_MOUSEMOTION:
        handleMouse(SDL_FINGERMOTION, event.motion.x, event.motion.y);
        break;
    case SDL_MOUSEWHEEL:
        if (!m_finger)
            handleWheel(event.wheel);
        break;
    default:
        m_keyboard.handle(event);
    }
}

void WindowView::handleWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_DISPLAY_CHANGED:
        if (const Size size = drawableSize(); size != m_frameSize && !size.isEmpty()) {
            m_frameSize = size;
            announceFrameSize();
        }
        break;
    case SDL_WINDOWEVENT_MINIMIZED:
        m_minimised = true;
        [[fallthrough]];
    case SDL_WINDOWEVENT_FOCUS_LOST:
        finishComposition();
        // The window lets the mouse go, and would never hear of a release outside it.
        if (std::exchange(m_finger, {}))
            Director::getInstance()->getEventDispatcher()->cancelAllTouches();
        break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_EXPOSED:
        m_minimised = SDL_GetWindowFlags(m_window) & SDL_WINDOW_MINIMIZED;
        m_shown.forget();
        break;
    }
}

void WindowView::handleFinger(std::uint32_t event, Finger finger, Vec2 pixel) {
    const Vec2 place = Director::getInstance()->deviceScreenToGL(pixel);
    const double now = Clock::monotonicSeconds();
    if (event == SDL_FINGERDOWN) {
        // The newest press counts, whatever is still down: on a touch screen, the end of a finger may never be
        // reported once a mouse button has been pressed. But a mouse has one finger only, and what comes beside one
        // that slides is the side of the hand.
        const bool isBeside = m_finger && m_finger->device == finger.device && m_finger->id != finger.id;
        if (isBeside && (finger.device == SDL_MOUSE_TOUCHID || now < m_keepsScreenUntil))
            return;
        // The button that is about to be pressed has to find the whole text in the field.
        finishComposition();
        m_finger = finger;
        m_slideStart = place;
        m_keepsScreenUntil = 0;
        handleTouch(TouchPhase::Began, kTouchId, pixel);
    } else if (event == SDL_FINGERMOTION && finger == m_finger) {
        if ((place - m_slideStart).length() >= kSlide) {
            m_slideStart = place;
            m_keepsScreenUntil = now + kSlideKeepsScreenSeconds;
        }
        handleTouch(TouchPhase::Moved, kTouchId, pixel);
    } else if (event == SDL_FINGERUP && finger == m_finger) {
        m_finger.reset();
        handleTouch(TouchPhase::Ended, kTouchId, pixel);
    }
}

/// SDL 3 below SDL 2 reports no finger for the mouse on X11. Where one has come, it came first.
void WindowView::handleMouse(std::uint32_t fingerEvent, int x, int y) {
    const Vec2 point{static_cast<float>(x), static_cast<float>(y)};
    handleFinger(fingerEvent, {SDL_MOUSE_TOUCHID, kUnannounced}, point * pixelsPerPoint());
}

void WindowView::handleWheel(const SDL_MouseWheelEvent& event) {
    const Vec2 pointer{static_cast<float>(event.mouseX), static_cast<float>(event.mouseY)};
    const float notches = event.preciseX - event.preciseY;
    Wheel{Director::getInstance()->deviceScreenToGL(pointer * pixelsPerPoint()), notches * kWheelNotch}.dispatch();
}

} // namespace mirel2d
