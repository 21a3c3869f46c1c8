#pragma once

#include "z4render/CCZ4Layer.h"

/// A layer whose buttons can be touched only inside a rectangle. It does not cut its drawing yet.
class CCZ4ClippingLayer : public CCZ4Layer {
public:
    const mirel2d::Rect& getClippingRect() const { return m_clippingRect; }
    void setClippingRect(const mirel2d::Rect& rect) { m_clippingRect = rect; }

private:
    mirel2d::Rect m_clippingRect;
};
