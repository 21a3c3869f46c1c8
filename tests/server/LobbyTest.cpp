/*
 * Drives a test server with the wire messages of scripted clients and checks what happens around
 * games: user and room lists, matching, invitations, terms, rematches and the behaviour of house
 * players. Each test of the fixture starts with two players, mirae and haneul, and signs in more
 * where it needs them. A test sends requests, lets the server's time run, and compares the
 * messages that come back with the server's own accounts, rooms and games. Messages are taken off
 * a player's queue as they are read, so the order of reads matters.
 */
#include "platform_common/ListModification.h"
#include "platform_common/records/CommunityRecords.h"
#include "platform_common/records/LoginRecords.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Grades.h"
#include "server/house/HouseManners.h"
#include "server/house/HousePlayers.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

namespace server {
namespace {

// Asks once with a count of 300 and does not page on as UserList does.
std::vector<ROOM_MOD_INFO> roomListOf(WirePlayer& player) {
    REQ_SV_ALLROOMINFO request;
    request.set_count(300);
    return readRecords<ROOM_MOD_INFO>(player.ask<RES_SV_ALLROOMINFO>(request).array_ri());
}

/// The user list as a client keeps it.
struct UserList {
    // Reads the list page by page. The number of the last user read becomes the start of the next
    // request, and endflag 1 ends the loop. The emplace check fails if a user turns up on two
    // pages.
    explicit UserList(WirePlayer& player) : player(player) {
        REQ_SV_ALLUSERINFO request;
        request.set_count(50);
        for (bool isLast = false; !isLast;) {
            const auto page = player.ask<RES_SV_ALLUSERINFO>(request);
            for (const SMALLUSERINFO& user : readRecords<SMALLUSERINFO>(page.arraysui())) {
                EXPECT_TRUE(users.emplace(int{user.userNum}, user).second);
                request.set_startnum(user.userNum);
            }
            isLast = page.endflag() == 1;
        }
    }

    // Applies the news that has arrived before it looks, so the answer is as fresh as the messages
    // read so far. The news is taken off the player's queue, so two lists on one player would
    // steal changes from each other.
    std::optional<SMALLUSERINFO> find(const Account& account) {
        while (const auto news = player.take<MSG_SV_MODIFYUSER>()) {
            for (const auto& change : readModifications<USERMODINFO>(news->umi_data(), news->total_size())) {
                if (change.action == eListModAction::Delete)
                    users.erase(int{change.info.userNum});
                else
                    change.ApplyTo(users[int{change.info.userNum}]);
            }
        }
        return users.contains(account.userNum) ? std::optional(users[account.userNum]) : std::nullopt;
    }

    WirePlayer& player;
    std::map<int, SMALLUSERINFO> users;
};

struct Lobbies : testing::Test {
    const HousePlayers::Club& club() { return server.service<HousePlayers>().clubOf(TestServer::kUsualRank); }
    // Waits for the refusal and returns its reason. Two seconds suit refusals that come promptly;
    // an invitation that nobody answers needs a longer wait.
    int refusalTo(WirePlayer& player, double seconds = 2) {
        return player.expect<REQ_SV_BDWITHGAME_REFUSE>(seconds).rkind();
    }

