// What a tap and the back key do while a popup comes, lies there or goes: the same for all popups.

#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "mirel2d/base/ClassName.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/scene/MenuItem.h"
#include "ranking/notices/CommonPopup.h"
#include "tests/hostile/HostileServer.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/OnlineTable.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Names = std::set<std::string>;

/// The buttons side by side at a popup's foot.
std::vector<MenuItem*> answersOf(BaseZ4Popup& popup) {
    // Keeps the lowest row seen so far, with one unit of tolerance against its first button. For
    // enabled buttons at heights 300, 100 and 100.5, the first is dropped when the second comes,
    // and the last two are the answers. Empty when no button is enabled.
    std::vector<MenuItem*> answers;
    for (MenuItem* button : Stage::findAll<MenuItem>(&popup)) {
        const auto isLower = [](const MenuItem* button, const MenuItem* than) {
            return Stage::boundsOf(button).origin.y < Stage::boundsOf(than).origin.y - 1;
        };
        if (!button->isEnabled() || (!answers.empty() && isLower(answers[0], button)))
            continue;
        if (!answers.empty() && isLower(button, answers[0]))
            answers.clear();
        answers.push_back(button);
    }
    return answers;
}

class Taps : public testing::Test {
protected:
    // The hook is static and may hold a lambda that refers to local variables of the test that has
    // just ended.
    ~Taps() override { CCZ4UILayer::s_funcOnCommandCommon = {}; }

    // Goes by way of the lobby, so that each place starts from the same scene. Popups that came up
    // on entering are removed, or they would lie over the one to be tested.
    void enter(const Place::Ground& ground) {
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
        ground.enter(tour);
        game.runFor(0.5, 0.25);
        BaseZ4Popup::RemoveForceAllPopup();
    }
    /// Null when it has closed at once, or is not what the place names.
    RefPtr<BaseZ4Popup> open(const Place& place) {
        place.open(tour);
        game.step();
        // The exact class is compared, so a popup of a derived class does not count. One that is
        // still listed but no longer on screen is passed over.
        const auto found = std::ranges::find_if(BaseZ4Popup::s_listOpenBasePopup, [&](const BaseZ4Popup* popup) {
            return typeid(*popup) == *place.popup && popup->isOnScreen();
        });
        return found == BaseZ4Popup::s_listOpenBasePopup.end() ? nullptr : *found;
    }

    Journey game{{.travels = false}};
    const Tour tour{game};

private:
    const MayBeMissing m_names;
};

TEST_F(Taps, AQuestionTakesNoTapThatWasMeantForWhatLayUnderIt) {
    std::vector<std::string> heard;
    CCZ4UILayer::s_funcOnCommandCommon = [&](Node*, const char* command) {
        heard.emplace_back(command);
        return true;
    };
    Names workAtOnce;
    for (const Place& place : allPlaces()) {
        if (!place.popup)
            continue;
        enter(place.ground);
        const RefPtr<BaseZ4Popup> popup = open(place);
        const auto answers = popup ? answersOf(*popup) : std::vector<MenuItem*>();
        if (answers.empty())
            continue;
        // A popup that can be touched right after it has opened is not tapped here. If it offers a
        // choice, its class is noted and must be among the tools at the end.
        if (!popup->isLockedForNow()) {
            if (answers.size() > 1)
                workAtOnce.insert(classNameOf(*place.popup));
            continue;
        }
        SCOPED_TRACE(place.name());
        game.runFor(0.25); // until it can be touched
        // Two ways to answer too early: a tap about 0.25 s after the opening, and a press at about
        // 0.5 s that is held until about 1 s. The press must not count either, though it ends
        // late.
        game.tapAtOnce(answers[0]);
        game.runFor(0.25);
        game.press(answers[0]);
        game.runFor(0.5);
        game.release();
        // The exchange empties `heard`, so that the next check sees only what has come since.
        EXPECT_THAT(std::exchange(heard, {}), IsEmpty());
        game.runFor(0.5);
        if (!popup->isOnScreen()) // the sign-in has gone on
            continue;
        // The same button must now give its own command, exactly once. This shows that the silence
        // before came from the timing and not from a dead button.
        game.tapAtOnce(answers[0]);
        EXPECT_THAT(std::exchange(heard, {}), ElementsAre(popup->getCommand(answers[0])));
    }
    const Names tools{"AIPlaySettingPopup", "CommentaryPopup", "CommunityChatPopup", "CommunityNoteRecvPopup",
                      "NoabogiPopup",       "RankingPopup",    "RoomChatPopup",      "RoomReportPopup",
                      "SettingPopup",       "TutorialPopup",   "UserInfoPopup",      "UserInfoSettingPopup",
                      "UserListPopup",      "UserSearchPopup", "WinnerRate"};
    // A subset is enough: a tool that happens to be locked at first does no harm, but a new popup
    // with several answers that works at once fails until it is listed.
    EXPECT_THAT(workAtOnce, testing::IsSubsetOf(tools))
        << "a popup with several answers is a question, unless it is a list, a form or a tool";
}

