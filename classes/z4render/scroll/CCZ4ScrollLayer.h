#pragma once

#include "z4render/drawing/CCZ4ClippingLayer.h"
#include "z4render/scroll/CCZ4ScrollAxis.h"
#include "z4render/scroll/CCZ4ScrollLayerDelegate.h"
#include "z4render/scroll/CCZ4TouchHistory.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <vector>

class CCZ4ScrollBar;
namespace mirel2d {
struct Wheel;
}

/// What the content holds on to when a list's rectangle changes.
enum class eScrollLayerScrollPos : std::int32_t { Start = 0, TopOrLeft = 1, BottomOrRight = 2, End = 3 };

/// A list: a column or a row of items in one container, which is dragged, flung and springs back behind a window.
///
/// The first item is at the top or on the left. Items outside the window are hidden, so the list decides their
/// visibility. A tap reaches an item's buttons, unless it stops a fling; a drag takes the touch away from them. A
/// scroll position is 0 at the start and 1 at the end, and a duration of 0 means at once.
class CCZ4ScrollLayer : public CCZ4ClippingLayer {
public:
    using Vec2 = mirel2d::Vec2;
    using Rect = mirel2d::Rect;
    using Touch = mirel2d::Touch;
    using Event = mirel2d::Event;

    /// `gapOffset` is the margin between the content's ends and the window's edges. The delegate is not owned.
    static CCZ4ScrollLayer* createScrollLayer(eScrollLayerType type, const Rect& clip,
                                              CCZ4ScrollLayerDelegate* delegate, int gapOffset);
    CCZ4ScrollLayer();
    ~CCZ4ScrollLayer() override;
    /// A list is set up once: a second call gives false.
    virtual bool initScrollLayer(eScrollLayerType type, const Rect& clip, CCZ4ScrollLayerDelegate* delegate,
                                 int gapOffset);

    eScrollLayerType getScrollType() const { return m_axis.type; }
    void setScrollType(eScrollLayerType type);
    Node* getContainer() const { return m_container; }
    void setContainer(Node* container);
    CCZ4ScrollBar* getScrollBar() const { return m_scrollBar; }
    void setScrollBar(CCZ4ScrollBar* bar);
    CCZ4ScrollLayerDelegate* getDelegate() const { return m_delegate; }
    void setDelegate(CCZ4ScrollLayerDelegate* delegate) { m_delegate = delegate; }
    int getGapOffSet() const { return m_gap; }
    void setGapOffSet(int gap) { m_gap = gap; }
    void updateClippingRect(const Rect& rect) { updateClippingRectEx(rect, eScrollLayerScrollPos::Start); }
    void updateClippingRectEx(const Rect& rect, eScrollLayerScrollPos mode);

    // Items. What cannot be done gives -1, false or null.

    /// Gives the new item's index.
    virtual int addItem(Node* item);
    virtual int addItemWithTag(Node* item, int tag);
    /// Before the item that has this index now; the count appends.
    virtual bool insertItem(int index, Node* item);
    virtual bool insertItemWithTag(int index, Node* item, int tag);
    virtual bool removeItem(Node* item);
    virtual bool removeItemByIndex(int index);
    virtual bool removeItemByTag(int tag);
    void removeAllItems();
    /// The items change places and the places stay, so this is for items of one size.
    void SortItem(const std::function<bool(Node*, Node*)>& less);

    int getItemCount() const;
    Node* getItemByIndex(int index) const;
    Node* getItemByTag(int tag) const;
    int getIndexOfItem(const Node* item) const;
    int getIndexOfFirstVisibleItem() const;
    /// A UI layer is measured by its UI node, so it must be built before it is added.
    virtual mirel2d::Size itemContentSize(Node* item);
    virtual Rect itemContentWorldRect(Node* item);

