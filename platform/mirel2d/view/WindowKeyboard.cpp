#include "mirel2d/view/WindowKeyboard.h"

#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/view/GLView.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace mirel2d {
namespace {

/// Text fields hold one line, and a line feed in them would act as the enter key.
std::string asOneLine(std::string text) {
    std::erase(text, '\r');
    while (text.ends_with('\n'))
        text.pop_back();
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}

bool writes(const SDL_Keysym& key) {
    const bool isCharacter = key.sym >= SDLK_SPACE && key.sym != SDLK_DELETE && !(key.sym & SDLK_SCANCODE_MASK);
    const bool isOnKeypad = key.sym >= SDLK_KP_DIVIDE && key.sym <= SDLK_KP_PERIOD && key.sym != SDLK_KP_ENTER;
    return (isCharacter || isOnKeypad) && !(key.mod & KMOD_CTRL);
}

} // namespace

void WindowKeyboard::setOpen(bool open) {
    m_composition.clear();
    if (open)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

void WindowKeyboard::handle(const SDL_Event& event) {
    const bool afterKey = std::exchange(m_keyWrites, event.type == SDL_KEYDOWN && writes(event.key.keysym));
    switch (event.type) {
    case SDL_TEXTEDITING:
        compose(event.edit.text);
        break;
    case SDL_TEXTEDITING_EXT:
        compose(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    case SDL_TEXTINPUT:
        takeText(event.text.text, afterKey);
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        // The keys of a frame are reported before all that the input method says about them. So a key that it hands
        // back, having ended the composition, has to wait for the text that this commits.
        m_heldKeys.push_back([this, key = event.key] { takeKey(key); });
        if (m_composition.empty() && !SDL_HasEvent(SDL_TEXTEDITING))
            releaseKeys();
        break;
    }
}

void WindowKeyboard::endOfEvents() {
    releaseKeys();
}

void WindowKeyboard::compose(const char* text) {
    m_composition = text;
    if (!m_composition.empty())
        m_finished.clear();
    IMEDispatcher::getInstance()->dispatchComposition(m_composition);
}

void WindowKeyboard::takeText(const char* text, bool afterKey) {
    // A long text is committed in pieces.
    if (m_finished.find(text) != std::string::npos)
        return;
    if (afterKey && !m_heldKeys.empty())
        m_heldKeys.push_back([this, typed = std::string(text)] { m_view.handleText(typed); });
    else
        m_view.handleText(text);
}

void WindowKeyboard::finishComposition() {
    if (const std::string text = std::exchange(m_composition, {}); !text.empty()) {
        m_finished = text;
        IMEDispatcher::getInstance()->dispatchComposition("");
        m_view.handleText(text);
        // This makes the input method forget it too; some commit it first.
        SDL_StopTextInput();
        if (m_view.isIMEKeyboardOpen())
            SDL_StartTextInput();
    }
    releaseKeys();
}

void WindowKeyboard::releaseKeys() {
    for (const auto& act : std::exchange(m_heldKeys, {}))
        act();
}

void WindowKeyboard::takeKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode key = event.keysym.sym;
    if (event.type == SDL_KEYUP) {
        if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
            m_view.handleBackKey();
        return;
    }
    // The commit of a text that was finished on closing waits until the keyboard is open again.
    if (m_view.isIMEKeyboardOpen())
        m_finished.clear();
    const bool paste = (key == SDLK_v && (event.keysym.mod & KMOD_CTRL)) ||
                       (key == SDLK_INSERT && (event.keysym.mod & KMOD_SHIFT));
    if (key == SDLK_BACKSPACE)
        m_view.handleDeleteBackward();
    else if ((key == SDLK_RETURN || key == SDLK_KP_ENTER) && !event.repeat)
        m_view.handleText("\n");
    else if (const std::string text = paste ? asOneLine(m_view.getClipboardText()) : ""; !text.empty())
        m_view.handleText(text);
}

} // namespace mirel2d
