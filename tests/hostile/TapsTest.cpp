// What a tap and the back key do while a popup comes, lies there or goes: the same for all popups.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "lobby/matching/MatchingPopup.h"
#include "lobby/users/UserListPopup.h"
#include "mirel2d/base/ClassName.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/scene/MenuItem.h"
#include "ranking/notices/CommonPopup.h"
#include "tests/hostile/Place.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Names = std::set<std::string>;

/// The buttons side by side at a popup's foot.
std::vector<MenuItem*> answersOf(BaseZ4Popup& popup) {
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
    ~Taps() override { CCZ4UILayer::s_funcOnCommandCommon = {}; }

    void enter(const Place::Ground& ground) {
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
        ground.enter(m_tour);
        game.runFor(0.5, 0.25);
        BaseZ4Popup::RemoveForceAllPopup();
    }
    /// Null when it has closed at once, or is not what the place names.
    RefPtr<BaseZ4Popup> open(const Place& place) {
        place.open(m_tour);
        game.step();
        const auto found = std::ranges::find_if(BaseZ4Popup::s_listOpenBasePopup, [&](const BaseZ4Popup* popup) {
            return typeid(*popup) == *place.popup && popup->isOnScreen();
        });
        return found == BaseZ4Popup::s_listOpenBasePopup.end() ? nullptr : *found;
    }

    Journey game{{.travels = false}};

private:
    const Tour m_tour{game};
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
        if (!popup->isLockedForNow()) {
            if (answers.size() > 1)
                workAtOnce.insert(classNameOf(*place.popup));
            continue;
        }
        SCOPED_TRACE(place.name());
        game.runFor(0.25); // until it can be touched
        game.tapAtOnce(answers[0]);
        game.runFor(0.25);
        game.press(answers[0]);
        game.runFor(0.5);
        game.release();
        EXPECT_THAT(std::exchange(heard, {}), IsEmpty());
        game.runFor(0.5);
        if (!popup->isOnScreen()) // the sign-in has gone on
            continue;
        game.tapAtOnce(answers[0]);
        EXPECT_THAT(std::exchange(heard, {}), ElementsAre(popup->getCommand(answers[0])));
    }
    const Names tools{"AIPlaySettingPopup", "CommentaryPopup", "CommunityChatPopup", "CommunityNoteRecvPopup",
                      "NoabogiPopup",       "RankingPopup",    "RoomChatPopup",      "RoomReportPopup",
                      "SettingPopup",       "TutorialPopup",   "UserInfoPopup",      "UserInfoSettingPopup",
                      "UserListPopup",      "UserSearchPopup", "WinnerRate"};
    EXPECT_THAT(workAtOnce, testing::IsSubsetOf(tools))
        << "a popup with several answers is a question, unless it is a list, a form or a tool";
}

TEST_F(Taps, TheBackKeyAnswersWhatLiesOnTop) {
    for (const Place& place : allPlaces()) {
        if (!place.popup || place.ground.scene != SCENE_LOBBY || *place.popup == typeid(CommonPopup))
            continue;
        SCOPED_TRACE(place.name());
        enter(place.ground);
        MsgInterfaceMgr()->ShowEndPopup();
        const RefPtr<BaseZ4Popup> question = BaseZ4Popup::topmost();
        const RefPtr<BaseZ4Popup> later = open(place);
        if (!later || later->getLocalZOrder() > question->getLocalZOrder())
            continue;
        game.pressBack();
        EXPECT_TRUE(question->isClosing());
        EXPECT_FALSE(later->isClosing());
    }
}

/// A second tap comes before anybody can have seen what the first has done.
TEST(DoubleTaps, DoWhatTheirFirstTapDoes) {
    const auto searches = [] {
        const LobbyScene* lobby = LobbyScene::current();
        return !lobby || lobby->GetAutoChallengeState().IsActive(); // it may have found somebody
    };
    const struct {
        const char* button;
        std::function<void()> open;
        std::function<bool()> isSo;
    } cases[] = {
        {"<btn>study", {}, [] { return GetSceneMgr()->getCurSceneEnum() == SCENE_MYOSU_LOBBY; }},
        {"<btn>close", [] { GameSystem()->ShowPopup(UserListPopup::createPopup(), kTagUserList); },
         [] { return !BaseZ4Popup::topmost(); }},
        {"<btn>19", [] { GameSystem()->ShowPopup(MatchingPopup::createPopup(), kTagPlayMenu); }, searches},
    };
    for (const auto& [button, open, isSo] : cases) {
        for (const double pause : {0.05, 0.15, 0.3}) {
            SCOPED_TRACE(testing::Message() << button << ", " << pause << " s apart");
            Journey game;
            if (open)
                open();
            game.rest();
            const Stage::Spot spot(button);
            for (int tap = 0; tap < 2; ++tap) {
                game.tapAtOnce(spot);
                game.runFor(pause);
            }
            game.rest();
            EXPECT_TRUE(isSo());
        }
    }
}

} // namespace