    /// The rows of a column that a server fills. They are of one size and no more than what is in sight exists, so
    /// that a list costs the same however long it is. `make` and `refresh` get a row's index.
    struct Rows {
        std::vector<std::int64_t> keys; ///< tell the rows apart when the list changes
        std::function<Node*(int index)> make;
        /// Brings a row that exists up to date. Without this, all are made anew.
        std::function<void(Node* row, int index)> refresh = {};
    };
    /// Takes the place of all items. What the player is looking at does not move, unless it has gone; then the list
    /// is shown from its start. The functions above cannot change such a list, and count the rows in sight only.
    void setRows(Rows rows);
    const Rows& getRows() const { return m_rows; }
    int getRowCount() const { return static_cast<int>(m_rows.keys.size()); }

    /// Brings the scroll lock and the items' visibility up to date, and glides back from beyond an end. Every
    /// change of the items does this, except between the next two: fill a long list there.
    void updateItem(bool = false);
    virtual void lockUpdateItem() { m_updateLocked = true; }
    virtual void unlockUpdateItem();
    /// A list whose content fits its window is locked: it can be pulled, but not flung.
    void updateScrollLock();
    bool getIsScrollLock() const { return m_scrollLocked; }
    void setIsScrollLock(bool locked) { m_scrollLocked = locked; }

    // Visibility

    void updateItemVisible();
    void endVisibleCheck() { updateItemVisible(); }
    void updateSlidingVisible(float /*dt*/) { updateItemVisible(); }
    /// While set, every item is shown, wherever it is.
    void setPassItemVisible(bool pass);
    void setItemVisible(Node* item, bool visible);
    /// Whatever has moved the container in this frame, the items that came into the window are drawn.
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;

    // Scrolling

    float getScrollPos();
    void setScrollPos(float pos);
    virtual void scrollTo(float pos, float duration);
    virtual void playScrolling(float pos, float duration);
    /// `align` is 0 for the window's top or left edge, 1 for the opposite one. The list may end up beyond an end.
    virtual void scrollToItem(Node* item, float align, float duration);
    void scrollToItemByIndex(int index, float align, float duration);
    void scrollToItemByTag(int tag, float align, float duration);
    /// To the window's top or left edge, as far as the list's ends allow.
    void scrollToItemByIndexAndEnsureRange(int index, float duration);
    /// Scrolls no further than it takes to show the whole item.
    void ensureVisibleItem(Node* item, float duration);
    void ensureVisibleItemByIndex(int index, float duration) { ensureVisibleItem(getItemByIndex(index), duration); }
    void ensureVisibleItemByTag(int tag, float duration) { ensureVisibleItem(getItemByTag(tag), duration); }
    /// Moves the container along the axis, but not beyond an end.
    void moveScrollContainerPos(float delta);
    void fixScrollContainerPos(Vec2& position) const;

    /// Where the container is at the scroll positions 0 and 1.
    virtual void calcScrollRangePos(Vec2* start, Vec2* end);
    /// Where the container is with the item at the window's top or left edge, and at the opposite one.
    void calcItemVisibleRangePos(Node* item, Vec2* first, Vec2* second);
    /// The same as scroll positions; untouched in a list that has no way to go.
    void calcItemVisibleRange(Node* item, float* first, float* second);
    /// For subclasses that snap to places: the first is added to the target of a fling.
    virtual Vec2 addClampPosition(const Vec2& /*target*/) { return {}; }
    virtual Vec2 getClampPosition(const Vec2& /*position*/) { return {}; }

    // Touches. The list hears them before the scene graph does, follows one finger and swallows none.

    void setTouchEnabled(bool enabled) override;
    /// False refuses new touches, and the listener stays.
    bool getTouchEnable() const { return m_touchEnable; }
    void setTouchEnable(bool enable) { m_touchEnable = enable; }
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

    /// False when the turn is not meant for this list.
    virtual bool scrollByWheel(const mirel2d::Wheel& wheel);

