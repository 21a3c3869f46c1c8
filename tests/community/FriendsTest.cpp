// Friends, blocked players and the one-to-one chat.

#include "community/chat/CommunityChatPopup.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "server/house/HousePlayers.h"
#include "state/PlayerMgr.h"
#include "tests/community/CommunityJourney.h"
#include "z4render/scroll/CCZ4ScrollBar.h"

using namespace ProtoMSG;

namespace {

// Mirae acts through the screen here, Dolsori and the others through plain messages. A message
// that expect has taken is gone, so two calls in a row give two messages, and one that is left
// unread would be mistaken for the answer to a later step.
struct Friends : CommunityJourney {
    void askMirae(WirePlayer& asker) {
        REQ_CM_CHATTING_TO_GAMESERVER request;
        request.set_target_user_info(recordOf(account()));
        asker.send(request);
        rest();
    }
    void askMirae() { askMirae(dolsori); }
    /// As somebody does who gets no answer while the other is reading.
    void askMiraeTwice() {
        askMirae();
        runFor(3, 1);
        askMirae();
        // The first question is still open, so asking again must neither be refused nor close it.
        EXPECT_FALSE(dolsori.take<MSG_CM_ERROR_TO_CLIENT>());
    }
    int refusal() { return dolsori.expect<MSG_CM_ERROR_TO_CLIENT>().error(); }
    // The answer carries the asker's record back just as the question brought it.
    void accept(const REQ_CM_CHATTING_TO_TARGET& question) {
        RES_CM_CHATTING_YES yes;
        yes.set_req_user_info(question.req_user_info());
        dolsori.send(yes);
        rest();
    }
    // Does not rest after sending, so several lines can go out in one burst. The caller has to
    // rest or wait before it looks at the screen.
    void say(int chat, const std::string& text) {
        COMMUNITY_CHATTING_DATA line{};
        line.chatRoomIndex = chat;
        line.text.set(text);
        REQ_CM_CHATTING_SEND request;
        request.set_chatting_data(recordBytes(line));
        dolsori.send(request);
    }
    // Takes the start message off the partner's side. Its index is what say needs to address the
    // chat.
    int startedChat() { return dolsori.expect<MSG_CM_CHATTING_START>().chatting_room_index(); }
};

TEST_F(Friends, AreAddedSeenOnlineAndOfflineAndRemoved) {
    openTab("<btn>1");
    shot("community_friends_empty");
    pressBack();
    rest();

    choose("<btn>waiting");
    enter("<input>search", "dolsori\n");
    EXPECT_TRUE(shows("IDSM_ZURIV_USER_SEARCH_FAIL1")) << "a name is found as it is written";
    awaitNotice();
    // The refused name is still in the box. Seven backspaces remove the seven letters of "dolsori"
    // before the right spelling is typed; the next search clears "Dolsori" in the same way.
    enter("<input>search", std::string(7, '\b') + "Dolsori\n");
    choose("<btn>add");
    ASSERT_TRUE(shows("Add Dolsori to your friends?"));
    choose("<btn>yes");
    EXPECT_TRUE(shows("IDS_ZURIV_LOBBYINFO_67"));
    awaitNotice();
    const server::Account& bot = *server.service<server::HousePlayers>().clubOf(20).willing[0];
    enter("<input>search", std::string(7, '\b') + bot.nickname + '\n');
    choose("<btn>profile");
    choose("<btn>add2");
    choose("<btn>yes");
    BaseZ4Popup::RemoveAllPopup();

    // These two go straight into the store, past the client, which learns of them when the tab is
    // opened.
    list(server.member("Haneul", "Haneul"));
    list(server.member("rude", "돌던지기"), eCommunityBuddyType::Blocked);
    openTab("<btn>1");
    // Dolsori, the house player and Haneul. The blocked player must not be counted among the
    // friends.
    ASSERT_EQ(rowsOf("<scroll>friend_list"), 3);
    const auto& friends = CommunityMgr()->GetBuddyInfoVectorByType(eCommunityBuddyType::Friend);
    // The plus turns the online state into an int, so that it compares and prints as a number.
    EXPECT_EQ(std::tuple(friends[0].nickname.utf8(), +friends[0].onlineState), std::tuple("Dolsori", 1));
    EXPECT_EQ(std::tuple(friends[2].nickname.utf8(), +friends[2].onlineState), std::tuple("Haneul", 0));
    EXPECT_TRUE(CommunityMgr()->FindBuddyInfoByNickName("돌던지기", eCommunityBuddyType::Blocked));
    choose("<btn>sel_btn");
    // The list is fetched again while a friend is selected. The selection has to survive this,
    // because the chat and note buttons below act on it: the chat is refused and the note reaches
    // Haneul, who is offline.
    CommunityMgr()->RequestBuddyList(0);
    rest();
    shot("community_friends");
    choose("<btn>converse");
    EXPECT_TRUE(shows("IDS_TALK_STATE_OFF"));
    awaitNotice();
    choose("<btn>send");
    enter("<input>text2", "Until Sunday\n");
    choose("<btn>confirm");

    choose("<btn>badman_tap");
    shot("community_blocked");
    choose("<btn>sel_btn");
    choose("<btn>delete");
    choose("<btn>yes");
    choose("<btn>confirm");
    EXPECT_TRUE(shows("IDSM_NO_BADMAN"));
    choose("<btn>buddy_tap");
    EXPECT_EQ(rowsOf("<scroll>friend_list"), 3);
    // A new client knows nothing but what the server tells it, so the counts below prove that the
    // additions and the removal were stored there.
    restartClient();
    settle();
    EXPECT_EQ(CommunityMgr()->GetBuddyInfoVectorByType(eCommunityBuddyType::Friend).size(), 3u);
    EXPECT_TRUE(CommunityMgr()->GetBuddyInfoVectorByType(eCommunityBuddyType::Blocked).empty());
    // Haneul connects for the first time here, so the note must have been kept on the server until
    // now.
    WirePlayer haneul(server, "Haneul");
    const std::string notes = haneul.expect<RES_CM_NOTE_LIST>().note_stream_data();
    EXPECT_EQ(readNoteList(notes).at(0).text.utf8(), "Until Sunday");
}

TEST_F(Friends, AChatIsAskedForHeldReportedAndEndedByThePartner) {
    list(dolsori.account());
    openTab("<btn>1");
    choose("<btn>sel_btn");
    choose("<btn>converse");
    accept(dolsori.expect<REQ_CM_CHATTING_TO_TARGET>());
    const int chat = startedChat();
    awaitNotice();
    shot("community_chat_empty");
    // Other art may have this button beside the entry, too.
    findAll<CCZ4UILayer>(CommunityChatPopup::s_instance).back()->onCommand(nullptr, "<btn>accuse");
    rest();
    EXPECT_TRUE(shows("IDS_ZURIV_GAMEINFO_39")) << "nothing was said yet";
    choose("<btn>confirm");

    enter("<input>send_box", "Hi");
    choose("<btn>send");
    // The three backspaces remove " xx" again, and the line break sends the line without the
    // button.
    enter("<input>send_box", "Shall we look at yesterday's game? xx\b\b\b\n");
    const auto heard = [&] {
        return readRecord<COMMUNITY_CHATTING_DATA>(dolsori.expect<MSG_CM_CHATTING_SEND>().chatting_data())
            ->text.utf8();
    };
    EXPECT_EQ(heard(), "Hi");
    EXPECT_EQ(heard(), "Shall we look at yesterday's game?");
    // 25 of these faces are 50 UTF-16 units. The counter has to stop at 40, so the last faces must
    // not get in.
    for (int smile = 0; smile < 25; ++smile)
        type("😀");
    EXPECT_TRUE(shows("40/40"));
    // Read before the line is sent, because sending empties the box.
    const std::string typed = typedIn("<input>send_box");
    type("\n");
    rest();
    EXPECT_EQ(heard(), typed) << "what the box takes is what is sent";
    // The hostile text has 43 characters. Without its first three it comes to 40, the most that
    // the box accepts, and the forbidden word at its end is still whole.
    for (const std::string& line :
         {std::string("Yes"), std::string("좋아요, 축머리를 먼저 보고 나서 두었어야 했는데 아쉽네요"),
          std::string("질병신고, 씨발아, 솜씨발휘"), std::string(40, 'W'), kHostileText.substr(3)})
        say(chat, line);
    rest();
    EXPECT_TRUE(shows("질병신고, 씨발아, 솜씨발휘")) << "harmless";
    EXPECT_FALSE(shows("fuck"));
    // Three lines from Mirae and five from Dolsori.
    EXPECT_EQ(rowsOf("<scroll>chat_list"), 8);
    EXPECT_TRUE(findAll<CCZ4ScrollBar>(CommunityChatPopup::s_instance).empty());
    view().setSoftKeyboardHeight(400);
    rest();
    // The keyboard covers the lowest 400, so the lower edge of the box has to be at that height or
    // above.
    EXPECT_GE(boundsOf(find("<input>send_box")).minY(), 400);
    view().setSoftKeyboardHeight(0);
    rest();
    EXPECT_FALSE(hasLinks());

    choose("<btn>warn");
    choose("<btn>yes");
    EXPECT_EQ(std::get<1>(lastReport()), dolsori.account().id);
    // The screen masks the word, but the report has to carry what was really written.
    EXPECT_NE(std::get<3>(lastReport()).find("fuck"), std::string::npos);
    choose("<btn>confirm");
    enter("<input>send_box", "And then");
    dolsori.hangUp();
    rest();
    EXPECT_TRUE(shows("Dolsori has left the chat."));
    // With the partner gone the line break sends nothing, and the text must stay in the box
    // instead of being lost.
    type("?\n");
    rest();
    EXPECT_EQ(typedIn("<input>send_box"), "And then?");
    runFor(6, 1);
    shot("community_chat");

    WirePlayer haneul(server, "Haneul");
    askMirae(haneul);
    choose("<btn>yes");
    // Place 0 belongs to the one who asked.
    EXPECT_EQ(haneul.expect<MSG_CM_CHATTING_START>().room_user_index(), 0)
        << "a chat that is over keeps nobody away";
    // The finished chat with Dolsori stays open below the new one with Haneul. Closing the upper
    // one brings it back, and it still knows that it was reported.
    EXPECT_EQ(findAll<CommunityChatPopup>().size(), 2u);
    choose("<btn>close");
    EXPECT_TRUE(shows("Dolsori has left the chat.")) << "until the player closes it";
    choose("<btn>warn");
    EXPECT_TRUE(shows("IDS_ALREADY_CHAT_REPORT"));
}

TEST_F(Friends, ARequestIsDeclinedRefusedInSilenceOrAccepted) {
    CommunityNoteSendPopup::Open(u"");
    // Leaves an unfinished note with the keyboard open, to see whether the questions that follow
    // disturb it.
    enter("<input>text2", "Shall we");
    askMiraeTwice();
    WirePlayer haneul(server, "Haneul");
    askMirae(haneul);
    EXPECT_EQ(haneul.expect<MSG_CM_ERROR_TO_CLIENT>().error(), 12) << "while the first question is open";
    choose("<btn>no");
    EXPECT_EQ(refusal(), 12);
    // Asked directly after the refusal: the answer is the same 12, but this time no question
    // appears on the screen.
    askMirae();
    EXPECT_EQ(refusal(), 12);
    EXPECT_FALSE(find("<btn>no")) << "a friend who asks again at once would leave time for nothing else";
    // Typed without touching the entry again, so the keyboard must still belong to the note after
    // two questions.
    type(" play?");
    EXPECT_EQ(typedIn("<input>text2"), "Shall we play?");
    choose("<btn>close");
    // The pause is needed before asking again. Without it the request would be refused at once, as
    // above, and the 12 expected next would come without a question having been open.
    runFor(10, 1);
    askMirae();
    runFor(22, 1);
    EXPECT_EQ(refusal(), 12) << "nobody waits for ever";
    runFor(10, 1);
    askMirae();
    // Leaving the scene takes the open question away, which has to count as a refusal so that the
    // asker is not left waiting.
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    EXPECT_EQ(refusal(), 12);
    runFor(10, 1);

    askMiraeTwice();
    choose("<btn>yes");
    const int chat = startedChat();
    for (int line = 0; line < 30; ++line)
        say(chat, "line " + std::to_string(line));
    // The lines were sent in one burst, so wait for the last before counting. Of the 30 the list
    // keeps 20 rows.
    ASSERT_TRUE(runUntil([&] { return shows("line 29"); }));
    EXPECT_EQ(rowsOf("<scroll>chat_list"), 20);
    pressBack();
    dolsori.expect(MsgId::MSG_CM_CHATTING_END);
    rest();

    openTab("<btn>1");
    choose("<btn>main_config_tap");
    choose("<btn>talk_onoff");
    shot("community_settings");
    askMirae();
    EXPECT_EQ(refusal(), 14);
    // Switched on again, so that the next refusal can come from the block alone. It has the same
    // number, 14, and so does not tell the asker which of the two it was.
    choose("<btn>talk_onoff");
    list(dolsori.account(), eCommunityBuddyType::Blocked);
    askMirae();
    EXPECT_EQ(refusal(), 14);
    EXPECT_FALSE(find("<btn>yes"));
}

TEST_F(Friends, ANewChatEndsTheFormerAndTheBoardEndsBoth) {
    WirePlayer bora(server, "Bora"), haneul(server, "Haneul");
    list(dolsori.account());
    openTab("<btn>1");
    choose("<btn>sel_btn");
    // Builds an overlap: Mirae asks Dolsori, the other player asks Mirae, and then Dolsori
    // accepts. The chat starts while the other player's question is still unanswered.
    const auto chatUnderQuestionOf = [&](WirePlayer& asker) {
        choose("<btn>converse");
        askMirae(asker);
        accept(dolsori.expect<REQ_CM_CHATTING_TO_TARGET>());
        startedChat();
    };
    chatUnderQuestionOf(bora);
    // The asker leaves before the answer. Saying yes then has to report this and must not cost
    // Mirae the running chat with Dolsori.
    bora.hangUp();
    choose("<btn>yes");
    EXPECT_TRUE(shows("IDS_TALK_STATE_OFF") && CommunityChatPopup::s_instance);
    awaitNotice();
    choose("<btn>close");
    dolsori.expect(MsgId::MSG_CM_CHATTING_END);

    chatUnderQuestionOf(haneul);
    choose("<btn>yes");
    haneul.expect<MSG_CM_CHATTING_START>();
    // Accepting Haneul ends the chat with Dolsori, who has to be told.
    dolsori.expect(MsgId::MSG_CM_CHATTING_END);

    dolsori.invite(account());
    runFor(1.5, 0.25);
    choose("<btn>confirm");
    ASSERT_TRUE(reach(SCENE_GAME));
    // Going to the board closes the chat without any button, and the partner hears of it all the
    // same.
    haneul.expect(MsgId::MSG_CM_CHATTING_END);
    askMirae(haneul);
    EXPECT_EQ(haneul.expect<MSG_CM_ERROR_TO_CLIENT>().error(), 15) << "nobody is asked during a game";
}

TEST_F(Friends, AHostileNicknameOpensNothingAndItsOwnerCanCloseTheChat) {
    dolsori.account().nickname = "<tooltip=a>%n%s\nWW";
    list(dolsori.account());
    openTab("<btn>1");
    shot("community_hostile_name_list");
    EXPECT_FALSE(hasLinks());
    askMirae();
    shot("community_hostile_name_asks");
    EXPECT_FALSE(hasLinks());
    choose("<btn>yes");
    const int chat = startedChat();
    say(chat, "Hello");
    REQ_CM_CHATTING_END end;
    end.set_chatting_room_index(chat);
    // Dolsori asked for this chat and therefore has place 0.
    end.set_room_user_index(0);
    end.set_room_user_info_array("");
    dolsori.send(end);
    rest();
    EXPECT_TRUE(shows("has left the chat."));
    EXPECT_FALSE(hasLinks());
    runFor(6, 1);
    shot("community_hostile_name_chat");
}

TEST_F(Friends, AStartOrALineThatNamesNoPlaceOfAChatIsDropped) {
    MSG_CM_CHATTING_START start;
    // Places -2 and 2 do not exist, and 393 bytes are one short of the user data. The fourth start
    // is right and opens the chat that the line below needs.
    for (const auto& [place, bytes] :
         {std::pair(-2, 394), std::pair(2, 394), std::pair(0, 393), std::pair(1, 394)}) {
        // Looks at what the start before this one did, so the check covers the three wrong ones
        // but not the last.
        EXPECT_FALSE(CommunityChatPopup::s_instance);
        start.set_room_user_index(place);
        start.set_room_user_array(std::string(bytes, 'x'));
        account().send(start);
        rest();
    }
    MSG_CM_CHATTING_SEND line;
    // Filled with 'x', the line names another chat than the open one, whose index was left at 0.
    line.set_chatting_data(std::string(194, 'x'));
    account().send(line);
    rest();
    EXPECT_EQ(rowsOf("<scroll>chat_list"), 0);
}

} // namespace
