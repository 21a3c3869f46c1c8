/*
 * Drives the round of answer, reply and result on a quiz board. judgeAnswer takes the board's
 * verdict: a wrong answer shows its effect at once, while other judged answers start a timer after
 * which UpdateBoardGameMode lets the record reply. The waiting flag set along with that timer
 * keeps isPlayersTurn false. InitUI must run before the rest, which uses the background and the
 * board it sets, and EndScene stops the timers.
 */
#include "records/study/QuizScene.h"

#include "facade/GameSystemMgr.h"
#include "room/PlaceButton.h"
#include "state/SoundMgr.h"
#include "text/TableText.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

constexpr float kQuizReplySeconds = 0.5f;
/// Its z-order too.
constexpr int kQuizEffectTag = 1200;

} // namespace

void QuizScene::InitUI(const char* multiScene, BoardLayerQuiz* board) {
    GameSystem()->AddInterruptMatingObj(this);
    // Clears what an earlier start left behind, so that screens do not pile up.
    getRoot()->removeAllChildren();
    setBG(addScreenLayer("spr/zuriv_matching.z4spr", multiScene));
    m_boardLayer = board;
    board->mountIn(neededControl(BoardLayerQuiz::kFrame));
    board->SettingValue();
    board->RefreshUI();
    schedule(&cSceneBase::UpdateScene);
}

void QuizScene::EndScene() {
    unscheduleAllCallbacks();
    GameSystem()->RemoveInterruptMatingObj(this);
}

bool QuizScene::isPlayersTurn() const {
    return board().GetState() == BoardLayerQuiz::kSolving && !board().IsWaiting();
}

void QuizScene::showTurn() {
    // While the attempt is neither solved nor failed, the status text is empty.
    const int state = board().GetState();
    showPlaceButton(getBG(), board(), isPlayersTurn(),
                    state == BoardLayerQuiz::kSolved   ? tableText("IDSM_MYOSU_SOLVED")
                    : state == BoardLayerQuiz::kFailed ? tableText("IDSM_MYOSU_FAILED")
                                                       : Z4String());
}

void QuizScene::judgeAnswer() {
    // With nothing to judge, no reply is scheduled and the turn stays as it is.
    const BoardLayerQuiz::Verdict verdict = board().Chacksu();
    if (verdict == BoardLayerQuiz::kWrong)
        showResult(false);
    else if (verdict != BoardLayerQuiz::kNothingToJudge)
        scheduleReply();
}

void QuizScene::scheduleReply() {
    board().SetWaiting(true);
    schedule(&QuizScene::UpdateBoardGameMode, kQuizReplySeconds);
}

void QuizScene::UpdateBoardGameMode(float) {
    // The timer would repeat, so it is stopped first. Doing this at the end would also cancel the
    // reply that the branch for a variation has just scheduled.
    unschedule(&QuizScene::UpdateBoardGameMode);
    board().UpdateNext();
    if (board().GetState() == BoardLayerQuiz::kInVariation) {
        scheduleReply(); // a wrong line plays itself out
    } else if (board().GetState() == BoardLayerQuiz::kFailed) {
        showResult(false);
    } else if (board().GetState() == BoardLayerQuiz::kSolved) {
        showResult(true);
        onSolved();
    }
}

void QuizScene::restart() {
    // The pending reply is cancelled before the board is reset, or it would play into the fresh
    // position. An effect still running from the last result is taken away as well.
    unschedule(&QuizScene::UpdateBoardGameMode);
    getBG()->removeChildByTag(kQuizEffectTag);
    board().Retry();
}

void QuizScene::resume(const BoardLayerQuiz::Attempt& attempt) {
    board().Resume(attempt);
    // The timer does not survive the end of the scene, so a reply that was pending is scheduled
    // again with the full delay.
    if (attempt.isWaiting)
        scheduleReply();
}

void QuizScene::showResult(bool solved) {
    ZeviPlaySound(solved ? kSoundSuccess : kSoundFail);
    auto* effect = CCZ4Sprite::spriteSceneWithFile("spr/myosueffect.z4spr", solved ? "success_kor" : "fail_kor");
    // The sound has already been started, so a missing effect only costs the picture.
    if (!effect)
        return;
    effect->setPosition(getBG()->getContentSize().width / 2, getBG()->getContentSize().height / 2);
    // The effect removes itself when its animation ends, so no one else has to keep track of it.
    effect->playEndTarget([](Node* ended) { ended->removeFromParent(); });
    getBG()->addChild(effect, kQuizEffectTag, kQuizEffectTag);
    effect->playAnimation();
}
