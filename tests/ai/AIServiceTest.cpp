/*
 * Plays games against the AI over a client's messages to a test server, and checks which requests
 * void a game, how long a game is kept and what a hint costs. start() has to come before about()
 * and move(), which copy the game's id and key from the reply kept in stage. Where a test needs a
 * certain answer from the AI, it scripts the quick engine before it sends the request that makes
 * the engine choose.
 */
#include "platform_common/AIMessageCodes.h"
#include "platform_common/data/DataRecords.h"
#include "rules/BDData.h"
#include "rules/RuleBoardId.h"
#include "server/games/GameArchive.h"
#include "server/shop/Items.h"
#include "tests/support/WirePlayer.h"

#include <gmock/gmock.h>

using namespace server;

namespace {

struct AIService : testing::Test {
    static REQ_SV_AI_CREATESTAGE terms(const char* stone = "B", int handicap = 0, int level = 5) {
        REQ_SV_AI_CREATESTAGE request;
        request.set_level(level);
        request.set_stone(stone);
        request.set_handy(handicap);
        return request;
    }
    /// In place of any other game.
    void start(const REQ_SV_AI_CREATESTAGE& request = terms()) {
        // A request for a new game goes unanswered while a saved one is on offer, so the removal
        // comes first.
        mirae.send(REQ_SV_REMOVE_AI_GAME());
        stage = mirae.ask<RES_SV_AI_CREATESTAGE>(request);
    }

    template <class Request>
    Request about() const {
        Request request;
        request.set_stage_id(stage.stage_id());
        request.set_ai_key(stage.ai_key());
        return request;
    }
    // With kAIMove the client sends the AI's own stone back, which has to be the one that the
    // engine chose.
    REQ_SV_AI_MOVE move(int x, int y, AIGameMover mover = kPlayerMove) const {
        auto request = about<REQ_SV_AI_MOVE>();
        request.set_x(x);
        request.set_y(y);
        request.set_move_type(mover);
        return request;
    }
    static REQ_SV_AI_STROKE hint(bool useMoney) {
        REQ_SV_AI_STROKE request;
        request.set_room_num(RULEBOARD_AIPLAY);
        request.set_use_money(useMoney);
        return request;
    }
    bool isVoidAfter(const google::protobuf::Message& request) {
        return mirae.ask<MSG_SV_COUNT_HOUSE_FAIL>(request).err_type() == kAIGameVoid;
    }

    // Declared before the player, who is constructed from it.
    TestServer server;
    WirePlayer mirae{server, "Mirae"};
    RES_SV_AI_CREATESTAGE stage;
};

} // namespace

TEST_F(AIService, VoidsAGameThatItCannotAgreeWith) {
    // In turn: no such colour, a handicap with the player as white, too many stones, a negative
    // number, and a level above the 5 that terms() takes by default.
    for (const auto& bad : {terms("X"), terms("W", 2), terms("B", 10), terms("B", -1), terms("B", 0, 6)})
        EXPECT_TRUE(isVoidAfter(bad)) << bad.ShortDebugString();

    start();
    EXPECT_TRUE(isVoidAfter(move(19, 0)));
    start();
    EXPECT_TRUE(isVoidAfter(about<REQ_SV_AI_ANALYZE>())) << "the player's turn";
    // The AI opens as black, and its first stone comes with the reply in stage.
    start(terms("W"));
    EXPECT_TRUE(isVoidAfter(move(stage.pos_x(), stage.pos_y()))) << "occupied";

    start();
    mirae.ask<RES_SV_AI_MOVE>(move(3, 3));
    server.quickEngine().script = {{Choice::Kind::Stone, {15, 15}}};
    mirae.ask<RES_SV_AI_ANALYZE>(about<REQ_SV_AI_ANALYZE>());
    EXPECT_TRUE(isVoidAfter(move(0, 0, kAIMove))) << "not what the AI chose";

    start();
    mirae.ask<RES_SV_AI_MOVE>(move(3, 3));
    server.quickEngine().failing = true;
    EXPECT_TRUE(isVoidAfter(about<REQ_SV_AI_ANALYZE>())) << "a failure is no resignation";

    server.runFor((Items::kStartingAIDays + 1) * kSecondsPerDay, kSecondsPerDay);
    mirae.connect();
    mirae.signIn("Mirae");
    EXPECT_TRUE(isVoidAfter(terms())) << "the time with the AI has run out";
}

