#pragma once

#include "mirel2d/input/IMEDelegate.h"
#include "mirel2d/scene/Layer.h"
#include "z4/text/TextView.h"

#include <functional>
#include <string>

class CTextFieldTTFExt;

/// Asks the Java side for the keyboard's height; the answer arrives later, in cGlobal.
void JCalcKeyboardHight();
/// Has the Java side show an edit bar with two buttons above the keyboard.
void JAddKeyboardExtraEditUI(Utf8View text, int limit, bool flag, Utf8View confirmText, Utf8View cancelText);

struct RESIZE_INFO {
    bool shown;
    float height; ///< Of the keyboard, in world units.
};

/// The base of the text-entry controllers: an invisible layer that takes the taps on a label, the tracked node, and
/// moves its own parent to the top of the window while a soft keyboard is up for that label.
class KeyboardNotificationLayer : public mirel2d::Layer, public mirel2d::IMEDelegate {
public:
    /// The record lasts for the call.
    using ResizeCallback = std::function<void(RESIZE_INFO*)>;

    KeyboardNotificationLayer();

    virtual std::string title() = 0;
    /// A tap has ended, on the tracked node or beside it.
    virtual void onClickTrackMode(bool inside) = 0;

    /// While the keyboard is up, touches beside the tracked node are heard too; they go on to what lies below.
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void keyboardWillShow(mirel2d::IMEKeyboardNotificationInfo& info) override;
    void keyboardWillHide(mirel2d::IMEKeyboardNotificationInfo& info) override;
    void keyboardWillHideAndroid(float height) override;
    /// Asks the Java side, unless the height is known.
    void clacKeyboardHeight();

    // Settings

    virtual Node* getTrackNode() const { return m_pTrackNode; }
    virtual void setTrackNode(Node* node) { m_pTrackNode = node; }
    /// Width added to the tracked node's touch area, half on each side.
    virtual int getExtendArea() const { return m_extendArea; }
    virtual void setExtendArea(int width) { m_extendArea = width; }
    void setParentPosMove(bool move, int /*offset*/ = 0) { m_parentMove = move; }
    /// Whether the Java side shows its edit bar above the keyboard, and with what. Its limit is the label's.
    void setTextFieldAboveKeyBoard(bool bar, bool flag, int limit, Utf8View confirmText, Utf8View cancelText);
    /// Nothing moves until the Java side has reported a height.
    void setJavaSideHeightOnly(bool only) { m_javaSideHeightOnly = only; }
    void setResizeChatAreaCallback(ResizeCallback callback) { m_onResize = std::move(callback); }
    /// A node that is kept behind the end of the text, each character counting as `getFontSize` wide.
    void setFollowNode(Node* node) { m_followNode = node; }
    virtual float getFontSize() const { return m_fontSize; }
    virtual void setFontSize(float size) { m_fontSize = size; }
    /// A mark for the layer's owner.
    virtual bool getIsAdjustPositionY() const { return m_adjustPositionY; }
    virtual void setIsAdjustPositionY(bool adjust) { m_adjustPositionY = adjust; }

    // State

    /// In world units, as last worked out.
    virtual float getKeyboardHeight() const { return m_keyboardHeight; }
    virtual void setKeyboardHeight(float height) { m_keyboardHeight = height; }
    /// Set by the subclass when it opens the keyboard.
    virtual bool getShowKeyboard() const { return m_showKeyboard; }
    virtual void setShowKeyboard(bool shown) { m_showKeyboard = shown; }
    /// Whether the Java side has been asked for the height already.
    virtual bool getIsClaculatingKeyboardHeight() const { return m_calculatingHeight; }
    virtual void setIsClaculatingKeyboardHeight(bool calculating) { m_calculatingHeight = calculating; }

protected:
    struct EditBar {
        bool shown = false;
        bool flag = false;
        std::string confirmText;
        std::string cancelText;
    };

    /// The tracked node, when it is an edit label.
    CTextFieldTTFExt* trackedLabel() const;

    mirel2d::RefPtr<Node> m_pTrackNode;
    mirel2d::RefPtr<Node> m_followNode;
    EditBar m_editBar;

private:
    bool isInTouchArea(const mirel2d::Touch* touch) const;
    void awaitJavaSideHeight();
    void moveParentUp();
    void showEditBar() const;
    void reportResize(RESIZE_INFO info) const;

    float m_fontSize = 0;
    float m_keyboardHeight = 0;
    bool m_showKeyboard = false;
    bool m_calculatingHeight = false;
    bool m_adjustPositionY = true;
    int m_extendArea = 400;
    bool m_parentMove = true;
    bool m_parentMoved = false;
    bool m_javaSideHeightOnly = false;
    ResizeCallback m_onResize;
};
