#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/LayerColor.h"
#include "tests/support/Colours.h"

#include <functional>

// Plain colours and the two simplest nodes, for tests that look at pixels.

inline mirel2d::LayerColor* swatch(mirel2d::Color4B color, const mirel2d::Rect& rect) {
    auto* layer = mirel2d::LayerColor::create(color, rect.size.width, rect.size.height);
    layer->setPosition(rect.origin);
    return layer;
}

/// Runs one function while it is visited, or when its command plays.
class Painter : public mirel2d::Node {
public:
    static Painter* playing(std::function<void()> paint) {
        auto* painter = mirel2d::makeAutoreleased<Painter>();
        painter->m_command.func = std::move(paint);
        return painter;
    }
    static Painter* visiting(std::function<void()> paint) {
        auto* painter = mirel2d::makeAutoreleased<Painter>();
        painter->m_whileVisited = std::move(paint);
        return painter;
    }

    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4&, uint32_t) override {
        if (m_whileVisited)
            m_whileVisited();
        renderer->addCommand(&m_command);
    }

private:
    std::function<void()> m_whileVisited;
    mirel2d::CustomCommand m_command;
};
