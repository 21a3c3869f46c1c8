/*
 * Sets up the clipped view and the unseen box over the same template, and makes this object the
 * link between them.
 */
#include "ui/edit/EditTextBase.h"

void EditTextBase::Initialize(mirel2d::CCZ4Font* templateLabel, mirel2d::Node* parent, Utf8View placeHolder) {
    constexpr int kInputLimit = 40;
    m_textView->InitClippingTextView(templateLabel, GetTextViewClippingTarget(),
                                     GetTextViewClippingTargetFontUIName());
    // Only after the view's init, which creates the layer that takes the priority.
    m_textView->SetUITouchPriority(GetUITouchPriority());
    m_inputBox->InitTextInputBox(GetTextInputBoxTag(), parent, templateLabel, GetFontName(), placeHolder);
    m_inputBox->SetCallback(this);
    UpdateInputLimit(kInputLimit);
}
