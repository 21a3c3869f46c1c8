#pragma once

#include "room/board/BoardGeometry.h"
#include "rules/Stone.h"
#include "z4render/node/CCZ4Layer.h"

#include <optional>
#include <string>
#include <utility>

class BoardLines;
class StoneObject;

namespace mirel2d {
class CCZ4Sprite;
}

/// The view of one rule board: skin, lines and stones, the stone being aimed, the hint and the magnifier. It is
/// `BoardGeometry::kSide` wide and high. The kinds of board say which rule board it is and what a touch does.
///
///     m_boardLayer = BoardLayer::create(); // a RefPtr
///     m_boardLayer->mountIn(neededControl(kFrame));
class BoardLayerBase : public CCZ4Layer {
public:
    /// The control that art has for a board.
    static constexpr const char* kFrame = "<layer>zuriv";
    enum PressMode : int { kPressNone, kPressZoomedIn, kPressZoomingOut };

    BoardLayerBase();
    ~BoardLayerBase() override;

    bool init() override { return init(0, 0); }
    /// The arguments are where the skin's lower left corner lies in the layer.
    virtual bool init(float x0, float y0);
    /// Becomes the child of a control: the skin starts at its lower left corner, and nothing shows outside it.
    /// False without one, as art from a patch may lack it; so whoever uses the board holds it.
    bool mountIn(mirel2d::Node* frame);

    // The stones

    /// The id of the rule board that is shown.
    virtual int GetRuleBoardId() const = 0;
    /// Redraws from the rule board, with its number of lines. Territory goes away, but for a count's and that of an
    /// estimate which is still open, where no stone has changed.
    virtual void RefreshUI();
    void ClearStones();
    /// Marks a point as a colour's territory; `scale` is how surely, up to 1.
    void ChangeStoneCounting(int x, int y, int owner, float scale);
    /// Does so for every point that an estimate or a count gives to a side.
    void ShowTerritory(const ByteGrid& owners);
    /// The same, and a rule board that is switched to estimating counts by it.
    void ShowEstimate(const ByteGrid& owners);
    /// The same for a count. Its territory comes back with each redraw until `ForgetCount`.
    void ShowCount(const ByteGrid& owners);
    void ForgetCount() { m_count.reset(); }
    /// These show at the next `RefreshUI`.
    void SetShowStoneNumber(bool show) { m_showStoneNumber = show; }
    void ToggleShowStoneNumber() { m_showStoneNumber = !m_showStoneNumber; }
    bool IsShowStoneNumber() const { return m_showStoneNumber; }
    int GetBoardLine() const { return m_geometry.lines; }
    void SetBoardLine(int lines);
    /// Null outside the 19 x 19 grid.
    StoneObject* GetStoneObject(int x, int y) const { return isInGrid(x, y) ? m_stones[x][y] : nullptr; }
    CCZ4Layer* GetStoneLayer() const { return m_stoneLayer; }

    // Going through the rule board's record. None of these redraws.

    /// That many moves on or back, as far as there are any; 0 goes to the start.
    void MoveN(int moves);
    void MoveLast();
    bool IsLast() const;
    /// The sound of the move that the rule board shows.
    void playMoveSound() const;

    // The stone being aimed. Its point is the facade's target point.

    bool IsShowTarget() const { return m_targetStone != nullptr; }
    /// With `zoomOut` a magnified board shrinks back.
    void HideTarget(bool zoomOut);
    /// The point last aimed at.
    int GetX() const { return m_point.x; }
    int GetY() const { return m_point.y; }

    /// Shows a hint in the player's colour, in place of any other. A point off the board means a pass, which is
    /// said.
    void SetStrokeAni(int x, int y);
    void StopStrokeAni();
    /// Where the hint is shown, or `kNoBoardPoint`.
    tagPOINTTTYPE GetStrokePoint() const { return m_strokePoint; }

    // The magnifier

