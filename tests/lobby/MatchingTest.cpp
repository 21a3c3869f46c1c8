// The play menu, the waiting users and invitations, against a server that answers on cue.

#include "betting/CBettingAlarm.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "lobby/matching/MatchingPopup.h"
#include "lobby/matching/MatchingWaitPopup.h"
#include "lobby/matching/WithPlayRecvPopup.h"
#include "lobby/users/UserListItem.h"
#include "lobby/users/UserListPopup.h"
#include "lobby/users/UserSearchPopup.h"
#include "net/NetworkManager.h"
#include "state/ClientChannelMgr.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "tests/support/StagedLobby.h"
#include "text/TableText.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using namespace ProtoMSG;
using server::utf8Text;
using server::wireText;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Id and nickname hold the same text, so an answer addressed by either can be compared with the
// name that was passed in. Number 7 is what the offer test later expects as target_user_num.
USERINFO_C_INVITE inviter(const std::string& nickname) {
    USERINFO_C_INVITE record{};
    record.userNum = 7;
    record.rank = 47;
    record.wins = record.losses = record.energy = 12'345;
    record.money = 999'999'999'999;
    record.id.set(Utf8View(nickname));
    record.nickname = record.id;
    return record;
}

// The tests play the server's part with the hear helpers and read what the client sent through
// sent<T>(). Reading takes the messages out: a second read returns just those of that type sent
// since the first, which is why at(0) can mean the newest step and why an earlier check affects a
// later one.
struct Matching : testing::Test, StagedLobby {
    Matching() {
        hearRooms({room(1, "kumo", "hwan"), room(2, "okdol", "namu"), room(3, "baram", "yun7"),
                   room(4, "iseul", "gureum")});
    }

    void tapAndWait(Spot spot) {
        tap(spot);
        runFor(0.3, 0.1);
    }
    // The sequence ties a refusal to one run of the automatic challenge. Tests that have no such
    // run going pass 0.
    void hearRefusal(const std::string& from, int kind, std::int64_t sequence) {
        REQ_SV_BDWITHGAME_REFUSE refusal;
        refusal.set_target_id(wireText("mirae"));
        refusal.set_my_nickname(wireText(from));
        refusal.set_rkind(kind);
        refusal.set_auto_matching_seq(sequence);
        hear(refusal);
    }
    // "mirae" is the player under test, so the default reaches the client as its own invitation;
    // another name in `to` makes one meant for somebody else.
    void hearInvitation(const std::string& from, const std::string& to = "mirae") {
        REQ_SV_BDWITHGAME invitation;
        invitation.set_target_id(wireText(to));
        invitation.set_my_ui(recordBytes(inviter(from)));
        hear(invitation);
    }
    void hearOffer() {
        REQ_SV_AUTO_MATCHING offer;
        offer.set_my_info(recordBytes(inviter("dolsori")));
        offer.set_bd_rule(recordBytes(BD_RULE{}));
        hear(offer);
    }
    // Returns the invitations since the last call, in the order of sending, and so doubles as a
    // reset. Nine-line challenges travel in another message and do not appear here.
    std::vector<std::string> invited() {
        std::vector<std::string> ids;
        for (const auto& invitation : sent<REQ_SV_BDWITHGAME>())
            ids.push_back(utf8Text(invitation.target_id()));
        return ids;
    }
    std::vector<int> refusals() {
        std::vector<int> kinds;
        for (const auto& refusal : sent<REQ_SV_BDWITHGAME_REFUSE>())
            kinds.push_back(refusal.rkind());
        return kinds;
    }
    // Korean time is nine hours ahead of UTC, so 22:00 is set as 13:00 and 9:59 as 0:59. Hours
    // below 9 would come out negative; the callers stay between 9 and 22.
    static void setKoreanTime(int hour, int minute) {
        GetClientTime()->Initialize(PCTime(2025, 6, 15, hour - 9, minute, 0).GetSystemTime());
    }
};

