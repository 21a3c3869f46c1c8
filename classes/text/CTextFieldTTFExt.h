#pragma once

#include "mirel2d/input/TextField.h"
#include "z4/text/TextView.h"

#include <functional>
#include <string>

/// The visible half of a text entry: a label that is typed into, with a blinking caret. A CTextField laid over it
/// opens and closes the keyboard. It takes 20 characters until told otherwise, and enters every scene empty.
/// Of a text that is too long for its dimensions it shows the end, where the typing goes on.
class CTextFieldTTFExt : public mirel2d::TextField {
public:
    using Callback = std::function<void()>;

    /// Null when the font cannot be loaded.
    static CTextFieldTTFExt* textFieldWithPlaceHolder(Utf8View placeHolder, mirel2d::Size dimensions,
                                                      mirel2d::TextHAlignment alignment, Utf8View fontFile,
                                                      float fontSize);
    static CTextFieldTTFExt* textFieldWithPlaceHolder(Utf8View placeHolder, Utf8View fontFile, float fontSize);
    CTextFieldTTFExt();

    /// The last text sent with Enter.
    const std::string& getChattingMessage() const { return m_chattingMessage; }
    void setChattingMessage(std::string message) { m_chattingMessage = std::move(message); }
    /// Runs a frame after Enter, or before what is typed until then. With one set, Enter empties the label: the
    /// text is in the chatting message.
    void setSendChatCallback(Callback callback) { m_onSendChat = std::move(callback); }
    /// Enter then leaves the text in the label, for a screen that may refuse it.
    void setKeepsTextOnSend(bool keep) { m_keepsTextOnSend = keep; }
    /// Runs after whatever the player types, pastes or deletes. It may destroy the label.
    void setOnInputCallback(Callback callback) { m_onInput = std::move(callback); }
    /// Whether Enter also closes the keyboard; true again once the label has left the scene.
    void setDetachOnSend(bool detach) { m_detachOnSend = detach; }

    /// The keyboard is up for this label.
    virtual bool getIsActive() const { return m_active; }
    virtual void setIsActive(bool active);
    /// The controller has accepted a tap on it.
    virtual bool getbClicked() const { return m_clicked; }
    virtual void setbClicked(bool clicked) { m_clicked = clicked; }
    /// The place holder it was made with, which comes back when the keyboard goes.
    const std::string& getSavedPlaceHolder() const { return m_savedPlaceHolder; }

    void updateTicker(float dt);

    void onEnter() override;
    /// Closes the keyboard if it is up for this label.
    void onExit() override;
    void updateContent() override;
    void setString(std::string_view text) override;
    void insertText(std::string_view text) override;
    void setText(std::string_view text) override;
    void deleteBackward() override;

private:
    void restartBlink();
    void finishInput();
    void send();
    void finishSending();

    bool m_active = false;
    bool m_clicked = false;
    std::string m_chattingMessage;
    std::string m_savedPlaceHolder;
    bool m_caretShown = false;
    bool m_skipTick = false;
    bool m_detachOnSend = true;
    bool m_keepsTextOnSend = false;
    Callback m_onSendChat;
    Callback m_toSend;
    Callback m_onInput;
};
