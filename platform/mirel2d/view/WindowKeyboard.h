#pragma once

#include <functional>
#include <string>
#include <vector>

struct SDL_KeyboardEvent;
union SDL_Event;

namespace mirel2d {

class GLView;

/// The keys of a window and the desktop's input method. While that composes a text, the keys are its own. Those
/// that it hands back, and what it commits, reach the view in the order in which they were typed.
class WindowKeyboard {
public:
    explicit WindowKeyboard(GLView& view) : m_view(view) {}

    /// Opens or closes text entry.
    void setOpen(bool open);
    /// Takes the events of keys and texts.
    void handle(const SDL_Event& event);
    /// Call it when all events that have arrived are handled.
    void endOfEvents();
    /// Makes what is being composed part of the text, as it stands.
    void finishComposition();

private:
    void compose(const char* text);
    void takeText(const char* text, bool afterKey);
    void takeKey(const SDL_KeyboardEvent& event);
    void releaseKeys();

    GLView& m_view;
    std::string m_composition;
    /// What has been made part of the text here, and the input method may yet commit.
    std::string m_finished;
    /// What keys do that have to wait, in their order.
    std::vector<std::function<void()>> m_heldKeys;
    /// What a key writes comes right after its press. Every other text is the input method's.
    bool m_keyWrites = false;
};

} // namespace mirel2d
