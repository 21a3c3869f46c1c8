#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"
#include "state/AutoChallengeState.h"
#include "z4/text/TextView.h"

#include <cstdint>
#include <span>
#include <string_view>

class CCZ4UILayerEx;
struct ROOM_MOD_INFO;

/// The screen that a player comes back to: who they are, the games of the channel, and the ways to everything else.
///
/// It lives as long as the program and hears its messages all the time, so the lists of rooms and users stay
/// current, and a game can start, while another scene is shown.
class LobbyScene : public cSceneBase {
public:
    static constexpr const char* kArtFile = "spr/waiting_room.z4spr";
    /// Posted when the automatic challenge starts, and when it ends.
    static constexpr const char* kSearchStarted = "SHOW_AUTO_MATCHING_UI";
    static constexpr const char* kSearchEnded = "HIDE_AUTO_MATCHING_UI";
    static constexpr const char* kChannelsChanged = "REFRESH_CHANNEL_LIST";

    static LobbyScene* node();
    /// Null while another scene is the current one.
    static LobbyScene* current();
    LobbyScene();

    bool init() override;
    void StartScene() override;
    void EndScene() override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onEnter() override;
    void onEnterTransitionDidFinish() override;
    void onExit() override;
    bool onTouchBegan(mirel2d::Touch*, mirel2d::Event*) override { return true; }
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

    /// The bottom bar.
    virtual CCZ4UILayerEx* getBG1() const { return m_bg1; }
    virtual void setBG1(CCZ4UILayerEx* bar) { m_bg1 = bar; }

    // The head and the marks: LobbyScene.cpp

    void RefreshUIServer();
    void RefreshUserUI(mirel2d::Ref* sender = nullptr);
    void RefreshUserGrade();
    void RefreshNewMark(mirel2d::Ref* sender = nullptr);
    void RefreshNewsBtn(float dt = 0);
    void UpdateMiddleButtons(bool show);
    /// Tells an open channel popup that the channels have changed.
    static void UpdateChannelList();

    // The lists: LobbySceneLists.cpp

    /// Asks for all rooms and users, if a channel has been entered since they were last asked for.
    void EnterLobbyLogic();
    /// 0 all rooms, 1 professional, 2 nine-dan, 3 those of the player's grade.
    void ChangeRoomListTab(int tab);
    /// Marks the chosen tab.
    void RefreshRoomList();
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;

    // Finding an opponent: LobbySceneGames.cpp

    /// Invites the waiting users one after another.
    void StartAutoChallenge(const BD_RULE& rule, MatchBoard board);
    /// Withdraws any search: this one, or a direct match.
    void StopAutoChallenge();
    /// A direct match was asked for.
    void NoteDirectGame(MatchBoard board) { m_searchedBoard = board; }
    const AutoChallengeState& GetAutoChallengeState() const { return m_autoChallenge; }
    /// Invites one user, in the name of the automatic challenge.
    void RequestWithGame(Utf16View nickname);
    static void ShowMatchingRefuseMsg(int refusal, MatchBoard board, Utf16View nickname);

private:
    static constexpr int kTabCount = 4;

    void Update(float dt);
    void greetAfterSignIn();
    void showStartPopups();
    /// Tells the player if the time of the chosen board has ended since the last look.
    void checkChosenBoard(mirel2d::Ref* sender = nullptr);
    void UpdateDateInfo();
    bool CheckDateInfo() const;

    void listenForLists();
    /// Has the next drawing show the rooms of the tab, however many changes come before it. What the player is
    /// looking at stays where it is.
    void refreshRooms(mirel2d::Ref* sender);
    void showRooms(std::span<const ROOM_MOD_INFO* const> rooms);
    void showEmptyListText();
    void EnableServerBtnFunc(float dt = 0);
    /// Sets one of the two flags below.
    void noteListComplete(bool& list);
    void PP_SV_ALLUSERINFO(const ProtoMSG::RES_SV_ALLUSERINFO& message);
    void PP_SV_END_ALLUSERINFO(const ProtoMSG::RES_SV_ALLUSERINFO_END& end);
    void PP_SV_MODIFYUSER(const ProtoMSG::MSG_SV_MODIFYUSER& message);
    void PP_SV_START_ALLROOMINFO(const ProtoMSG::RES_SV_ALLROOMINFO_START& start);
    void PP_SV_ALLROOMINFO(const ProtoMSG::RES_SV_ALLROOMINFO& message);
    void PP_SV_END_ALLROOMINFO(const ProtoMSG::RES_SV_ALLROOMINFO_END& end);
    void PP_SV_MODIFYROOM(const ProtoMSG::MSG_SV_MODIFYROOM& message);

    void listenForGames();
    void NextAutoChallenge();
    /// Whether the automatic challenge is waiting for that user.
    bool isBeingAsked(std::string_view nicknameField) const;
    void UpdateAutoChallenge(float dt);
    void PP_REQ_REFUSE_BDWITHGAME(const ProtoMSG::REQ_SV_BDWITHGAME_REFUSE& message);
    void PP_REQ_NINE_LINE_RANKING_REFUSE(const ProtoMSG::REQ_SV_NINE_LINE_RANKING_REFUSE& message);
    void PP_REQ_AUTO_MATCHING(const ProtoMSG::REQ_SV_AUTO_MATCHING& message);
    void PP_MSG_ACTROOM(const ProtoMSG::MSG_SV_ACTROOM& message);
    void PP_MSG_ACTROOM_AUTO_MATCHING(const ProtoMSG::MSG_SV_ACTROOM_AUTO_MATCHING& message);
    void PP_MSG_NINE_LINE_ACTROOM(const ProtoMSG::MSG_SV_NINE_LINE_ACTROOM& message);

    CCZ4UILayerEx* m_bg1 = nullptr;
    AutoChallengeState m_autoChallenge;
    bool m_autoChallengeShown = false;           ///< What was last posted about it.
    MatchBoard m_searchedBoard = kMatchNineteen; ///< Of the latest search that the server knows of.
    int m_roomListTab = 0;
    bool m_roomsChanged = false;
    bool m_userListComplete = false;
    bool m_roomListComplete = false;
    Registrations m_listening{this};
};
