/*
 * Runs one lesson on RULEBOARD_STUDY, either browsed node by node or played as a quiz. StartScene
 * takes the option from the lesson's spec entry, and later code branches on it: UpdateScene uses
 * it to pick what stands under the board and which step buttons work. Placing a stone goes through
 * the judging in QuizScene, while the step buttons move the board directly. The comment list is
 * not filled by those paths but by RefreshUI, which listens for the board's kRefreshed
 * notification.
 */
#include "records/study/MyosuStudyScene.h"

#include "facade/GameSystemMgr.h"
#include "records/study/MyosuLobbyScene.h"
#include "room/PlaceButton.h"
#include "room/board/BoardLayerStudy.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/MyosuManager.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

/// Any other option is a quiz that may also be stepped through.
enum LessonOption { kBrowsedLesson = 0, kStrictQuiz = 1 };

CCZ4UILayerEx* makeLessonComment(const char* comment) {
    constexpr char kLabel[] = "<text>chat_clipping_text";
    constexpr float kLineSpacing = 1.3f;
    // A missing or empty comment makes no row at all.
    if (!comment || !*comment)
        return nullptr;
    return makeRow<CCZ4UILayerEx>({"spr/zuriv_matching.z4spr", "study_text_scroll"}, [&](CCZ4UILayerEx& row) {
        if (CCZ4Font* label = GameSystemMgr::SetFontString(&row, kLabel, comment))
            label->setLineSpacing(kLineSpacing);
        // Comes last, because the height depends on the text and on its line spacing.
        row.resizeHeightbyFont(kLabel);
    });
}

} // namespace

void MyosuStudyScene::StartScene() {
    const StudyInfo* lesson = Spec()->GetStudyInfo(MyosuMgr()->GetCurrentGroup(), MyosuMgr()->GetCurrentIndex());
    // Without a spec entry the scene falls back to browsing, and the title stays as the art has
    // it.
    m_lessonOption = lesson ? lesson->colour : kBrowsedLesson;
    BoardLayerStudy* lessonBoard = BoardLayerStudy::create();
    lessonBoard->SetInteractive(m_lessonOption != kBrowsedLesson);
    // Registered before InitUI, which refreshes the board once: a later registration would miss
    // that first notification and leave the comment list unfilled.
    m_listening.notification(BoardLayerStudy::kRefreshed, &MyosuStudyScene::RefreshUI);
    InitUI("study_learn", lessonBoard);
    if (lesson) {
        GameSystemMgr::SetFontString(getBG(), "<text>title",
                                     formatText("%s - %s", tableText(lesson->numberId), tableText(lesson->nameId)));
    }
    UpdateScene(0);
}

void MyosuStudyScene::EndScene() {
    m_listening.clear();
    QuizScene::EndScene();
}

void MyosuStudyScene::RefreshUI(Ref*) {
    fillList(getBG(), "<scroll>info2", std::array{GetRuleMgr()->GetComment(RULEBOARD_STUDY)}, makeLessonComment);
}

void MyosuStudyScene::UpdateScene(float) {
    // Passing false for the turn hides the place button, so the place under the board shows the
    // status text instead.
    if (m_lessonOption == kBrowsedLesson)
        showPlaceButton(getBG(), board(), false,
                        tableText(board().IsLast() ? "IDSM_STUDY_END" : "IDSM_STUDY_GO_ON"));
    else
        showTurn();
    const bool mayStep = m_lessonOption != kStrictQuiz;
    // At node 0 there is nothing to go back to. A strict quiz turns off both step buttons, as
    // stepping would give the answer away.
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>previous_question",
                                    mayStep && GetRuleMgr()->GetCurrNode(RULEBOARD_STUDY) > 0);
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>next_question", mayStep && !board().IsLast());
}

// Negative goes back, positive goes on. The range is not tested here; the buttons are disabled at
// both ends instead. The sound is the one for zero captures, whatever the node holds.
void MyosuStudyScene::step(int nodes) {
    board().MoveN(nodes);
    GameSystemMgr::GamePlayTurnSound(0);
    board().RefreshUI();
}

void MyosuStudyScene::OnCommand(Node*, const char* command) {
    // The button named resume starts the lesson over through restart; it has nothing to do with
    // QuizScene::resume, which takes up a saved attempt.
    pressButton(this, command,
                {{"<btn>chacksu", [&] { judgeAnswer(); }, Click::Silent},
                 {"<btn>previous_question", [&] { step(-1); }},
                 {"<btn>next_question", [&] { step(1); }},
                 {"<btn>resume", [&] { restart(); }},
                 {"<btn>setting", [] { GameSystem()->ShowSettingPopup(); }},
                 {"<btn>exit", MyosuLobbyScene::ReturnFromPlay}});
}

void MyosuStudyScene::onKeyReleased(KeyCode key, Event*) {
    if (isOwnBackKey(key))
        MyosuLobbyScene::ReturnFromPlay();
}
