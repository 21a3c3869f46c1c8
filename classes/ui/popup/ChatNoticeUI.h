#pragma once

#include "ui/popup/CCZ4ResizablePopupEx.h"

/// A bubble that grows with one line of text, and can count unread messages. It hides while it has no text.
class ChatNoticeUI : public CCZ4ResizablePopupEx {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static ChatNoticeUI* simpleUI(const char* file, const char* multiScene);

    /// A text that is too wide ends in three dots.
    void resizeWithText(Utf8View text, Utf8View title = "");
    void IncreaseCount();
    void ClearCount();

    /// A text control that is a script track shows its script as it stands.
    mirel2d::Node* createDefaultControl(ControlProperty* property) override;

private:
    int m_count = 0;
};
