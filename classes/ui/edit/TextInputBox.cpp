/*
 * Takes typing in a transparent label and sends the text to be shown, with its colour, to a
 * callback. The controller field reports the keyboard's coming and going, which decides between
 * place holder and typed text. Between onEnter and onExit a scheduled call in each frame has the
 * callback refresh what it shows.
 */
#include "ui/edit/TextInputBox.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "text/CTextField.h"
#include "text/CTextFieldTTFExt.h"
#include "z4render/label/CCZ4Font.h"

using namespace mirel2d;

namespace {

constexpr Color4B kTypedColour{0, 0, 0, 255};
constexpr Color4B kPlaceHolderColour{126, 124, 121, 255};
constexpr int kFieldZOrder = 2;

} // namespace

/// Tells its box when the keyboard comes and goes. It belongs to the screen, and may outlive the box.
class TextInputBox::BaseTextField : public CTextField {
public:
    TextInputBox* box = nullptr;

    void keyboardWillShow(IMEKeyboardNotificationInfo& info) override {
        // The base handles the event first, so that the box looks at the state it leaves behind.
        CTextField::keyboardWillShow(info);
        tellBox();
    }
    void keyboardWillHide(IMEKeyboardNotificationInfo& info) override {
        CTextField::keyboardWillHide(info);
        tellBox();
    }

private:
    void tellBox() const {
        if (box)
            box->UpdatePlaceHolderState();
    }
};

TextInputBox::TextInputBox() : m_field(makeRef<BaseTextField>()) {
    m_field->box = this;
}

TextInputBox::~TextInputBox() {
    // The parent also holds the field, so a later keyboard event could otherwise reach a box that
    // is gone.
    m_field->box = nullptr;
    // Covers a box destroyed without onExit, whose update would still be scheduled.
    scheduler().unscheduleAllForTarget(this);
}

void TextInputBox::InitTextInputBox(int tag, Node* parent, const CCZ4Font* templateLabel, Utf8View fontFile,
                                    Utf8View placeHolder) {
    m_placeHolder = placeHolder;
    // The label gets no place holder of its own, since it is unseen; the box keeps the text and
    // sends it through the callback.
    m_label = CTextFieldTTFExt::textFieldWithPlaceHolder("", templateLabel->getContentSize(), TextHAlignment::Left,
                                                         fontFile, templateLabel->getFontSize());
    // Without a label the field is not added either, GetText gives an empty string and the
    // callback hears nothing.
    if (!m_label)
        return;
    m_label->setDelegate(m_field);
    m_label->setPosition(templateLabel->getPosition());
    m_label->setOpacity(0); // unseen, and still touched
    m_field->setTrackNode(m_label);
    m_field->setPosition(templateLabel->getPosition());
    m_field->setContentSize(templateLabel->getContentSize());
    parent->addChild(m_label);
    parent->addChild(m_field, kFieldZOrder, tag);
}

void TextInputBox::UpdateInputLimit(int limit) {
    m_field->setInputLimit(limit);
    // Before InitTextInputBox there is no label, and only the field takes the limit.
    if (m_label)
        m_label->setInputLimit(limit);
}

std::string TextInputBox::GetText() const {
    return m_label ? m_label->getString() : std::string();
}

void TextInputBox::SetText(Utf8View text) {
    m_field->setTitle(text);
    UpdatePlaceHolderState();
}

void TextInputBox::SetTrackMode(bool open) {
    m_field->onClickTrackMode(open);
}

void TextInputBox::UpdatePlaceHolderState() {
    if (!m_callback || !m_label)
        return;
    // An empty box shows its place holder only while inactive; once it is active, the callback
    // gets an empty text in the typed colour.
    m_placeHolderShown = !m_label->getIsActive() && m_label->getString().empty();
    m_callback->CallBack_SetTextColour(m_placeHolderShown ? kPlaceHolderColour : kTypedColour);
    m_callback->CallBack_UpdateString(m_placeHolderShown ? m_placeHolder : m_label->getString());
}

void TextInputBox::UpdateCarat(float) {
    // EditTextBase answers this by showing GetText() again, which is how typed characters reach
    // the view. While the place holder is shown that text is empty and would wipe it out, so the
    // call is skipped.
    if (m_callback && !m_placeHolderShown)
        m_callback->CallBack_UpdateCarat(false);
}

void TextInputBox::onEnter() {
    scheduler().schedule(this, &TextInputBox::UpdateCarat);
    UpdatePlaceHolderState();
}

void TextInputBox::onExit() {
    scheduler().unscheduleAllForTarget(this);
    SetTrackMode(false);
    // Comes after closing the keyboard, because the place holder depends on whether the label is
    // still active.
    UpdatePlaceHolderState();
}
