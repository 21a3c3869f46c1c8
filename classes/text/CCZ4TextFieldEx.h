#pragma once

#include "z4/text/TextView.h"
#include "z4render/input/CCZ4TextFieldTTF.h"

#include <cstdint>
#include <functional>
#include <string>

/// The "<input>" control of a screen: a framework text field with a styled label, which tells its screen the text.
class CCZ4TextFieldEx : public CCZ4TextFieldTTF, public CCZ4CustomIMEDelegate {
public:
    using TextCallback = std::function<void(std::string text)>;

    /// What is put where when the keyboard comes. The free space is that between the keyboard and the window's top.
    enum class MoveMode : std::int32_t {
        Default, ///< As ParentOnKeyboard.
        ParentAtTop,
        ParentInFreeSpace,
        ParentOnKeyboard,
        FieldAtTop,
        FieldInFreeSpace,
        FieldOnKeyboard,
    };

    static inline bool m_bDefAddExtraEditUI = true;
    static void setDefAddExtraEditUI(bool add) { m_bDefAddExtraEditUI = add; }

    /// The script is that of a text control (see CCScrollText::Option). The string-table entry it names gives the
    /// look, and its text is the place holder. `position` is the field's middle. Null when no font loads.
    static CCZ4TextFieldEx* create(Utf8View script, const mirel2d::Size& size, const mirel2d::Vec2& position);
    bool initWithCCZ4FontEx(Utf8View script, const mirel2d::Size& size, const mirel2d::Vec2& position);

    /// Hears the text when the keyboard goes. It may destroy the field, as may the next one.
    void setCallback(TextCallback callback) { m_onEditEnd = std::move(callback); }
    void setCallback(auto* object, auto method) { setCallback(ccz4BindTarget(object, method)); }
    /// Hears the text at every change; that of a deletion also just before.
    void setSetStringCallback(TextCallback callback) { m_onSetString = std::move(callback); }
    void setSetStringCallback(auto* object, auto method) { setSetStringCallback(ccz4BindTarget(object, method)); }

    bool getUseWordBreak() const;
    void setUseWordBreak(bool use);

    void setMoveMode(MoveMode mode) { m_moveMode = mode; }
    /// Limits to the move. When both cannot hold, the field stays above the keyboard.
    void setKeepBelowTop(bool keep) { m_keepBelowTop = keep; }
    void setKeepAboveKeyboard(bool keep) { m_keepAboveKeyboard = keep; }

    void onEnter() override;
    void setString(std::string_view text) override;
    void customKeyboardWillShow() override;
    void customKeyboardWillHide() override;
    void showMovePosition() override;
    bool onTextFieldDeleteBackward(TextField* sender, std::string_view deleted) override;

private:
    static void report(TextCallback callback, std::string text);
    float heightInParent() const;
    float parentYByMode(float keyboard, float window) const;

    TextCallback m_onEditEnd;
    TextCallback m_onSetString;
    bool m_keepBelowTop = false;
    bool m_keepAboveKeyboard = false;
    MoveMode m_moveMode = MoveMode::Default;
};
