#pragma once

#include "z4render/drawing/CCZ4Scissor.h"
#include "z4render/node/CCZ4Layer.h"

/// A layer that shows only what lies in a rectangle, of its own drawing and of all below it.
///
/// The rectangle reaches the screen through the parent: moving the layer moves its content behind a window that
/// stays, unless the layer is told to adjust the position.
class CCZ4ClippingLayer : public CCZ4Layer {
public:
    static CCZ4ClippingLayer* createClippingLayer(const mirel2d::Rect& rect, mirel2d::Node* content);
    bool init() override;
    /// Sets the content size too.
    void initClippingRect(const mirel2d::Rect& rect);

    const mirel2d::Rect& getClippingRect() const { return m_clippingRect; }
    void setClippingRect(const mirel2d::Rect& rect) { m_clippingRect = rect; }
    bool getIsAdjustPosition() const { return m_adjustPosition; }
    void setIsAdjustPosition(bool adjust) { m_adjustPosition = adjust; }
    /// The part of the world in which the layer shows its content.
    mirel2d::Rect getWorldClippingRect() const;

    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;

protected:
    bool m_clippingEnabled = true;

private:
    mirel2d::Rect m_clippingRect;
    bool m_adjustPosition = false;
    CCZ4Scissor m_scissor;
};
