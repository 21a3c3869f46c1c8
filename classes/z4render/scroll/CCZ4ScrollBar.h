#pragma once

#include "z4render/node/CCZ4Node.h"
#include "z4render/scroll/CCZ4ScrollAxis.h"
#include "z4render/scroll/CCZ4ScrollThumb.h"

/// Shows which part of a container lies in a rectangle, along that rectangle's right or bottom edge.
class CCZ4ScrollBar : public CCZ4Node {
public:
    /// Null when either node is. The owner is not retained: the bar is meant to be its child.
    static CCZ4ScrollBar* createScrollBar(Node* owner, Node* container, eScrollLayerType type);
    using CCZ4Node::init;
    bool init(Node* owner, Node* container, eScrollLayerType type);

    void setContainer(Node* container) { m_container = container; }
    void setScrollBarType(eScrollLayerType type) { m_axis.type = type; }
    void setScrollRect(const mirel2d::Rect& rect) { m_scrollRect = rect; }
    void setThumbColor(mirel2d::Color4B color) { m_thumbColor = color; }
    void setThick(float thickness);
    /// Without the fade the bar is always there.
    void setFade(bool fade) { m_fade = fade; }

    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;

private:
    void coverOwner();
    mirel2d::Vec2 pointOnTrack(float place) const;

    Node* m_owner = nullptr;
    mirel2d::RefPtr<Node> m_container;
    CCZ4ScrollAxis m_axis;
    mirel2d::Rect m_scrollRect;
    float m_thickness = CCZ4ScrollThumb::kDefaultThickness;
    mirel2d::Color4B m_thumbColor{255, 255, 255, 180};
    bool m_fade = true;
    CCZ4ScrollThumb m_thumb;
};
