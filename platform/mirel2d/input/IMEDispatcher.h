#pragma once

#include "mirel2d/base/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

namespace mirel2d {

class IMEDelegate;
class KeyboardheightUpdateObserver;

/// Stands between the keyboard and the IMEDelegates. The keyboard is open while one is attached;
/// all of them hear of its opening and closing in the next frame, with the height of the
/// view's soft keyboard.
class IMEDispatcher {
public:
    static IMEDispatcher* getInstance();

    bool attach(IMEDelegate* delegate);
    bool detach(IMEDelegate* delegate);
    /// Detaches whoever is attached, unless it refuses.
    void closeKeyboard();
    IMEDelegate* getAttachedDelegate() const { return m_attached; }
    bool isKeyboardOpen() const { return m_attached != nullptr; }

    // From the view to the attached delegate; nothing happens without one.

    void dispatchInsertText(std::string_view text);
    void dispatchSetText(std::string_view text);
    void dispatchDeleteBackward();
    void dispatchComposition(std::string_view text);

    /// Where the attached delegate's caret is, in the world.
    Rect getCaretBox() const;

    /// Tells the height observers when the keyboard covers more or less of the world than they last heard.
    void reportKeyboardHeight();

    /// The edit line that a soft keyboard shows above its keys: its text and its two buttons.
    struct EditLine {
        std::string text;
        std::string confirmLabel;
        std::string cancelLabel;
    };
    void setEditLineText(std::string_view text) { m_editLine.text = text; }
    void setEditLineButtons(std::string_view confirm, std::string_view cancel);
    const EditLine& getEditLine() const { return m_editLine; }

    /// Closes the keyboard without telling anyone and forgets its edit line.
    void reset();

private:
    friend class IMEDelegate;
    friend class KeyboardheightUpdateObserver;

    void add(IMEDelegate* delegate);
    void remove(IMEDelegate* delegate);
    void finishComposition();
    void switchKeyboard(bool open);
    void announce(bool open);

    std::vector<IMEDelegate*> m_delegates;
    IMEDelegate* m_attached = nullptr;
    std::vector<KeyboardheightUpdateObserver*> m_heightObservers;
    int m_reportedHeight = 0;
    EditLine m_editLine;
};

} // namespace mirel2d
