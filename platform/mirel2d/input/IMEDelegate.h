#pragma once

#include "mirel2d/base/Geometry.h"

#include <string>
#include <string_view>

namespace mirel2d {

/// The keyboard's rectangle before and after it moves, in device pixels.
struct IMEKeyboardNotificationInfo {
    Rect begin;
    Rect end;
};

/// Something that can take typed text, one at a time, and hears the keyboard come and go.
/// It is known to the IMEDispatcher for as long as it lives. All texts are UTF-8.
class IMEDelegate {
public:
    IMEDelegate();
    virtual ~IMEDelegate();
    IMEDelegate(const IMEDelegate&) = delete;
    IMEDelegate& operator=(const IMEDelegate&) = delete;

    /// Opens the keyboard for this delegate; false when it or the attached one refuses.
    virtual bool attachWithIME();
    /// Closes the keyboard; false when this delegate is not attached or refuses.
    virtual bool detachWithIME();
    bool isAttachedWithIME() const;

    virtual bool canAttachWithIME() { return true; }
    virtual bool canDetachWithIME() { return true; }
    virtual void didAttachWithIME() {}
    virtual void didDetachWithIME() {}

    // For the attached delegate. Enter arrives as a text that ends in "\n".

    virtual void insertText(std::string_view /*text*/) {}
    /// The whole text is replaced.
    virtual void setText(std::string_view /*text*/) {}
    virtual void deleteBackward() {}
    virtual std::string getContentText() { return {}; }
    /// What an input method is composing. It is shown at the caret, and not yet part of the text.
    virtual void setComposition(std::string_view /*text*/) {}
    /// In the world, as high as the line that is typed.
    virtual Rect getCaretBox() const { return {}; }

    // For every delegate, once for each opening and closing; a change of the attached delegate counts
    // as an opening. The dispatcher calls only the forms with a height in device pixels, which by default call the
    // forms with an info.

    virtual void keyboardWillShowAndroid(float height);
    virtual void keyboardWillHideAndroid(float height);
    virtual void keyboardWillShow(IMEKeyboardNotificationInfo& /*info*/) {}
    virtual void keyboardWillHide(IMEKeyboardNotificationInfo& /*info*/) {}
};

} // namespace mirel2d
