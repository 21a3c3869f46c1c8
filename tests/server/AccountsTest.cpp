/*
 * Tests accounts and what hangs on them: signing in, changing channels, names, notes, chats and
 * money. Players talk to a TestServer in wire messages, and the tests read the answers; where
 * these do not show enough, they ask the server's services or its store. Time limits depend on the
 * server's time, which is moved on by step() or runFor(). Several tests restart the server or make
 * its work fail, to show that memory and store still agree afterwards.
 */
#include "server/accounts/Accounts.h"

#include "platform_common/AccountCodes.h"
#include "platform_common/records/LoginRecords.h"
#include "server/accounts/SignIn.h"
#include "server/community/Buddies.h"
#include "server/community/Notes.h"
#include "server/games/GameMessages.h"
#include "server/shop/Benefits.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

namespace server {
namespace {

// The profile travels as a byte record inside the message and is unpacked here. The player must
// have been sent one, as happens on signing in.
USERINFO_C ownProfile(WirePlayer& player) {
    return readRecord<USERINFO_C>(player.expect<MSG_SV_USERINFO>().ui()).value();
}

// Carries the take-over record and nothing that proves who is asking; the server has to know that
// from the connection.
REQ_SV_LOGIN takeOverOf(std::u16string_view id) {
    REQ_SV_LOGIN request;
    request.set_ask_login_info(recordBytes(ASK_LOGININFO::pushOutOtherConnection(id)));
    return request;
}

REQ_SV_ENTERCHAN moveTo(int group, int channel) {
    REQ_SV_ENTERCHAN request;
    request.set_group_num(group);
    request.set_channel_num(channel);
    return request;
}

TEST(SignIn, ANewAccountAwaitsItsSetUpAndOutlastsARestart) {
    TestServer server;
    WirePlayer player(server);
    player.signIn("secret1");
    const USERINFO_C fresh = ownProfile(player);
    EXPECT_EQ(fresh.rank, 0);
    // A rank of 0 and a nickname that starts with $ stand until the account is set up.
    EXPECT_THAT(fresh.nickname.utf8(), testing::StartsWith("$"));
    // The id is sent out in the profile, so it must not contain what the player signs in with.
    EXPECT_THAT(fresh.id.utf8(), testing::Not(testing::HasSubstr("secret")));
    EXPECT_EQ(player.expect<PROTO_RES_MONEY_DATA>().diamond(), Accounts::kStartingMoney.diamonds);

    server.setMoney(server.member("secret1", "미래", 42), {.gold = 1234});
    server.restart();
    // The restart ends the connection, so the player has to connect again before signing in.
    player.connect();
    player.signIn("secret1");
    const USERINFO_C kept = ownProfile(player);
    EXPECT_EQ(kept.userCode.utf8(), fresh.userCode.utf8());
    EXPECT_EQ(kept.nickname.utf8(), "미래");
    EXPECT_EQ(kept.rank, 42);
    EXPECT_EQ(int64_t{kept.money}, 1234);
}

TEST(SignIn, OnlyWhoeverCouldSignInMayTakeAnAccountOver) {
    TestServer server;
    WirePlayer first(server, "Mirae"), stranger(server), second(server);
    const std::u16string id = ownProfile(first).id.utf16();

    // Knowing the id is not enough. The code must also differ from kLoginElsewhere, which would
    // tell a stranger that the account is in use.
    EXPECT_NE(stranger.ask<RES_SV_LOGIN_REFUSE>(takeOverOf(id)).code(), kLoginElsewhere);
    EXPECT_FALSE(first.isCutOff());

    second.askToSignIn("Mirae");
    EXPECT_EQ(second.expect<RES_SV_LOGIN_REFUSE>().code(), kLoginElsewhere);
    // second has just asked to sign in as Mirae on this connection and was refused because the
    // account was in use. That is what entitles it to the take-over.
    second.ask<RES_SV_LOGIN_ACCEPT>(takeOverOf(u""));
    first.expect(MsgId::SV_OTHER_LOGIN);
    // The notice comes first and the connection is cut afterwards, so a step is needed before the
    // check.
    server.step();
    EXPECT_TRUE(first.isCutOff());
    EXPECT_TRUE(server.account("Mirae").isOnline());
}

TEST(SignIn, AGuestIsGoneWithTheLogout) {
    TestServer server;
    WirePlayer guest(server);
    guest.signInAsGuest();
    // Copied, because the account is gone after the logout and can no longer be asked for its id.
    const std::string id = guest.account().id;
    guest.ask<RES_SV_LOGOUT_ACCEPT>(REQ_SV_LOGOUT());
    EXPECT_EQ(server.service<Accounts>().byId(id), nullptr);
}

TEST(SignIn, WhoIsHeldBackCanOnlyLogOut) {
    TestServer server;
    // A subscriber to admitting can hold an admission back; this one does so for whoever signs in.
    server.service<SignIn>().admitting.subscribe([](Account&, Admission& it) { it.isHeldBack = true; });
    WirePlayer player(server);
    player.askToSignIn("p1");
    player.send(REQ_SV_ALLCHANINFO());
    // The logout goes last. Its answer shows that the server has got past the earlier requests, so
    // the missing answers below mean a refusal and not a delay.
    player.ask<RES_SV_LOGOUT_ACCEPT>(REQ_SV_LOGOUT());
    EXPECT_FALSE(player.take<RES_SV_LOGIN_ACCEPT>());
    EXPECT_FALSE(player.take<RES_SV_ALLCHANINFO>());
}

TEST(Channels, AMoveToAnotherGroupNeedsItsPassAndWorksOnce) {
    TestServer server;
    WirePlayer player(server, "Mirae"), thief(server);
    // A refused move is answered with the accept message too. The result inside tells them apart:
    // 0 for entered, below 0 for refused.
    const auto resultOf = [](const RES_SV_ENTERCHAN_ACCEPT& answer) {
        return int{readRecord<ENTERCHANINFO>(answer.enter_channel_info())->result};
    };
    EXPECT_LT(resultOf(player.ask<RES_SV_ENTERCHAN_ACCEPT>(moveTo(9, 1))), 0);
    EXPECT_EQ(resultOf(player.ask<RES_SV_ENTERCHAN_ACCEPT>(moveTo(1, 2))), 0);

    // The way into another group has three steps: ask for the move, take the pass from mi, and
    // present it on a new connection.
    REQ_SV_CONNECT_MOVECHAN arrival;
    arrival.set_mi(player.ask<MSG_SV_DESTCHANNELINFO>(moveTo(3, 1)).mi());
    player.connect();
    EXPECT_EQ(resultOf(player.ask<RES_SV_ENTERCHAN_ACCEPT>(arrival)), 0);
    // The player has used up the pass, so it does not let the thief in, who is cut off within the
    // minute.
    thief.send(arrival);
    server.runFor(60, 1);
    EXPECT_TRUE(thief.isCutOff());
    EXPECT_EQ(player.ask<RES_SV_ALLCHANINFO>(REQ_SV_ALLCHANINFO()).total_channel(), 6);
    EXPECT_EQ(player.account().channel, (Channel{3, 1}));

    player.ask<MSG_SV_DESTCHANNELINFO>(moveTo(1, 1));
    // Sent after a pass was given out and before anyone arrived with it. When no arrival follows,
    // the account is signed out, and the message must not turn up in the next visit.
    player.account().send(newsMessage("A mail has come."));
    server.runFor(20, 1);
    EXPECT_FALSE(player.account().isOnline()) << "who never arrives is signed out";
    player.connect();
    player.signIn("Mirae");
    arrival.set_mi(player.ask<MSG_SV_DESTCHANNELINFO>(moveTo(3, 1)).mi());
    player.connect();
    player.ask<RES_SV_ENTERCHAN_ACCEPT>(arrival);
    EXPECT_FALSE(player.receives<MSG_SV_SERVERMSG>()) << "which was for the earlier visit";
}

TEST(Names, HaveLettersOfAnyScriptAndAreNobodyElsesInAnyCaseOrForm) {
    TestServer server;
    server.member("old", "Bot Mirae"); // from before there was a rule
    server.member("iris", "Íris");
    WirePlayer player(server, "Mirae"), stranger(server);
    stranger.signIn("stranger");
    // This only asks, whereas resultOf tries to take the name. Both have to turn a bad name down,
    // and the second also gives the reason.
    const auto isFree = [&](const std::string& name) {
        REQ_SV_CHECK_NEWNICKNAME question;
        question.set_nickname(wireText(name));
        return stranger.ask<RES_SV_CHECK_NEWNICKNAME>(question).flag() == kNicknameFree;
    };
    const auto resultOf = [&](const std::string& name) {
        REQ_SV_FIRST_SET wish;
        wish.set_nickname(wireText(name));
        wish.set_rank(TestServer::kUsualRank);
        return stranger.ask<RES_SV_SET_NEWNICKNAME>(wish).flag();
    };
    for (const char* name : {"MIRAE", "Ｍｉｒａｅ", "ÍRIS", "I\u0301ris"}) {
        EXPECT_FALSE(isFree(name)) << name;
        EXPECT_EQ(resultOf(name), kNicknameJustTaken) << name;
    }
    // Bot is kept back when it stands alone or before a capital, a digit or some kind of space;
    // Botond and Bottle below are free. The others hold invisible characters, begin with a loose
    // accent, contain more than letters and digits, or have the wrong length: e with its accent is
    // one letter, and Ninechars has nine.
    for (const char* name :
         {"Bot", "BotFir", "Ｂｏｔ7", "Mirae\u200B", "Mi\u3164rae", "Mirae\uFE0F", "\u0301Mirae", "Bot\u00A0Fir",
          "Bot\u3000Fir", "Bot\u2003Fir", "M.", "e\u0301", "Ninechars", "\U0001F600\U0001F600"}) {
        EXPECT_FALSE(isFree(name)) << name;
        EXPECT_EQ(resultOf(name), kNicknameUnusable) << name;
    }
    for (const char* name : {"미래", "みらい", "ミライ", "未来", "Мария", "Łukasz", "Iris", "Mirae2", "Nguyễn",
                             "Dưỡng", "สมชาย", "ที่รัก", "דוד", "محمد", "नेहा", "Botond", "Bottle", "BOTTLE"})
        EXPECT_TRUE(isFree(name)) << name;
    // Sent with two loose accents and found below under the composed spelling, so both forms have
    // to lead to one name.
    EXPECT_EQ(resultOf("Nguye\u0302\u0303n"), kNicknameSet) << "with accents of their own";
    EXPECT_TRUE(server.account("Nguyễn").isSetUp());
    EXPECT_EQ(server.account("Bot Mirae").nickname, "Bot Mirae");

    // The name must outlast both its account and a restart. Another sign-in asks for it, as the
    // first one has a nickname by now.
    server.service<Accounts>().remove(server.account("Íris"));
    server.restart();
    stranger.connect();
    stranger.signIn("another");
    EXPECT_FALSE(isFree("ÍRIS")) << "whose notes can still be answered";
}

TEST(Accounts, OneThatCannotBeMadeOrDeletedLeavesAllAsTheyWere) {
    TestServer server;
    Accounts& accounts = server.service<Accounts>();
    Account& mirae = server.member("Mirae", "Mirae");
    server.member("Haneul", "Haneul");
    const std::vector<Account*> all = accounts.all();
    Store& store = server.core().store();
    // The triggers add a row that points to account 0. Its foreign key is deferred, so SQLite
    // reports the breach at the commit and not at the insert: making and deleting both fail at the
    // last moment, after their own statements have gone through.
    store.define(R"(
        CREATE TABLE unkept (account INTEGER REFERENCES accounts DEFERRABLE INITIALLY DEFERRED);
        CREATE TRIGGER making AFTER INSERT ON accounts BEGIN INSERT INTO unkept VALUES (0); END;
        CREATE TRIGGER deleting AFTER DELETE ON accounts BEGIN INSERT INTO unkept VALUES (0); END)");
    EXPECT_THROW(accounts.member("Dolsori"), StoreError);
    EXPECT_THROW(accounts.remove(mirae), StoreError);
    // This compares addresses, so the same Account objects must still be in place and references
    // such as mirae stay good.
    EXPECT_EQ(accounts.all(), all);
    EXPECT_EQ(store.value("SELECT count(*) FROM accounts"), std::ssize(all));
}

TEST(Notes, NobodyPushesOutWhatOthersWroteOrSendsMoreThanTheAllowance) {
    TestServer server;
    WirePlayer friendly(server, "Haneul"), pest(server, "Pest");
    const auto sendNote = [&](WirePlayer& sender, const Account& recipient) {
        REQ_CM_SEND_NOTE note;
        const auto record = COMMUNITY_GAME_SERVER_USER_INFO::from(server.service<Accounts>().profile(recipient));
        note.set_recv_user_count(1);
        note.set_recv_user_array(recordBytes<COMMUNITY_USER_BASE_INFO>(record));
        note.set_note_data(wireText("Hello"));
        sender.send(note);
        // A note that is turned down gets no such answer, so this tells whether it went out.
        return sender.receives<RES_CM_SEND_NOTE>();
    };
    const auto notesOf = [&](const Account& recipient, const Account& sender) {
        return server.core().store().value("SELECT count(*) FROM notes WHERE account = ? AND sender_id = ?",
                                           recipient.key, sender.id);
    };
    const Account& victim = server.member("victim", "Victim");
    ASSERT_TRUE(sendNote(friendly, victim));
    int sent = 0;
    for (int attempt = 0; attempt < 250; ++attempt)
        sent += sendNote(pest, victim);
    // One sender cannot fill even half of a box, so the earlier note from friendly must still be
    // in it.
    EXPECT_LT(sent, kMostNotesInABox / 2);
    EXPECT_EQ(notesOf(victim, friendly.account()), 1);

    // Ten more recipients give 10 x 15 = 150 further attempts, enough to run into the allowance,
    // which counts over the recipients together.
    for (int other = 0; other < 10; ++other) {
        const std::string name = "Other" + std::to_string(other);
        for (int attempt = 0; attempt < 15; ++attempt)
            sent += sendNote(pest, server.member(name, name));
    }
    EXPECT_EQ(sent, int{benefitsOf(0).noteAllowance});
    // A day later there is a new allowance.
    server.runFor(kSecondsPerDay, 3600);
    EXPECT_TRUE(sendNote(pest, friendly.account()));
}

TEST(Chats, APlayerHasOneAndWhoeverAskedForOneIsAnswered) {
    TestServer server;
    WireGamer asker(server, "Mirae"), asked(server, "Dolsori"), other(server, "Haneul"), opponent(server, "Bora");
    const auto recordOf = [&](const WirePlayer& player) {
        return recordBytes(server.service<Buddies>().describe(player.account()));
    };
    const auto ask = [&](WirePlayer& from, const WirePlayer& to) {
        REQ_CM_CHATTING_TO_GAMESERVER question;
        question.set_target_user_info(recordOf(to));
        from.send(question);
        server.runFor(0.1);
    };
    const auto accept = [&](WirePlayer& player, const WirePlayer& from) {
        RES_CM_CHATTING_YES yes;
        yes.set_req_user_info(recordOf(from));
        // Drops what came earlier, so that a message found afterwards belongs to this acceptance.
        player.clear();
        player.send(yes);
        server.runFor(0.1);
    };
    const auto refusal = [](WirePlayer& player) {
        return eCommunityError{player.expect<MSG_CM_ERROR_TO_CLIENT>().error()};
    };

    // Two questions are open at once. The first yes starts a chat, and the second comes too late
    // because the asker is taken.
    ask(asker, asked);
    ask(asker, other);
    accept(other, asker);
    EXPECT_TRUE(other.take<MSG_CM_CHATTING_START>());
    accept(asked, asker);
    EXPECT_EQ(refusal(asked), eCommunityError::AlreadyChatting);
    // Now the one who says yes is in a chat already. The new chat starts all the same, the old one
    // ends, and other is told so.
    ask(asked, asker);
    accept(asker, asked);
    EXPECT_TRUE(asked.take<MSG_CM_CHATTING_START>());
    other.expect(MsgId::MSG_CM_CHATTING_END);

    ask(other, opponent);
    ask(opponent, other);
    accept(opponent, other);
    EXPECT_FALSE(opponent.take<MSG_CM_ERROR_TO_CLIENT>()) << "both have asked, and talk already";
    opponent.hangUp();
    other.expect(MsgId::MSG_CM_CHATTING_END);
    opponent.connect();
    opponent.signIn("Bora");

    ask(opponent, other);
    server.runFor(60, 1);
    accept(other, opponent);
    EXPECT_EQ(refusal(other), eCommunityError::PartnerAway) << "a minute late";
    ask(other, asked);
    // The partner leaves while the question is open. The asker must hear of it without anyone
    // having answered.
    asked.hangUp();
    EXPECT_EQ(refusal(other), eCommunityError::PartnerAway);
    ask(asker, other);
    // The game starts between the question and the yes, so whether the partner is free has to be
    // checked on acceptance.
    WireGamer::startGame(asker, opponent, WireGamer::friendlyGame(STONE_BLACK));
    accept(other, asker);
    EXPECT_EQ(refusal(other), eCommunityError::PartnerInGame);
}

TEST(Money, WorkThatFailsLeavesNoTraceAndTellsNobody) {
    TestServer server;
    WirePlayer player(server, "Mirae");
    Account& account = player.account();
    Accounts& accounts = server.service<Accounts>();
    Store& store = server.core().store();
    // Drops what signing in has sent, so that a money message found below could only come from the
    // work in this test.
    player.clear();

    EXPECT_FALSE(accounts.take(account, {.gold = -1}));
    // Returning false undoes the work just as throwing does. The 5 gold could be paid and the
    // million diamonds could not, so rank and gold go back together.
    EXPECT_FALSE(store.transaction([&] {
        accounts.update(account, [](Standing& standing) { standing.rank = 50; });
        return accounts.take(account, {.gold = 5}) && accounts.take(account, {.diamonds = 1'000'000});
    }));
    EXPECT_THROW(store.transaction([&] {
        accounts.give(account, {.gold = 5});
        // There is no such table, so the statement throws after the gold was given, and the error
        // reaches the caller of transaction().
        store.run("INSERT INTO nowhere VALUES (1)");
    }),
                 StoreError);

    EXPECT_EQ(account.money(), Accounts::kStartingMoney);
    EXPECT_EQ(account.rank, TestServer::kUsualRank);
    EXPECT_FALSE(player.receives<PROTO_RES_MONEY_DATA>());
    // The checks above look at the account in memory, the one below at what was stored.
    server.restart();
    EXPECT_EQ(server.account("Mirae").money(), Accounts::kStartingMoney);
}

} // namespace
} // namespace server
