#pragma once

#include "mirel2d/input/EventListener.h"
#include "mirel2d/input/TextField.h"
#include "z4render/CCZ4Target.h"
#include "z4render/drawing/CCZ4Scissor.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace mirel2d {
class CCZ4Font;
}
class CCZ4TextFieldTTF;

/// Hears a framework text field take the keyboard and give it up.
class CCZ4CustomIMEDelegate {
public:
    virtual ~CCZ4CustomIMEDelegate() = default;

    virtual void TextFieldAttachWithIME(CCZ4TextFieldTTF* /*sender*/) {}
    virtual void TextFieldDetachWithIME(CCZ4TextFieldTTF* /*sender*/) {}
};

/// The framework's text input. The engine's field keeps the text, and a CCZ4Font child shows it, or the place
/// holder, with a blinking cursor. The field never attaches to the keyboard itself: CCZ4IMEDelegate does that for
/// all of them. While a soft keyboard is up, the field's parent is moved above it.
class CCZ4TextFieldTTF : public mirel2d::TextField, public mirel2d::TextFieldDelegate {
public:
    class CCZ4IMEDelegate;

    struct KeyboardState {
        bool shown;
        float height; ///< In world units.
    };
    using NodeCallback = std::function<void(Node* field)>;
    using ResizeCallback = std::function<void(Node* field, KeyboardState keyboard)>;

    /// Null when the font cannot be loaded. A field without dimensions takes no touches.
    static CCZ4TextFieldTTF* textFieldWithPlaceHolder(std::string_view placeHolder, mirel2d::Size dimensions,
                                                      mirel2d::TextHAlignment alignment,
                                                      const std::string& fontFile, float fontSize);
    static CCZ4TextFieldTTF* textFieldWithPlaceHolder(std::string_view placeHolder, const std::string& fontFile,
                                                      float fontSize);
    bool initWithPlaceHolder(std::string_view placeHolder, mirel2d::Size dimensions,
                             mirel2d::TextHAlignment alignment, const std::string& fontFile, float fontSize);
    bool initWithPlaceHolder(std::string_view placeHolder, const std::string& fontFile, float fontSize);
    CCZ4TextFieldTTF();
    ~CCZ4TextFieldTTF() override;

    void onEnter() override;
    /// Closes the keyboard if it is up for this field.
    void onExit() override;

    // What is shown

    void setString(std::string_view text) override;
    void setComposition(std::string_view text) override;
    void setPlaceHolder(std::string_view text) override;
    void setTextColor(const mirel2d::Color4B& color) override;
    void setColorSpaceHolder(const mirel2d::Color4B& color) override;
    void setPlaceHolderColor(const mirel2d::Color4B& color) { setColorSpaceHolder(color); }
    mirel2d::CCZ4Font* getFont() const { return m_font; }
    /// Shows the text or the place holder, without the cursor.
    void refreshDrawFont();
    void setTickerText(bool show);
    void updateTicker(float dt);

    bool alignText() override;
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;
    /// The font child draws instead.
    void draw(mirel2d::Renderer*, const mirel2d::Mat4&, std::uint32_t) override {}

    // Touches. A tap inside opens the keyboard, and one outside of all fields closes it. None is swallowed.

