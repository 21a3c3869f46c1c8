#pragma once

#include "z4render/popup/CCZ4Popup.h"

/// A popup that grows with its texts.
///
/// It is drawn at its smallest size, with the frame "<scene>resize" and the labels "<text>body" and, if wanted,
/// "<text>title" and "<text>tail"; these may be children of the frame. Texts wrap at the maximum width: half the
/// window's, or what {"max": 420} in the free text of the body's track says. Then the frame is stretched, and every
/// other top-level control keeps its distance from the edge on its side of the body. Texts that would
/// carry the popup beyond the screen, and its buttons out of reach, are made smaller.
class CCZ4ResizablePopup : public CCZ4Popup {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4ResizablePopup* simplePopup(const char* file, const char* multiScene, bool dimmed,
                                           ePopupOpenActionType openType);
    using CCZ4Popup::initWithMultiSceneOfFile;
    bool initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                  ePopupOpenActionType openType) override;

    /// Size the popup for the texts and show them. A null title stays as it is; any other is kept on one line.
    void resizeWithText(Utf8View body, Utf8View title = nullptr);
    void resizeWithBodyTailText(Utf8View body, Utf8View tail, Utf8View title = nullptr);
    /// Sizes the popup so that the body's box has this size.
    void resizeByBodyTextContentSize(const mirel2d::Size& size);
    /// Never below the size as drawn; a size above the maximum raises the maximum. In tail mode the body and the
    /// tail get the heights that were last measured for them.
    void resizePopup(const mirel2d::Size& size, bool tailMode);
    /// Never below the size as drawn.
    virtual void setMaxPopupSize(const mirel2d::Size& size);
    /// From now on texts wrap at the width as drawn.
    void enableLockWidth() { setMaxPopupSize({m_designedRect.size.width, m_maxSize.height}); }

    /// Once scheduled, follows texts that are set on the labels directly.
    void update(float dt) override;
    /// Updates a node and all below it without letting time pass.
    static void ZeroTimeUpdate(mirel2d::Node* node);

protected:
    /// The body, the tail or the title.
    struct TextControl {
        ControlProperty* property = nullptr;
        mirel2d::CCZ4Font* font = nullptr;
        float maxWidth = 10;    ///< Where its text wraps.
        float height = 0;       ///< In tail mode.
        float fullFontSize = 0; ///< While it is shrunk.

        explicit operator bool() const { return property && font; }
        void shrink(float factor);
        void unshrink();
    };

    virtual float getRequiredTitleTextWidth(Utf8View text);
    virtual mirel2d::Size getRequiredBodyTextSize(mirel2d::CCZ4Font* font, float wrapWidth, Utf8View text);
    /// Finds the frame and the texts, and settles how the other controls follow.
    virtual void prepareVariableControl();
    /// Places the controls for the present UI rectangle; the frame's centre has moved by `offset`.
    virtual void arrangeControls(const mirel2d::Vec2& offset, bool tailMode);

    mirel2d::Rect m_designedRect;
    mirel2d::Size m_maxSize{20, 20};
    TextControl m_title;
    TextControl m_body;
    TextControl m_tail;
    /// Makes a text of more than one line take all of its wrap width.
    bool m_keepWidth = false;

private:
    TextControl findText(const std::string& ownName, std::uint64_t layoutFlags) const;
    mirel2d::Size fitTexts(float bodyWrapWidth, float tailWrapWidth);
    float fitTitle(float widestPopup);
    mirel2d::Size sizeFor(mirel2d::Size body, mirel2d::Size tail, float titleWidth);
    bool isText(const mirel2d::Node* node) const {
        return node == m_body.font || node == m_tail.font || node == m_title.font;
    }
    mirel2d::Rect arrangedRect(const ControlProperty& property, mirel2d::Vec2 offset, bool tailMode) const;

    ControlProperty* m_resizeProperty = nullptr;
    mirel2d::CCZ4Sprite* m_resizeSprite = nullptr;
};
