#pragma once

#include "z4render/scroll/CCZ4ScrollLayer.h"

/// A row of pages, of which one is the current one.
class TutorialScrollLayer : public CCZ4ScrollLayer {
public:
    class TouchCallBack {
    public:
        virtual void CallBack_ScrollTouchBegan(Touch* touch, Event* event) = 0;
        virtual void CallBack_ScrollTouchEnded(Touch* touch, Event* event) = 0;

    protected:
        ~TouchCallBack() = default;
    };

    static TutorialScrollLayer* createScrollLayer(eScrollLayerType type, const Rect& clip,
                                                  CCZ4ScrollLayerDelegate* delegate, int gapOffset);

    /// Not owned.
    void setTouchCallBack(TouchCallBack* callBack) { m_touchCallBack = callBack; }
    int getCurrentIndex() const { return m_currentIndex; }
    /// Slides to that page, or to the nearest that there is.
    void UpdateCurrentIndex(int index);
    /// Does nothing beyond the first and the last page.
    void MovePage(int delta);
    /// Comes to rest after a swipe: a fifth of a page in its direction is enough to turn the page.
    void UpdateTutorialItem(bool swipedBack);

    void calcScrollRangePos(Vec2* start, Vec2* end) override;
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    /// It would come to rest between two pages.
    bool scrollByWheel(const mirel2d::Wheel&) override { return false; }

private:
    int m_currentIndex = 0;
    TouchCallBack* m_touchCallBack = nullptr;
};
