/*
 * Replays a game record on the rule board RULEBOARD_GIBO, which the board layer moves and the
 * labels read. Buttons, the timer and the start of the scene all go through setAutoView or
 * UpdateAutoView, which end in showProgress, so the move count, the captures and the play and stop
 * buttons follow each move. m_shownNode is the node that was last written out; UpdateScene
 * compares it with the board to notice moves made in another way.
 */
#include "records/gibo/GiboViewScene.h"

#include "CommProtoMSG.pb.h"
#include "facade/GameSystemMgr.h"
#include "facade/ResultText.h"
#include "flow/cSceneManager.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "platform_common/MessageId.h"
#include "records/gibo/GiboMgr.h"
#include "records/gibo/GiboTexts.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/ShownName.h"
#include "ui/layer/CCZ4UILayerEx.h"

using namespace mirel2d;

namespace {

constexpr char kPlayRecordButton[] = "<btn>noabog_bt7";
constexpr char kStopRecordButton[] = "<btn>noabog_bt8";
constexpr int kLongStep = 5;

} // namespace

void GiboViewScene::StartScene() {
    // This must come before InitUI, because showPlayers puts the total into the title.
    m_totalMoves = GetRuleMgr()->GetTotalMove(RULEBOARD_GIBO);
    InitUI();
    showNumbers(false);
    // Besides switching the replay off, this writes the first progress and sets m_shownNode, so
    // the first UpdateScene finds no difference.
    setAutoView(false);
    schedule(&GiboViewScene::UpdateScene);
    m_listening.message(&GiboViewScene::PP_RES_CALC_POWER_RESULT);
}

void GiboViewScene::EndScene() {
    unscheduleAllCallbacks();
    m_listening.clear();
    // From here on the board no longer holds the record, so WayBack has to be called before the
    // scene ends.
    GetRuleMgr()->Close(RULEBOARD_GIBO);
}

void GiboViewScene::InitUI() {
    getRoot()->removeAllChildren();
    setBG(addScreenLayer("spr/zuriv_matching.z4spr", "maching4"));
    m_boardLayer = BoardLayerExGibo::create();
    m_boardLayer->mountIn(neededControl(BoardLayerExGibo::kFrame));
    showPlayers();
}

void GiboViewScene::showPlayers() {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    GiboMgr& lists = *GetGiboMgr();
    tagGAME_INFO game;
    rules.GetGameInfo(RULEBOARD_GIBO, game);
    // Ranks are taken over for 19x19 games only; on a smaller board both players get 0.
    const bool ranked = rules.GetBoardSize(RULEBOARD_GIBO) == 19;
    const GiboPlayer black{lists.m_blackName, ranked ? game.blackRank : 0};
    const GiboPlayer white{lists.m_whiteName, ranked ? game.whiteRank : 0};

    // The title is kept in GiboMgr and built only when there is none yet, so a title set before
    // the scene starts is shown as it is.
    if (lists.m_viewTitle.empty())
        lists.m_viewTitle = giboTitle(m_totalMoves, resultText(resultOnBoard(RULEBOARD_GIBO)), black, white);
    setFittedText(getBG(), "<text>info2", lists.m_viewTitle, "...");
    for (const auto& [seat, player] : {std::pair{1, black}, {2, white}}) {
        setFittedText(getBG(), formatText("<text>player%d", seat), player.shownName(), "..");
        GameSystemMgr::SetFontString(getBG(), formatText("<text>grade%d", seat), player.shownRank());
    }
}

void GiboViewScene::showProgress() {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    m_shownNode = rules.GetCurrNode(RULEBOARD_GIBO);
    GameSystemMgr::SetFontString(getBG(), "<text>move",
                                 tableText("IDSM_GIBOVIEW_MOVE", rules.GetCurrMove(RULEBOARD_GIBO), m_totalMoves));
    for (const auto& [label, colour] : {std::pair{"<text>taken1", STONE_BLACK}, {"<text>taken2", STONE_WHITE}}) {
        GameSystemMgr::SetFontString(getBG(), label,
                                     tableText("IDSM_GIBOVIEW_TAKEN", rules.GetCaptured(RULEBOARD_GIBO, colour)));
    }
    // The play button is hidden during the automatic replay, and at the last move it is shown but
    // disabled.
    GameSystemMgr::ShowEnableZ4MenuItem(getBG(), kPlayRecordButton, !m_autoView, !m_boardLayer->IsLast());
    GameSystemMgr::ShowZ4MenuItem(getBG(), kStopRecordButton, m_autoView);
}

void GiboViewScene::UpdateScene(float) {
    // step and the automatic replay update m_shownNode themselves, so a difference here means that
    // the board moved by itself, and that stops the replay.
    if (GetRuleMgr()->GetCurrNode(RULEBOARD_GIBO) != m_shownNode)
        setAutoView(false);
}

