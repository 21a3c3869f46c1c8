#pragma once

#include "mirel2d/input/IMEDelegate.h"
#include "mirel2d/scene/Label.h"

#include <string>
#include <string_view>

namespace mirel2d {

class TextField;

/// Is asked before a text field changes or takes the keyboard. True refuses.
class TextFieldDelegate {
public:
    virtual ~TextFieldDelegate() = default;

    virtual bool onTextFieldAttachWithIME(TextField* /*sender*/) { return false; }
    virtual bool onTextFieldDetachWithIME(TextField* /*sender*/) { return false; }
    /// Enter is asked for by itself, as "\n", after the characters that came with it.
    virtual bool onTextFieldInsertText(TextField* /*sender*/, std::string_view /*text*/) { return false; }
    /// The whole new text, without a line feed.
    virtual bool onTextFieldSetText(TextField* /*sender*/, std::string_view /*text*/) { return false; }
    virtual bool onTextFieldDeleteBackward(TextField* /*sender*/, std::string_view /*deleted*/) { return false; }
};

/// A label that takes one line of typed text, and shows its place holder while it has none.
/// Enter closes the keyboard and is not kept, nor is anything after it.
class TextField : public Label, public IMEDelegate {
public:
    static constexpr int kNoLimit = -1;

    /// The text is centred in the height of the dimensions.
    bool initWithPlaceHolder(std::string_view placeHolder, Size dimensions, TextHAlignment alignment,
                             const std::string& fontFile, float fontSize);

    /// The input text, cut to the limit. The delegate is not asked.
    void setString(std::string_view text) override;
    const std::string& getString() const override { return m_inputText; }
    int getCharCount() const;
    /// Shows the input text or the place holder again, whatever `setDisplayedString` put there.
    virtual void updateContent();

    virtual void setPlaceHolder(std::string_view text);
    const std::string& getPlaceHolder() const { return m_placeHolder; }
    /// The colour of the place holder.
    virtual void setColorSpaceHolder(const Color4B& color) { m_placeHolderColor = color; }

    /// Not owned.
    void setDelegate(TextFieldDelegate* delegate) { m_delegate = delegate; }
    TextFieldDelegate* getDelegate() const { return m_delegate; }

    /// In characters; negative for none. Holds from the next change on.
    void setInputLimit(int characters) { m_inputLimit = characters; }
    int getInputLimit() const { return m_inputLimit; }

    /// Wishes to a soft keyboard; a desktop's keyboard has no use for them.
    struct KeyboardOptions {
        bool extraUI = false;    ///< An edit line of its own above the keys ...
        std::string extraUIText; ///< ... which starts with this text, or with the input text when it is empty.
    };
    KeyboardOptions& keyboardOptions() { return m_keyboardOptions; }

    bool canAttachWithIME() override;
    bool canDetachWithIME() override;
    void didAttachWithIME() override;
    void insertText(std::string_view text) override;
    void setText(std::string_view text) override;
    /// Takes away one whole character.
    void deleteBackward() override;
    std::string getContentText() override { return m_inputText; }
    /// Shows nothing of it in a field that is full.
    void setComposition(std::string_view text) override;
    const std::string& getComposition() const { return m_composition; }
    Rect getCaretBox() const override { return endOfText(); }

protected:
    Color4B getDisplayedTextColor() const override;
    /// The composition.
    std::array<size_t, 2> getUnderlined() const override;
    bool isEmpty() const { return m_inputText.empty() && m_composition.empty(); }

private:
    void pressEnter();

    std::string m_inputText;
    std::string m_composition;
    std::string m_placeHolder;
    Color4B m_placeHolderColor{127, 127, 127, 255};
    TextFieldDelegate* m_delegate = nullptr;
    int m_inputLimit = kNoLimit;
    KeyboardOptions m_keyboardOptions;
};

} // namespace mirel2d
