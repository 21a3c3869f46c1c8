// The choosers of the bottom bar, the ways to the shop, and the tutorial.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "mirel2d/scene/MenuItem.h"
#include "mirel2d/storage/UserDefault.h"
#include "ranking/shortcuts/NewUserPopup.h"
#include "ranking/shortcuts/OpenShopPopup.h"
#include "ranking/shortcuts/ViewBenefitsPopup.h"
#include "ranking/tutorial/TutorialPopup.h"
#include "records/gibo/GiboMgr.h"
#include "state/PlayerMgr.h"
#include "tests/support/StagedLobby.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

struct Shortcuts : testing::Test, StagedLobby {
    static SCENE where() { return GetSceneMgr()->getCurSceneEnum(); }
    // Time passes before the change as well as after it, so that the scene change under way can
    // finish before the next one is asked for.
    void backToLobby() {
        runFor(1, 0.25);
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
        runFor(1, 0.25);
    }
};

TEST_F(Shortcuts, AChooserLeadsOnOrClosesAtAnyOtherTouch) {
    // The button is switched off by hand so that the refresh has something to undo. The cast to a
    // reference throws if the node found is no MenuItem.
    dynamic_cast<MenuItem&>(*find("<btn>news")).setEnabled(false);
    LobbyScene::current()->RefreshNewsBtn();
    EXPECT_TRUE(isOffered("<btn>news"));
    for (const std::string button : {"gibo", "store", "friends", "massege", "news"}) {
        tap("<btn>" + button);
        shot("lobby_chooser_" + button);
        // This touch lands on another button while a chooser is open. It may close the chooser but
        // must not open the play menu as well, so no popup is left.
        tap("<btn>matching_menu");
        runFor(0.3, 0.1);
        EXPECT_FALSE(BaseZ4Popup::topmost()) << button;
    }

    // Page 4 is set beforehand to show that entering through the chooser goes back to page 1.
    GetGiboMgr()->m_curPage = 4;
    tap("<btn>gibo");
    tap("<btn>3");
    EXPECT_EQ(where(), SCENE_GIBO);
    EXPECT_EQ(std::tuple(GetGiboMgr()->m_tabType, GetGiboMgr()->m_boardSize, GetGiboMgr()->m_curPage),
              std::tuple(GIBOTAB_MINE, 9, 1));
    backToLobby();
    tap("<btn>store");
    tap("<btn>3");
    EXPECT_EQ(where(), SCENE_SHOP);
}

TEST_F(Shortcuts, TheShopIsOffered) {
    GameSystem()->ShowPopup(ViewBenefitsPopup::createPopup(), kTagGameCommand2);
    shot("premium_needed");
    tap("<btn>ViewBenefits");
    EXPECT_EQ(where(), SCENE_SHOP);
    backToLobby();

    GameSystem()->ShowPopup(OpenShopPopup::createPopup(), kTagAIPlayStart);
    shot("item_needed");
    tap("<btn>item");
    EXPECT_EQ(where(), SCENE_SHOP);

    // The flag is set before the lobby is entered, since it is the entry that opens the welcome
    // popup and uses the flag up.
    GetPlayerMgr()->channelLinkReward = true;
    backToLobby();
    shot("welcome");
    EXPECT_EQ(NewUserPopup::s_iProcessObjCnt, 1);
    EXPECT_FALSE(GetPlayerMgr()->channelLinkReward);
}

TEST_F(Shortcuts, TheTutorialTurnsItsPagesAndIsShownOnce) {
    GetPlayerMgr()->tutorialDone = false;
    MsgInterfaceMgr()->ShowTutorialPopup(false);
    runFor(0.3, 0.1);
    auto* pages = dynamic_cast<TutorialScrollLayer*>(find("<scroll>1"));
    ASSERT_TRUE(pages);
    // Drags sideways from x = 240 and returns the page index once the layer has had time to
    // settle. A drag of 70 falls back to the same page, one of 100 turns it, in both directions.
    const auto swipe = [&](float distance) {
        press({240, 500});
        moveTo({240 + distance, 500});
        runFor(0.4, 0.1);
        release();
        runFor(0.3, 0.1);
        return pages->getCurrentIndex();
    };
    // On the first page the left button has nowhere to go.
    tap("<btn>left");
    shot("tutorial_1");
    EXPECT_EQ(swipe(-70), 0);
    EXPECT_EQ(swipe(-100), 1);
    shot("tutorial_2");
    EXPECT_EQ(swipe(70), 1);
    EXPECT_EQ(swipe(100), 0);
    // Six taps lead from index 0 to the last page, where the scroll position is 1.
    for (int page = 2; page <= 7; ++page) {
        tap("<btn>right");
        runFor(0.3, 0.1);
        if (page >= 3 && page <= 5)
            shot("tutorial_" + std::to_string(page));
    }
    EXPECT_FLOAT_EQ(pages->getScrollPos(), 1);
    EXPECT_TRUE(find("<scene>scroll5") && !find("<scene>scroll4"));

    // With a single page left, even a drag that is long enough must stay at index 0.
    while (pages->getItemCount() > 1)
        pages->removeItemByIndex(1);
    EXPECT_EQ(swipe(-100), 0);

    pressBack();
    runFor(0.3, 0.1);
    // The same call that opened the tutorial above now opens nothing, because it has been shown.
    MsgInterfaceMgr()->ShowTutorialPopup(false);
    EXPECT_FALSE(BaseZ4Popup::topmost());
}

} // namespace
