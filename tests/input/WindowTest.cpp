// Typing in a window, with the events in the order in which the input methods of a desktop bring them.

#include "InputTest.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/Wheel.h"
#include "mirel2d/scene/MenuItem.h"
#include "mirel2d/view/OffscreenView.h"
#include "mirel2d/view/WindowView.h"
#include "tests/support/LogCapture.h"
#include "ui/TextEntry.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL.h>

using namespace mirel2d;

namespace {

using Events = std::vector<SDL_Event>;

/// What an input method is composing; nothing once it has ended.
SDL_Event composing(const std::string& text) {
    // The short event has a fixed array for its text; the zeroed event supplies the terminating
    // null. A longer text goes into the extended event as a heap copy from SDL's own allocator,
    // which the receiver has to release with `SDL_free`.
    SDL_Event event{};
    event.type = SDL_TEXTEDITING;
    if (text.size() < sizeof event.edit.text) {
        text.copy(event.edit.text, text.size());
    } else {
        event.type = SDL_TEXTEDITING_EXT;
        event.editExt.text = SDL_strdup(text.c_str());
    }
    return event;
}

/// What an input method commits, or a key writes.
SDL_Event text(const std::string& text) {
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    // One byte is left for the terminating null. A text beyond that would be cut, possibly inside
    // a character, so keep those in the tests short.
    text.copy(event.text.text, sizeof event.text.text - 1);
    return event;
}

// No modifiers are set; a test that needs one sets it on the event it gets back.
SDL_Event key(SDL_Keycode code, Uint32 type = SDL_KEYDOWN) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.sym = code;
    return event;
}

SDL_Event window(SDL_WindowEventID what) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = static_cast<Uint8>(what);
    return event;
}

// SDL gives touches as fractions of the window, from 0 to 1, so the point goes from game
// coordinates to pixels and is then divided by the frame's size. `device` tells a real touch
// screen from touches that SDL derives from the mouse.
SDL_Event finger(Uint32 type, Vec2 point, SDL_FingerID id = 0, SDL_TouchID device = 0) {
    const Vec2 pixel = Director::getInstance()->glToDeviceScreen(point);
    const Size& frame = Director::getInstance()->getGLView()->getFrameSize();
    SDL_Event event{};
    event.type = type;
    event.tfinger.touchId = device;
    event.tfinger.fingerId = id;
    event.tfinger.x = pixel.x / frame.width;
    event.tfinger.y = pixel.y / frame.height;
    return event;
}

/// The left button's, or the pointer's.
SDL_Event mouse(Uint32 type, Vec2 point) {
    // Mouse events carry whole pixels, so a point can come back off by less than one. `which`
    // stays 0, which marks a real mouse and not one that SDL derives from a touch.
    const Vec2 pixel = Director::getInstance()->glToDeviceScreen(point);
    const int x = static_cast<int>(pixel.x), y = static_cast<int>(pixel.y);
    SDL_Event event{};
    if (type == SDL_MOUSEMOTION) {
        event.motion.x = x, event.motion.y = y;
    } else {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x, event.button.y = y;
    }
    event.type = type;
    return event;
}

// Makes SDL open its windows without a screen. SDL reads the variable when its video starts, so it
// must be set before there is a stage.
struct OffscreenDriver {
    OffscreenDriver() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        // A second display, which stays. Without any, the GL driver is unloaded, and what it kept counts as a leak.
        eglInitialize(eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr), nullptr, nullptr);
    }
    ~OffscreenDriver() { unsetenv("SDL_VIDEODRIVER"); }
};

// The order of the bases matters: the driver is constructed before the stage in `InputTest`, and
// outlives it.
class WindowTest : private OffscreenDriver, public InputTest {
protected:
    WindowTest() {
        // A desktop has no soft keyboard; this overrides the height that `InputTest` has set.
        stage.view().setSoftKeyboardHeight(0);
        openPopup("chat");
        // Sending empties the line itself, so text that arrives after Enter starts from nothing.
        const auto send = [this] {
            sent.push_back(line.text());
            line.setText("");
        };
        line =
            TextEntry::over(popup, "<text>line",
                            {.limit = 10, .counter = "<text>count", .onEnter = send, .keepsKeyboardOnEnter = true});
        to = TextEntry::over(popup, "<text>to", {});
        // Each test starts with `line` ready to type in.
        line.openKeyboard();
        settle();
    }

    /// All of them arrive within one frame.
    void happen(Events events) {
        // All are queued before the one step. How events are spread over frames is part of what is
        // tested, so two calls of this are not the same as one with both lists.
        for (SDL_Event& event : events)
            SDL_PushEvent(&event);
        stage.step();
    }
    void click(Stage::Spot spot) {
        happen({finger(SDL_FINGERDOWN, spot.point()), finger(SDL_FINGERUP, spot.point())});
    }
    std::string shown() const { return line.label()->getDisplayedString(); }

