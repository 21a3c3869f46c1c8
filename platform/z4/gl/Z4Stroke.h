#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"

#include <vector>

/// A line through control points, straight between them, with round ends and soft edges.
class Z4Stroke {
public:
    /// The width of the line.
    void SetBrushSize(float size) { m_brushSize = size; }
    void SetColor(mirel2d::Color4B color) { m_color = color; }
    void AddControlPoint(mirel2d::Vec2 point) { m_points.push_back(point); }

    /// Draws into the quad batch with the model-view matrix of the current `CZ4GL`; for use inside a draw command.
    void Render() const;

private:
    float m_brushSize = 1;
    mirel2d::Color4B m_color;
    std::vector<mirel2d::Vec2> m_points;
};
