// What becomes of an open popup when something happens, on the practice server.

#include "CommProtoMSG.pb.h"
#include "betting/BetLottoJoinPopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/StartPopup.h"
#include "mirel2d/base/ClassName.h"
#include "net/NetworkManager.h"
#include "ranking/notices/CommonPopup.h"
#include "room/RoomBase.h"
#include "room/online/ProtectScoreChecker.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/engine/QuickEngine.h"
#include "state/SpecMgr.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/OnlineTable.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {

// The spec id that is turned into a shop id below; the box it opens is the one with "Buy Bet
// bonus" in its text.
constexpr int kBonusItem = 10003;

/// The popups that are open: boxes by their text, the others by their class.
std::vector<std::string> openPopups() {
    // The list also holds popups that are closing or not on screen, so both are filtered out here.
    // A CommonPopup goes by its text because different questions share that one class.
    std::vector<std::string> names;
    for (const BaseZ4Popup* popup : BaseZ4Popup::s_listOpenBasePopup) {
        const auto* box = dynamic_cast<const CommonPopup*>(popup);
        if (popup->isOnScreen() && !popup->isClosing())
            names.push_back(box ? std::string(box->GetText()) : mirel2d::classNameOf(typeid(*popup)));
    }
    return names;
}

/// Which of the open popups a happening closes.
std::vector<std::string> goneAfter(Journey& game, const std::function<void()>& happening) {
    // The first rest lets popups settle that earlier steps have set going, so that they count as
    // open before the happening. Popups that the happening itself opens are not reported; a test
    // has to look for them with openPopups().
    game.rest();
    std::vector<std::string> gone = openPopups();
    happening();
    game.rest();
    // std::erase takes out each equal name, so of two boxes with the same text neither counts as
    // gone while one of them is left.
    for (const std::string& left : openPopups())
        std::erase(gone, left);
    return gone;
}

// The room must be active already, as its number is read at the time of asking.
void ask(ProtectScoreCheckType action) {
    ProtectScoreChecker::ShowProtectScorePopup(action, GameSystem()->GetActiveRoomNum());
}

// Popups pile up first, and then four happenings each take their share. ElementsAre and
// UnorderedElementsAre demand the full set, so a popup that closes without being listed fails the
// test just as one that stays does.
TEST(Happenings, TakeAlongWhatIsAboutThemAndNothingElse) {
    OnlineTable table(STONE_BLACK, 19);
    Journey& game = table.game;
    table.open();
    MsgInterfaceMgr()->ShowRoomChattingPopup();
    GameSystem()->ShowSettingPopup();
    GameSystem()->UseCalcPower(GameScene::current(), GameSystem()->GetActiveRoomNum());
    GameSystem()->UseAIStroke(false);
    MsgInterfaceMgr()->ShowBuyNoticePopup(Spec()->GetShopIDFromBetSpec(kBonusItem), true);
    MsgInterfaceMgr()->ShowBetCountOverPopup(3);
    GameSystem()->ShowPopup(BetLottoJoinPopup::createPopup(1, 1), kTagBetJoin);
    ask(ProtectScoreCheckType::Resign);
    ask(ProtectScoreCheckType::Pass);
    EXPECT_THAT(goneAfter(game, [&] { table.cutAndReturn(); }), ElementsAre(HasSubstr("Pass your turn?")));

    ask(ProtectScoreCheckType::AskToCount);
    EXPECT_THAT(goneAfter(game, [&] { table.other.hangUp(); }), ElementsAre(HasSubstr("Ask your opponent")));
    // RoomDisconnectPopup opens during the hang-up, where goneAfter does not report new popups. It
    // therefore turns up here for the first time, when the return closes it.
    EXPECT_THAT(goneAfter(game, [&] { table.other.comeBack(); }), ElementsAre("RoomDisconnectPopup"));
    game.awaitNotice();

    // The refused count adds the box that says "wants to play on", which has to be open before the
    // resignation to be among those it closes.
    GameSystem()->FindActiveRoom()->RequestCountHouse();
    game.settle();
    table.other.answerCount(false);
    GameSystem()->ShowPopup(StartPopup::createPopup(0, "Mirae", STONE_BLACK), kTagGameStart);
    EXPECT_THAT(goneAfter(game, [&] { table.other.resign(); }),
                UnorderedElementsAre("StartPopup", "GiveUpPopup", "BetLottoJoinPopup", "BetNotciePopup",
                                     "StrokePopup1", HasSubstr("Buy Bet bonus"), HasSubstr("An estimate costs"),
                                     HasSubstr("wants to play on")));
    // ResultPopup is new, opened by the resignation. The other two have been open since the start
    // and have outlived all four happenings.
    EXPECT_THAT(openPopups(), UnorderedElementsAre("ResultPopup", "SettingPopup", "RoomChatPopup"));
}

