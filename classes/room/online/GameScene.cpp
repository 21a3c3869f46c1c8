/*
 * Runs the screen of the active online room: it picks and builds a layout, passes time on to the
 * room clocks and shows the board and the cards. StartScene fills the screen through
 * UpdateAllUIByActiveRoomData, which has InitUI build a layout when its name has changed and then
 * refreshes the board and the cards. From then on Update first sends the frame's time through
 * m_clock to OnSecTimer and afterwards lets RefreshUserUI read the room. A pause is made good
 * through the same m_clock.
 */
#include "room/online/GameScene.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/ResultText.h"
#include "flow/cSceneManager.h"
#include "lobby/ResultPopup.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "net/RawMessages.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayer.h"
#include "room/online/ProtectScoreChecker.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "ui/layer/CCZ4UILayerEx.h"

using namespace mirel2d;

namespace {

constexpr float kPlayFrameSeconds = 1.f / 30;
constexpr float kUsualFrameSeconds = 0.02f;

// A player gets "maching5" only when three things hold together: the largest board, no bets (or
// is8DanBetting) and rankFlag 1. A betting room without is8DanBetting therefore gives "maching1",
// whatever the rank flag.
const char* layoutFor(const RoomBase& room) {
    const ROOMINFO& info = room.GetRoomInfo();
    if (!room.CheckGamer())
        return info.isLiveMatch || info.bettingRoom ? "maching2" : "maching1";
    const bool noBets = !info.bettingRoom || info.is8DanBetting;
    const bool fixedRank = GetPlayerMgr()->GetUserInfo().rankFlag == 1;
    return room.GetBoardLines() == kMaxBoardLines && noBets && fixedRank ? "maching5" : "maching1";
}

} // namespace

GameScene* GameScene::current() {
    return GetSceneMgr()->getCurSceneAs<GameScene>();
}

GameScene::GameScene() {
    m_listening.message(&GameScene::PP_RES_LIVEMATCH_NC_ALLREFERENCE);
    m_listening.message(&GameScene::PP_RES_LIVEMATCH_NC_ONEREFERENCEGUIDE);
}

void GameScene::StartScene() {
    BaseZ4Popup::RemoveForceAllPopup();
    // The interval belongs to the shared Director and outlives this scene, so EndScene has to set
    // it back. Here it is about 0.033 s, or 30 frames a second, against 50 at the usual 0.02 s.
    Director::getInstance()->setAnimationInterval(kPlayFrameSeconds);
    schedule(&GameScene::Update);
    UpdateAllUIByActiveRoomData();
    showUnreadChat(0);
    DisplayNewCommentary(false);
}

void GameScene::EndScene() {
    Director::getInstance()->setAnimationInterval(kUsualFrameSeconds);
    unschedule(&GameScene::Update);
    m_clock = {};
}

void GameScene::PauseScene() {
    ProtectScoreChecker::CloseProtectScorePopup();
    m_pausedAt = Clock::monotonicSeconds();
}

/// The server's clocks have run on. Ours catch up now, before the messages that have waited set them anew.
void GameScene::ResumeScene() {
    // The exchange empties m_pausedAt, so a resume without a pause, or a second one, adds no time.
    // A pause at 100.0 and a resume at 112.5 pass 12.5 seconds to the clock.
    if (const auto pausedAt = std::exchange(m_pausedAt, std::nullopt))
        GameSystem()->OnSecTimer(m_clock.pass(static_cast<float>(Clock::monotonicSeconds() - *pausedAt)));
}

void GameScene::onEnter() {
    cSceneBase::onEnter();
    // Taken and reset in one step, so that a flag acts on one entry only. Awaiting an answer also
    // needs an active room; without one, that flag does nothing.
    const int flag = std::exchange(m_enterRoomFlag, kEnterPlainly);
    if (RoomBase* room = GameSystem()->FindActiveRoom(); room && flag == kEnterAndAwaitChallenge) {
        room->AwaitAnswerOf(room->GetRoomInfo().ownerNickname.utf8());
        MsgInterfaceMgr()->ShowOppUserNegotiatePopup();
    } else if (flag == kEnterAndChallenge) {
        GameSystem()->SendChallengeLogic(GameSystem()->GetActiveRoomNum());
    }
}

