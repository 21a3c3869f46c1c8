#pragma once

#include "room/board/BoardGeometry.h"
#include "rules/Stone.h"
#include "z4render/sprite/CCZ4Sprite.h"

struct tagMARK_INFO;

namespace mirel2d {
class CCZ4Font;
}

/// One point of a board view: its stone and whatever is drawn on it. It shows what it is told and never reads a
/// rule board. The node's origin is the crossing.
class StoneObject : public mirel2d::CCZ4Sprite {
public:
    static constexpr int kNoNumber = -1;

    /// The sheet of a colour's stone, of the marker around the point aimed at, and of a star point.
    static int stoneSheet(int colour, BoardGeometry geometry);
    static int targetSheet(BoardGeometry geometry);
    static int starSheet(BoardGeometry geometry);

    /// A new sprite that shows a sheet, or nothing where the art lacks it.
    static mirel2d::CCZ4Sprite* picture(int sheet);

    /// An empty point of a 19-line board.
    static StoneObject* CreateStone(tagPOINTTTYPE point);

    /// These two take territory and marks away.
    void ChangeInfo(int colour, bool isLastMove);
    void ChangeStoneType(int colour) { ChangeInfo(colour, m_isLastMove); }
    /// A square for a colour's territory, `scale` times its full size and never on that colour's own stone; a cross
    /// for `STONE_EMPTY`.
    void ChangeCounting(int owner, float scale);
    void ChangeMark(const tagMARK_INFO& mark);
    /// Numbers below 1 are not shown.
    void SetMoveNum(int number);
    void SetBoardLine(int lines);

    tagPOINTTTYPE GetPoint() const { return m_point; }
    int GetColour() const { return m_colour; }
    bool IsLastMove() const { return m_isLastMove; }
    int GetMoveNum() const { return m_number; }
    /// The colour whose square is shown, or `STONE_EMPTY`.
    int GetTerritory() const { return m_territory; }

    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;

private:
    mirel2d::CCZ4Sprite& sprite(mirel2d::CCZ4Sprite*& slot, int zOrder);
    mirel2d::CCZ4Font& label(mirel2d::CCZ4Font*& slot, int zOrder);
    void showText(mirel2d::CCZ4Font& label, const std::string& text, mirel2d::Color4B color) const;
    void showMarkSheet(int picture);
    void hideMarks();
    void showNumberOrMarker();

    tagPOINTTTYPE m_point;
    BoardGeometry m_geometry;
    int m_colour = STONE_EMPTY;
    int m_territory = STONE_EMPTY;
    int m_number = kNoNumber;
    bool m_isLastMove = false;

    // Most points never need these, so each is made when it is first shown.
    mirel2d::CCZ4Sprite* m_lastMoveSprite = nullptr;
    mirel2d::CCZ4Sprite* m_markSprite = nullptr;
    mirel2d::CCZ4Font* m_numberLabel = nullptr;
    mirel2d::CCZ4Font* m_markLabel = nullptr;
};
