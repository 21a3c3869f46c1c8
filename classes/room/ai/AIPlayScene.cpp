// Coming and going, a new game, and taking up a saved one.

#include "room/ai/AIPlayScene.h"

#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/StartPopup.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "platform_common/SavedAIGame.h"
#include "platform_common/money/ClientPaidService.h"
#include "ranking/notices/CommonPopup.h"
#include "room/ai/AIGiveUpPopup.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "room/ai/RoomAIPlay.h"
#include "room/board/BoardLayer.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/AIGameEnding.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/ShownName.h"
#include "ui/layer/CCZ4UILayerEx.h"

using namespace mirel2d;

namespace {

// The AI scene runs at 30 frames a second instead of the usual 50. EndScene() has to set the usual
// value again, since the interval belongs to the director and outlives the scene.
constexpr float kAIFrameSeconds = 1.f / 30;
constexpr float kUsualFrameSeconds = 0.02f;
constexpr float kSettingsDelay = 0.1f;

// An empty text is what the rest of the scene takes as "no saved game", so clearing it is what
// stops the question about continuing.
void forgetSavedGame() {
    GetPlayerMgr()->aiGameSgf.clear();
    GetPlayerMgr()->aiGameTime = 0;
}

} // namespace

AIPlayScene* AIPlayScene::current() {
    return GetSceneMgr()->getCurSceneAs<AIPlayScene>();
}

// The cast gives null both when no room is active and when the active room is of another kind, so
// callers need just one test.
RoomAIPlay* AIPlayScene::GetRoom() {
    return dynamic_cast<RoomAIPlay*>(GameSystem()->FindActiveRoom());
}

// The order matters: the room must exist before ProcessContinue(), which gives up without one, and
// the board layer must exist before resetGameState(), which hides its target.
void AIPlayScene::StartScene() {
    GameSystem()->AddInterruptMatingObj(this);
    GetPacketProcessMan()->SP_SV_ASK_AIGAME(true);
    GetPlayerMgr()->aiSceneEntered = true;
    Director::getInstance()->setAnimationInterval(kAIFrameSeconds);
    ROOMINFO info{};
    info.roomNum = RULEBOARD_AIPLAY;
    GameSystem()->CreateRoom(ROOMDATA_AIPLAY, info);

    CreateBackUI();
    resetGameState();
    m_secAccum = {};
    schedule(&AIPlayScene::Update);
    // True also means that the question about the saved game is open. Only when there is nothing
    // to take up do the settings follow, a tenth of a second later.
    if (!ProcessContinue())
        after(kSettingsDelay, [this] { OnClickPlay(); });
    // Fills the cards, buttons and title at once instead of leaving them blank until the first
    // scheduled frame.
    Update(0);
}

void AIPlayScene::EndScene() {
    GetPacketProcessMan()->SP_SV_ASK_AIGAME(false);
    Director::getInstance()->setAnimationInterval(kUsualFrameSeconds);
    unschedule(&AIPlayScene::Update);
    m_boardLayer->HideTarget(false);
    GameSystem()->RemoveRoomByRoomNum(RULEBOARD_AIPLAY, false);
    GameSystem()->RemoveInterruptMatingObj(this);
}

// The background comes first: the board is mounted in one of its controls, and both player panels
// are built on it.
void AIPlayScene::CreateBackUI() {
    getRoot()->removeAllChildren();
    setBG(addScreenLayer("spr/zuriv_matching.z4spr", "ai_matching"));
    m_boardLayer = BoardLayer::create();
    m_boardLayer->mountIn(neededControl(BoardLayer::kFrame));
    m_panels = {PlayerPanel(getBG(), STONE_BLACK), PlayerPanel(getBG(), STONE_WHITE)};
}

// Drops whatever still belongs to the previous game: an AI move that waits to be shown,
// outstanding handicap replies and a hint. It runs on entering the scene, before a new game and
// after the end of one.
void AIPlayScene::resetGameState() {
    m_pendingAIMove.reset();
    m_handicapReplyCount = 0;
    m_boardLayer->HideTarget(true);
    StopStrokeAni();
}

