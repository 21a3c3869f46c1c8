#pragma once

#include "z4render/node/CCZ4Layer.h"
#include "z4render/scroll/CCZ4TouchHistory.h"

/// What the owner of a touch adapter hears. Points are in the adapter's space.
class cTouchAdapterLayerDelegate {
public:
    virtual ~cTouchAdapterLayerDelegate() = default;

    /// Whether the touch is wanted.
    virtual bool onAdapterTouchBegan(mirel2d::Touch*, mirel2d::Event*) { return true; }
    /// Both are null when the adapter has dropped the touch.
    virtual void onAdapterTouchEnded(mirel2d::Touch*, mirel2d::Event*) {}
    virtual void onAdapterTouchMoved(mirel2d::Touch*, mirel2d::Event*) {}
    /// True lets the touch finish as if it had ended.
    virtual bool onAdapterTouchCancelled(mirel2d::Touch*, mirel2d::Event*) { return true; }
    virtual void onAdapterScrollBegan(mirel2d::Vec2 /*delta*/) {}
    /// The previous point less the present one.
    virtual void onAdapterScrollMoved(mirel2d::Vec2 /*delta*/) {}
    // These two come only from the scroll adapter.
    virtual void onAdapterScrollEnded(mirel2d::Vec2 /*velocity*/, float /*flingParameter*/) {}
    virtual void onAdapterTapEnded(mirel2d::Vec2 /*point*/) {}
};

/// An invisible layer that turns touches into drags for its owner. The buttons and lists among its children work
/// until a drag starts; then it takes the touch from them.
class cTouchAdapterLayer : public CCZ4Layer {
public:
    using Touch = mirel2d::Touch;
    using Event = mirel2d::Event;
    using Vec2 = mirel2d::Vec2;

    /// False without an owner, and for one that is no delegate: the layer then drags and tells nobody.
    virtual bool initTouchAdapterLayer(Node* owner, mirel2d::SwallowMode swallowMode);
    /// Where touches may begin; empty at first.
    void setTouchRect(const mirel2d::Rect& rect) { m_touchRect = rect; }
    void setTouchActive(bool active) { m_touchActive = active; }
    bool isTouchActive() const { return m_touchActive; }
    /// Drops the present touch.
    void RestoreTouch();

    /// The first child under the touch, or null.
    Node* getTouchScrollChild(const Touch* touch) const;
    void cancelAndStoleTouch(Touch* touch, Event* event);

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

protected:
    static constexpr float kDragDistance = 30;

    /// Whether a finger that has come this way starts a drag.
    virtual bool startsDrag(Vec2 way) const { return way.length() >= kDragDistance; }
    virtual void _endedTouchProcess(Vec2) { m_dragging = false; }

    cTouchAdapterLayerDelegate* m_delegate = nullptr;
    CCZ4TouchHistory m_history;
    bool m_dragging = false;

private:
    /// True when a drag has just started.
    bool _moveTouchProcess(Vec2 point);
    static void recursiveCancelled(Touch* touch, Event* event, Node* node);

    Vec2 m_lastPoint;
    mirel2d::Rect m_touchRect;
    bool m_touchActive = true;
    mirel2d::SwallowMode m_swallowMode = mirel2d::SwallowMode::PassOn;
};

/// An adapter that drags along an axis, and tells taps and flings.
class cTouchScrollAdapterLayer : public cTouchAdapterLayer {
public:
    enum class Axis : std::int32_t { Vertical, Horizontal, Both };

    virtual bool initTouchScrollAdapterLayer(Node* owner) {
        return initTouchAdapterLayer(owner, mirel2d::SwallowMode::PassOn);
    }
    /// With both, every move is a drag.
    void setAxis(Axis axis) { m_axis = axis; }
    void setFlingMultiplier(float multiplier) { m_flingMultiplier = multiplier; }

protected:
    bool startsDrag(Vec2 way) const override;
    void _endedTouchProcess(Vec2 point) override;

private:
    Axis m_axis = Axis::Vertical;
    float m_flingMultiplier = 1;
};
