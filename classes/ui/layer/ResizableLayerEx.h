#pragma once

#include "z4render/layer/CCZ4UILayer.h"

/// A UI layer that grows with its text, such as a speech bubble.
///
/// It is drawn at its smallest size, with the frame "<scene>resize", the label "<text>body" and, if wanted,
/// "<text>title"; the labels may be children of the frame. The frame is stretched about its art's origin, and every
/// other top-level control stays on its side of the body. Without the frame or the body nothing is resized.
class ResizableLayerEx : public CCZ4UILayer {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static ResizableLayerEx* simpleUI(const char* file, const char* multiScene);
    virtual bool initWithMultiSceneOfFile(const char* file, const char* multiScene);

    /// Never below the size as drawn. At first it is half the window's width and all of its height.
    virtual void setMaxLayerSize(const mirel2d::Size& size);
    /// Sizes the layer for the texts and shows them. A null title stays as it is.
    virtual void resizeWithText(Utf8View body, Utf8View title = nullptr);
    /// Each side is kept between its length as drawn and the maximum.
    virtual void resizeLayer(const mirel2d::Size& size);
    /// Sizes the layer so that the body's box has this size.
    virtual void resizeByBodyTextContentSize(const mirel2d::Size& size);
    /// Makes a body of more than one line take all of its wrap width.
    virtual void setGuaranteeWidthOnLinebreak(bool guarantee) { m_guaranteeWidth = guarantee; }
    /// Places the controls for the present UI rectangle; the frame's centre has moved by `offset`.
    virtual void arrangeControls(const mirel2d::Vec2& offset);

    /// Zero without that label.
    virtual float getRequiredTitleTextWidth(Utf8View text);
    virtual mirel2d::Size getRequiredBodyTextSize(float wrapWidth, Utf8View text);

protected:
    /// Finds the frame and the texts, and settles how the other controls follow.
    virtual void prepareVariableControl();
    /// Adds layout flags to those of the frame and of every label that is arranged.
    void addArrangeFlags(std::uint64_t flags);

    /// Room that each resize adds to the UI rectangle, but not to the frame.
    mirel2d::Size m_overStateSize;

private:
    template <class T>
    struct Control {
        ControlProperty* property = nullptr;
        T* node = nullptr;

        explicit operator bool() const { return property && node; }
    };

    Control<mirel2d::CCZ4Font> findLabel(const std::string& ownName, std::uint64_t layoutFlags) const;
    /// Null for a control that goes with its parent.
    ControlProperty* arrangedProperty(const mirel2d::Node* node) const;

    mirel2d::Rect m_designedRect;
    mirel2d::Size m_maxSize{20, 20};
    float m_wrapWidth = 10;
    Control<mirel2d::CCZ4Sprite> m_frame;
    Control<mirel2d::CCZ4Font> m_title;
    Control<mirel2d::CCZ4Font> m_body;
    bool m_guaranteeWidth = false;
};