    virtual bool findTouchableNode(Node* item, Touch* touch);
    /// The first item under the touch, also outside the window.
    Node* getTouchScrollChild(Touch* touch);
    bool checkTouchScrollChild(Touch* touch) { return getTouchScrollChild(touch) != nullptr; }
    /// Cancels the presses in a node and below it.
    virtual void recursiveCancelled(Touch* touch, Event* event, Node* node);
    /// The same for the item on which the touch began.
    void cancelAndStoleTouch(Touch* touch, Event* event);
    /// The list shares every touch with its items, so there is nothing to claim or to give back.
    void claimTouch(Touch* /*touch*/) {}
    void restoreTouch() {}

    bool getIsDragging() const { return m_isDragging; }
    void setIsDragging(bool dragging) { m_isDragging = dragging; }
    /// True while a touch may still become a drag.
    bool getIsMoveCheck() const { return m_isMoveCheck; }
    void setIsMoveCheck(bool check) { m_isMoveCheck = check; }
    const Vec2& getFirstPoint() const { return m_firstPoint; }
    void setFirstPoint(const Vec2& point) { m_firstPoint = point; }
    const Vec2& getPrevPoint() const { return m_prevPoint; }
    void setPrevPoint(const Vec2& point) { m_prevPoint = point; }
    /// In the clock's monotonic microseconds.
    std::int64_t getBeginTime() const { return m_beginTime; }
    void setBeginTime(std::int64_t time) { m_beginTime = time; }
    /// True while the content is pulled beyond an end, from where it is not flung.
    bool getIsSlidingCancel() const { return m_isSlidingCancel; }
    void setIsSlidingCancel(bool cancel) { m_isSlidingCancel = cancel; }

    // Flinging and springing back

    /// Above 1, flings go further and faster.
    void setSlideFactor(float factor) { m_slideFactor = factor; }
    /// Starts the fling of a finger lifted at that point of the layer, if there is one.
    bool checkSliding(const Vec2& touchPoint);
    int findTouchHistoryIndex(std::int64_t now, float maxAge) const { return m_history.findIndex(now, maxAge); }
    /// Glides the container to the target, then calls `endSliding`.
    virtual void MoveAction(float duration, const Vec2& target);
    void endSliding();
    /// Updates the items' visibility after that many seconds.
    void DelayAction(float delay);
    /// Springs back from beyond an end, and tells the delegate when the ends reached have changed.
    virtual void checkScroll(bool notify);

    bool getIsTop() const { return m_isTop; }
    void setIsTop(bool top) { m_isTop = top; }
    bool getIsBottom() const { return m_isBottom; }
    void setIsBottom(bool bottom) { m_isBottom = bottom; }
    /// With false the delegate hears of the ends only after a drag or a fling, not after a tap.
    bool getIsEnableSimpleTouchScrolling() const { return m_notifyAfterTap; }
    void setIsEnableSimpleTouchScrolling(bool enable) { m_notifyAfterTap = enable; }

    // The marquee: the content passes by itself, again and again. A touch holds it and cannot drag it.

    /// `speed` is the seconds of one pass, and `type` is 0 for upwards or 1 for leftwards.
    void autoScroll(float speed, int type);
    /// Goes on with the pass from where the content is.
    void playAutoScroll();
    /// Until `playAutoScroll`, or the end of the next touch.
    void stopAutoScroll();
    void callbackScrollEnd(Node* /*container*/) { autoScroll(m_autoScrollSpeed, m_autoScrollType); }

    std::uint8_t getAutoScrollType() const { return m_autoScrollType; }
    void setAutoScrollType(std::uint8_t type) { m_autoScrollType = type; }
    bool getAutoScrollStop() const { return m_autoScrollStop; }
    void setAutoScrollStop(bool stop) { m_autoScrollStop = stop; }
    /// As an advertisement, the content enters from outside the window and leaves it wholly.
    bool getAutoScrollAdvertisement() const { return m_advertisement; }
    void setAutoScrollAdvertisement(bool advertisement) { m_advertisement = advertisement; }
    float getAutoScrollSpeed() const { return m_autoScrollSpeed; }
    void setAutoScrollSpeed(float speed) { m_autoScrollSpeed = speed; }

protected:
    static constexpr float kDragThreshold = 20;