TEST(Happenings, EndAQuestionThatHasBeenAnsweredElsewhere) {
    OnlineTable table(STONE_BLACK, 19);
    Journey& game = table.game;
    table.open();
    table.move({9, 9});
    // While packets are held back, the question waits for 6 seconds unseen. It opens late, during
    // the first rest in goneAfter, and still has to go within the 6.5 seconds that follow.
    GetNetworkMgr()->StopPacketProcess();
    table.other.askToCount();
    game.runFor(6, 0.25);
    GetNetworkMgr()->StartPacketProcess();
    EXPECT_THAT(goneAfter(game, [&] { game.runFor(6.5, 0.25); }), ElementsAre(HasSubstr("asks to count")));
}

TEST(Happenings, LeaveAWatcherWhatIsAboutTheRoomWhenTheNextGameBegins) {
    Journey game;
    WireGamer black(game.server, "Dolsori"), white(game.server, "Haneul");
    WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    for (int line = 3; line < 8; ++line)
        black.play(3, line), white.play(15, line);
    GameSystem()->RoomIn(black.room().number);
    ASSERT_TRUE(game.reach(SCENE_GAME));
    game.rest();
    MsgInterfaceMgr()->ShowRoomChattingPopup();
    white.resign();
    game.rest();
    // Set before the estimate is asked for, so that CalcPowerPopup is still open when the next
    // game begins.
    game.server.quickEngine().holding = true;
    GameSystem()->UseCalcPower(GameScene::current(), black.room().number);
    // One request alone does not start a game. Black's is sent ahead, so that white's is the
    // happening under test.
    black.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
    EXPECT_THAT(goneAfter(game, [&] { white.act(ProtoMSG::REQ_SV_ZURIV_REMATCH()); }),
                UnorderedElementsAre("ResultPopup", "CalcPowerPopup"));
    EXPECT_THAT(openPopups(), UnorderedElementsAre("RoomChatPopup", "StartPopup"));
    EXPECT_FALSE(GetRuleMgr()->IsCalcHouseMode(black.room().number));
}

TEST(Happenings, EndTheAgreementOnANextGameWhenOneOfTheTwoLeavesOrDoesNotAnswer) {
    OnlineTable table{JourneyOptions()};
    Journey& game = table.game;
    // Returns what closed and then goes back to the lobby, from where the next round can start.
    // The way of leaving is a parameter because a dropped connection must give the same notice as
    // a regular exit.
    const auto otherLeaves = [&](void (WireGamer::*leave)() = &WireGamer::leaveRoom) {
        const auto gone = goneAfter(game, [&] { (table.other.*leave)(); });
        EXPECT_TRUE(game.shows("Your opponent has left the room."));
        GameSystem()->RequestOutRoom();
        EXPECT_TRUE(game.reach(SCENE_LOBBY));
        game.rest();
        return gone;
    };
    BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK);
    terms.rule.handicapIndex = 5;
    table.enterRoom();
    table.other.challenge(terms);
    table.tapWhenOffered("<btn>accept");
    EXPECT_THAT(otherLeaves(), UnorderedElementsAre("PlayPopupEx", HasSubstr("handicap of 5 stones")));

    const auto finishAGame = [&] {
        table.meet(WireGamer::friendlyGame(STONE_BLACK));
        table.open();
        table.other.resign();
        table.awaitResult();
    };
    finishAGame();
    table.other.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
    EXPECT_THAT(otherLeaves(), ElementsAre(HasSubstr("Play again?")));
    finishAGame();
    game.tap("<btn>again");
    // After the player's own tap on "again" no question is open, so nothing closes; the notice is
    // still checked inside otherLeaves.
    EXPECT_THAT(otherLeaves(&WireGamer::hangUp), ElementsAre());

    // hangUp ended the connection of the other player, who has to connect and sign in again before
    // another game can be arranged.
    table.other.connect();
    table.other.signIn("Dolsori");
    finishAGame();
    table.other.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
    // Nobody answers for 20 seconds. The question closes by itself, and the one who asked is told
    // that the rematch is not allowed.
    EXPECT_THAT(goneAfter(game, [&] { game.runFor(20, 0.25); }), ElementsAre(HasSubstr("Play again?")));
    EXPECT_FALSE(table.other.expect<ProtoMSG::MSG_SV_ZURIV_REMATCHOK>().is_allow());
}

} // namespace
