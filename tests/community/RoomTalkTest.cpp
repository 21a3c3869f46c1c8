// A room's chat, its reports and the call for an administrator.

#include "community/chat/CommunityChatPopup.h"
#include "community/chat/RoomChatData.h"
#include "community/chat/RoomChatPopup.h"
#include "community/reports/RoomReportPopup.h"
#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "lobby/matching/PlayPopupEx.h"
#include "mirel2d/input/Wheel.h"
#include "room/RoomBase.h"
#include "server/accounts/Accounts.h"
#include "tests/community/CommunityJourney.h"
#include "z4render/scroll/CCZ4ScrollBar.h"

using namespace ProtoMSG;

namespace {

/// Mirae plays Dolsori.
struct RoomTalk : CommunityJourney {
    // Leads from the lobby to a running game: Dolsori's invitation brings Mirae to the board, the
    // challenge opens the window, and accepting it starts the game. The waits in between are
    // needed because the next button exists only when the message has arrived.
    void SetUp() override {
        dolsori.invite(account());
        runFor(1.5, 0.25);
        choose("<btn>confirm");
        ASSERT_TRUE(reach(SCENE_GAME));
        dolsori.challenge(WireGamer::friendlyGame(1));
        ASSERT_TRUE(runUntil([] { return PlayPopupEx::s_instance; }));
        rest();
        choose("<btn>accept");
        runFor(8, 0.5);
    }
    void say(const std::string& text) {
        MSG_SV_ROOM_CHATDATA line;
        line.set_chat(server::wireText(text));
        line.set_admin_flag(101);
        dolsori.send(line);
    }
    // Presses the field to open its list and then the button in the wanted row. The list has to be
    // closed beforehand, because a second press closes it.
    void pick(const char* field, int row) {
        choose(field);
        const auto lists = findAll<CCZ4ScrollLayer>(RoomReportPopup::s_instance);
        choose(find("<btn>sel_btn", lists.at(0)->getItemByIndex(row)));
    }
    static CCZ4ScrollLayer& chatList() { return dynamic_cast<CCZ4ScrollLayer&>(*find("<scroll>chat_list")); }
    static mirel2d::Rect listShown() { return chatList().getWorldClippingRect(); }
    static mirel2d::Rect linesShown() { return boundsOf(chatList().getContainer()); }
    /// The letters of the chat's rows, without the spaces.
    static std::string lettersShown() {
        std::string letters;
        for (mirel2d::Node* row : chatList().getContainer()->getChildren()) {
            auto* label = dynamic_cast<CCZ4UILayer&>(*row).getControlAs<CCZ4FontEx>("<text>text");
            // No row may be wider than its label, or the end of the line would be cut off.
            EXPECT_LE(label->getTextBounding().size.width, label->getContentSize().width);
            letters += label->getStyleFont().getLetters().text(0, INT_MAX - 1);
        }
        // Lines are wrapped at places that depend on the font. Without spaces the rows can be
        // joined and compared with what was said, and a lost letter still shows.
        std::erase(letters, ' ');
        return letters;
    }
};

TEST_F(RoomTalk, LinesAreCountedWhileUnreadAndWrappedWithoutLoss) {
    choose("<btn>chat");
    shot("room_chat_empty");
    // Opened and closed once, so the counter starts from nothing and shows the two lines that
    // follow.
    choose("<btn>room_chat_close_back");
    say("Have a good game. I have been studying the three-three invasion all week.");
    say("안녕하세요, 잘 부탁드립니다. 오늘은 천천히 두어 보겠습니다.");
    rest();
    EXPECT_EQ(dynamic_cast<mirel2d::CCZ4Font&>(*find("<_text>num")).getText(), "2");
    choose("<btn>chat");
    enter("<input>text1", "You too!\n");
    shot("room_chat");
    view().setSoftKeyboardHeight(400);
    rest();
    EXPECT_GE(boundsOf(find("<input>text1")).minY(), 400);
    view().setSoftKeyboardHeight(0);
    rest();
    const mirel2d::Rect fewLines = linesShown();
    tap(listShown().center());
    rest();
    // A few lines do not fill the list, and touching it must not move them.
    EXPECT_EQ(linesShown(), fewLines);
    EXPECT_GE(fewLines.minY(), listShown().minY());
    const std::string rank = GameSystemMgr::RankText(account().rank);
    std::string expected =
        "Dolsori(" + rank + ")>Have a good game. I have been studying the three-three invasion all week." +
        "Dolsori(" + rank + ")>안녕하세요, 잘 부탁드립니다. 오늘은 천천히 두어 보겠습니다.Mirae(" + rank +
        ")>You too!";
    std::erase(expected, ' ');
    // Compares the end alone, since other lines may stand before these.
    EXPECT_TRUE(lettersShown().ends_with(expected)) << lettersShown();

    for (int line = 0; line < 40; ++line)
        say(kHostileText + "</style>" + std::string(line * 9, line % 2 ? '\n' : 'W'));
    runFor(1);
    shot("room_chat_hostile");
    EXPECT_NEAR(linesShown().minY() - listShown().minY(), 20, 0.1) << "below the newest line";
    // Turns the wheel much further than the list reaches. It has to stop at the oldest line with
    // the same gap of 20 as at the newest.
    mirel2d::Wheel{listShown().center(), -10000}.dispatch();
    EXPECT_NEAR(listShown().maxY() - linesShown().maxY(), 20, 0.1) << "above the oldest";
    EXPECT_TRUE(findAll<CCZ4ScrollBar>(RoomChatPopup::GetInstance()).empty());
    EXPECT_EQ(rowsOf("<scroll>chat_list"), 20);
    // Forty lines exceed both limits: the window shows 20, while the room remembers 30.
    EXPECT_EQ(GameSystem()->FindActiveRoom()->GetChatDataList()->GetItemCount(), 30);
    EXPECT_FALSE(hasLinks());
    EXPECT_EQ(lettersShown().find("fuck"), std::string::npos);

    list(dolsori.account(), eCommunityBuddyType::Blocked);
    // The block was written to the store, so the client has to fetch the list before it can leave
    // out Dolsori's lines. The same goes for lifting the block.
    CommunityMgr()->RequestBuddyList(0);
    rest();
    say("unheard");
    rest();
    EXPECT_EQ(lettersShown().find("unheard"), std::string::npos);
    server.core().store().run("DELETE FROM buddies");
    CommunityMgr()->RequestBuddyList(0);
    rest();
    say("forgiven");
    rest();
    EXPECT_NE(lettersShown().find("forgiven"), std::string::npos) << "an empty list is one, too";
    pressBack(); // the keyboard
    pressBack();
    rest();
    EXPECT_FALSE(RoomChatPopup::GetInstance());
    // The lines belong to the room and not to the window, which is why they have to be cleared
    // here for the reopened chat to be empty.
    GameSystem()->FindActiveRoom()->GetChatDataList()->Clear();
    choose("<btn>chat");
    EXPECT_EQ(rowsOf("<scroll>chat_list"), 0);
}

TEST_F(RoomTalk, WhatIsTypedAndSaidStaysThroughABreakAndIntoTheNextGame) {
    say("you bastard");
    choose("<btn>chat");
    tap("<input>text1");
    dolsori.hangUp();
    ASSERT_TRUE(runUntil([&] { return screenSays("to come back"); }));
    type("Oh");
    EXPECT_EQ(typedIn("<input>text1"), "Oh") << "the news leaves the keyboard";
    type("\b\b");
    dolsori.comeBack();
    awaitNotice();
    cutConnection();
    // Typed while the connection is down: two finished lines, which have to wait, and the
    // beginning of a third, which stays in the box.
    type("Wait for me\nIt will not take longer than a minute\nSorr");
    ASSERT_TRUE(runUntil([] { return ConnectMgr()->IsReconnectingToRoom(); }));
    ASSERT_TRUE(runUntil([] { return !ConnectMgr()->IsReconnectingToRoom(); }, 9));
    rest();
    EXPECT_EQ(typedIn("<input>text1"), "Sorr");
    // The room still has its lines after the return, and the two waiting ones are not among them
    // because they were not sent yet.
    EXPECT_EQ(GameSystem()->FindActiveRoom()->GetChatDataList()->lines().back().text, "you bastard");

    enter("<input>text1", "y\n");
    // With "Sorry" gone, the first waiting line comes back to the box. It can still be changed
    // before it is sent, as the next steps do.
    EXPECT_EQ(typedIn("<input>text1"), "Wait for me");
    enter("<input>text1", "!");
    dolsori.resign();
    runFor(1.5, 0.25);
    type(" Thanks");
    goBack();
    EXPECT_FALSE(find("<btn>again")) << "the key is for the result";
    // The end of the game must not take the text either: the line from the break has grown by "!"
    // and " Thanks".
    EXPECT_EQ(typedIn("<input>text1"), "Wait for me! Thanks");
    dolsori.challenge(WireGamer::friendlyGame(1));
    ASSERT_TRUE(runUntil([] { return PlayPopupEx::s_instance; }));
    type("!");
    rest();
    choose("<btn>accept");
    runFor(8, 0.5);
    choose("<btn>chat");
    enter("<input>text1", "\n");
    EXPECT_TRUE(lettersShown().ends_with(">Waitforme!Thanks!")) << lettersShown();
    // Sending one waiting line brings up the next, here from the game before. After that one the
    // box is empty.
    EXPECT_EQ(typedIn("<input>text1"), "It will not take longer than a minute");
    enter("<input>text1", "\n");
    EXPECT_EQ(typedIn("<input>text1"), "");

    MSG_CM_CHATTING_START late;
    late.set_room_user_array(recordBytes(COMMUNITY_CHATTING_START_USER_DATA{}));
    account().send(late);
    rest();
    EXPECT_FALSE(CommunityChatPopup::s_instance) << "no other chat opens over the own game";
}

TEST_F(RoomTalk, TheGameAndTheChatAreReportedAndAnAdministratorIsCalled) {
    say("you bastard");
    choose("<btn>accuse");
    shot("report_game");
    choose("<btn>btn_reason");
    shot("report_reasons");
    // Closes the list again, since pick presses the field itself and would otherwise shut it.
    choose("<btn>btn_reason");
    pick("<btn>btn_reason", 2);
    choose("<btn>accuse");
    choose("<btn>yes");
    EXPECT_FALSE(RoomReportPopup::s_instance);
    // Row 2 is stored as reason "3", since the rows are counted from 0.
    EXPECT_EQ(std::pair(std::get<0>(lastReport()), std::get<2>(lastReport())),
              (std::pair<std::string, std::string>("game", "3")));
    runFor(6, 1);

    choose("<btn>accuse");
    pick("<btn>btn_accuse", 1);
    choose("<btn>accuse");
    // Row 1 turns this into a report about a player, which cannot go out before a name is chosen.
    EXPECT_TRUE(shows("IDS_ZURIV_BADUSERDLG_2"));
    awaitNotice();
    pick("<btn>btn_nickname", 0);
    pick("<btn>btn_reason", 0);
    shot("report_chat");
    choose("<btn>accuse");
    choose("<btn>yes");
    const auto [kind, subject, reason, evidence] = lastReport();
    // A report about a player names the account and gives the reason in words, not as a number
    // like the one about the game.
    EXPECT_EQ(kind + ' ' + subject + ' ' + reason, "user " + dolsori.account().id + " Insults");
    // The evidence is the line as it was said, behind the name of its speaker.
    EXPECT_TRUE(evidence.ends_with(">you bastard"));
    runFor(6, 1);

    choose("<btn>accuse");
    choose("<btn>overlap");
    EXPECT_TRUE(shows("IDS_ZURIV_ADD_42"));
    // Gives Mirae a premium membership that ends in an hour. The call was refused without one and
    // has to work now in the same session.
    server.service<server::Accounts>().update(account(), [](server::Standing& standing) {
        standing.premiumCode = 5;
        standing.premiumEnd = server::epochSeconds() + 3600;
    });
    awaitNotice();
    choose("<btn>overlap");
    choose("<btn>item_btn");
    shot("report_call");
    choose("<btn>select");
    EXPECT_TRUE(shows("IDS_ZURIV_ADD_38"));
    EXPECT_EQ(std::get<2>(lastReport()), "4");
    // Nothing but the message changes here: the first call is stored, and a second one is answered
    // differently.
    choose("<btn>select");
    EXPECT_TRUE(shows("IDS_ZURIV_ADD_40"));
}

} // namespace
