#pragma once

#include "records/study/QuizScene.h"

#include <optional>

/// The problem that MyosuManager has put on RULEBOARD_MYOSU: one of the day, or a stage of a group.
class MyosuPlayScene : public QuizScene {
public:
    void StartScene() override;
    void UpdateScene(float seconds) override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;
    /// The attempt goes on as it was.
    std::function<void()> WayBack() const override;

    const char* questionBeforeLeaving() const override;

    void MyosuReTry();
    /// Plays the next right move for the player. Only for a hint that was asked for in this attempt, which goes on.
    void MyosuNext();

private:
    void onSolved() override;
    void showProblem();
    void CheckEnableQuestion();
    void askForHint();
    void askToRetry();

    std::optional<BoardLayerQuiz::Attempt> m_leftAttempt; ///< which the next start goes on with
    bool m_hintAsked = false;
};
