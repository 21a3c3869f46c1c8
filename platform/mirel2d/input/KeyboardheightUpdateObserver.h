#pragma once

namespace mirel2d {

/// Hears every change of the soft keyboard's height, for as long as it lives.
class KeyboardheightUpdateObserver {
public:
    KeyboardheightUpdateObserver();
    virtual ~KeyboardheightUpdateObserver();
    KeyboardheightUpdateObserver(const KeyboardheightUpdateObserver&) = delete;
    KeyboardheightUpdateObserver& operator=(const KeyboardheightUpdateObserver&) = delete;

    /// In world units; 0 when the keyboard has gone.
    virtual void CallBack_UpdateKeyboardHeight(int height) = 0;
};

} // namespace mirel2d