    bool getIsInRect(const mirel2d::Touch* touch) const;
    virtual bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event);
    virtual void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event);
    /// Width added to the touch rectangle, half on each side.
    void setExtendArea(int width) { m_extendArea = width; }
    /// A mark for the field's owner: true while it is in the scene. The field takes touches either way.
    void setTouchEnabled(bool enabled) { m_touchEnabled = enabled; }
    bool isTouchEnabled() const { return m_touchEnabled; }

    // From CCZ4IMEDelegate to the current field

    bool getIsCurrent() const { return m_current; }
    void setIsCurrent(bool current) { m_current = current; }
    void customInsertText(std::string_view text);
    void customSetText(std::string_view text);
    void customDeleteBackward();
    virtual void customKeyboardWillShow();
    virtual void customKeyboardWillHide();

    // Moving the parent

    void setIsMovePosition(bool move) { m_movePosition = move; }
    /// How far the parent moves; (0, 0) stands it on the keyboard.
    void setMovePos(const mirel2d::Vec2& offset) { m_moveOffset = offset; }
    virtual void showMovePosition();
    virtual void hideMovePosition();

    // Listeners. None is retained, and the callbacks run with the next step of the actions.

    void setCustomIMEDelegate(CCZ4CustomIMEDelegate* delegate) { m_customIMEDelegate = delegate; }
    /// The keyboard has come or gone.
    void setResizeChatAreaCallback(ResizeCallback callback) { m_onResizeChatArea = std::move(callback); }
    void setResizeChatAreaCallback(auto* object, auto method) {
        setResizeChatAreaCallback(ccz4BindTarget(object, method));
    }
    /// The field has given up the keyboard.
    void setAddMacroCallback(NodeCallback callback) { m_onAddMacro = std::move(callback); }
    void setAddMacroCallback(auto* object, auto method) { setAddMacroCallback(ccz4BindTarget(object, method)); }
    /// A whole text was accepted, or an insertion within a limit.
    void setRefreshButton(NodeCallback callback) { m_onRefresh = std::move(callback); }
    void setRefreshButton(auto* object, auto method) { setRefreshButton(ccz4BindTarget(object, method)); }
    /// Enter was pressed.
    void setSendChatCallback(std::function<void()> callback) { m_onSendChat = std::move(callback); }
    void setSendChatCallback(auto* object, auto method) { setSendChatCallback(ccz4BindTarget(object, method)); }

    // The field is its own delegate: it refuses whatever would take it beyond the input limit.

    bool onTextFieldInsertText(TextField* sender, std::string_view text) override;
    bool onTextFieldSetText(TextField* sender, std::string_view text) override;
    bool onTextFieldAttachWithIME(TextField* sender) override;
    bool onTextFieldDetachWithIME(TextField* sender) override;

    /// Input counts only when it comes through CCZ4IMEDelegate.
    void insertText(std::string_view) override {}
    void setText(std::string_view) override {}
    void deleteBackward() override {}

protected:
    enum class TouchOrder { BeforeScene, InScene };

    /// Makes the label the child that shows the text, in place of an earlier one.
    void setFont(mirel2d::CCZ4Font* font);
    /// Replaces the touch listener.
    void listenToTouches(TouchOrder order);
    /// Whether the last touch ended inside, so that the keyboard which opens is this field's.
    bool isOpenedByTouch() const { return m_openedByTouch; }
    const mirel2d::Vec2& getMovePos() const { return m_moveOffset; }

private:
    bool initLabels(mirel2d::Size dimensions, mirel2d::TextHAlignment alignment, const std::string& fontFile,
                    float fontSize);
    void showInFont(bool withCursor);
    void keepLastLinesInSight();
    void restartBlink();
    void finishInput(std::string_view typed);
    void restorePlaceHolder();
    void callSoon(const NodeCallback& callback);
    void reportKeyboard(KeyboardState state);

    mirel2d::RefPtr<mirel2d::TouchListener> m_touchListener;
    mirel2d::RefPtr<mirel2d::CCZ4Font> m_font;
    /// Room for whole lines, to which a text with more of them is clipped.
    std::optional<mirel2d::Rect> m_window;
    CCZ4Scissor m_scissor;
    /// Set while the keyboard is up and the cursor stands in the place holder's stead.
    std::optional<std::string> m_savedPlaceHolder;
    bool m_openedByTouch = false;
    bool m_current = false;
    bool m_tickerShown = false;
    bool m_skipBlink = false;
    bool m_touchEnabled = false;
    bool m_movePosition = true;
    mirel2d::Vec2 m_moveOffset;
    int m_extendArea = 400;
    CCZ4CustomIMEDelegate* m_customIMEDelegate = nullptr;
    ResizeCallback m_onResizeChatArea;
    NodeCallback m_onAddMacro;
    NodeCallback m_onRefresh;
    std::function<void()> m_onSendChat;
};
