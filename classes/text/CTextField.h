#pragma once

#include "mirel2d/input/TextField.h"
#include "text/KeyboardNotificationLayer.h"

#include <functional>
#include <string>

class CustomIMEDelegate;

/// Puts a text back into the device's edit box.
void JRefreshImeFocus(Utf8View text);

/// The invisible half of a text entry: it opens and closes the keyboard for a CTextFieldTTFExt and keeps its text
/// within a limit. The two are tied like this, and added to one parent:
///
///     field->setTrackNode(label);
///     field->UpdateInputLimit(40);
///     label->setDelegate(field);
///     label->setInputLimit(40);
class CTextField : public KeyboardNotificationLayer, public mirel2d::TextFieldDelegate {
public:
    using Callback = std::function<void()>;

    ~CTextField() override;

    /// Null is ignored.
    void setTrackNode(Node* node) override;
    /// Shows or hides the tracked node with it.
    void setIsEnabled(bool enabled);

    // The tracked label's texts; null without one.

    const char* getContext() const;
    /// Replaces the label's text.
    void setTitle(Utf8View text);
    const char* getChattingMessage() const;
    void clearChattingMessage();

    /// Allows that many characters; 10 at first.
    void UpdateInputLimit(int characters) { m_inputLimit = kLimitPerCharacter * characters; }
    /// Twice the number of characters allowed.
    virtual int getInputLimit() const { return m_inputLimit; }
    virtual void setInputLimit(int limit) { m_inputLimit = limit; }

    /// Not owned.
    virtual CustomIMEDelegate* getCustomIMEDelegate() const { return m_customIMEDelegate; }
    virtual void setCustomIMEDelegate(CustomIMEDelegate* delegate) { m_customIMEDelegate = delegate; }
    /// Runs a frame after the keyboard closes.
    void setAddMacroCallback(Callback callback) { m_onAddMacro = std::move(callback); }
    /// Runs a frame after text was typed or pasted.
    void setRefreshButton(Callback callback) { m_onRefreshButton = std::move(callback); }
    /// A mark for the field's owner.
    virtual bool getIsOutTouch() const { return m_outTouch; }
    virtual void setIsOutTouch(bool outTouch) { m_outTouch = outTouch; }

    /// Controllers have none; not the text of `setTitle`.
    std::string title() override { return {}; }
    /// Inside opens the keyboard if it is closed; anything else closes it.
    void onClickTrackMode(bool inside) override;
    void onEnter() override;
    void onExit() override;
    /// While the keyboard is up, the back key closes it and goes no further.
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

    // A change that goes beyond the limit is refused, and the label gets as much of it as fits.

    bool onTextFieldInsertText(mirel2d::TextField* sender, std::string_view text) override;
    bool onTextFieldSetText(mirel2d::TextField* sender, std::string_view text) override;
    bool onTextFieldAttachWithIME(mirel2d::TextField* sender) override;
    bool onTextFieldDetachWithIME(mirel2d::TextField* sender) override;

    void insertText(std::string_view) override { placeFollowNode(); }
    void deleteBackward() override { placeFollowNode(); }

private:
    static constexpr int kLimitPerCharacter = 2;

    void openKeyboard(CTextFieldTTFExt& label);
    void closeKeyboard(CTextFieldTTFExt& label);
    bool refusesLine(mirel2d::TextField& sender, std::string line);
    void placeFollowNode();
    void callSoon(const Callback& callback);

    bool m_isEnabled = true;
    bool m_outTouch = false;
    int m_inputLimit = 20;
    CustomIMEDelegate* m_customIMEDelegate = nullptr;
    Callback m_onAddMacro;
    Callback m_onRefreshButton;
};

/// The controller of the entries that take a nickname.
class NickTextFieldLayer : public CTextField {};
