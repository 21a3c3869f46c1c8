#pragma once

#include "z4render/scroll/CCZ4ScrollLayer.h"

struct CCZ4ControlProperty;
namespace mirel2d {
class FiniteTimeAction;
}

/// The list of the game's screens. It can be a grid, whose items are then all of one size: they fill a row from the
/// left in a vertical list, and a column from the top in a horizontal one.
///
/// It hears touches in the order of the scene graph, so a popup above it keeps them away.
class CCZ4ScrollLayerEx : public CCZ4ScrollLayer {
public:
    /// `lineItemCount` is the number of items in a row or column, at least 1.
    static CCZ4ScrollLayerEx* createScrollLayer(eScrollLayerType type, const Rect& rect,
                                                CCZ4ScrollLayerDelegate* delegate, int lineItemCount, int gap);
    /// For a "<scroll>" control. Its script gives the direction, "v" or "h", and its free text may be
    /// "(LineItemCount=3)". Null for a track without a script text.
    static CCZ4ScrollLayerEx* createFromMetaInfo(const CCZ4ControlProperty* property);

    // Items

    int addItem(Node* item) override;
    /// Appends the item as a line of its own, for which that much room is made.
    virtual int addItemSizeBound(Node* item, const mirel2d::Size& size);
    bool insertItem(int index, Node* item) override;
    bool removeItemByIndex(int index) override;
    /// A sprite is measured by its "<bound>" track, or else by its art.
    mirel2d::Size itemContentSize(Node* item) override;
    Rect itemContentWorldRect(Node* item) override;
    /// Packs the items again after their sizes have changed. A grid and a list of rows stay as they are.
    void updateItemPosition();
    /// Has the container sort its children anew by their z-orders.
    void wholeItemReorderChild();

    // Moving

    void playScrolling(float pos, float duration) override;
    /// The same move, but no touch stops it, and it stops no other move.
    void NoneStopActionPlayScrolling(float pos, float duration);
    /// The distance decides how long it takes, not `duration`.
    void MoveAction(float duration, const Vec2& target) override;
    void endSliding();
    /// Moves the window up by the rectangle's y and gives it the rectangle's size.
    void resizeScroll(const Rect& rect);

    // Touches

    /// A drag starts where the finger passes the threshold, so the content does not jump.
    void onTouchMoved(Touch* touch, Event* event) override;
    /// Reaches lists inside the items too.
    void recursiveCancelled(Touch* touch, Event* event, Node* node) override;

protected:
    void registerTouchListener() override;
    void stopMoving() override;

private:
    bool startsLine(int index) const { return index % m_lineItemCount == 0; }
    /// The way from the place of that index to the next one.
    Vec2 stepAfter(int index, const mirel2d::Size& itemSize) const;
    void dropLastLine(float length);
    /// The action that moves as given and then ends the sliding.
    mirel2d::Action* slide(mirel2d::FiniteTimeAction* move);
    void updateSlidingVisibleEx(float dt) { updateSlidingVisible(dt); }

    int m_lineItemCount = 1;
};