    /// Times the long press, and grows and shrinks the board. The scene calls it every frame.
    void update(float dt) override;
    int GetPressMode() const { return m_pressMode; }
    /// Lets a magnified board shrink back.
    void ZoomOut();
    /// Whether a finger is down and has rested for less than that long.
    bool IsPressInsideTime(float seconds) const;
    /// Where the layer lies while it is not magnified.
    void SetStartPos(mirel2d::Vec2 position) { m_startPos = position; }
    mirel2d::Vec2 GetStartPos() const { return m_startPos; }

    void onEnter() override;
    void onExit() override;
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchMoved(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchCancelled(mirel2d::Touch* touch, mirel2d::Event* event) override;

protected:
    // What the first finger does on the skin. Places are measured from the lower left crossing.

    /// True to follow the finger.
    virtual bool touchDown(mirel2d::Vec2 /*place*/) { return false; }
    virtual void touchMoved(mirel2d::Vec2 /*place*/) {}
    virtual void touchLifted(mirel2d::Vec2 /*place*/) {}
    /// Wherever and however the finger has left.
    virtual void touchOver() {}

    /// What a stone with this move number shows while numbers are on.
    virtual int shownNumber(int moveNumber) const { return moveNumber; }
    virtual tagPOINTTTYPE lastMove() const;

    const BoardGeometry& geometry() const { return m_geometry; }
    bool isOccupied(tagPOINTTTYPE point) const;
    /// Shows the translucent stone there, or hides it and gives false when the point is occupied.
    bool aimAt(tagPOINTTTYPE point, int colour);
    /// Whether a marker lies around that stone.
    virtual bool marksTarget() const { return true; }

    tagPOINTTTYPE m_point = kNoBoardPoint;

private:
    void InitStones();
    void RefreshBoardUI(mirel2d::Ref* sender = nullptr);
    void selectSkin();
    mirel2d::CCZ4Sprite* putOverStones(mirel2d::CCZ4Sprite* sprite, tagPOINTTTYPE point);
    mirel2d::CCZ4Sprite* putUnplayedStone(int colour, tagPOINTTTYPE point);

    mirel2d::Vec2 placeOf(const mirel2d::Touch& touch) const;
    bool isOnSkin(const mirel2d::Touch& touch) const;
    void zoomIn();
    void applyMagnifier();

    BoardGeometry m_geometry;
    mirel2d::Vec2 m_origin;
    /// The file and the scene of the board that was in use when this one was opened, or when the player last chose
    /// one: what the player owns since then changes no open board.
    std::pair<std::string, std::string> m_skinArt;
    mirel2d::CCZ4Sprite* m_skin = nullptr;
    BoardLines* m_lines = nullptr;
    CCZ4Layer* m_stoneLayer = nullptr;
    BoardGrid<StoneObject*> m_stones{};
    std::optional<ByteGrid> m_count; ///< who owns each point
    bool m_showStoneNumber = false;

    mirel2d::CCZ4Sprite* m_targetStone = nullptr;
    mirel2d::CCZ4Sprite* m_targetMarker = nullptr;
    mirel2d::CCZ4Sprite* m_strokeAni = nullptr;
    mirel2d::CCZ4Sprite* m_strokeStone = nullptr;
    tagPOINTTTYPE m_strokePoint = kNoBoardPoint;

    int m_pressMode = kPressNone;
    bool m_touchDown = false;
    bool m_zoomArmed = false;   ///< The press may still become a long one.
    float m_pressedSeconds = 0; ///< How long the finger has rested.
    float m_actionTime = 0;     ///< How far the board has grown, in seconds.
    float m_shownGrowth = 0;
    mirel2d::Vec2 m_pressPos;   ///< Where the finger came down.
    mirel2d::Vec2 m_zoomCentre; ///< The crossing that stays in its place, in the layer.
    mirel2d::Vec2 m_startPos;
};
