#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

#include <string>

namespace mirel2d {
class CCZ4Font;
class Node;
} // namespace mirel2d
class CTextFieldTTFExt;

/// Where an input box sends what is to be shown.
class TextInputBoxCallback {
public:
    virtual ~TextInputBoxCallback() = default;

    virtual void CallBack_UpdateString(Utf8View text) = 0;
    virtual void CallBack_UpdateCarat(bool caret) = 0;
    virtual void CallBack_SetTextColour(const mirel2d::Color4B& colour) = 0;
};

/// The unseen half of a send bar: it takes the typing, and has its callback show the text in black, or the place
/// holder in grey.
class TextInputBox : public mirel2d::Ref {
public:
    TextInputBox();
    ~TextInputBox() override;

    /// Adds the edit label and its controller to `parent`, over the template.
    void InitTextInputBox(int tag, mirel2d::Node* parent, const mirel2d::CCZ4Font* templateLabel, Utf8View fontFile,
                          Utf8View placeHolder);
    /// Not owned.
    void SetCallback(TextInputBoxCallback* callback) { m_callback = callback; }
    /// The controller lets half as many characters be typed.
    void UpdateInputLimit(int limit);

    std::string GetText() const;
    void SetText(Utf8View text);
    /// Opens or closes the keyboard.
    void SetTrackMode(bool open);
    void UpdatePlaceHolderState();

    /// Between these two the callback is refreshed in every frame.
    virtual void onEnter();
    virtual void onExit();

private:
    class BaseTextField;

    void UpdateCarat(float);

    mirel2d::RefPtr<CTextFieldTTFExt> m_label;
    mirel2d::RefPtr<BaseTextField> m_field;
    TextInputBoxCallback* m_callback = nullptr;
    bool m_placeHolderShown = false;
    std::string m_placeHolder;
};
