#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"
#include "platform_common/records/GameRecords.h"
#include "room/PlayerPanel.h"
#include "room/WholeSeconds.h"
#include "room/board/BoardLayer.h"

#include <map>
#include <optional>
#include <string>

class RoomBase;
struct CRES_LIVEMATCH_NC_ALLREFERENCE;
struct CRES_LIVEMATCH_NC_ONEREFERENCEGUIDE;

/// The screen of an online room, for its players and for those who watch. It keeps nothing of the game: every frame
/// it shows what the active room and its rule board say.
class GameScene : public cSceneBase {
public:
    /// What is due when the scene comes onto the screen.
    enum EnterRoomFlag : int { kEnterPlainly = 0, kEnterAndChallenge = 1, kEnterAndAwaitChallenge = 2 };
    /// A live match's commentary by move number; that on one move in the order of its arrival.
    using GuideMap = std::multimap<int, LIVEMATCH_GUIDEINFO>;

    /// The scene while it is the current one, else null.
    static GameScene* current();

    // Visits and the board: GameScene.cpp

    GameScene();
    void StartScene() override;
    void EndScene() override;
    void PauseScene() override;
    void ResumeScene() override;
    void onEnter() override;
    void onExit() override;
    bool onTouchBegan(mirel2d::Touch*, mirel2d::Event*) override { return true; }

    void SetEnterRoomFlag(int flag) { m_enterRoomFlag = flag; }
    /// Shows the active room from scratch, in the layout that suits the player's part in it.
    void UpdateAllUIByActiveRoomData();
    /// Null before the first visit.
    BoardLayer* GetBoardLayer() const { return m_boardLayer; }
    /// Redraws the stones after a change on the rule board, which ends a count.
    void RefreshBoard();

    /// While a hint is on its way no stone can be placed.
    void SetStrokePending(bool pending) { m_strokePending = pending; }
    void RecvStroke(int x, int y);
    void StopStrokeAni();

    // Cards, title and the state of the buttons: GameScenePanels.cpp

    void RefreshUserUI();
    /// Whether the player is on the way back into the game, or has been asked to try once more.
    static bool hasLostConnection();

    // What the buttons do: GameSceneCommands.cpp

    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;
    const char* questionBeforeLeaving() const override;

    // Commentary and chat: GameSceneTalk.cpp

    const GuideMap& GetGuideMap() const { return m_guides; }
    /// A chat line has come while the chat is closed.
    void IncreaseUnreadChatNotice();

protected:
    void leaveForLobby() override;

private:
    void Update(float dt);
    void InitUI(const std::string& name);
    void StartCheckProcess(const RoomBase& room);

    void RefreshUserUI_Information(const RoomBase& room);
    void RefreshUserUI_RoomButton(const RoomBase& room);
    void refreshBettingButtons(const RoomBase& room);
    void refreshTitle();

    void placeStone(const RoomBase& room);
    void CheckOutRoom(const RoomBase& room);
    void ToggleShowStoenNumber(bool show);
    void openChat();
    void openCommentary();
    void openOdds(const RoomBase& room);

    void PP_RES_LIVEMATCH_NC_ALLREFERENCE(const CRES_LIVEMATCH_NC_ALLREFERENCE& message);
    void PP_RES_LIVEMATCH_NC_ONEREFERENCEGUIDE(const CRES_LIVEMATCH_NC_ONEREFERENCEGUIDE& message);
    void AddCommentary(const LIVEMATCH_GUIDEINFO& guide);
    void DisplayNewCommentary(bool show);
    bool IsDisplayCommentaryPopup() const;
    void showUnreadChat(int count);

    std::string m_uiName;
    mirel2d::RefPtr<BoardLayer> m_boardLayer;
    PlayerPanel m_blackPanel;
    PlayerPanel m_whitePanel;
    WholeSeconds m_clock;
    std::optional<double> m_pausedAt;
    int m_enterRoomFlag = kEnterPlainly;
    bool m_strokePending = false;
    int m_unreadChatCount = 0;
    GuideMap m_guides;
    Registrations m_listening{this};
};
