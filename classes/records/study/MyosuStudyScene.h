#pragma once

#include "dispatch/Registrations.h"
#include "records/study/QuizScene.h"

/// The lesson that MyosuManager has put on RULEBOARD_STUDY: one that is stepped through, or a quiz.
class MyosuStudyScene : public QuizScene {
public:
    void StartScene() override;
    void EndScene() override;
    void UpdateScene(float seconds) override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

private:
    /// Shows the comment of the node that the board shows.
    void RefreshUI(mirel2d::Ref* = nullptr);
    void step(int nodes);

    int m_lessonOption = 0;
    Registrations m_listening{this};
};
