#pragma once

#include "ranking/tutorial/TutorialScrollLayer.h"
#include "ui/popup/BaseZ4Popup.h"

/// Five pages for a new player, turned by swiping or by buttons.
class TutorialPopup : public BaseZ4Popup, public TutorialScrollLayer::TouchCallBack {
public:
    /// The stored setting that says that the player has seen it.
    static constexpr const char* kSeenKey = "PLAY_TUTORIAL";

    static TutorialPopup* createPopup();
    ~TutorialPopup() override;

    mirel2d::Node* createDefaultControl(ControlProperty* property) override;
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void CallBack_ScrollTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void CallBack_ScrollTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event) override;

private:
    void InitUI();
    void UpdateCurIdxUI();
    void turnPage(int delta);

    TutorialScrollLayer* m_pages = nullptr;
    mirel2d::Vec2 m_touchStart;
};