// The clocks get whole seconds: frames of 0.4 s add up to 0.4, 0.8 and 1.2, so the third passes 1
// on and keeps 0.2, while the others pass 0. The display comes last so that it already shows an AI
// move played in this frame, or the end of the game that it brought.
void AIPlayScene::Update(float dt) {
    GameSystem()->OnSecTimer(m_secAccum.pass(dt));
    m_boardLayer->update(dt);
    playPendingAIMove(dt);
    if (GetRoom()) {
        UpdateUserInfoUI();
        UpdateButtonState();
        UpdateTitle();
    }
}

void AIPlayScene::OnCommand(Node* /*sender*/, const char* command) {
    pressButton(this, command,
                {{"<btn>chacksu", [&] { OnClickChacksu(); }, Click::Silent},
                 {"<btn>ask", [&] { OnClickPlay(); }},
                 {"<btn>close", [] { GetSceneMgr()->ChangeScene(SCENE_LOBBY); }},
                 {"<btn>giveup", [] { GameSystem()->ShowPopup(AIGiveUpPopup::createPopup(), kTagResign); }},
                 {"<btn>gaga", [] { MsgInterfaceMgr()->ShowAIPlayCountHousePopup(); }},
                 {"<btn>friend", [&] { OnClickEstimate(); }},
                 {"<btn>pass", [&] { OnClickPass(); }},
                 {"<btn>setting", [] { GameSystem()->ShowSettingPopup(); }},
                 {"<btn>sin", [&] { OnClickStroke(); }}});
}

void AIPlayScene::onKeyReleased(KeyCode key, Event* /*event*/) {
    const RoomAIPlay* room = GetRoom();
    // During a game the back key does nothing here, so a game is not left by accident.
    if (isOwnBackKey(key) && room && !room->CheckOnGame())
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
}

// A new game

void AIPlayScene::OnClickPlay() {
    // A saved game goes first: as long as its text is there, this asks about it instead of opening
    // the settings. The settings popup is not opened a second time.
    if (!GetPlayerMgr()->aiGameSgf.empty())
        AskToContinue();
    else if (!GameSystem()->FindPopup(kTagAIPlaySetting))
        MsgInterfaceMgr()->ShowAIPlaySettingPopup();
}

void AIPlayScene::ForcePlayAIGame(int aiKey, const std::string& stageId, int x, int y) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    RoomAIPlay* room = GetRoom();
    if (!room)
        return;
    GameSystem()->RemovePopup(kTagAIPlaySetting); // the first stone may take longer than the player waits
    AIGameEnding::forget();
    ZeviPlaySound(kSoundStart);
    resetGameState();
    room->SetStage(stageId, aiKey);
    room->StartAIGame();
    // Set after resetGameState(), which puts it to zero. ReceiveAIMove() counts it down, one for
    // each reply to a handicap stone.
    m_handicapReplyCount = GetRuleMgr()->GetHandy(RULEBOARD_AIPLAY);
    // With white, the player waits for the AI's opening stone. It came with the answer that made
    // the game, so it is placed without a thinking delay and not reported back, and the turn is
    // passed on here instead of by a reply.
    if (room->GetMyStone() == STONE_WHITE) {
        OnAIPut(x, y, AIMoveKind::Put);
        ChangeTurn();
    }
    m_boardLayer->RefreshUI();
    announceStart();
}