void GameScene::onExit() {
    // It may be entered again at once, for a room that opened while this one was being left.
    if (current() != this)
        m_enterRoomFlag = kEnterPlainly;
    m_guides.clear();
    cSceneBase::onExit();
}

void GameScene::Update(float dt) {
    GameSystem()->OnSecTimer(m_clock.pass(dt));
    if (m_boardLayer)
        m_boardLayer->update(dt);
    // A room that has let the player back in is empty until its board comes. What was shown stays until then.
    const RoomBase* room = GameSystem()->FindActiveRoom();
    // A player's room is refreshed even while the connection is lost, which lets statusOf show its
    // offline text. Only a room in which the user has no seat is left as it was.
    if (room && (room->CheckGamer() || !hasLostConnection()))
        RefreshUserUI();
}

void GameScene::UpdateAllUIByActiveRoomData() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room)
        return;
    // This comes first because it creates the board layer. The resets below are needed even when
    // the layout is kept, since the old board layer may still show a target, numbers or a hint
    // from before.
    InitUI(layoutFor(*room));
    if (!m_boardLayer)
        return;
    m_clock = {};
    StopStrokeAni();
    m_boardLayer->HideTarget(true);
    m_boardLayer->SetShowStoneNumber(false);
    RefreshBoard();
    RefreshUserUI();
    StartCheckProcess(*room);
}

void GameScene::InitUI(const std::string& name) {
    // The same name keeps the whole layout, board layer included. A new name replaces the
    // background, and with it the panels and the board layer, which are tied to its controls.
    if (name == m_uiName)
        return;
    if (getBG())
        getBG()->removeFromParent();
    m_uiName = name;
    CCZ4UILayerEx* ui = addScreenLayer("spr/zuriv_matching.z4spr", name.c_str());
    setBG(ui);
    setTouchEnabled(true);

    m_blackPanel = PlayerPanel(ui, STONE_BLACK);
    m_whitePanel = PlayerPanel(ui, STONE_WHITE);
    m_boardLayer = BoardLayer::create();
    m_boardLayer->mountIn(neededControl(BoardLayer::kFrame));
    // The unread count and the commentary sign live in members, so a freshly built layout has to
    // be given both again.
    showUnreadChat(m_unreadChatCount);
    DisplayNewCommentary(!m_guides.empty());
}

void GameScene::leaveForLobby() {
    // With the name gone, the next InitUI builds its layout anew even if it is the same one.
    m_uiName.clear();
    GameSystem()->RequestOutRoom();
    cSceneBase::leaveForLobby();
}

/// Who comes late to a live match is told how it ended.
void GameScene::StartCheckProcess(const RoomBase& room) {
    if (room.GetRoomState() != RoomState::Ended || !room.GetRoomInfo().isLiveMatch)
        return;
    const RecordResult result = resultOnBoard(room.GetRoomNum());
    // The screen can be set up again while the result is still open; the tag keeps a second popup
    // from being put on top of it.
    if (result.reason == RESULT_UNDECIDED || GameSystem()->FindPopup(kTagGameResult))
        return;
    GameSystem()->ShowPopup(ResultPopup::createPopup(room.DescribeResult(result)), kTagGameResult);
}

void GameScene::RefreshBoard() {
    if (!m_boardLayer)
        return;
    m_boardLayer->ForgetCount();
    m_boardLayer->RefreshUI();
}

void GameScene::RecvStroke(int x, int y) {
    // Ends the wait for the hint in any case. If the turn has passed on meanwhile, the point is
    // dropped and only the waiting state is cleared.
    StopStrokeAni();
    // By the board: while the opponent is away, no clock runs.
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (m_boardLayer && room && GetRuleMgr()->GetGameTurn(room->GetRoomNum()) == room->GetMyStone())
        m_boardLayer->SetStrokeAni(x, y);
}

void GameScene::StopStrokeAni() {
    // The notice is closed only if a hint was really pending, so calls without one leave the
    // notice popup alone.
    if (std::exchange(m_strokePending, false))
        MsgInterfaceMgr()->CloseNoticeSmallPopup();
    if (m_boardLayer)
        m_boardLayer->StopStrokeAni();
}
