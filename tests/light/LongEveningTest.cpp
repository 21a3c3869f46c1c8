// However long somebody plays, neither program holds more than it did after the first few games.

#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "lobby/ResultPopup.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/Texture.h"
#include "platform_common/MessageId.h"
#include "ranking/notices/WattingPopup.h"
#include "room/RoomBase.h"
#include "server/bets/LiveMatch.h"
#include "tests/light/Census.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/OnlineTable.h"

#include <gmock/gmock.h>

namespace {

/// In bytes. The heap swings by some 25 KB from round to round, and in the first ones buffers still reach their
/// size.
constexpr int64_t kEarlyHeapSlack = 256 << 10;
constexpr int64_t kLateHeapSlack = 48 << 10;

/// Each of its doings leads from the lobby back to the lobby.
class Evening : public OnlineTable {
public:
    Evening() : OnlineTable(STONE_BLACK, 19) { game.server.setMoney(game.account(), {.gold = 1'000'000'000}); }

    /// Five games and a look at the other screens.
    void playRound() {
        resignToDolsori();
        playTheAI(true);
        resignToAHousePlayer();
        beatDolsori();
        playTheAI(false);
        replayARecord();
        watchTheLiveMatch();
        tryAProblem();
        go("<btn>charge_gold", SCENE_SHOP);
        backTo(SCENE_LOBBY);
        for (const char* popup : {"<btn>profile", "<btn>waiting", "<btn>ranking", "<btn>friends", "<btn>receive"}) {
            game.choose(popup);
            game.goBack();
        }
        game.runFor(10, 1); // banners run out
        other.clear();
    }

    int games = 0;
    int sceneChanges = 0;

private:
    void resignToDolsori() {
        if (games > 0) // the evening begins at this table
            meet(WireGamer::friendlyGame(STONE_WHITE, 19));
        ++sceneChanges;
        open();
        confirm("<btn>giveup", "<btn>confirm");
        leaveTable();
    }

    void beatDolsori() {
        meet(WireGamer::friendlyGame(STONE_WHITE, 9));
        ++sceneChanges;
        open();
        other.resign();
        leaveTable();
    }

    void resignToAHousePlayer() {
        game.choose("<btn>matching_menu");
        go("<btn>9_btn", SCENE_GAME);
        await("the game", [] { return GameSystem()->FindActiveRoom()->CheckOnGame(); });
        game.runFor(3.5, 0.5);
        playStone({4, 3});
        confirm("<btn>giveup", "<btn>confirm");
        leaveRoom();
    }

    void playTheAI(bool aiResigns) {
        game.choose("<btn>matching_menu");
        go("<btn>auto", SCENE_AI_PLAY);
        game.runFor(0.6, 0.3);
        game.choose("<btn>confirm");
        game.runFor(4, 0.5);
        game.server.quickEngine().script = {{server::Choice::Kind::Stone, {15, 15}}};
        if (aiResigns)
            game.server.quickEngine().script.push_back({server::Choice::Kind::Resign});
        playStone({3, 3});
        playStone({3, 15});
        if (!aiResigns)
            confirm("<btn>giveup", "<btn>confirm");
        closeResult();
        backTo(SCENE_LOBBY);
    }

    /// A professional's: the list of one's own games rightly grows until its page is full.
    void replayARecord() {
        game.choose("<btn>gibo");
        go("<btn>1", SCENE_GIBO);
        game.tap("<btn>list_btn");
        ASSERT_TRUE(game.waitUntil([] { return Stage::findAll<WattingPopup>().empty(); }, 60)) << "the download";
        arriveAt(SCENE_GIBO_VIEW);
        game.tap("<btn>noabog_bt1");
        backTo(SCENE_GIBO);
        backTo(SCENE_LOBBY);
    }

    void watchTheLiveMatch() {
        GameSystem()->RoomIn(game.server.service<server::LiveMatch>().room()->number);
        arriveAt(SCENE_GAME);
        backTo(SCENE_LOBBY);
    }

    void tryAProblem() {
        go("<btn>study", SCENE_MYOSU_LOBBY);
        go("<btn>board5", SCENE_MYOSU_PLAY);
        game.goBack();
        go("<btn>yes", SCENE_MYOSU_LOBBY);
        backTo(SCENE_LOBBY);
    }

    /// Once it is the player's turn; where the opponent has been quicker, next to it.
    void playStone(tagPOINTTTYPE point) {
        await("the turn", [] { return GameSystem()->FindActiveRoom()->CheckMyTurn(); });
        point.x += shownStones()[point.x][point.y] != STONE_EMPTY;
        placeStone(game, point);
        game.settle();
    }

    void closeResult() {
        await("the result", [] { return !Stage::findAll<ResultPopup>().empty(); });
        game.runFor(1.2, 0.4);
        game.choose(Stage::find("<btn>close2") ? "<btn>close2" : "<btn>close");
        ++games;
    }

    void leaveRoom() {
        closeResult();
        await("the banners to go", [] { return !BaseZ4Popup::topmost(); });
        game.goBack();
        go("<btn>yes", SCENE_LOBBY);
    }
    void leaveTable() {
        leaveRoom();
        other.leaveRoom();
    }

    void go(const char* button, SCENE scene) {
        game.tap(button);
        arriveAt(scene);
    }
    void backTo(SCENE scene) {
        game.pressBack();
        arriveAt(scene);
    }
    void arriveAt(SCENE scene) {
        await("scene " + std::to_string(scene), [&] { return game.reach(scene, 0); });
        game.settle();
        ++sceneChanges;
    }
    void await(const std::string& what, const std::function<bool()>& condition) {
        for (int frame = 0; !condition(); ++frame) {
            if (frame == 100) {
                game.picture().save("light_stuck");
                throw std::runtime_error("waited in vain for " + what + "\n" + Stage::tree());
            }
            game.runFor(0.2, 0.2);
        }
    }
};

TEST(LongEvening, FiftyGamesLeaveWhatFiveLeft) {
    setenv("LP_NUM_THREADS", "0", 1); // the software GL driver's threads take megabytes whenever one falls behind
    Evening evening;
    evening.playRound();
    const Census afterFive(evening.game);
    while (evening.games < 30)
        evening.playRound();
    const Census afterThirty(evening.game);
    while (evening.games < 50)
        evening.playRound();

    const Census atTheEnd(evening.game);
    EXPECT_THAT(atTheEnd.growthSince(afterFive, kEarlyHeapSlack), testing::IsEmpty());
    EXPECT_THAT(atTheEnd.growthSince(afterThirty, kLateHeapSlack), testing::IsEmpty());
    EXPECT_GE(evening.sceneChanges, 200);
}

struct Leftover : mirel2d::Ref {
    Registrations listening{this};
    mirel2d::Texture texture{mirel2d::Image(512, 512)};

    void onMessage() {}
    void onNotification(Ref*) {}
};

TEST(LongEvening, TheCensusMissesNoKindOfLeak) {
    Journey game;
    WireGamer dolsori(game.server, "Dolsori"), haneul(game.server, "Haneul");
    game.runFor(5, 0.5);
    const Census before(game);

    const auto leftover = mirel2d::makeRef<Leftover>();
    leftover->listening.message(MsgId::SV_HEARTBEAT, &Leftover::onMessage);
    leftover->listening.notification("LEFTOVER", &Leftover::onNotification);
    auto* node = game.add(mirel2d::Node::create());
    node->schedule(&mirel2d::Node::update);
    node->runAction(mirel2d::DelayTime::create(60));
    WireGamer::startGame(dolsori, haneul, WireGamer::friendlyGame(STONE_BLACK));

    EXPECT_EQ(Census(game).growthSince(before, kEarlyHeapSlack).size(), before.kinds());
}

} // namespace