    TestServer server;
    WireGamer mirae{server, "Mirae"};
    WireGamer haneul{server, "Haneul"};
};

// Uses one list read before bora signs in and one read after, so bora reaches the first as news
// and the second as part of a page. Both must then follow the same changes.
TEST_F(Lobbies, TheUserListFollowsPeopleIntoGamesAndOutOfTheChannel) {
    UserList list(mirae);
    EXPECT_TRUE(list.find(*club().reluctant));
    WireGamer bora(server, "Bora");
    EXPECT_EQ(list.find(bora.account()).value().nickname.utf8(), "Bora");

    WirePlayer jiho(server, "Jiho");
    UserList laterList(jiho);

    WireGamer::startGame(bora, haneul, WireGamer::friendlyGame(STONE_BLACK));
    for (UserList* each : {&list, &laterList})
        EXPECT_EQ(uint32_t{each->find(bora.account()).value().stateBits}, SMALLUSERINFO::kStateBusy);
    bora.leaveRoom();
    EXPECT_EQ(uint32_t{list.find(bora.account()).value().stateBits}, 0u);

    REQ_SV_ENTERCHAN move;
    move.set_group_num(1);
    move.set_channel_num(2);
    bora.act(move);
    haneul.hangUp();
    // Waits for the hang-up to reach the list. The move of bora was sent before it, so that entry
    // must be gone by then too.
    EXPECT_TRUE(server.runUntil([&] { return !list.find(haneul.account()); }));
    EXPECT_FALSE(list.find(bora.account()));
}

TEST_F(Lobbies, EveryGradeHasAGameThatMovesOnlyWhileItIsWatched) {
    const auto rooms = roomListOf(mirae);
    for (int rank = server::kLowestRank; rank <= server::kHighestRank; rank += kRanksInGrade) {
        // Looks for a game under way, outside the betting rooms, whose first player has exactly
        // the lowest rank of the grade.
        EXPECT_TRUE(std::ranges::any_of(rooms, [&](const ROOM_MOD_INFO& room) {
            return room.state == RoomState::Playing && !room.bettingRoom && room.playerRank[0] == rank;
        })) << rank;
    }
    const Game& game = *server.service<Rooms>().find(rooms.front().roomNum)->game;
    const int opening = game.moveCount();
    EXPECT_GE(opening, 4);
    // An hour passes in steps of a minute with nobody in the room, and the game must not move.
    server.runFor(3600, 60);
    EXPECT_EQ(game.moveCount(), opening);

    mirae.enterRoom(rooms.front().roomNum);
    mirae.expect<REQ_SV_ZURIV_MOVE>();
    mirae.expect<REQ_SV_ZURIV_MOVE>();
    mirae.leaveRoom();
    server.runFor(3600, 60);
    // Two moves were seen and a third was under way when the watcher left, so an opening of 4
    // moves would now stand at 7, and still does after an hour.
    EXPECT_EQ(game.moveCount(), opening + 3) << "the next move had been begun";
    EXPECT_FALSE(game.isOver());

    mirae.enterRoom(rooms.front().roomNum);
    // Makes the engine resign at its next choice, so that the end of this game and the start of
    // the next can be seen within a minute. The reference game belongs to the finished game and is
    // not read again.
    server.quickEngine().script = {{Choice::Kind::Resign}};
    server.runFor(60, 1);
    EXPECT_TRUE(mirae.take<MSG_SV_ZURIV_ENDGAME>());
    EXPECT_TRUE(mirae.take<MSG_SV_ZURIV_PLAYGAME>()) << "and the next game begins";
}

TEST_F(Lobbies, APersonAloneGetsARatingGameAndPlaysItToTheCount) {
    // With haneul gone no other person can be matched, so the opponent has to come from the house.
    haneul.hangUp();
    const size_t roomCount = roomListOf(mirae).size();
    mirae.askForDirectMatch(kMatchNine);
    const auto start = mirae.expect<MSG_SV_ZURIV_PLAYGAME>(3);
    EXPECT_TRUE(mirae.take<MSG_SV_NINE_LINE_ACTROOM>());
    EXPECT_EQ(start.board_line_idx(), 0);
    EXPECT_EQ(start.bet_money(), 200'000u);

    mirae.awaitTurn();
    mirae.pass();
    const BDENDGAME end = mirae.awaitResult();
    const int points = mirae.colour() == STONE_BLACK ? end.blackRankingPoints : end.whiteRankingPoints;
    EXPECT_EQ(points, mirae.account().rating);
    // A new Standing holds the rating that everybody starts with. Points above it must go together
    // with a win, and points at or below it with anything else, whichever colour mirae was given.
    EXPECT_EQ(points > Standing().rating, end.winner == mirae.colour());

    mirae.leaveRoom();
    EXPECT_EQ(roomListOf(mirae).size(), roomCount);
}

// Six ranks between the players give a handicap of 3, and the stronger one takes White. The
// request of haneul came first but was withdrawn, so it must not catch either of the others.
TEST_F(Lobbies, TwoWhoAskForADirectMatchMeetWithTheHandicapOfTheirGrades) {
    WireGamer strong(server, "Bora", TestServer::kUsualRank + 6);
    haneul.askForDirectMatch();
    haneul.act(REQ_SV_AUTO_MATCH_DELETE());
    strong.askForDirectMatch();
    mirae.askForDirectMatch();
    mirae.expect<MSG_SV_ZURIV_PLAYGAME>();
    EXPECT_EQ(&mirae.game().player(STONE_WHITE), &strong.account());
    EXPECT_EQ(mirae.game().terms().handicap, 3);
    EXPECT_FALSE(haneul.receives<MSG_SV_ACTROOM_AUTO_MATCHING>(5));
}

// The one who searches gets the offer, with the record of the one who waits, and names that player
// by id in the answer. The yes starts the game at once, without talk about terms.
TEST_F(Lobbies, WhoSearchesIsOfferedSomebodyWhoWaitsForADirectMatch) {
    haneul.act(REQ_SV_AUTO_MATCH_REGIST());
    mirae.askForDirectMatch();
    const auto offerer = readRecord<USERINFO_C_INVITE>(haneul.expect<REQ_SV_AUTO_MATCHING>().my_info());
    REQ_SV_AUTO_MATCHING_ALLOW yes;
    yes.set_target_id(textBytes(offerer->id.utf16()));
    haneul.act(yes);
    mirae.expect<MSG_SV_ZURIV_PLAYGAME>();
    EXPECT_EQ(&mirae.room(), &haneul.room());
}

TEST_F(Lobbies, EveryInvitationThatFailsSaysWhy) {
    mirae.invite(*club().reluctant);
    EXPECT_EQ(refusalTo(mirae), kRefusalDeclined);
    mirae.invite(*club().pair[0]);
    EXPECT_EQ(refusalTo(mirae), kRefusalPlaying);
    mirae.invite(mirae.account());
    EXPECT_EQ(refusalTo(mirae), kRefusalGone);
    mirae.invite(haneul.account());
    // Nothing answers for haneul, so this refusal comes when the invitation runs out; hence the 20
    // seconds.
    EXPECT_EQ(refusalTo(mirae, 20), kRefusalNoAnswer);

    server.setMoney(haneul.account(), {});
    mirae.invite(haneul.account());
    EXPECT_EQ(refusalTo(mirae), kRefusalInvitedTooPoor);
    MSG_SV_NOINVITE off;
    off.set_is_no_invite(true);
    haneul.act(off);
    // The invited player still has no money, yet the reason changes to NotWanted: the switch for
    // invitations is looked at before the purse.
    mirae.invite(haneul.account());
    EXPECT_EQ(refusalTo(mirae), kRefusalNotWanted);
}

TEST_F(Lobbies, AnInvitationThatWasWithdrawnOrOvertakenOpensNoRoom) {
    mirae.invite(haneul.account(), 1);
    // An invitation of this kind is withdrawn with the same message as a request for a direct
    // match. The yes that arrives afterwards is answered with a refusal to haneul.
    mirae.act(REQ_SV_AUTO_MATCH_DELETE());
    haneul.acceptInvitation();
    EXPECT_EQ(refusalTo(haneul), kRefusalBusy);
    EXPECT_FALSE(mirae.take<MSG_SV_ACTROOM_AUTO_MATCHING>());

    WireGamer bora(server, "Bora");
    mirae.invite(haneul.account());
    bora.invite(haneul.account());
    // Two invitations are open and both get a yes. The first opens the room with mirae; the second
    // finds haneul already in it, so bora is told that haneul is playing.
    haneul.acceptInvitation();
    haneul.acceptInvitation();
    EXPECT_EQ(mirae.expect<MSG_SV_ACTROOM>().jjang(), 1);
    EXPECT_EQ(refusalTo(bora), kRefusalPlaying);
    EXPECT_FALSE(bora.take<MSG_SV_ACTROOM>());
}

// A move to another group has two halves, the request that yields a destination and the new
// connection that presents it. In between, a player belongs to neither group and must not be put
// into a room.
TEST_F(Lobbies, NobodyIsLedIntoARoomOnTheWayToAnotherGroupOrOutOfOne) {
    const auto moveTo = [](int group) {
        REQ_SV_ENTERCHAN move;
        move.set_group_num(group);
        move.set_channel_num(1);
        return move;
    };
    const auto arrive = [](WirePlayer& player, const MSG_SV_DESTCHANNELINFO& destination) {
        REQ_SV_CONNECT_MOVECHAN arrival;
        arrival.set_mi(destination.mi());
        player.connect();
        player.ask<RES_SV_ENTERCHAN_ACCEPT>(arrival);
    };
    WireGamer bora(server, "Bora");
    arrive(bora, bora.ask<MSG_SV_DESTCHANNELINFO>(moveTo(2)));
    UserList list(bora);

    // Opens three ways into a room before the move: an invitation received, one sent, and a direct
    // match. All must lapse when the move is granted.
    haneul.invite(mirae.account());
    mirae.invite(*club().willing[0]); // who says yes a second later
    mirae.askForDirectMatch();
    const auto destination = mirae.ask<MSG_SV_DESTCHANNELINFO>(moveTo(2));
    EXPECT_EQ(refusalTo(haneul), kRefusalGone);
    bora.invite(mirae.account());
    EXPECT_EQ(refusalTo(bora), kRefusalGone);
    // Five seconds are more than the one second after which the house player says yes, so a late
    // yes would show up here as a room.
    server.runFor(5, 0.1);
    EXPECT_FALSE(server.service<Rooms>().roomOf(mirae.account()));

    arrive(mirae, destination);
    EXPECT_TRUE(list.find(mirae.account()));
    bora.invite(mirae.account());
    mirae.acceptInvitation();
    // A refusal to move comes in the same message type as an acceptance, so the result field has
    // to be read to tell them apart.
    const auto refusal = mirae.ask<RES_SV_ENTERCHAN_ACCEPT>(moveTo(1));
    EXPECT_EQ(int{readRecord<ENTERCHANINFO>(refusal.enter_channel_info())->result}, ENTERCHANINFO::kInRoom);
    EXPECT_EQ(&mirae.room(), &bora.room());
}

TEST_F(Lobbies, AGameStartsOnlyOnTheLastTermsAndOnlyWithAYesToThem) {
    mirae.invite(haneul.account());
    haneul.acceptInvitation();

    // The second offer is copied before playTimeIndex is changed, so it has a valid time and is
    // denied for its rule alone.
    BDPLAY unknownTime = WireGamer::friendlyGame(STONE_BLACK), nineStonesForAMillion = unknownTime;
    unknownTime.playTimeIndex = 200;
    nineStonesForAMillion.rule.handicapIndex = 9;
    nineStonesForAMillion.rule.betRangeIndex = 6;
    nineStonesForAMillion.rule.stakeIndex = 3;
    for (const BDPLAY& impossible : {unknownTime, nineStonesForAMillion}) {
        mirae.challenge(impossible);
        mirae.expect<REQ_SV_ZURIV_CHALLENGE_DENY>();
    }
    BDPLAY tooDear = WireGamer::friendlyGame(STONE_BLACK);
    tooDear.rule.betRangeIndex = 12;
    tooDear.rule.stakeIndex = 4;
    mirae.challenge(tooDear);
    const auto refusal = mirae.expect<MSG_SV_ZURIV_PLAYNOUSER>();
    EXPECT_EQ(std::pair(refusal.flag(), refusal.bet_money()), std::pair(int{kStakeTooHigh}, int64_t{1'000'000}));
    const Money money = haneul.account().money();
    // The friendly game has a stake of 0, and still 9'999 gold is too little to start it.
    server.setMoney(haneul.account(), {.gold = 9'999});
    mirae.challenge(WireGamer::friendlyGame(STONE_BLACK));
    EXPECT_EQ(mirae.expect<MSG_SV_ZURIV_PLAYNOUSER>().flag(), kTooPoorToStart);
    server.setMoney(haneul.account(), money);
    // None of the four challenges so far may have reached haneul; the server turns them down by
    // itself.
    EXPECT_FALSE(haneul.take<REQ_SV_ZURIV_CHALLENGE>());

    mirae.challenge(WireGamer::friendlyGame(STONE_BLACK));
    // The counter-offer replaces the first offer, so from here on it is mirae who has to answer.
    // The yes of haneul to the old offer starts nothing.
    haneul.challenge(WireGamer::friendlyGame(STONE_BLACK, 9));
    haneul.acceptChallenge();
    EXPECT_FALSE(mirae.room().game) << "the counter-offer took the place of the first";
    mirae.acceptTerms(tooDear);
    // Differs from the open offer in the colour alone. The colour is that of the player who
    // offers, so mirae ends up with White once the right terms are accepted.
    mirae.acceptTerms(WireGamer::friendlyGame(STONE_WHITE, 9));
    EXPECT_FALSE(mirae.room().game) << "not what was offered";
    mirae.acceptChallenge();
    EXPECT_EQ(mirae.game().terms().lines, 9);
    EXPECT_EQ(mirae.game().terms().stake, 0);
    EXPECT_EQ(mirae.colour(), STONE_WHITE);
}

// A rematch and a challenge are different questions, and the newer replaces the older. A yes that
// fits the older one must leave the finished game as it is.
TEST_F(Lobbies, AYesToOneQuestionAnswersNoOther) {
    WireGamer::startGame(mirae, haneul, WireGamer::friendlyGame(STONE_BLACK)).resign(STONE_BLACK);
    BDPLAY dear = WireGamer::friendlyGame(STONE_WHITE);
    dear.rule.betRangeIndex = 6;
    dear.rule.stakeIndex = 3;
    REQ_SV_ZURIV_REMATCHOK again;
    again.set_is_allow(true);
    mirae.act(REQ_SV_ZURIV_REMATCH());
    mirae.challenge(dear);
    haneul.act(again);
    EXPECT_TRUE(haneul.game().isOver()) << "a rematch was asked for, and then a challenge took its place";
    mirae.act(REQ_SV_ZURIV_REMATCH());
    haneul.acceptChallenge();
    EXPECT_TRUE(haneul.game().isOver()) << "and the other way round";
    haneul.act(again);
    // The rematch takes the terms of the finished game, with stake 0, and not those of the dear
    // challenge made in between.
    EXPECT_EQ(haneul.game().terms().stake, 0);

    haneul.resign();
    // Drops what is left from the first rematch, so that the answer read next belongs to this one.
    mirae.clear();
    mirae.act(REQ_SV_ZURIV_REMATCH());
    EXPECT_FALSE(mirae.expect<MSG_SV_ZURIV_REMATCHOK>(25).is_allow()) << "nobody has answered";
    haneul.act(again);
    EXPECT_TRUE(haneul.game().isOver()) << "too late";
    mirae.leaveRoom();
    haneul.leaveRoom();

    mirae.invite(haneul.account());
    REQ_SV_NINE_LINE_RANKING_MATCH rated;
    rated.set_target_user_id(wireText(haneul.account().id));
    // While the ordinary invitation is open, mirae can start neither a rated request nor an
    // invitation of the other kind. Both are refused as busy, and the open one stays valid for
    // haneul to accept.
    mirae.act(rated);
    EXPECT_EQ(mirae.expect<REQ_SV_NINE_LINE_RANKING_REFUSE>().rkind(), kRefusalBusy);
    mirae.invite(haneul.account(), 1);
    EXPECT_EQ(refusalTo(mirae), kRefusalBusy);
    haneul.acceptInvitation();
    EXPECT_TRUE(haneul.take<MSG_SV_ACTROOM>()) << "the terms are still to be agreed on";
}

TEST_F(Lobbies, GuestsOnlyWatch) {
    WireGamer guest(server);
    guest.signInAsGuest();
    guest.askForDirectMatch();
    guest.invite(haneul.account());
    mirae.invite(guest.account());
    EXPECT_EQ(refusalTo(mirae), kRefusalGone);
    // Neither of the guest's requests is answered by a refusal here, so the test waits to see that
    // no match comes of them.
    EXPECT_FALSE(guest.receives<MSG_SV_ACTROOM_AUTO_MATCHING>(5));
    EXPECT_FALSE(haneul.take<REQ_SV_BDWITHGAME>());
}

TEST_F(Lobbies, NoSearchBringsPlayersTogetherWhoHaveBlockedEachOther) {
    const auto block = [](WireGamer& player, const Account& other) {
        const std::string id = wireText(other.id);
        // This message is put together by hand from plain records: the user, a 16-bit length, the
        // id itself and the kind of buddy entry. The length must match the id that follows.
        player.send(Frame(MsgId::CM_REQ_ADD_BUDDY, recordBytes(COMMUNITY_GAME_SERVER_USER_INFO{}) +
                                                       recordBytes(static_cast<uint16_t>(id.size())) + id +
                                                       recordBytes(eCommunityBuddyType::Blocked)));
        player.expect(MsgId::CM_ADD_BUDDY_SUCCESS);
    };
    block(haneul, mirae.account());
    mirae.invite(haneul.account(), 1);
    EXPECT_EQ(refusalTo(mirae), kRefusalNotWanted);
    // With haneul and the willing members of the club all ruled out, the match has to bring a
    // house player from elsewhere, although haneul waits at the same time.
    for (const Account* housePlayer : club().willing)
        block(mirae, *housePlayer);
    haneul.askForDirectMatch();
    mirae.askForDirectMatch();
    mirae.expect<MSG_SV_ZURIV_PLAYGAME>();
    const Account* opponent = mirae.room().opponentOf(mirae.account());
    EXPECT_TRUE(opponent->isHouse());
    EXPECT_THAT(club().willing, testing::Not(testing::Contains(opponent)));
}

TEST_F(Lobbies, NobodyWinsByKeepingTheEngineOfAHousePlayerBusy) {
    mirae.invite(*club().willing[0]);
    mirae.expect<MSG_SV_ACTROOM>();
    mirae.challenge(WireGamer::friendlyGame(STONE_BLACK));
    mirae.awaitTurn();
    // The engine gives no move while it is held. The 1000 seconds of waiting must not be charged
    // to White, whose clock may lose a few seconds at most.
    server.quickEngine().holding = true;
    mirae.play(9, 9);
    server.runFor(1000, 1);
    const Game& game = mirae.game();
    EXPECT_GE(game.clock(STONE_WHITE).wholeSecondsLeft(), 594);
    server.quickEngine().holding = false;
    mirae.awaitTurn(1);
    server.runFor(100, 1);
    EXPECT_LE(game.clock(STONE_BLACK).wholeSecondsLeft(), 501) << "the person's clock runs as ever";
}

TEST_F(Lobbies, WatchersCannotMoveTheClockOfAHousePlayerWhoseEngineIsBusy) {
    server.quickEngine().holding = true;
    const Room& room = *server.service<Rooms>().roomOf(*server.service<HousePlayers>().champions()[0][0]);
    // First the watcher stays and asks to enter again each second, then enters and leaves by
    // turns. Each pass lasts 200 seconds, and charging them to the player to move would take the
    // clock far below 594.
    for (const bool comesAndGoes : {false, true}) {
        for (int time = 0; time < 200; ++time) {
            mirae.enterRoom(room.number);
            server.runFor(1, 1);
            if (comesAndGoes)
                mirae.leaveRoom();
        }
        EXPECT_GE(room.game->clock(room.game->toMove()).wholeSecondsLeft(), 594) << comesAndGoes;
    }
}

TEST_F(Lobbies, HousePlayersAcceptTermsAndProposeTheirOwn) {
    mirae.invite(*club().willing[0]);
    mirae.expect<MSG_SV_ACTROOM>();
    mirae.challenge(WireGamer::friendlyGame(STONE_WHITE));
    mirae.awaitTurn();
    EXPECT_EQ(mirae.game().moveCount(), 1);
    // At 300 open points the house player declines to count, and mirae plays on to get the turn
    // again; at 20 it agrees.
    for (const int openPoints : {300, 20}) { // they agree to a count once hardly anything is left to play
        server.quickEngine().openPoints = openPoints;
        mirae.awaitTurn();
        mirae.askToCount();
        EXPECT_EQ(mirae.expect<MSG_SV_ZURIV_MARKDEADOK>().is_allow(), openPoints == 20);
        if (openPoints == 300)
            mirae.play(9, 9);
    }

    server.service<HouseManners>().invite(haneul.account());
    haneul.acceptInvitation();
    haneul.acceptChallenge();
    // The first willing member is still in the game with mirae, so the invitation to haneul comes
    // from the second, who also proposes the terms.
    EXPECT_EQ(haneul.room().opponentOf(haneul.account()), club().willing[1]);
    EXPECT_EQ(haneul.game().terms().kind, GameKind::Graded);
}

} // namespace
} // namespace server