    enum class DragState { Idle, Dragging };

    /// The container's positions at the two ends of a way.
    struct Span {
        Vec2 start;
        Vec2 end;

        Vec2 at(float ratio) const { return start + (end - start) * ratio; }
    };

    Span scrollSpan();
    /// Ends whatever fling, spring or scrolling runs, where it is.
    virtual void stopMoving();
    /// Not a list of rows.
    bool takesItems() const { return m_container && m_rows.keys.empty(); }
    float contentLength() const { return m_axis.of(m_container->getContentSize()); }
    /// Whether the content's upper or right end, and its lower or left end, show with the container at that place.
    bool showsHighEnd(float place) const;
    bool showsLowEnd(float place) const;
    void shiftItems(int first, const Vec2& offset);
    void renumberItems(int first, int firstZOrder);
    /// Makes the content longer or shorter at its end; on the screen no item moves.
    void growContent(float length);
    /// Adds the touch listener to the dispatcher.
    virtual void registerTouchListener();
    /// Turns the touch into a drag if it has come far enough.
    bool beginDrag(Touch* touch, Event* event, float threshold);
    /// Moves the content as the finger has moved since the previous point; beyond an end, less.
    void dragTo(const Vec2& point);
    bool isAutoScrolling() const { return m_autoScrollSpeed > 0; }

    CCZ4ScrollAxis m_axis;
    mirel2d::RefPtr<Node> m_container;
    DragState m_dragState = DragState::Idle;
    CCZ4TouchHistory m_history;
    float m_slideFactor = 1;

private:
    struct PlacedRow {
        std::int64_t key;
        Node* node;
    };
    using PlacedRows = std::map<int, PlacedRow>; ///< by index
    struct SteadyRow {
        int index;
        float y; ///< of the list's window
    };
    bool isTouched() const { return m_isDragging || m_isMoveCheck; }
    std::optional<SteadyRow> steadyRow(const Rows& next) const;
    void keepRowsOf(const PlacedRows& old);
    float rowY(int index) const;
    void placeRow(int index);
    void placeRowsInSight();

    /// Where the container rests when that end shows.
    float restAtHighEnd() const;
    float restAtLowEnd() const;
    void forgetTouch();
    void glideContainer(float duration, const Vec2& target, std::function<void()> then);
    Span autoScrollSpan() const;

    mirel2d::RefPtr<CCZ4ScrollBar> m_scrollBar;
    CCZ4ScrollLayerDelegate* m_delegate = nullptr;
    int m_gap = 0;
    bool m_updateLocked = false;
    bool m_scrollLocked = false;
    bool m_passItemVisible = false;
    /// The container's position for which the items' visibility is right.
    std::optional<Vec2> m_culledAt;
    /// Where the last frame showed the container, when, and how fast it had come there.
    float m_drawnPlace = 0;
    std::int64_t m_drawnTime = 0;
    float m_drawnSpeed = 0;

    Rows m_rows;
    float m_rowLength = 0;
    PlacedRows m_placedRows;

    std::optional<int> m_finger;
    mirel2d::RefPtr<Node> m_touchedItem;
    Vec2 m_firstPoint;
    Vec2 m_prevPoint;
    std::int64_t m_beginTime = 0;
    bool m_touchEnable = true;
    bool m_isDragging = false;
    bool m_isMoveCheck = false;
    bool m_isSlidingCancel = false;
    bool m_isTop = false;
    bool m_isBottom = false;
    bool m_notifyAfterTap = true;

    float m_autoScrollSpeed = 0;
    std::uint8_t m_autoScrollType = 0;
    bool m_autoScrollStop = false;
    bool m_advertisement = false;
};