// Three ways to end a search are tried: the back key, starting a search for the other board, and
// leaving for another scene. Each must send a withdrawal that names the search that was running.
TEST_F(Matching, ADirectSearchIsWithdrawnHoweverItEnds) {
    tap("<btn>matching_menu");
    shot("play_menu");
    tap("<btn>info");
    picture().save("play_menu_help");
    tap("<_btn>empty2");

    tap("<btn>19_btn");
    EXPECT_TRUE(sent<REQ_SV_AUTO_MATCH_REGIST>().at(0).is_direct());
    shot("play_menu_searching");
    pressBack();
    EXPECT_EQ(sent<REQ_SV_AUTO_MATCH_DELETE>().size(), 1u);
    EXPECT_TRUE(find("<btn>refuse") && !find("<scene>finding")) << "the first press only stops the search";

    // The size check above has already taken the first withdrawal, so at(0) below is the one
    // caused by tapping nine lines while nineteen was being searched.
    tap("<btn>19_btn");
    tap("<btn>9_btn");
    EXPECT_EQ(sent<REQ_SV_AUTO_MATCH_DELETE>().at(0).auto_match_type(), kMatchNineteen);
    // The nine-line search is still running here, so leaving for the practice scene has to
    // withdraw that one.
    tap("<btn>auto");
    EXPECT_EQ(sent<REQ_SV_AUTO_MATCH_DELETE>().at(0).auto_match_type(), kMatchNine);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_AI_PLAY);
}