void AIPlayScene::announceStart() {
    // The turn is black's until the server has taken the handicap stones.
    const eStone first = GetRuleMgr()->GetHandy(RULEBOARD_AIPLAY) > 0 ? STONE_WHITE : STONE_BLACK;
    GameSystem()->ShowPopup(StartPopup::createPopup(0, shownName(GetRoom()->FindGamer(first)->m_nickName), first),
                            kTagGameStart);
    const Z4String power = AIPlaySettingPopup::PowerName(AIPlaySettingPopup::setting_data_.power);
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, tableText("IDSM_START_AI_VS_USER", power));

    // EndAIPlayLogic() reports the same value, so it must stay unchanged until the game is over.
    m_startTime = GetClientTime()->GetLocalTime().GetTime();
    const USERINFO_C& user = GetPlayerMgr()->GetUserInfo();
    GetLogAPI()->AIPlayStart(m_startTime, Clock::wallSeconds(), GetPlayerMgr()->GetUserID(), user.premiumCode,
                             ClientPaidService::CheckServicePrice(user, kServiceAIGame));
}

// A saved game

bool AIPlayScene::ProcessContinue() {
    if (GetPlayerMgr()->aiGameSgf.empty())
        return false;
    // The age decides between three ways: past kKeptSeconds the game is dropped, up to
    // kFreshSeconds it goes on without a question, and in between the player is asked.
    const std::int64_t age = GetClientTime()->GetLocalTime() - PCTime(GetPlayerMgr()->aiGameTime);
    if (age > SavedAIGame::kKeptSeconds) {
        forgetSavedGame();
        return false;
    }
    // A noted ending also skips the question: that game was already over for the player, and
    // resuming it lets EndAsBefore() finish it.
    if (age <= SavedAIGame::kFreshSeconds || AIGameEnding::kept())
        return ContinueAI();
    AskToContinue();
    return true;
}

// The saved text stays untouched while the question is open and when the back key leads to the
// lobby. Only "no" discards it.
void AIPlayScene::AskToContinue(const char* textId) {
    CommonPopup* question = GameSystem()->AskYesNo(
        tableText(textId), kTagMessageBox, [this](Node*) { Handle_AI_CountinueYes(); },
        [this](Node*) { Handle_AI_CountinueNo(); });
    if (!question)
        return;
    // No gives the game up. The player may have asked for a new one, and the back key is no answer.
    question->AutoButtonTouchDisableTrue();
    question->SetkeyBackClicked_CloseBtn([](Node*, const char*) { GetSceneMgr()->ChangeScene(SCENE_LOBBY); }, "");
}

// False means that the text could not be read, the room is gone or the rule board refused the
// moves. No request has been sent then, and the settings are still the old ones.
bool AIPlayScene::ContinueAI() {
    const std::string& text = GetPlayerMgr()->aiGameSgf;
    const std::optional<SavedAIGame> saved = SavedAIGame::read(text);
    RoomAIPlay* room = GetRoom();
    if (!saved || !room || !GetRuleMgr()->SetSgf(RULEBOARD_AIPLAY, saved->sgf))
        return false;
    // The game's own settings replace the current ones, since the power among them also sets how
    // long the AI seems to think.
    AIPlaySettingPopup::SetSettingData(saved->settings);
    m_boardLayer->MoveLast();
    room->ContinuAIGame();
    m_boardLayer->RefreshUI();
    GetPacketProcessMan()->SP_REQ_AI_CONTINUE(GetPlayerMgr()->GetUserInfo().userNum, saved->settings.power, text);
    return true;
}

void AIPlayScene::RecvContinue(const std::string& stageId, int aiKey) {
    if (RoomAIPlay* room = GetRoom()) {
        room->SetStage(stageId, aiKey);
        // Passes the turn on, which asks for the AI's move if it is the AI's. This comes before
        // EndAsBefore(), because a count is allowed only on the player's turn or after two passes.
        ChangeTurn();
        EndAsBefore();
    }
}

void AIPlayScene::Handle_AI_CountinueYes() {
    if (!ContinueAI())
        OnClickPlay();
}

void AIPlayScene::Handle_AI_CountinueNo() {
    if (const RoomAIPlay* room = GetRoom()) {
        // Must come before OnClickPlay(), which would otherwise find the text and ask the same
        // question again.
        forgetSavedGame();
        OnClickPlay();
        room->SendRemove(true);
    }
}
