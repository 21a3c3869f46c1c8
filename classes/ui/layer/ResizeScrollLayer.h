#pragma once

#include "z4render/layer/CCZ4UILayer.h"

class CCZ4ScrollLayer;

/// A framed list that grows downwards to show all its items. One that would pass its largest height scrolls, and
/// ends below a whole item; the items are of one size.
///
/// The list is the control "<scroll>body" and the frame "<scene>resize"; without both the layer keeps its size.
class ResizeScrollLayer : public CCZ4UILayer {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static ResizeScrollLayer* simpleUI(const char* file, const char* multiScene);
    virtual bool initWithMultiSceneOfFile(const char* file, const char* multiScene);

    // The list. Without one these do nothing.

    CCZ4ScrollLayer* getBody() const { return m_body; }
    /// The new item's index, or -1. The layer grows with the next `resizeWithScroll`.
    int addItem(Node* item);
    void RemoveAllItem();
    void lockUpdateItem();
    void unlockUpdateItem();

    // The size. The width never changes, and the height never falls below the one that was drawn.

    /// The layer's width, and the height of all items.
    virtual mirel2d::Size GetBodySize() const;
    /// At first the largest height is the window's.
    virtual void setMaxLayerSize(const mirel2d::Size& size);
    virtual void resizeWithScroll();
    virtual void resizeLayer(const mirel2d::Size& size);
    /// Only stored: a list breaks no lines.
    virtual void setGuaranteeWidthOnLinebreak(bool guarantee) { m_guaranteeWidthOnLinebreak = guarantee; }

protected:
    virtual void prepareVariableControl();
    virtual void arrangeControls(const mirel2d::Vec2& offset);

private:
    /// Gives how far the middle of the art has moved by that.
    mirel2d::Vec2 stretchFrame(float growth);

    mirel2d::Rect m_designFrame;
    mirel2d::Size m_maxSize{20, 20};
    bool m_guaranteeWidthOnLinebreak = false;
    const ControlProperty* m_bodyProperty = nullptr;
    CCZ4ScrollLayer* m_body = nullptr;
    const ControlProperty* m_resizeProperty = nullptr;
    mirel2d::CCZ4Sprite* m_resizeSprite = nullptr;
};
