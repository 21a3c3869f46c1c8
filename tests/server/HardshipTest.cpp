// A machine that does not give the server what it needs, and players who leave nothing to the others.

#include "server/accounts/Accounts.h"
#include "server/accounts/Receipts.h"
#include "server/bets/Ledger.h"
#include "server/community/Buddies.h"
#include "server/games/GameArchive.h"
#include "server/rankings/Seasons.h"
#include "server/shop/Items.h"
#include "tests/support/TempDir.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

#include <fstream>
#include <list>

namespace server {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

// The start must fail with an exception that names its cause, the port number or the database
// path, and a failed start must leave the database file as it was.
TEST(Start, APortInUseOrADamagedDatabaseIsOneClearLine) {
    TestServer server;
    server.stop();
    for (const uint16_t port : {kMasterPort, kGamePort, kWebPort, kRecordPort}) {
        const Listener other(server.address(), port);
        EXPECT_THAT([&] { server.start(); },
                    ThrowsMessage<std::exception>(HasSubstr(std::to_string(port) + ": Address already in use")));
        // The start has failed here, so stop() has to work on a server that never came up; the
        // next port is then tried from a stopped server again.
        server.stop();
    }
    EXPECT_THROW(Server({.address = "0.0.0.0"}, nullptr), std::invalid_argument);

    std::string damaged = readFile(server.databasePath());
    ASSERT_GT(damaged.size(), 9000u);
    // Overwrites bytes 4096 to 8191 and keeps the first 4096 and the length, so the file still
    // begins as a database does. The size check above keeps the range inside the file.
    damaged.replace(4096, 4096, 4096, '\x55');
    std::ofstream(server.databasePath(), std::ios::binary) << damaged;
    EXPECT_THAT([&] { server.start(); }, ThrowsMessage<StoreError>(HasSubstr(server.databasePath())));
    // Compared inside EXPECT_TRUE because EXPECT_EQ would print both binary files on a failure.
    EXPECT_TRUE(readFile(server.databasePath()) == damaged);
}

// Round one writes to a fresh database, and round two does the same after columns were dropped and
// the server was started again. The counts must equal the round, so rows from before the restart
// have to survive next to the new ones.
TEST(Start, ATableOfAnEarlierBuildGetsTheColumnsThatItLacks) {
    constexpr int kBoard = 20002;
    TestServer server;
    server.member("Mirae", "Mirae", 42);
    for (int round = 1; round <= 2; ++round) {
        // Looked up anew in each round, since the server, and with it the accounts it holds, has
        // been restarted in between.
        const Account& mirae = server.account("Mirae");
        EXPECT_EQ(mirae.rank, 42);
        EXPECT_EQ(mirae.money(), Accounts::kStartingMoney);

        server.service<Items>().giveDays(server.account("Mirae"), kBoard, 1);
        server.service<Ledger>().add(
            {.account = mirae.key, .black = "Black", .stake = 8, .result = BetResult::Lost, .payout = 7});
        FinishedGame finished;
        finished.black = KeptGame::Player::of(mirae);
        finished.winnings = 9;
        server.service<GameArchive>().keep(finished);
        // The rating goes up by one per round, so the check below expects 1 and then 2. A 1 in
        // round two would mean that the older season row was lost.
        server.service<Seasons>().edit(mirae, Seasons::current(), [](SeasonRecord& season) { ++season.rating; });

        const auto bets = server.service<Ledger>().page(mirae, Wager::Kind::Bet, GameClass::NineDan, 0, 9);
        EXPECT_EQ(std::ssize(bets), round);
        for (const Wager& bet : bets)
            EXPECT_EQ(std::tuple(bet.black, bet.stake, bet.payout), std::tuple("Black", 8, 7));
        const auto games = server.service<GameArchive>().gamesOf(mirae, 19, 0, 9);
        EXPECT_EQ(std::ssize(games), round);
        for (const KeptGame& game : games)
            EXPECT_EQ(std::tuple(game.black.nickname, game.winnings), std::tuple("Mirae", 9));
        EXPECT_EQ(server.service<Seasons>().recordOf(mirae, Seasons::current()).rating, round);

        server.stop();
        // One column goes from each of five tables. None of the five is compared above, so the
        // values checked in the next round must come through the change untouched.
        Store(server.databasePath()).define(R"(
            ALTER TABLE accounts DROP COLUMN nation; ALTER TABLE games DROP COLUMN moves;
            ALTER TABLE items DROP COLUMN count; ALTER TABLE seasons DROP COLUMN streak;
            ALTER TABLE wagers DROP COLUMN room)");
        server.start();
    }

    server.stop();
    // An older form of the table, with one row per account. It can be created without a DROP
    // because the present database has no table of this name. The start must turn the row of kind
    // 0 into an owed Hint for the same subject.
    Store(server.databasePath()).define(R"(
        CREATE TABLE receipts (account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind INTEGER NOT NULL,
                               subject TEXT, owed INTEGER, PRIMARY KEY (account, kind));
        INSERT INTO receipts SELECT key, 0, 'a position', 0 FROM accounts)");
    server.start();
    EXPECT_TRUE(server.service<Receipts>().isOwed(server.account("Mirae"), PaidAnswer::Hint, "a position"));

    server.stop();
    Store(server.databasePath()).define("DROP TABLE missed_payouts; CREATE TABLE missed_payouts (text TEXT)");
    server.start();
    Store& store = server.core().store();
    // The table made above has no account column, so this insert works only if the start has added
    // it. Removing the account must then take the row along, or the count would stay at 1.
    store.run("INSERT INTO missed_payouts (account) SELECT key FROM accounts WHERE player_id = 'Mirae'");
    server.service<Accounts>().remove(server.account("Mirae"));
    EXPECT_EQ(store.value("SELECT count(*) FROM missed_payouts"), 0);

    server.stop();
    // Here the missing column cannot be added, so the start must fail and name both table and
    // column. It comes last because the server stays down afterwards.
    Store(server.databasePath()).define("DROP TABLE courses; CREATE TABLE courses (account INTEGER)");
    EXPECT_THAT([&] { server.start(); }, ThrowsMessage<StoreError>(HasSubstr("courses is from an earlier build and "
                                                                             "cannot get the column course")));
}

struct Crowd : testing::Test {
    std::string recordOf(const WirePlayer& player) {
        return recordBytes(server.service<Buddies>().describe(player.account()));
    }
    REQ_CM_CHATTING_TO_GAMESERVER questionTo(const WirePlayer& player) {
        REQ_CM_CHATTING_TO_GAMESERVER question;
        question.set_target_user_info(recordOf(player));
        return question;
    }
    // Goes through the whole handshake: the other side sends back the user record it was asked
    // with, and both then get the start message. Returns the chat number that lineIn() needs.
    int startChat(WirePlayer& asker, WirePlayer& other) {
        asker.send(questionTo(other));
        RES_CM_CHATTING_YES yes;
        yes.set_req_user_info(other.expect<REQ_CM_CHATTING_TO_TARGET>().req_user_info());
        other.send(yes);
        other.expect<MSG_CM_CHATTING_START>();
        return asker.expect<MSG_CM_CHATTING_START>().chatting_room_index();
    }
    static REQ_CM_CHATTING_SEND lineIn(int chat) {
        COMMUNITY_CHATTING_DATA line{};
        line.chatRoomIndex = chat;
        line.text.set(u"Hello");
        REQ_CM_CHATTING_SEND request;
        request.set_chatting_data(recordBytes(line));
        return request;
    }
    // Takes the messages off the player's queue while counting, so a later call counts just what
    // has come since.
    template <class Message>
    static int countOf(WirePlayer& player) {
        int count = 0;
        while (player.take<Message>())
            ++count;
        return count;
    }

