/*
 * Draws a thumb whose two ends are worked out at each draw from the container's bounding box and
 * the scroll rectangle. Nobody has to tell the bar that the content moved or grew; only a new
 * container, type or rectangle must be set.
 */
#include "z4render/scroll/CCZ4ScrollBar.h"

#include <algorithm>

using namespace mirel2d;

CCZ4ScrollBar* CCZ4ScrollBar::createScrollBar(Node* owner, Node* container, eScrollLayerType type) {
    return makeInitialized<CCZ4ScrollBar>([&](CCZ4ScrollBar& bar) { return bar.init(owner, container, type); });
}

bool CCZ4ScrollBar::init(Node* owner, Node* container, eScrollLayerType type) {
    if (!owner || !container)
        return false;
    m_owner = owner;
    m_container = container;
    m_axis.type = type;
    m_scrollRect = {{}, owner->getContentSize()};
    m_thumb = CCZ4ScrollThumb(container->getPosition());
    coverOwner();
    return true;
}

void CCZ4ScrollBar::setThick(float thickness) {
    m_thickness = thickness;
    if (m_owner)
        coverOwner();
}

void CCZ4ScrollBar::coverOwner() {
    setAnchorPoint({});
    setContentSize(m_owner->getContentSize());
}

void CCZ4ScrollBar::onDraw(const Mat4& transform, std::uint32_t /*flags*/) {
    if (!m_container)
        return;
    const std::uint8_t fade = m_fade ? m_thumb.fadeAt(m_container->getPosition()) : 255;
    const Rect content = m_container->getBoundingBox();
    const float length = m_axis.of(content.size);
    const float track = m_axis.of(m_scrollRect.size);
    // A length of 0 would be divided by below. Content shorter than the track hides a horizontal
    // bar, but not a vertical one.
    if (fade == 0 || length <= 0 || (!m_axis.isVertical() && length < track))
        return;

    // With a track of 200 and content of 800, the scale is 0.25. If 150 is hidden before the
    // window and 450 behind it, the thumb reaches from 37.5 to 87.5, a quarter of the track.
    const float hiddenBefore = m_axis.low(m_scrollRect) - m_axis.low(content);
    const float hiddenBehind = std::max(m_axis.high(content) - m_axis.high(m_scrollRect), 0.0f);
    const float scale = track / length;
    const Color4B color = Color4B::from(getColor(), getOpacity()) * m_thumbColor * Color4B{255, 255, 255, fade};
    CCZ4ScrollThumb::draw(transform, pointOnTrack(scale * hiddenBefore), pointOnTrack(track - scale * hiddenBehind),
                          m_thickness, color);
}

Vec2 CCZ4ScrollBar::pointOnTrack(float place) const {
    // The place can be negative, when content is pulled past its low end.
    const float along = CCZ4ScrollThumb::keepOnTrack(place, m_axis.of(m_scrollRect.size), m_thickness);
    return m_scrollRect.origin + (m_axis.isVertical() ? Vec2{m_scrollRect.size.width - m_thickness, along}
                                                      : Vec2{along, m_thickness / 2});
}