    TextEntry line;
    TextEntry to;
    Texts sent;
};

// A fixture of its own, so that only the tests that need text events are skipped; those with
// fingers, mouse and wheel still run.
class WindowTypingTest : public WindowTest {
protected:
    // Asks for the version of the library that is loaded, which may differ from that of the
    // headers. The check sits here because a skip in `SetUp` keeps the test's body from running.
    void SetUp() override {
        SDL_version version;
        SDL_GetVersion(&version);
        if (SDL_VERSIONNUM(version.major, version.minor, version.patch) >= SDL_VERSIONNUM(2, 32, 50))
            GTEST_SKIP() << "SDL 3 behind the interface of SDL 2 takes no text events from a program";
    }
};

// The key that ends a composition can write its own text before the input method commits. With "가"
// composed, a blank arrives first and "가" second, yet the line has to read "가 ". So a key's text
// has to wait while something is composed, but go straight in when nothing is.
TEST_F(WindowTypingTest, AKeyThatEndsACompositionComesAfterItsText) {
    const struct {
        const char* method;
        // Each inner list arrives in one frame.
        std::vector<Events> frames;
        std::string typed;
    } cases[] = {
        {"the key first, then the commit",
         {{composing("가")},
          {key(SDLK_SPACE), text(" "), text("가"), composing("")},
          {composing("나")},
          {key(SDLK_1), text("1"), text("나"), composing("")}},
         "가 나1"},
        {"the end before the commit",
         {{composing("가")}, {key(SDLK_SPACE), text(" "), composing(""), text("가"), composing("")}},
         "가 "},
        {"a letter that takes a consonant along",
         {{composing("셍")}, {key(SDLK_SPACE), text(" "), text("세"), composing("요"), text("요"), composing("")}},
         "세요 "},
        {"a whole syllable in one slow frame",
         {{key(SDLK_SPACE), text(" "), composing("ㄱ"), composing("가"), text("가"), composing("")}},
         "가 "},
        {"one syllable after the other", {{composing("간")}, {text("가"), composing("나")}, {composing("")}}, "가"},
        {"letters that are no word yet", {{composing("an")}, {key(SDLK_SPACE), text(" "), text("an")}}, "an "},
        {"a list of candidates", {{composing("ni hao")}, {text("你好"), composing("")}, {text("，")}}, "你好，"},
        {"nothing composed", {{key(SDLK_a), text("a"), key(SDLK_b), text("b"), key(SDLK_BACKSPACE)}}, "a"},
    };
    for (const auto& [method, frames, typed] : cases) {
        line.setText("");
        // In the row with "셍" the last consonant moves on to the next syllable: "세" is committed,
        // "요" is composed and committed, and the blank has to wait for both. In the row with "간"
        // the composed "나" ends without a commit and is dropped, which leaves "가".
        for (const Events& events : frames)
            happen(events);
        EXPECT_EQ(line.text(), typed) << method;
    }

    line.setText("");
    happen({composing("한")});
    // Enter is heard before the commit, but must not send an empty line; it has to wait for "한"
    // just as a blank does.
    happen({key(SDLK_RETURN), text("한"), composing("")});
    stage.step();
    EXPECT_EQ(sent, Texts{"한"}) << "Enter sends what it has ended";
}

TEST_F(WindowTypingTest, WhatIsTypedRightAfterEnterBeginsTheNextLine) {
    // All in one frame: the line has to be sent and emptied before "b" goes in, and the keyboard
    // has to stay open for it.
    happen({key(SDLK_a), text("a"), key(SDLK_RETURN), key(SDLK_b), text("b")});
    EXPECT_EQ(sent, Texts{"a"});
    EXPECT_EQ(line.text(), "b");
}

TEST_F(WindowTypingTest, PastedLinesBecomeOne) {
    stage.view().setClipboardText("a\r\n\tb\n\n");
    SDL_Event paste = key(SDLK_v);
    paste.key.keysym.mod = KMOD_LCTRL;
    happen({paste});
    // "\r\n" becomes one blank and the tab another, while the breaks at the end vanish. None of
    // them counts as Enter, so nothing is sent.
    EXPECT_EQ(line.text(), "a  b");
    EXPECT_EQ(sent, Texts{});
}