    // Declared before the players, which refer to it: members are built in this order and
    // destroyed in the reverse one.
    TestServer server;
    WireGamer mirae{server, "Mirae"}, dolsori{server, "Dolsori"}, pest{server, "Pest"}, other{server, "Other"};
};

TEST_F(Crowd, NobodyIsCutOffOrMissesAMoveForWhatOthersSend) {
    WireGamer::startGame(mirae, dolsori, WireGamer::friendlyGame(STONE_BLACK));
    const int room = mirae.room().number;
    const int chat = startChat(pest, mirae);
    pest.enterRoom(room);

    MSG_SV_ROOM_CHATDATA roomLine;
    roomLine.set_chat(wireText(std::string(128, 'x')));
    REQ_SV_ENTERROOM entry;
    entry.set_room_num(room);
    REQ_SV_OUTROOM exit;
    exit.set_room_num(room);
    // The frames are built once and sent many times. Each pair is one kind of flood: questions,
    // lines in the chat and in the room, and leaving and entering. The player called other sends
    // them too, without being part of the chat.
    const std::pair<Frame, Frame> floods[] = {
        {completeFrame(questionTo(mirae)), completeFrame(questionTo(mirae))},
        {completeFrame(lineIn(chat)), completeFrame(roomLine)},
        {completeFrame(exit), completeFrame(entry)},
    };
    for (const auto& [first, second] : floods) {
        // Per pair of frames this makes 250 turns x 2 players x 16 repeats x 2 frames = 16,000
        // frames, of which the checks below let at most 2 questions or 60 lines through to mirae.
        for (int turn = 0; turn < 250; ++turn) { // faster than the clock
            for (WirePlayer* player : {&pest, &other}) {
                for (int i = 0; i < 16; ++i) {
                    player->send(first);
                    player->send(second);
                }
                player->clear();
            }
            server.awaitMessage();
            server.core().step();
        }
        ASSERT_FALSE(mirae.isCutOff()) << first.id;
        server.runFor(1);
        EXPECT_LE(countOf<REQ_CM_CHATTING_TO_TARGET>(mirae), 2);
        EXPECT_LE(countOf<MSG_CM_CHATTING_SEND>(mirae) + countOf<MSG_SV_ROOM_CHATDATA>(mirae), 60);
    }
    // A move is sent to the player who made it as well. That is why mirae reads two, the own one
    // and then the answer, while dolsori reads the first before replying.
    mirae.play(3, 3);
    dolsori.expect<REQ_SV_ZURIV_MOVE>();
    dolsori.play(4, 4);
    mirae.expect<REQ_SV_ZURIV_MOVE>();
    mirae.expect<REQ_SV_ZURIV_MOVE>();

    REQ_SV_ALLUSERINFO wholeList;
    wholeList.set_count(400);
    // The session ends the loop once the server gives up on a client that leaves its answers
    // unread. The bound of 10,000 turns a server that never does so into a failed test instead of
    // an endless one.
    for (int i = 0; i < 10'000 && other.account().session; ++i) { // the system may hold much of it
        other.send(wholeList);
        server.awaitMessage();
        server.core().step();
    }
    EXPECT_FALSE(other.account().session) << "who asks without reading the answers";
}

TEST_F(Crowd, AnOrdinaryTypistLosesNoLineAndAQuestionWithoutAnAnswerIsAskedAgain) {
    const int chat = startChat(dolsori, mirae);
    // A hundred lines at 0.3 seconds apart are 30 seconds of quick typing. What holds back the
    // flood in the test above must not swallow one of them.
    for (int line = 0; line < 100; ++line) {
        dolsori.send(lineIn(chat));
        server.runFor(0.3);
    }
    EXPECT_EQ(countOf<MSG_CM_CHATTING_SEND>(mirae), 100);

    const auto asks = [&](WirePlayer& asker, WirePlayer& asked) {
        asker.send(questionTo(asked));
        return asked.receives<REQ_CM_CHATTING_TO_TARGET>();
    };
    EXPECT_TRUE(asks(pest, mirae));
    // A question that is still open holds back its own asker and nobody else, so this one gets
    // through beside that of pest.
    EXPECT_TRUE(asks(other, mirae));
    server.runFor(3, 1);
    EXPECT_FALSE(asks(pest, mirae)) << "who is still reading, and whose client would refuse by itself";
    server.runFor(30, 1);
    EXPECT_TRUE(asks(pest, mirae));
    // The question asked just above is still open and would block the next one. A new connection
    // has to forget it, since the client no longer shows it.
    mirae.connect();
    mirae.signIn("Mirae");
    EXPECT_TRUE(asks(pest, mirae));
}

TEST_F(Crowd, AFullServerTakesMembersBeforeGuestsAndWhoeverComesBackToAGame) {
    WireGamer::startGame(mirae, dolsori, WireGamer::friendlyGame(STONE_BLACK));
    WirePlayer guest(server);
    guest.signInAsGuest();
    // A list, because its elements stay where they are while it grows.
    std::list<WirePlayer> crowd;
    const auto anotherGetsIn = [&] {
        WirePlayer& member = crowd.emplace_back(server);
        member.askToSignIn("member" + std::to_string(crowd.size()));
        return member.receives<RES_SV_LOGIN_ACCEPT>();
    };
    // Fills the server until a member is refused. By then the guest must have given up its place,
    // while the first member keeps the connection. The limit of 600 stops the test if nobody is
    // ever refused.
    while (anotherGetsIn())
        ASSERT_LT(crowd.size(), 600u);
    EXPECT_TRUE(guest.isCutOff());
    EXPECT_FALSE(crowd.front().isCutOff());
    // Hanging up frees one place, which one more member takes and the next does not get. The
    // server is thus full again when mirae returns, and the unfinished game must still let its
    // player in.
    mirae.hangUp();
    EXPECT_TRUE(anotherGetsIn());
    EXPECT_FALSE(anotherGetsIn());
    mirae.comeBack();
    EXPECT_TRUE(mirae.game().isTurnOf(STONE_BLACK));
}

} // namespace
} // namespace server
