/*
 * Plays one problem, which MyosuMgr names by play mode, group and index. StartScene builds the
 * board, takes up an attempt that was left, and fills in the texts; UpdateScene then keeps the
 * buttons in step with the state of the board. Hints and retries have two halves: askForHint and
 * askToRetry ask, and MyosuNext and MyosuReTry carry out. For the daily problem the second half
 * follows at once, while stage problems go through a popup or MyosuMgr first.
 */
#include "records/study/MyosuPlayScene.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "records/study/CornerView.h"
#include "room/board/BoardLayerMyosu.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/MyosuManager.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/layer/CCZ4UILayerEx.h"

using namespace mirel2d;

namespace {

constexpr float kProblemScale = 1.7f;

// Decides most differences in this scene: the title, the previous and next buttons, and how hints,
// retries and success are handled.
bool isDailyProblem() {
    return MyosuMgr()->GetPlayMode() == MyosuManager::kDailyProblem;
}

bool isProblemCleared() {
    return MyosuMgr()->playInfo().CheckClearStage(MyosuMgr()->GetCurrentGroup(), MyosuMgr()->GetCurrentIndex());
}

} // namespace

void MyosuPlayScene::StartScene() {
    const ViewPart corner = GetRuleMgr()->GetViewPart(RULEBOARD_MYOSU);
    BoardLayerMyosu* problemBoard = BoardLayerMyosu::create();
    InitUI("study", problemBoard);
    problemBoard->SetViewPart(corner);
    // The window is as large as the unscaled board. A problem on the whole board therefore gets
    // scale 1, and one in a corner 1.7, which shows about 59 percent of each side.
    showViewPart(*problemBoard, corner, {BoardGeometry::kSide, BoardGeometry::kSide}, kProblemScale);

    m_hintAsked = false;
    // The exchange empties m_leftAttempt, so an attempt is taken up once and the next start begins
    // afresh.
    if (const auto attempt = std::exchange(m_leftAttempt, std::nullopt))
        resume(*attempt);
    showProblem();
    // Called directly so that the turn and the buttons are right at once, without waiting for the
    // next update.
    UpdateScene(0);
    MyosuMgr()->CheckMyosuServiceCount();
}

void MyosuPlayScene::showProblem() {
    const MyosuInfo* problem = Spec()->GetMyosuInfo(MyosuMgr()->GetCurrentGroup(), MyosuMgr()->GetCurrentIndex());
    // If the tables have no such problem, the labels keep what they held.
    if (!problem)
        return;
    GameSystemMgr::SetFontString(getBG(), "<text>title",
                                 tableText(isDailyProblem() ? "IDSM_MYOSU_DAY" : problem->titleId));
    GameSystemMgr::SetFontString(getBG(), "<text>info1", tableText(problem->info1Id));
    GameSystemMgr::SetFontString(getBG(), "<text>info2", tableText(problem->info2Id));
}

void MyosuPlayScene::UpdateScene(float) {
    showTurn();
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>next", isPlayersTurn());
    // After a failed try there is no hint, but the position can still be taken to the try-out
    // board.
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>play",
                                    isPlayersTurn() || board().GetState() == BoardLayerQuiz::kFailed);
    CheckEnableQuestion();
}

void MyosuPlayScene::CheckEnableQuestion() {
    // Stages count from 0, so stage 0 has no previous one. At stage 4 the next button works only
    // if stage 5 exists and stage 4 is cleared; for the daily problem both buttons are hidden.
    const int stage = MyosuMgr()->GetCurrentIndex();
    const bool hasNext = Spec()->GetMyosuInfo(MyosuMgr()->GetCurrentGroup(), stage + 1) != nullptr;
    GameSystemMgr::ShowEnableZ4MenuItem(getBG(), "<btn>previous_question", !isDailyProblem(), stage > 0);
    GameSystemMgr::ShowEnableZ4MenuItem(getBG(), "<btn>next_question", !isDailyProblem(),
                                        hasNext && isProblemCleared());
}

void MyosuPlayScene::onSolved() {
    if (isDailyProblem())
        MyosuMgr()->dayInfo().SuccessCurrentPlay();
    else if (!isProblemCleared())
        MyosuMgr()->ReportSolved();
}

