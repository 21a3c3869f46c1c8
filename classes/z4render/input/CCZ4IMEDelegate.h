#pragma once

#include "z4render/input/CCZ4TextFieldTTF.h"

#include <vector>

/// Holds the keyboard on behalf of whichever CCZ4TextFieldTTF is current, and hands it what is typed. It is never
/// part of a scene. While it holds the keyboard, the back key closes that and goes no further.
class CCZ4TextFieldTTF::CCZ4IMEDelegate : public mirel2d::TextField {
public:
    using Info = mirel2d::IMEKeyboardNotificationInfo;

    static CCZ4IMEDelegate* getInstance();

    // The fields that are in a scene. Each entry holds its field.

    void addCCZ4TextFieldTTF(CCZ4TextFieldTTF* field);
    /// Removes one entry. The keyboard does not outlast the field it is up for.
    void removeCCZ4TextFieldTTF(CCZ4TextFieldTTF* field);
    /// The one that took the keyboard last, or null.
    CCZ4TextFieldTTF* getCurrentTextFieldTTF() const;

    /// Makes a field current and opens the keyboard with its settings. When the keyboard is up for another field,
    /// it is closed first, and this one waits for `runAfterTextFieldTTF`.
    void attachWithIME(CCZ4TextFieldTTF* field);
    /// Closes the keyboard, whichever field it is up for.
    void detachWithIME(CCZ4TextFieldTTF* field);
    /// The same, unless the touch lies in a field.
    void detachWithIME(CCZ4TextFieldTTF* field, const mirel2d::Touch* touch, mirel2d::Event* event);
    using TextField::attachWithIME;
    using TextField::detachWithIME;
    bool getHaveAfterTextFieldTTF() const { return m_pending != nullptr; }
    void runAfterTextFieldTTF();

    /// Whether the keyboard is up and that field is the current one.
    bool getIsShowKeyboard(const CCZ4TextFieldTTF* field) const;
    /// In world units; 0 while it is hidden.
    float getKeyboardHeight() const { return m_keyboardHeight; }
    /// Converts the pixels last reported, or else those of the info, and stores the result.
    float calculateKeyboardHeight(const Info& info);
    /// A guess for a keyboard that reports no height: half the screen.
    static void makeFakeCCIMEKeyboardNotificationInfo(Info& info);

    // From the engine

    bool canAttachWithIME() override;
    bool canDetachWithIME() override;
    void didAttachWithIME() override;
    void didDetachWithIME() override;
    void insertText(std::string_view text) override;
    void setText(std::string_view text) override;
    void deleteBackward() override;
    std::string getContentText() override;
    void setComposition(std::string_view text) override;
    mirel2d::Rect getCaretBox() const override;
    void keyboardWillShow(Info& info) override;
    void keyboardWillHide(Info& info) override;
    void keyboardWillShowAndroid(float height) override;
    void keyboardWillHideAndroid(float height) override;

private:
    using HeldField = mirel2d::RefPtr<CCZ4TextFieldTTF>;

    bool isRegistered(const CCZ4TextFieldTTF* field) const;
    void openKeyboardFor(CCZ4TextFieldTTF& field);
    void endEditing();

    std::vector<HeldField> m_fields;
    CCZ4TextFieldTTF* m_pending = nullptr;
    mirel2d::RefPtr<mirel2d::KeyListener> m_backKeyListener;
    float m_keyboardPixels = 0;
    float m_keyboardHeight = 0;
    bool m_keyboardShown = false;
    /// The keyboard is shown for the current field, and not for a text field of another kind.
    bool m_editing = false;
};
