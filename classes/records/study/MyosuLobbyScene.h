#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"

#include <optional>

/// The way to the day's problems, the groups of problems and the courses.
class MyosuLobbyScene : public cSceneBase {
public:
    /// Numbered like MyosuManager's play modes.
    enum Tab : int { kToday = 1, kClasses, kCourses };

    /// Changes to this scene, at the list from which the problem or the lesson was opened.
    static void ReturnFromPlay();

    /// With a group or a course, the tab lists the problems or the lessons of that one.
    void ChangeTab(Tab tab, std::optional<int> group = {});
    Tab GetCurTab() const { return m_curTab; }

    bool init() override;
    void StartScene() override;
    void EndScene() override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

private:
    void RefreshTodayUI();
    void RefreshClassUI();
    void RefreshStudyUI();
    void RefreshMoneyData(mirel2d::Ref* = nullptr);
    void RefreshMyosuList(mirel2d::Ref*) { ChangeTab(kCourses); }
    void BackKeyLogic();

    Tab m_curTab = kToday;
    std::optional<int> m_curGroup;
    bool m_returning = false;
    CCZ4UILayerEx* m_moneyBar = nullptr;
    Registrations m_listening{this};
};
