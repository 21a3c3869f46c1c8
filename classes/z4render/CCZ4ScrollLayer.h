#pragma once

#include "z4render/CCZ4ClippingLayer.h"

/// The list widget. Not built yet, but for what the labels inside a list ask of it.
class CCZ4ScrollLayer : public CCZ4ClippingLayer {
public:
    bool getTouchEnable() const { return m_touchEnable; }
    void setTouchEnable(bool enable) { m_touchEnable = enable; }

private:
    bool m_touchEnable = true;
};