void GiboViewScene::showNumbers(bool show) {
    m_boardLayer->SetShowStoneNumber(show);
    m_boardLayer->RefreshUI();
    GameSystemMgr::ShowZ4MenuItem(getBG(), "<btn>message", !show);
    GameSystemMgr::ShowZ4MenuItem(getBG(), "<btn>erase", show);
}

void GiboViewScene::step(int moves) {
    m_boardLayer->MoveN(moves);
    m_boardLayer->RefreshUI();
    // This comes after the move, so that showProgress reads the new position.
    setAutoView(false);
}

void GiboViewScene::setAutoView(bool on) {
    m_autoView = on;
    UpdateAutoView();
}

// Runs both at once from setAutoView and later from the timer. With two moves left, pressing play
// makes the first immediately and sets the timer; the timer makes the second, IsLast then turns
// m_autoView off, and no further timer is set.
void GiboViewScene::UpdateAutoView(float) {
    // Any waiting call is dropped first, so pressing stop leaves none behind and pressing play
    // never leaves two.
    unschedule(&GiboViewScene::UpdateAutoView);
    if (m_autoView) {
        m_boardLayer->MoveN(1);
        m_boardLayer->RefreshUI();
        m_boardLayer->playMoveSound();
        m_autoView = !m_boardLayer->IsLast();
    }
    // The timer is set anew after each move, so a changed interval counts from the next move on.
    if (m_autoView)
        schedule(&GiboViewScene::UpdateAutoView, GetPlayerMgr()->settings.autointerval);
    showProgress();
}

std::function<void()> GiboViewScene::WayBack() const {
    std::string record;
    GetRuleMgr()->GetSgf(RULEBOARD_GIBO, record);
    // Record and node are copied into the function, which therefore still works after EndScene has
    // closed the board.
    return [record, node = GetRuleMgr()->GetCurrNode(RULEBOARD_GIBO)] { GiboMgr::Replay(record, node); };
}

bool GiboViewScene::CheckCalcPower(int boardId, int) {
    // An answer for another board is dropped before the popup is tried.
    return boardId == m_boardLayer->GetRuleBoardId() && CalcPowerPopup::ShowKnown(*this, *m_boardLayer);
}

void GiboViewScene::PP_RES_CALC_POWER_RESULT(const ProtoMSG::RES_SV_CALC_POWER_RESULT& answer) {
    // The facade hears it first, and has kept it.
    CheckCalcPower(answer.mobile_sub_num(), GetRuleMgr()->GetCurrMove(RULEBOARD_GIBO));
}

void GiboViewScene::OnCommand(Node*, const char* command) {
    // The two tools work on the position that is shown, so it must stand still for them.
    const auto stopAnd = [&](auto tool) {
        // The tool is captured by value, since the parameter of stopAnd is gone by the time the
        // button's action runs.
        return [this, tool] {
            setAutoView(false);
            tool();
        };
    };
    const auto goToEnd = [&] {
        m_boardLayer->MoveLast();
        m_boardLayer->RefreshUI();
        setAutoView(false);
    };
    // The first button steps back by the current node number: at node 37 it asks for -37 moves and
    // so reaches the start.
    pressButton(this, command,
                {{"<btn>noabog_bt1", [&] { step(-GetRuleMgr()->GetCurrNode(RULEBOARD_GIBO)); }},
                 {"<btn>noabog_bt2", [&] { step(-kLongStep); }},
                 {"<btn>noabog_bt3", [&] { step(-1); }},
                 {"<btn>noabog_bt4", [&] { step(1); }},
                 {"<btn>noabog_bt5", [&] { step(kLongStep); }},
                 {"<btn>noabog_bt6", goToEnd},
                 {kPlayRecordButton, [&] { setAutoView(true); }},
                 {kStopRecordButton, [&] { setAutoView(false); }},
                 {"<btn>message", [&] { showNumbers(true); }},
                 {"<btn>erase", [&] { showNumbers(false); }},
                 {"<btn>noabogi", stopAnd([this] { GameSystem()->UseNoabogi(this, RULEBOARD_GIBO, 0); })},
                 {"<btn>friend", stopAnd([this] { GameSystem()->UseCalcPower(this, RULEBOARD_GIBO); })},
                 {"<btn>setting", [] { GameSystem()->ShowSettingPopup(); }},
                 {"<btn>exit", [] { GetSceneMgr()->ChangeScene(SCENE_GIBO); }},
                 {"<btn>main", [] { GetSceneMgr()->ChangeScene(SCENE_LOBBY); }}});
}

void GiboViewScene::onKeyReleased(KeyCode key, Event*) {
    if (isOwnBackKey(key))
        GetSceneMgr()->ChangeScene(SCENE_GIBO);
}
