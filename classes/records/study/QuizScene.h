#pragma once

#include "flow/cSceneBase.h"
#include "room/board/BoardLayerQuiz.h"

/// What the scenes of a problem and of a lesson share: an answer is judged, the record replies a moment later, and
/// an effect tells how it ended. The player counts as busy meanwhile.
class QuizScene : public cSceneBase {
public:
    void EndScene() override;

protected:
    /// Builds the screen anew around that board, and starts solving.
    void InitUI(const char* multiScene, BoardLayerQuiz* board);
    BoardLayerQuiz& board() const { return *m_boardLayer; }
    /// Whether the player may answer now.
    bool isPlayersTurn() const;

    void judgeAnswer();
    void scheduleReply();
    /// Back to the first position; a reply that is pending never comes.
    void restart();
    /// Goes on with an attempt whose position is still on the rule board.
    void resume(const BoardLayerQuiz::Attempt& attempt);
    /// Shows the place button, or in its place how things stand.
    void showTurn();

    virtual void onSolved() {}

private:
    void UpdateBoardGameMode(float);
    void showResult(bool solved);

    mirel2d::RefPtr<BoardLayerQuiz> m_boardLayer;
};
