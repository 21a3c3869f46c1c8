#pragma once

#include "mirel2d/base/Ref.h"
#include "text/CTextField.h"
#include "text/CTextFieldTTFExt.h"

#include <functional>
#include <string>

class CCZ4UILayer;

struct TextEntryOptions {
    std::string placeHolder = {};
    /// In characters, of which an emoji counts as two: that is the room it takes in a message.
    int limit = 20;
    mirel2d::TextHAlignment alignment = mirel2d::TextHAlignment::Left;
    /// A label of the screen that shows "12/40"; none when null.
    const char* counter = nullptr;
    /// What the entry's send or confirm button does. It runs a frame after Enter, with the text still in the entry.
    std::function<void()> onEnter = {};
    /// For chats, where one line follows the other.
    bool keepsKeyboardOnEnter = false;
    /// After whatever the player types, pastes or deletes.
    std::function<void()> onChange = {};
    /// For a screen that makes room for the keyboard. Not owned.
    CustomIMEDelegate* imeDelegate = nullptr;
    /// Null for a plain CTextField.
    CTextField* controller = nullptr;
};

/// The two halves of a text entry. An empty one, of a screen without the control, holds no text.
class TextEntry {
public:
    /// Lays an entry over a label of the screen, in that label's place, size and colour. It enters every scene
    /// empty.
    static TextEntry over(CCZ4UILayer* screen, const char* labelName, const TextEntryOptions& options);

    std::string text() const { return m_label ? m_label->getString() : std::string(); }
    /// Cut to the limit; the counter follows.
    void setText(std::string_view text);
    /// As a tap on the entry does, so that a player at a real keyboard can type at once.
    void openKeyboard();
    void closeKeyboard();

    CTextFieldTTFExt* label() const { return m_label; }
    CTextField* controller() const { return m_controller; }

private:
    mirel2d::RefPtr<CTextFieldTTFExt> m_label;
    mirel2d::RefPtr<CTextField> m_controller;
    std::function<void()> m_fitAndCount;
};