void MyosuPlayScene::askForHint() {
    // This has to be set before the daily branch, because MyosuNext does nothing without it.
    m_hintAsked = true;
    if (isDailyProblem())
        MyosuNext();
    else
        MsgInterfaceMgr()->ShowUserMyosuHintPopup();
}

void MyosuPlayScene::MyosuNext() {
    // The exchange comes first, so a call uses up the request even when it is not the player's
    // turn. A second call for the same request then plays nothing.
    if (!std::exchange(m_hintAsked, false) || !isPlayersTurn())
        return;
    // The hint plays the right move for the player, and the answer to it is scheduled as after a
    // move of their own.
    board().PlayRightMove();
    scheduleReply();
}

void MyosuPlayScene::askToRetry() {
    // The daily problem restarts directly; a stage is requested from MyosuMgr again with the same
    // group and index.
    if (isDailyProblem())
        MyosuReTry();
    else
        MyosuMgr()->PlayMyosuService(MyosuMgr()->GetCurrentGroup(), MyosuMgr()->GetCurrentIndex(), true);
}

void MyosuPlayScene::MyosuReTry() {
    // A hint still waiting for its answer belongs to the old try and must not play a move in the
    // new one.
    m_hintAsked = false;
    restart();
    MyosuMgr()->CheckMyosuServiceCount();
}

/// A try that has come to its end is used up.
const char* MyosuPlayScene::questionBeforeLeaving() const {
    // Null means that leaving needs no question; in every other state the text id of the question
    // is returned.
    const int state = board().GetState();
    return state == BoardLayerQuiz::kSolved || state == BoardLayerQuiz::kFailed ? nullptr : "IDSM_MYOSU_EXIT";
}

void MyosuPlayScene::OnCommand(Node*, const char* command) {
    // Copied here so that goToPrevious, which captures by value, can still run after this method
    // has returned.
    const int group = MyosuMgr()->GetCurrentGroup(), stage = MyosuMgr()->GetCurrentIndex();
    // The try-out board starts from before a wrong move, which is none of the record's. The rules may have refused
    // it.
    const int tryOutOffset =
        GetRuleMgr()->GetCurrNode(RULEBOARD_MYOSU) - GetRuleMgr()->GetCurrMove(RULEBOARD_MYOSU);
    const auto goToPrevious = [=] {
        GetSceneMgr()->LeaveScreen([=] { MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, group, stage - 1); });
    };
    // The play button passes tryOutOffset on: node 7 with move 8 gives -1, so the wrong move is
    // left out, and equal numbers give 0.
    pressButton(this, command,
                {{"<btn>chacksu", [&] { judgeAnswer(); }, Click::Silent},
                 {"<btn>next", [&] { askForHint(); }},
                 {"<btn>resume", [&] { askToRetry(); }},
                 {"<btn>play", [&] { GameSystem()->UseNoabogi(this, RULEBOARD_MYOSU, tryOutOffset); }},
                 {"<btn>previous_question", goToPrevious},
                 {"<btn>next_question", [&] { MyosuMgr()->PlayMyosuService(group, stage + 1, false); }},
                 {"<btn>setting", [] { GameSystem()->ShowSettingPopup(); }},
                 {"<btn>exit", [] { MsgInterfaceMgr()->ShowUserMyosuExitPopup(); }}});
}

std::function<void()> MyosuPlayScene::WayBack() const {
    // The attempt is copied now, but the scene is looked up only when the function runs. It
    // receives the attempt before the change of scene, so that StartScene finds it.
    return [attempt = board().attempt()] {
        auto* scene = dynamic_cast<MyosuPlayScene*>(GetSceneMgr()->GetSceneBase(SCENE_MYOSU_PLAY));
        scene->m_leftAttempt = attempt;
        GetSceneMgr()->ChangeScene(SCENE_MYOSU_PLAY);
    };
}

void MyosuPlayScene::onKeyReleased(KeyCode key, Event*) {
    // The back key asks with the same popup as the exit button.
    if (isOwnBackKey(key))
        MsgInterfaceMgr()->ShowUserMyosuExitPopup();
}
