#pragma once

#include "ui/edit/ClippingTextView.h"
#include "ui/edit/TextInputBox.h"

/// The base of a send bar whose text is typed into an unseen box and shown in a clipped view. A subclass answers
/// the questions below and calls `Initialize`; its screen passes `onEnter` and `onExit` on.
class EditTextBase : public mirel2d::Ref, public TextInputBoxCallback {
public:
    ~EditTextBase() override { m_inputBox->SetCallback(nullptr); }

    /// Twenty characters can be typed.
    void Initialize(mirel2d::CCZ4Font* templateLabel, mirel2d::Node* parent, Utf8View placeHolder);
    void UpdateInputLimit(int limit) { m_inputBox->UpdateInputLimit(limit); }
    std::string GetText() const { return m_inputBox->GetText(); }
    void SetText(Utf8View text) { m_inputBox->SetText(text); }
    void SetTrackMode(bool open) { m_inputBox->SetTrackMode(open); }
    virtual void onEnter() { m_inputBox->onEnter(); }
    virtual void onExit() { m_inputBox->onExit(); }

    void CallBack_UpdateString(Utf8View text) override { m_textView->SetText(text, false); }
    void CallBack_UpdateCarat(bool caret) override { m_textView->SetText(GetText(), caret); }
    void CallBack_SetTextColour(const mirel2d::Color4B& colour) override { m_textView->SetTextColour(colour); }

protected:
    virtual const char* GetFontName() const = 0;
    virtual int GetUITouchPriority() const = 0;
    /// A layer that is in no scene yet, and the name of its label that shows the text.
    virtual CCZ4UILayerEx* GetTextViewClippingTarget() const = 0;
    virtual const char* GetTextViewClippingTargetFontUIName() const = 0;
    virtual int GetTextInputBoxTag() const = 0;

private:
    mirel2d::RefPtr<ClippingTextView> m_textView = mirel2d::makeRef<ClippingTextView>();
    mirel2d::RefPtr<TextInputBox> m_inputBox = mirel2d::makeRef<TextInputBox>();
};