TEST_F(AIService, TheSecondPassComesWithTheCountIfItIsThePlayers) {
    start();
    mirae.ask<RES_SV_AI_MOVE>(move(3, 3));
    server.quickEngine().script = {{Choice::Kind::Pass}};
    mirae.ask<RES_SV_AI_ANALYZE>(about<REQ_SV_AI_ANALYZE>());
    // No message has told the server of the player's own pass; it first appears in this record.
    const BDMove moves[] = {{0, BDPoint::at(3, 3), 0}, {0, kTurnDataPass, 0}, {1, kTurnDataPass, 0}};
    REQ_SV_AI_HOUSE_COUNT count;
    // A char adds one byte before the records, where the string literal "\0" would add none.
    count.set_data('\0' + recordBytes(moves));
    count.set_data_size(static_cast<int>(count.data().size()));
    mirae.ask<MSG_SV_COUNT_HOUSE_RESULT>(count);
    EXPECT_THAT(server.service<GameArchive>().gamesOf(mirae.account(), 19, 0, 1).at(0).sgf,
                testing::EndsWith(";B[dd];W[];B[])"));
}

TEST_F(AIService, KeepsAGameForADayAndUntilItIsRemoved) {
    start(terms("B", 2, 3));
    mirae.ask<RES_SV_AI_MOVE>(move(15, 3));
    mirae.ask<RES_SV_AI_MOVE>(move(3, 15));
    server.quickEngine().script = {{Choice::Kind::Stone, {16, 16}}};
    mirae.ask<RES_SV_AI_ANALYZE>(about<REQ_SV_AI_ANALYZE>());
    mirae.ask<RES_SV_AI_MOVE>(move(16, 16, kAIMove));
    mirae.ask<RES_SV_AI_PASS>(about<REQ_SV_AI_PASS>());

    // The restart leaves only what the server has stored. An empty string means that no game was
    // offered.
    const auto offered = [&] {
        server.restart();
        mirae.connect();
        mirae.signIn("Mirae");
        mirae.ask<RES_SV_FREEREFILL_COUNT>(REQ_SV_FREEREFILL_COUNT());
        server.step();
        return mirae.take<RES_SV_LOAD_AI_GAME_INFO>().value_or(RES_SV_LOAD_AI_GAME_INFO()).sgf();
    };
    // Rows are counted from the other side than in the moves sent: (15, 3) becomes pp, as 18 - 3 =
    // 15, and (16, 16) becomes qc.
    EXPECT_EQ(offered(), "(;GM[1]FF[4]SZ[19]HA[2]KM[6.5]GC[b,3];B[pp];B[dd];W[qc];B[])");
    REQ_SV_CONTINUE_AI_GAME another;
    another.set_sgf("(;GM[1]FF[4]SZ[19]HA[2]KM[6.5]GC[b,3];B[pp];B[dd];W[qq];B[])");
    EXPECT_TRUE(isVoidAfter(another)) << "only the saved game goes on";

    offered();
    mirae.send(terms());
    EXPECT_FALSE(mirae.receives<RES_SV_AI_CREATESTAGE>()) << "asked for before the offer came";
    start();
    offered();
    server.runFor(kSecondsPerDay + 3600, 3600);
    start(); // the offer holds no longer
    server.runFor(kSecondsPerDay + 3600, 3600);
    EXPECT_EQ(offered(), "");

    start();
    mirae.send(REQ_SV_REMOVE_AI_GAME());
    // The test waits for no reply to the removal, and offered() begins with a restart, so the
    // server gets this time to act on it.
    server.runFor(0.1);
    EXPECT_EQ(offered(), "");
    EXPECT_TRUE(isVoidAfter(another));
}

TEST_F(AIService, ChargesForAHintOnlyWhenItShowsAStone) {
    const auto hintsLeft = [&] { return server.service<Items>().count(mirae.account(), kHintItemCode); };
    EXPECT_EQ(mirae.ask<RES_SV_FAIL_AI_STROKE>(hint(false)).error_type(), kHintFailed) << "no game";
    start();
    // Taken in order, one for each hint: the pass and the resignation cost nothing, the stone
    // costs one hint.
    server.quickEngine().script = {{Choice::Kind::Pass}, {Choice::Kind::Resign}, {Choice::Kind::Stone, {2, 3}}};
    mirae.ask<RES_SV_AI_STROKE>(hint(false));
    EXPECT_EQ(mirae.ask<RES_SV_FAIL_AI_STROKE>(hint(false)).error_type(), kHintHopeless);
    EXPECT_EQ(hintsLeft(), Items::kStartingHints);
    EXPECT_EQ(mirae.ask<RES_SV_AI_STROKE>(hint(false)).pos_list(0).y(), 15) << "from the bottom";
    EXPECT_EQ(hintsLeft(), Items::kStartingHints - 1);

    // A hint costs 3 diamonds: 5 - 3 leaves 2, too few for the second, which takes nothing.
    server.setMoney(mirae.account(), {.diamonds = 5});
    mirae.ask<RES_SV_AI_STROKE>(hint(true));
    EXPECT_EQ(mirae.ask<RES_SV_FAIL_AI_STROKE>(hint(true)).error_type(), kHintUnaffordable);
    EXPECT_EQ(mirae.account().money().diamonds, 2);
}