TEST_F(Taps, TheBackKeyAnswersWhatLiesOnTop) {
    for (const Place& place : allPlaces()) {
        if (!place.popup || place.ground.scene != SCENE_LOBBY || *place.popup == typeid(CommonPopup))
            continue;
        SCOPED_TRACE(place.name());
        enter(place.ground);
        // The question is opened first and the place's popup second, so the order of opening
        // speaks for the wrong one.
        MsgInterfaceMgr()->ShowEndPopup();
        const RefPtr<BaseZ4Popup> question = BaseZ4Popup::topmost();
        const RefPtr<BaseZ4Popup> later = open(place);
        // A later popup that lies higher rightly gets the key and is skipped. Left are those that
        // came later but lie no higher than the question.
        if (!later || later->getLocalZOrder() > question->getLocalZOrder())
            continue;
        game.pressBack();
        EXPECT_TRUE(question->isClosing());
        EXPECT_FALSE(later->isClosing());
    }
}

TEST_F(Taps, TheSecondOfADoubleTapIsNotForWhatTheFirstHasBrought) {
    HostileServer server(game, tour);
    // Opens the place anew and describes where the taps have led, as scene class and popup
    // classes. The controls are read before the first tap, so the second lands on the same spot,
    // whatever lies there by then. With fewer controls than `control` asks for, nothing is tapped
    // and both runs must still agree.
    const auto screenAfter = [&](int taps, const Place& place, std::size_t control) {
        server.open(place);
        game.runFor(1, 0.25);
        const std::vector<Control> offered = offeredControls();
        for (; taps > 0 && control < offered.size() && !hasQuit(); --taps) {
            game.tapAtOnce(offered[control].place);
            if (!hasQuit())
                game.runFor(0.15);
        }
        if (!hasQuit())
            game.runFor(0.75, 0.25);
        return sceneClass() + testing::PrintToString(popupClasses());
    };
    for (std::size_t chance = 0; const Place& place : allPlaces()) {
        // One control for each place, to save time: the index goes 1, 2, up to 6, then 0, and so
        // on through the list.
        const std::size_t control = ++chance % 7;
        if (place.ground.scene >= SCENE_LOBBY) {
            EXPECT_EQ(screenAfter(2, place, control), screenAfter(1, place, control)) << place.name() << control;
        }
    }
}

TEST(ASearch, IsNotStoppedByADoubleTapThatBeginsIt) {
    Journey game;
    game.choose("<btn>matching_menu");
    game.tapAtOnce("<btn>19");
    game.runFor(0.15);
    game.tapAtOnce("<btn>19");
    EXPECT_TRUE(LobbyScene::current()->GetAutoChallengeState().IsActive());
}

TEST(ATapOnTheBoard, AimsAgainRightAfterOneThatHasClosedSomething) {
    OnlineTable table(STONE_BLACK, 19);
    table.open();
    const std::function<void()> openings[] = {
        [&] { table.confirm("<btn>friend"); },
        [&] { table.game.tap("<btn>chat"); },
        [&] { MsgInterfaceMgr()->ShowNoticeSmallPopup("Nothing was bought.", 10); },
    };
    // Three openings with two pauses each use the rows 10 to 15, so no round meets the stones of
    // another.
    for (int y = 9; const auto& openSomething : openings) {
        for (const double pause : {0.1, 0.35}) {
            table.game.tap(crossing({3, ++y}));
            openSomething();
            table.game.runFor(1);
            const Stage::Spot other(crossing({10, y}));
            // The first of these taps closes what was opened, the second aims at column 10. The
            // stone must then stand there and not at column 3, where the aim was before.
            table.game.tapAtOnce(other);
            table.game.runFor(pause);
            table.game.tapAtOnce(other);
            table.game.tap("<btn>chacksu");
            table.game.settle();
            EXPECT_EQ(OnlineTable::stonesOf(*table.judge)[10][y], STONE_BLACK) << y << " " << pause;
            table.move({16, y});
        }
    }
}

TEST(ADoubleTap, ThatClosesTheRoomsChatDoesNotReachTheButtonThatResigns) {
    OnlineTable table(STONE_BLACK, 9);
    table.game.choose("<btn>chat");
    // Taken while the button is there, so that the second tap goes to the same spot after the chat
    // has closed.
    const Stage::Spot close("<btn>close");
    for (int taps = 0; taps < 2; ++taps) {
        table.game.tapAtOnce(close);
        table.game.runFor(0.15);
    }
    EXPECT_FALSE(isSceneCovered());
}

TEST(AQuestion, ThatThePlayerHasAskedForAnswersAtOnceButNotUnderTheFinger) {
    OnlineTable table(STONE_BLACK, 19);
    for (const double pause : {0.3, 0.5}) {
        const int moves = table.judge->moveCount();
        const Stage::Spot pass("<btn>pass"); // "No" comes to lie there
        table.game.tapAtOnce(pass);
        table.game.runFor(pause);
        // Has to be ignored: if "No" took it, the question would be gone, "Yes" could not be
        // tapped and no move would be added. "Yes" itself must work without any further wait.
        table.game.tapAtOnce(pass);
        table.game.tapAtOnce("<btn>yes");
        table.game.settle();
        EXPECT_EQ(table.judge->moveCount(), moves + 1) << pause;
        table.game.runFor(1, 0.25);
        table.move({3, moves + 3});
    }
}

} // namespace