TEST_F(WindowTypingTest, WhatIsComposedIsShownAndNotYetCounted) {
    const auto counted = [this] { return popup->getControlAs<CCZ4Font>("<text>count")->getText(); };
    happen({text("hi ")});
    const Rect before = IMEDispatcher::getInstance()->getCaretBox();
    // 14 characters of three bytes each, 42 in all, so this goes through the extended event. The
    // caret has to move along behind them, while text and counter still know only the three of "hi
    // ".
    happen({composing("にほんごでかくぶんしょうです")}); // longer than an event has room for
    EXPECT_TRUE(shown().starts_with("hi にほんごでかくぶんしょうです")) << shown();
    EXPECT_GT(IMEDispatcher::getInstance()->getCaretBox().minX(), before.maxX() + 100);
    EXPECT_EQ(line.text(), "hi ");
    EXPECT_EQ(counted(), "3/10");

    // 3 + 7 characters fill the line to its limit of 10. After that a composition is not even
    // shown, and its commit is ignored.
    happen({text("日本語で書く文"), composing("")});
    EXPECT_EQ(line.text(), "hi 日本語で書く文");
    EXPECT_EQ(counted(), "10/10");
    happen({composing("더")});
    EXPECT_EQ(shown().find("더"), std::string::npos) << "a full field takes no more";
    happen({text("더"), composing("")});
    EXPECT_EQ(line.text(), "hi 日本語で書く文");
}

// When typing ends, composed letters become text at once. The input method does not know that and
// commits them once more, which must not add them again, neither to the old field nor to the new
// one.
TEST_F(WindowTypingTest, WhateverEndsTypingTakesTheCompositionAlongOnce) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a click on a button", [&] { click("<btn>send"); }},
        {"a click on another field", [&] { click(to.label()); }},
        {"another window", [&] { happen({window(SDL_WINDOWEVENT_FOCUS_LOST)}); }},
        {"the game itself", [&] { line.closeKeyboard(); }},
    };
    for (const auto& [way, end] : ways) {
        line.setText("");
        line.openKeyboard();
        stage.step();
        // "한" is committed and "글" still composed when typing ends.
        happen({composing("한"), text("한"), composing("글")});
        end();
        EXPECT_EQ(line.text(), "한글") << way;
        // An open field gives the late commit somewhere to go, so a doubled "글" would show.
        to.openKeyboard();
        happen({composing(""), text("글"), composing("")}); // the input method's own end
        EXPECT_EQ(line.text() + to.text(), "한글") << way;
        // Only the one late commit may be swallowed. The same letter composed afresh is real
        // input, or players would lose letters that they type twice.
        happen({composing("글")});
        happen({text("글"), composing("")});
        EXPECT_EQ(to.text(), "글") << way << ", and the same again on purpose";
        to.setText("");
        settle();
    }
}

// Losing the focus or being minimised has to cancel a press, as its release may never arrive. The
// button lets go without a command, and the next click must work at once.
TEST_F(WindowTest, APressWhoseEndIsNeverHeardCostsNoClick) {
    auto& button = dynamic_cast<MenuItem&>(*stage.find("<btn>send"));
    const Vec2 place = Stage::boundsOf(&button).center();
    const struct {
        const char* what;
        Events events;
    } cases[] = {
        {"a release outside the window", {window(SDL_WINDOWEVENT_FOCUS_LOST)}},
        {"a window that is minimised", {window(SDL_WINDOWEVENT_MINIMIZED), window(SDL_WINDOWEVENT_FOCUS_LOST)}},
        {"a mouse button while a finger is on the screen", {}},
    };
    for (const auto& [what, events] : cases) {
        // Finger 7 is a different finger from the 0 that `click` uses, so the click is a second
        // touch as long as this one is down.
        happen({finger(SDL_FINGERDOWN, place, 7)});
        happen(events);
        EXPECT_EQ(button.isSelected(), events.empty()) << what;
        // The late end of a cancelled press must not trigger the button. The last row skips this,
        // so its finger stays down during the click; a row added after it would start with that
        // finger still there.
        if (!events.empty())
            happen({finger(SDL_FINGERMOTION, place, 7), finger(SDL_FINGERUP, place, 7)});
        EXPECT_EQ(commands, Texts{}) << what;
        click("<btn>send");
        // Reads the commands and empties them for the next row.
        EXPECT_EQ(std::exchange(commands, {}), Texts{"<btn>send"}) << what;
        settle();
    }
}