TEST_F(Matching, NineLinesHaveTheirHoursAndChannelAndADirectGameNeedsGold) {
    tap("<btn>matching_menu");
    // Tries a button and reports whether a registration went out. It first clears the notice of
    // the previous try and afterwards stops a search that did start, so that the calls do not
    // influence each other. A notice from a refused try stays on the screen until the next call.
    const auto registers = [&](const char* button) {
        MsgInterfaceMgr()->CloseNoticeSmallPopup();
        runFor(0.3, 0.1);
        tap(button);
        const bool registered = !sent<REQ_SV_AUTO_MATCH_REGIST>().empty();
        if (registered)
            tap("<_btn>close_match");
        return registered;
    };
    // Both edges are probed a minute apart: 10:00 is already open and 22:00 is already closed.
    for (const auto& [hour, minute, open] :
         {std::tuple{9, 59, false}, {10, 0, true}, {21, 59, true}, {22, 0, false}}) {
        setKoreanTime(hour, minute);
        EXPECT_EQ(registers("<btn>9_btn"), open) << hour;
    }
    // The last case, 22:00, was refused, and its notice is still up because nothing has called the
    // helper since.
    EXPECT_TRUE(shows("10:00 to 22:00 (UTC+9)"));
    shot("play_menu_closed");

    // Noon rules out the hours as a reason, so with checkNineServer set the channel alone makes
    // the difference between the next two tries.
    setKoreanTime(12, 0);
    GameSystem()->GetGameConfig().checkNineServer = 1;
    EXPECT_TRUE(registers("<btn>9_btn"));
    GetClientChannelMgr()->SetCurrentChannel(2);
    EXPECT_FALSE(registers("<btn>9"));

    // The limit itself is enough: 200,000 gold registers and 199,999 brings up the message box
    // instead.
    GetPlayerMgr()->SetMoney(200'000);
    EXPECT_TRUE(registers("<btn>19_btn"));
    GetPlayerMgr()->SetMoney(199'999);
    EXPECT_FALSE(registers("<btn>19_btn"));
    EXPECT_TRUE(GameSystem()->FindPopup(kTagLowMessageBox));
}

// The order of the list is the order of asking. Anna refuses, Bora lets the time run out, Dami
// leaves before her turn and Eun refuses. Chul, whose third argument of 20 sets him apart from the
// others, is passed over throughout.
TEST_F(Matching, TheAutomaticChallengeAsksEqualsInTurn) {
    hearUsers({user(2, "anna"), user(3, "bora"), user(4, "chul", 20), user(5, "dami"), user(6, "eun")});
    tap("<btn>matching_menu");
    tap("<btn>19");
    // The serial belongs to the run that the tap has just started, so it has to be read after it.
    // Refusals count when they carry this number.
    const std::int64_t run = LobbyScene::current()->GetAutoChallengeState().GetSerial();
    EXPECT_THAT(invited(), ElementsAre("anna"));
    EXPECT_TRUE(find("<scene>finding"));

    // The first refusal has the right name but the serial of an earlier run; the second has the
    // right serial but comes from someone not asked yet. Accepting either would move on to Bora
    // too early.
    hearRefusal("anna", 0, run - 1);
    hearRefusal("bora", 0, run);
    EXPECT_THAT(invited(), IsEmpty()) << "neither is the answer that it waits for";
    hearRefusal("anna", 0, run);
    EXPECT_THAT(invited(), ElementsAre("bora"));

    // Dami is next in line after Bora once Chul is skipped, so her departure must make the
    // challenge go on to Eun.
    hearChange(eListModAction::Delete, user(5, "dami"));
    // Bora does not answer. At 9.5 seconds she is still being waited for and at 10.5 the next one
    // has been asked, which puts the limit at about ten seconds.
    runFor(9.5, 0.5);
    EXPECT_THAT(invited(), IsEmpty());
    runFor(1, 0.5);
    EXPECT_THAT(invited(), ElementsAre("eun"));
    // Eun was the last candidate, so her refusal ends the run: the registration is withdrawn, the
    // searching display goes and the player is told.
    hearRefusal("eun", 0, run);
    EXPECT_EQ(sent<REQ_SV_AUTO_MATCH_DELETE>().size(), 1u);
    EXPECT_TRUE(shows("Nobody here could play") && !find("<scene>finding"));
}

TEST_F(Matching, TheAutomaticChallengeBeginsWithTheListOfUsersAndEndsWithTheLine) {
    tap("<btn>matching_menu");
    tap("<btn>19");
    // False marks a list that has more to come. The search shows at once but asks nobody until the
    // closing part arrives; Anna is then asked although she was in the first part, so the parts
    // add up instead of replacing each other.
    hearUsers({user(2, "anna"), user(3, "bora")}, false);
    EXPECT_TRUE(find("<scene>finding"));
    EXPECT_THAT(invited(), IsEmpty());
    hearUsers({user(3, "bora")});
    EXPECT_THAT(invited(), ElementsAre("anna"));
    // Twelve seconds is longer than the wait for one answer, so a run that survived the lost line
    // would have moved on or given up with its message by now.
    GetNetworkMgr()->CloseSockets();
    runFor(12, 0.5);
    EXPECT_FALSE(find("<scene>finding") || shows("Nobody here could play"));
}

TEST_F(Matching, MaintenanceAlsoClosesWhatWasOpenBefore) {
    hearUsers({user(2, "anna")});
    // Checks that a button brings up the maintenance notice and that the notice leaves by itself
    // within four seconds. The pointer serves for comparison alone; the popup may be gone by then
    // and must not be used through it.
    const auto expectRefusal = [&](const char* button) {
        tapAndWait(button);
        EXPECT_TRUE(shows("under maintenance")) << button;
        BaseZ4Popup* notice = BaseZ4Popup::topmost();
        runFor(4, 0.25);
        EXPECT_NE(BaseZ4Popup::topmost(), notice);
    };
    tapAndWait("<btn>matching_menu");
    // The flag is set with the menu already open, so checking on opening is not enough: each
    // button has to look again when it is tapped.
    GetPlayerMgr()->connectionDenied = true;
    for (const char* button : {"<btn>19", "<btn>9_btn", "<btn>auto"})
        expectRefusal(button);
    tapAndWait("<btn>close");
    expectRefusal("<btn>charge_gold");
    // The list of users and the question still open under maintenance. The refusal comes at the
    // last step, when the invitation would be sent.
    tapAndWait("<btn>waiting");
    tap(find("<btn>select"));
    tapAndWait("<btn>ask");
    expectRefusal("<btn>yes");
    EXPECT_THAT(invited(), IsEmpty());
    EXPECT_THAT(sent<REQ_SV_AUTO_MATCH_REGIST>(), IsEmpty());
}

TEST_F(Matching, OnNineLinesRefusalsGoByMessagesOfTheirOwn) {
    hearUsers({user(2, "anna"), user(3, "bora")});
    tap("<btn>matching_menu");
    tap("<btn>9");
    // Takes the newest nine-line challenge out of the sent messages and names whom it was
    // addressed to.
    const auto asked = [&] { return utf8Text(sent<REQ_SV_NINE_LINE_RANKING_MATCH>().at(0).target_user_id()); };
    EXPECT_EQ(asked(), "anna");
    REQ_SV_NINE_LINE_RANKING_REFUSE refusal;
    refusal.set_target_id(wireText("mirae"));
    refusal.set_my_nickname(wireText("anna"));
    // The nineteen-line test reads the serial from the state; here it is written out, this being
    // the first automatic challenge of the test.
    refusal.set_auto_matching_seq(1);
    hear(refusal);
    EXPECT_EQ(asked(), "bora");
    // The search and its popups have to go before the invitation arrives, since a player who is
    // occupied refuses as busy without being asked.
    tapAndWait("<_btn>close_match");
    BaseZ4Popup::RemoveForceAllPopup();

    REQ_SV_NINE_LINE_RANKING_MATCH invitation;
    invitation.set_target_user_id(wireText("mirae"));
    invitation.set_my_userinfo(recordBytes(inviter("dolsori")));
    hear(invitation);
    runFor(1, 0.25);
    tapAndWait("<btn>cancel");
    EXPECT_EQ(utf8Text(sent<REQ_SV_NINE_LINE_RANKING_REFUSE>().at(0).target_id()), "dolsori");
    // The answer must go by the nine-line message alone; a second refusal by the ordinary one
    // would answer an invitation that was not made.
    EXPECT_THAT(sent<REQ_SV_BDWITHGAME_REFUSE>(), IsEmpty());
}

TEST_F(Matching, AnOfferIsTakenWhileSearchingAndOtherwiseAskedAbout) {
    SMALLUSERINFO anna = user(2, "anna");
    // This flag concerns nine lines, while both searches below are for nineteen, so Anna must
    // still be asked.
    anna.refusesNineLineInvitations = 1;
    hearUsers({anna});
    tap("<btn>matching_menu");
    // The first button starts a direct search, the second the automatic challenge. Both settings
    // are switched off before each tap, so each search has to send its own MSG_SV_NOINVITE and
    // cannot rely on the one before.
    for (const char* search : {"<btn>19_btn", "<btn>19"}) {
        GetPlayerMgr()->settings.invite = GetPlayerMgr()->settings.invite9 = false;
        tap(search);
        EXPECT_FALSE(sent<MSG_SV_NOINVITE>().empty()) << "whoever searches can be found";
    }
    EXPECT_THAT(invited(), ElementsAre("anna")) << "the other board has no say";
    // While a search runs, the offer is accepted at once without a question, and the automatic
    // challenge ends with it.
    hearOffer();
    EXPECT_EQ(sent<REQ_SV_AUTO_MATCHING_ALLOW>().at(0).target_user_num(), 7);
    EXPECT_FALSE(LobbyScene::current()->GetAutoChallengeState().IsActive() || WithPlayRecvPopup::s_instance);

    // With no search left, the same offer needs the player's consent and opens the popup. The next
    // one finds that question open and is refused as busy.
    GetPlayerMgr()->settings.invite9 = true;
    hearOffer();
    EXPECT_TRUE(WithPlayRecvPopup::s_instance);
    hearOffer();
    EXPECT_THAT(refusals(), ElementsAre(kRefusalBusy));
}

TEST_F(Matching, AnInvitationGetsExactlyOneAnswer) {
    // Neither an invitation for somebody else nor one from a one-letter name opens a question.
    // They are not refused either: the first refusals() below reads from the start of the test and
    // finds a single entry, the one for "second".
    hearInvitation("dolsori", "somebody else");
    hearInvitation("d");
    EXPECT_FALSE(WithPlayRecvPopup::s_instance);

    // Nineteen wide letters test the layout in the picture. The second invitation is refused at
    // once and leaves the first one standing.
    hearInvitation(std::string(19, 'W'));
    hearInvitation("second");
    EXPECT_THAT(refusals(), ElementsAre(kRefusalOtherInvitation));
    runFor(1, 0.25);
    shot("invitation");
    // Ten seconds after the popup came there is still no refusal, and after twelve there is
    // exactly one.
    runFor(9, 0.25);
    EXPECT_THAT(refusals(), IsEmpty());
    runFor(2, 0.25);
    EXPECT_THAT(refusals(), ElementsAre(kRefusalNoAnswer));

    hearInvitation("dolsori");
    // The tap falls just before the wait runs out, and the second after it carries the clock past
    // that point. The expired timer must not add a refusal to the acceptance.
    runFor(10.95, 0.05);
    tap("<btn>confirm");
    runFor(1, 0.1);
    EXPECT_EQ(sent<REQ_SV_BDWITHGAME_ALLOW>().size(), 1u);
    EXPECT_THAT(refusals(), IsEmpty());

    hearInvitation("dolsori");
    // Another popup arrives while the question is open. The close button is therefore looked up in
    // the invitation itself, as a search by name could meet a button of the other popup.
    GameSystem()->ShowPopup(CBettingAlarm::createPopup({}), kTagRoomListData);
    runFor(1, 0.1);
    tap(WithPlayRecvPopup::s_instance->getControl("<btn>close"));
    runFor(1, 0.1);
    EXPECT_THAT(refusals(), ElementsAre(kRefusalDeclined)) << "the news of a match lies below";

    // The setting changes while the question is open. Leaving the lobby refuses the invitation as
    // busy, and the cleanup must not put back the value from when it arrived.
    GetPlayerMgr()->settings.invite = true;
    hearInvitation("dolsori");
    GetPlayerMgr()->settings.invite = false;
    GetSceneMgr()->ChangeScene(SCENE_SHOP);
    runFor(1, 0.1);
    EXPECT_THAT(refusals(), ElementsAre(kRefusalBusy)) << "the player has gone elsewhere";
    EXPECT_FALSE(GetPlayerMgr()->settings.invite) << "as it was set meanwhile";
}

// The three refusals are read together and keep their order: busy with the list of waiting users
// open, declined by the button that also turns invitations off, and not wanted for the one that
// follows.
TEST_F(Matching, InvitationsAreRefusedForABusyPlayerAndOneWhoWantsNone) {
    tapAndWait("<btn>waiting");
    hearInvitation("dolsori");
    tapAndWait("<btn>close");

    hearInvitation("dolsori");
    runFor(1, 0.25);
    tapAndWait("<btn>refuse_inviting");
    EXPECT_FALSE(sent<MSG_SV_NOINVITE>().empty());
    hearInvitation("dolsori");
    EXPECT_THAT(refusals(), ElementsAre(kRefusalBusy, kRefusalDeclined, kRefusalNotWanted));

    // Turning off ordinary invitations leaves nine-line ones alone, so this one still opens a
    // question and can be accepted.
    REQ_SV_NINE_LINE_RANKING_MATCH nineLines;
    nineLines.set_target_user_id(wireText("mirae"));
    nineLines.set_my_userinfo(recordBytes(inviter("dolsori")));
    hear(nineLines);
    runFor(1, 0.25);
    EXPECT_EQ(textOf("<text>info1-1"), "dolsori");
    tap("<btn>confirm");
    EXPECT_EQ(utf8Text(sent<REQ_SV_NINE_LINE_RANKING_MATCH_ALLOW>().at(0).target_user_id()), "dolsori");
}

// Checks the wording for each listed kind outside an automatic challenge, hence the sequence 0.
// Kind 7 deliberately shares the words of kind 0.
TEST_F(Matching, EveryRefusalHasItsWords) {
    hearUsers({user(2, "anna")});
    const std::pair<int, const char*> cases[] = {{0, "declined"},
                                                 {1, "anna did not answer"},
                                                 {2, "another invitation"},
                                                 {3, "no longer here"},
                                                 {4, "in a game"},
                                                 {5, "invitations off"},
                                                 {6, "No room"},
                                                 {7, "declined"},
                                                 {8, "cannot play"},
                                                 {20, "You have too little"},
                                                 {21, "has too little"},
                                                 {22, "at most 0 gold"},
                                                 {24, "too often"},
                                                 {25, "own connection"},
                                                 {26, "cannot start"},
                                                 {100, "busy"}};
    for (const auto& [kind, words] : cases) {
        hearRefusal("anna", kind, 0);
        EXPECT_TRUE(shows(words)) << kind;
        // Without this, words left from an earlier kind could satisfy a later check.
        GameSystem()->RemovePopup(kTagNotice);
    }
}

TEST_F(Matching, WaitingUsersComeInPagesAndCanBeFoundAndInvited) {
    // Of the 124 users made here the full list shows 120. The player, the busy user, the unwilling
    // one and the name beginning with $ are left out.
    std::vector users{
        user(kOwnNumber, "mirae"),         user(2, "playing"),    user(3, "unwilling"), user(4, "$newcomer"),
        user(5, std::string(19, 'W'), 47), user(6, "#GG_dolsori")};
    users[1].stateBits = SMALLUSERINFO::kStateBusy;
    users[2].refusesInvitations = 1;
    users[4].money = 999'999'999'999;
    // Numbers start at 10, so player30 is user 40, which the departure below relies on. The third
    // argument rises by one after every three users, from 2 to 41.
    for (int n = 0; n < 118; ++n) {
        users.push_back(user(10 + n, formatText("player%d", n), 2 + n / 3));
        users.back().nation = n % 4;
    }
    hearUsers(users);
    tapAndWait("<btn>waiting");
    auto* list = dynamic_cast<CCZ4ScrollLayer*>(find("<scroll>userlist"));
    ASSERT_EQ(list->getItemCount(), 2);
    tap(find("<btn>select", list->getItemByIndex(0)));
    shot("players_my_grade");
    tap("<btn>profile");
    EXPECT_EQ(sent<REQ_SV_USERINFO>().size(), 1u);
    // No answer to the profile request is staged, so the waiting popup is closed by hand before
    // the test goes on.
    MsgInterfaceMgr()->ShowWaittingPopup(false);

    tap("<btn>all");
    // Pulling at the end of the list adds up to 50 rows: 50, 100, then the remaining 120. The
    // fourth round shows that nothing is added once all are there.
    for (const int rows : {50, 100, 120, 120}) {
        EXPECT_EQ(list->getItemCount(), rows);
        list->setScrollPos(1);
        drag({240, 300}, {240, 400});
        runFor(0.5, 0.1);
        EXPECT_TRUE(list->getItemByIndex(rows - 1)->isVisible()) << "the next page begins below it";
    }
    tap("<input>search");
    type("player30\n");
    runFor(0.3, 0.1);
    shot("players_search");
    tapAndWait("<btn>ask");
    shot("players_invite");
    tapAndWait("<btn>yes");
    EXPECT_THAT(invited(), ElementsAre("player30"));

    // The same player leaves while the question is open.
    MsgInterfaceMgr()->CloseRequestPlayPopup();
    tapAndWait("<btn>ask");
    hearChange(eListModAction::Delete, user(40, "player30"));
    tapAndWait("<btn>yes");
    EXPECT_THAT(invited(), IsEmpty());
    EXPECT_TRUE(shows("has left"));
}

TEST_F(Matching, TheSearchBoxAndTheWaitWorkOnTheirOwn) {
    hearUsers({user(2, "#GG_Anna")});
    add(UserSearchPopup::createPopup());
    tapAndWait("<btn>close");
    EXPECT_TRUE(findAll<UserSearchPopup>().empty());
    add(UserSearchPopup::createPopup());
    shot("players_find");
    tap("<input>info1");
    // Typing adds to what the box holds: "ANN" finds nobody, and the later "A" makes it "ANNA".
    // That matches "#GG_Anna", so the prefix and the case are ignored but the whole name is
    // needed.
    type("ANN");
    tapAndWait("<btn>search");
    EXPECT_TRUE(shows(tableText("IDSM_ZURIV_USER_SEARCH_FAIL")));
    tap("<input>info1");
    type("A\n");
    runFor(0.5, 0.1);
    EXPECT_EQ(sent<REQ_SV_USERINFO>().size(), 1u);
    MsgInterfaceMgr()->ShowWaittingPopup(false);

    // The challenge and its waiting popup are set up by hand here, with no candidates, so the
    // popup's cancel button is tested without the menu.
    LobbyScene::current()->StartAutoChallenge({}, kMatchNine);
    auto* wait = add(MatchingWaitPopup::CreatePopup());
    runFor(0.6, 0.1);
    shot("matching_wait");
    tap("<btn>cancel");
    EXPECT_FALSE(LobbyScene::current()->GetAutoChallengeState().IsActive());
    // Called right after the cancel, before time has run on. The counter must still end at exactly
    // 0 and not be lowered twice.
    wait->AutoClose();
    runFor(0.5, 0.1);
    EXPECT_EQ(MatchingWaitPopup::s_iProcessObjCnt, 0);
}

} // namespace
