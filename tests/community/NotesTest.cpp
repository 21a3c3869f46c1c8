/*
 * Follows notes from the compose window through the server to the recipient's boxes, and checks
 * what happens to them there. Mirae writes and reads on the screen, while Dolsori and others ask
 * the server for their lists directly. Notes that have to be there beforehand are put in by the
 * server's own service. One test replaces the server by a staged lobby, so that it can decide when
 * an answer arrives. Client restarts and cleared data separate what the server holds from what the
 * client remembers.
 */
#include "server/community/Notes.h"

#include "community/CommunityPopup.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "flow/cSceneManager.h"
#include "tests/community/CommunityJourney.h"
#include "tests/support/StagedLobby.h"

using namespace ProtoMSG;
using enum eCommunityNoteType;

namespace {

struct Notes : CommunityJourney {
    // Goes to the service directly and not through a player's request. The switch and the block,
    // which stop a request, do not stop this: the flood in the last test arrives although Dolsori
    // is blocked by then.
    void deliver(eCommunityNoteType box, const std::string& title, const std::string& text) {
        server.service<server::Notes>().deliver(account(), box, &dolsori.account(), title, text);
    }
    static std::vector<NoteData> notesOf(WirePlayer& player) {
        return readNoteList(player.ask<RES_CM_NOTE_LIST>(REQ_CM_NOTE_LIST()).note_stream_data());
    }
};

TEST_F(Notes, ANoteReachesThoseWhoExistAlsoWhenTheyAreAway) {
    server.member("Haneul", "Haneul");
    for (const char* name : {"Longname", "Longnam2", "Longnam3", "Longnam4"})
        list(server.member(name, name));
    openTab("<btn>1");
    choose("<btn>main_note_tap");
    shot("community_notes_empty");
    choose("<btn>message");
    shot("community_compose_empty");
    // Confirms the message as well, because it would otherwise cover the window for the next
    // attempt.
    const auto refusedWith = [&](const char* textId) {
        choose("<btn>send");
        EXPECT_TRUE(shows(textId)) << textId;
        choose("<btn>confirm");
    };
    // The text comes first, so that the refusals below are about the recipients alone.
    enter("<input>text2", "Thank you for the game. The cut at move 57 was a real surprise, shall we play again?");
    const float resting = boundsOf(find("<btn>send")).minY();
    for (const auto& [keyboard, lift] : {std::pair{400, 60}, {0, 0}}) {
        view().setSoftKeyboardHeight(keyboard);
        rest();
        // The button goes up by 60 for a keyboard of 400 and has to return exactly when the
        // keyboard closes.
        EXPECT_EQ(boundsOf(find("<btn>send")).minY(), resting + lift);
    }
    refusedWith("IDS_EMPTY_NOTE_USER");
    enter("<input>name2", "Mirae");
    refusedWith("IDS_NOT_SEND_YOURSELF");
    // Five backspaces remove "Mirae".
    enter("<input>name2", "\b\b\b\b\bNobody");
    refusedWith("IDS_NOT_ZURIV_MEMBER");

    // Added to "Nobody", this makes two recipients: the gap between the commas is nobody, and the
    // second haneul is the same player. With the four friends that would be 6, one too many; with
    // three of them it is 5, which still goes.
    enter("<input>name2", ", haneul,, haneul ");
    choose("<btn>friend_list");
    choose("<btn>check_flag");
    EXPECT_TRUE(shows("A note can go to 5 players at most."));
    awaitNotice();
    const auto rows = findAll<CCZ4UILayer>(find("<scroll>friend_list"));
    for (const int row : {0, 1, 3})
        tap(find("<btn>friend_item_btn", rows.at(row)));
    shot("community_picker");
    choose("<btn>select");
    shot("community_compose");
    choose("<btn>send");
    EXPECT_TRUE(shows("IDS_SEND_NOTE_SUCCESS") && shows("Not found, so they get no note: Nobody"));

    // Haneul was named twice and in small letters but gets one note. Longnam3 is the friend in row
    // 2, who was not picked.
    for (const auto& [name, count] :
         {std::pair("Haneul", 1u), std::pair("Longnam3", 0u), std::pair("Longnam4", 1u)}) {
        WirePlayer recipient(server, name);
        const std::vector<NoteData> notes = notesOf(recipient);
        ASSERT_EQ(notes.size(), count) << name;
        if (count > 0) {
            // The title is made from the text: its first 12 characters and three dots.
            EXPECT_EQ(notes[0].senderNickname.utf8() + ": " + notes[0].title.utf8(), "Mirae: Thank you fo...");
        }
    }
}

TEST_F(Notes, ANoteIsReadReportedAnsweredKeptAndDeleted) {
    deliver(System, "Welcome", "Enjoy your games.");
    deliver(Normal, kHostileText, kHostileText + std::string(160, 'W'));
    deliver(Normal, "Rematch?",
            "That was close. 내일 저녁에 다시 한 판 두실래요? I will take white this time, and no komi.");
    rest();
    EXPECT_TRUE(find("<scene>friends_new"));
    openTab("<btn>2");
    EXPECT_TRUE(shows("25.06.15"));
    const auto rows = findAll<CCZ4UILayer>(find("<scroll>note_list"));
    // The newest note is on top, so the hostile one, which came before "Rematch?", is in row 1.
    choose(find("<btn>sel_rect", rows.at(1)));
    shot("community_note_hostile");
    EXPECT_FALSE(hasLinks() || shows("fuck"));
    choose("<btn>warn");
    choose("<btn>yes");
    // The text has 43 + 160 = 203 characters, and the report keeps 200 of them.
    EXPECT_EQ(std::get<3>(lastReport()).size(), 200u);
    choose("<btn>confirm");
    choose("<btn>warn");
    EXPECT_TRUE(shows("IDS_ALREADY_NOTE_REPORT"));
    choose("<btn>confirm");
    runFor(6, 1); // the banner would take the back key
    pressBack();
    rest();
    EXPECT_FALSE(find("<btn>warn"));
    choose(find("<btn>check_rect", rows.at(1)));
    shot("community_notes");
    // The new note arrives while a row is marked. The mark must stay with its note, since reply
    // and delete act on it.
    deliver(System, "News", "A note that comes changes no mark.");
    rest();
    choose("<btn>reply");
    EXPECT_TRUE(find("<input>text2"));
    choose("<btn>close");
    choose("<btn>delete");
    choose("<btn>yes");
    // Of the four notes one is deleted and two are in the System box, which leaves "Rematch?".
    ASSERT_EQ(rowsOf("<scroll>note_list"), 1);

    choose("<btn>sel_rect");
    shot("community_note");
    choose("<btn>reply");
    enter("<input>text2", "Gladly\n");
    EXPECT_EQ(notesOf(dolsori).at(0).text.utf8(), "Gladly");
    choose("<btn>confirm");
    choose("<btn>note_list_check_all_rect");
    choose("<btn>save");
    // Saving moves the last note to the permanent box, so this one is empty.
    EXPECT_TRUE(shows("IDSM_NO_NOTE"));

    restartClient();
    settle();
    std::vector<std::pair<eCommunityNoteType, int>> held;
    for (const auto& [id, note] : CommunityMgr()->notes())
        held.emplace_back(note.box, note.flags);
    // The notes are in the order of their ids: Welcome, Rematch? and News. The one that was opened
    // and kept has flag 1, the two unopened ones have 0.
    EXPECT_EQ(held, (decltype(held){{System, 0}, {Permanent, 1}, {System, 0}}));
}

TEST_F(Notes, IsKeptUntilTheServerHasTakenItAndWhoRefusesItIsNamed) {
    const server::Account& rude = server.member("Rude", "Rude");
    server.core().store().run("INSERT INTO refusing_notes VALUES (?)", rude.key);
    openTab("<btn>2");
    choose("<btn>message");
    enter("<input>name2", "Rude");
    enter("<input>text2", "Shall we play on Sunday?\n");
    EXPECT_TRUE(shows("IDS_NOTE_SEND_INFO"));
    awaitNotice();
    shot("community_compose_refused");

    GetSceneMgr()->ChangeScene(SCENE_LOBBY); // as for an invitation
    rest();
    openTab("<btn>2");
    choose("<btn>message");
    // The scene change closed the window, but a note that was not delivered has to come back with
    // its text and its recipient.
    EXPECT_EQ(typedIn("<input>text2"), "Shall we play on Sunday?");
    // Continues the kept "Rude", so the note goes to both players.
    enter("<input>name2", ", Dolsori");
    choose("<btn>send");
    EXPECT_TRUE(shows("Not delivered to: Rude") && shows("IDS_SEND_NOTE_SUCCESS"));
    shot("community_note_sent_to_some");
    EXPECT_EQ(notesOf(dolsori).size(), 1u);
    // The success and the failure have a message box of their own.
    for (int box = 0; box < 2; ++box)
        choose("<btn>confirm");
    choose("<btn>message");
    // Joined, the two texts are empty when both entries are: a delivered note leaves no draft.
    EXPECT_EQ(typedIn("<input>name2") + typedIn("<input>text2"), "");
}

TEST(LateAnswer, AddsNobodyToTheNextNote) {
    StagedLobby lobby;
    CommunityNoteSendPopup::Open(u"");
    const auto sendTo = [&](const std::string& name) {
        lobby.tap("<input>name2");
        lobby.type(name);
        lobby.tap("<btn>send");
        lobby.runFor(3, 0.1);
    };
    const auto answerFor = [&](const std::string& name) {
        COMMUNITY_USER_BASE_INFO user{};
        user.nickname.set(name);
        user.userCode.set(name);
        MSG_CM_NOTE_FIND_USER answer;
        answer.set_find_user_count(1);
        answer.set_find_user_array(recordBytes(user));
        lobby.hear(answer);
    };
    lobby.runFor(1, 0.1);
    lobby.tap("<input>text2");
    lobby.type("Hello");
    sendTo("Bora");
    // Replaces Bora while the search for that name is still unanswered. The late answer must not
    // send the note or add Bora to it, so the one recipient counted below is Iris.
    sendTo("\b\b\b\bIris");
    answerFor("Bora");
    EXPECT_TRUE(lobby.sent<REQ_CM_SEND_NOTE>().empty());
    answerFor("Iris");
    lobby.step(3);
    const auto notes = lobby.sent<REQ_CM_SEND_NOTE>();
    ASSERT_EQ(notes.size(), 1u);
    EXPECT_EQ(notes[0].recv_user_count(), 1);
    EXPECT_TRUE(CommunityNoteSendPopup::s_instance) << "until it is confirmed";
}

TEST_F(Notes, TheFirstListOpensTheAdministratorsBoxOnce) {
    deliver(Administrator, "Rules", "Please be kind.");
    // Makes the client forget what it has received, so that opening the tab fetches a first list
    // again.
    CommunityMgr()->ClearCommunityData();
    openTab("<btn>2");
    EXPECT_EQ(findAll<CommunityPopup>().size(), 1u);
    EXPECT_TRUE(shows("Rules"));
    choose("<btn>sel_rect");
    EXPECT_FALSE(find("<btn>warn"));
}

TEST_F(Notes, NoneGetsPastTheSwitchOrABlock) {
    REQ_CM_SEND_NOTE note;
    note.set_recv_user_count(1);
    note.set_recv_user_array(recordOf(account()));
    note.set_note_data(server::wireText(std::string(5000, 'x')));
    // Sends and then looks for an error from the server, so each call is a fresh attempt.
    const auto isRefused = [&] { return dolsori.send(note), dolsori.receives<MSG_CM_ERROR_TO_CLIENT>(); };
    openTab("<btn>2");
    choose("<btn>main_config_tap");
    choose("<btn>note_onoff");
    EXPECT_TRUE(isRefused());
    choose("<btn>note_onoff");
    EXPECT_FALSE(isRefused());
    EXPECT_TRUE(find("<_scene>new_note")) << "also while another tab is open";
    list(dolsori.account(), eCommunityBuddyType::Blocked);
    EXPECT_TRUE(isRefused());
    // Three attempts were made, and the refused ones must have left nothing behind.
    ASSERT_EQ(CommunityMgr()->notes().size(), 1u);

    for (int more = 0; more < 100; ++more)
        deliver(Normal, "flood", "flood");
    // The note from before has id 1 and the flood has 2 to 101. A box of 100 has to drop the
    // oldest, so the first id is then 2.
    ASSERT_TRUE(runUntil([] { return CommunityMgr()->notes().rbegin()->first == 101; }));
    EXPECT_EQ(CommunityMgr()->notes().begin()->first, 2);
}

} // namespace