// While one finger slides, a second touch is taken for a palm and ignored. Moving by 50 counts as
// sliding and by 30 does not; after 2.5 seconds of rest the block still holds, after 3.1 it is
// over. A mouse is never blocked.
TEST_F(WindowTest, BesideAFingerThatSlidesOnlyAMousePresses) {
    auto& button = dynamic_cast<MenuItem&>(*stage.find("<btn>send"));
    const Vec2 place = Stage::boundsOf(&button).center();
    const auto touch = [&](Uint32 type, SDL_TouchID device) { return finger(type, place, 0, device); };
    const Events tap{touch(SDL_FINGERDOWN, 0), touch(SDL_FINGERUP, 0)};
    // SDL can report one click of a mouse twice, as a touch from its mouse device and as a button
    // event. Together they must give one command, and so must the button events alone.
    const Events announced{touch(SDL_FINGERDOWN, SDL_MOUSE_TOUCHID), mouse(SDL_MOUSEBUTTONDOWN, place),
                           touch(SDL_FINGERUP, SDL_MOUSE_TOUCHID), mouse(SDL_MOUSEBUTTONUP, place)};
    const Events unannounced{mouse(SDL_MOUSEBUTTONDOWN, place), mouse(SDL_MOUSEBUTTONUP, place)};
    const struct {
        const char* what;
        float slidBy;
        double restedFor;
        Events press;
        Texts heard;
    } cases[] = {
        {"a palm", 50, 0, tap, {}},
        {"a palm while the finger rests", 50, 2.5, tap, {}},
        {"a finger beside a palm that has shifted", 30, 0, tap, {"<btn>send"}},
        {"a finger after one whose end was never heard", 50, 3.1, tap, {"<btn>send"}},
        {"a mouse", 50, 0, announced, {"<btn>send"}},
        {"a mouse without a finger", 50, 0, unannounced, {"<btn>send"}},
    };
    for (const auto& [what, slidBy, restedFor, press, heard] : cases) {
        const Vec2 end = kBesideEverything + Vec2{0, slidBy};
        happen({finger(SDL_FINGERDOWN, kBesideEverything, 7), finger(SDL_FINGERMOTION, end, 7)});
        stage.runFor(restedFor, 0.1);
        happen(press);
        EXPECT_EQ(std::exchange(commands, {}), heard) << what;
        // Lifted only after the commands were read; a command that this caused would show up in
        // the next row.
        happen({finger(SDL_FINGERUP, end, 7)});
        settle();
    }

    happen({mouse(SDL_MOUSEBUTTONDOWN, place)});
    EXPECT_TRUE(button.isSelected());
    happen({mouse(SDL_MOUSEMOTION, kBesideEverything)});
    EXPECT_FALSE(button.isSelected()) << "a mouse without a finger is followed, too";
}

TEST_F(WindowTest, TheWheelTurnsWhereThePointerIsUnlessAFingerIsDown) {
    std::vector<Wheel> turns;
    Wheel::listen(popup, [&](const Wheel& turn) {
        turns.push_back(turn);
        return true;
    });
    SDL_Event turn{};
    turn.type = SDL_MOUSEWHEEL;
    const Vec2 pixel = Director::getInstance()->glToDeviceScreen(kMiddle);
    turn.wheel.mouseX = static_cast<int>(pixel.x);
    turn.wheel.mouseY = static_cast<int>(pixel.y);
    turn.wheel.preciseX = 0.25f;
    turn.wheel.preciseY = -1.25f;
    // The finger goes down between two equal turns of the wheel in the same frame, so only the
    // first may be heard.
    happen({turn, finger(SDL_FINGERDOWN, kBesideEverything), turn});
    // Stops here if there is none, as the next lines read the first.
    ASSERT_EQ(turns.size(), 1u);
    EXPECT_LT((turns[0].location - kMiddle).length(), 1);
    // SDL counts a turn towards the user as negative; the distance comes out positive.
    EXPECT_EQ(turns[0].distance, 96) << "towards the end";
}

TEST_F(WindowTest, TheGameGivesItsWindowAnotherSize) {
    // One and a half times 480 by 880, so the shape of the screen stays the same and only its size
    // in pixels changes.
    stage.resize(720, 1320);
    EXPECT_EQ(Director::getInstance()->getDeviceScreenSize(), (Size{720, 1320}));
}

TEST_F(WindowTest, WhatCannotBeOpenedSaysWhy) {
    const LogCapture log;
    // More stencil bits than a pixel format offers, so both ways of opening have to fail: with a
    // false result and one line in the log each, and without an exception.
    GLView::setGLContextAttrs({.stencilBits = 99});
    EXPECT_FALSE(WindowView::create("second", 300, 300));
    EXPECT_FALSE(OffscreenView::create(300, 300));
    // The attributes are shared by every view, so they have to be put back for those that later
    // tests open. The checks above do not stop the test, so this line is reached even when they
    // fail.
    GLView::setGLContextAttrs({});
    EXPECT_EQ(log.count("no window: opening the window failed"), 1);
    EXPECT_EQ(log.count("no offscreen surface: choosing a pixel format failed"), 1);
}

} // namespace
