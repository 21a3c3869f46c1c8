#pragma once

#include "room/board/BoardGeometry.h"
#include "z4render/node/CCZ4Node.h"

/// The lines and star points of a board; the origin is the lower left crossing.
///
/// They are no part of a skin's picture because a picture's lines would fall between the pixels on most screens.
/// These are all equally thick, and run through the middle of the stones as those come to lie on the pixels.
class BoardLines : public CCZ4Node {
public:
    void setGeometry(BoardGeometry geometry);
    /// Colours the two lines through a point, which show where it is while a finger covers it.
    void setAimed(tagPOINTTTYPE point) { m_aimed = point; }

    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;

private:
    BoardGeometry m_geometry;
    tagPOINTTTYPE m_aimed = kNoBoardPoint;
};
