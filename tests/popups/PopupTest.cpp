/*
 * Tests the life of a popup: how it opens, takes input, closes and leaves the list of existing
 * popups. Most tests open a small popup class over a lobby screen, drive it with taps, the back
 * key or the passing of time, and compare what it wrote into the shared log. An opening or closing
 * action takes several frames, so many tests turn on how far the clock has run. Popups register in
 * a static list, which the tests read to see which of them still exist. Further tests cover the
 * extended popup class with its touch priorities, its hooks for hiding the scene and its extra
 * controls.
 */
#include "betting/BetLottoJoinPopup.h"
#include "mirel2d/base/ClassName.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/scene/Scene.h"
#include "mirel2d/view/GLView.h"
#include "platform_common/records/RankingRecords.h"
#include "ranking/account/LoginChannelPopups.h"
#include "ranking/account/WithDrawalPopups.h"
#include "ranking/monthly/BetWinProtectPopup.h"
#include "ranking/monthly/RankingInfoPopups.h"
#include "ranking/monthly/RankingPopup.h"
#include "ranking/shortcuts/NewUserPopup.h"
#include "tests/popups/PopupsTest.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <cmath>

using namespace mirel2d;
using enum ePopupActionType;

namespace {

/// A popup as the game writes them. It logs its commands under its name.
class Question : public BaseZ4Popup {
public:
    void onCommand(Ref*, const char* command) override {
        // Commands that arrive while the buttons are locked are dropped before they are logged, so
        // the log holds only what the popup has acted on.
        if (getButtonTouchDisable())
            return;
        heard->push_back(getName() + command);
        // The string_view makes this a comparison of the text; two plain pointers would compare
        // addresses.
        if (command == std::string_view(kCloseCommand))
            closePopup();
    }

    // onCommand uses this without a check, so it has to be set before the first command. make()
    // does that.
    Log* heard = nullptr;
};

class PopupTest : public PopupsTest {
protected:
    /// Not yet in the scene.
    Question* make(const char* name, ePopupActionType openAndClose = None) {
        // The same type goes in twice: the initialization takes it for the opening, and
        // setPopupCloseActionType for the closing.
        auto* popup = makeInitialized<Question>([&](Question& made) {
            return made.initWithMultiSceneOfFile(kFile, "resign", true, openAndClose, BaseZ4Popup::kDimAlpha);
        });
        popup->heard = &heard;
        popup->setName(name);
        popup->setPopupCloseActionType(openAndClose);
        popup->CreateBaseWin();
        return popup;
    }
    Question* open(const char* name, ePopupActionType openAndClose = None) {
        return stage.add(make(name, openAndClose));
    }
    CCZ4PopupEx* makeExtended(ePopupActionType type = None) {
        return CCZ4PopupEx::simplePopup(kFile, "resign", false, type);
    }
    // Newest first. Popups that are closing or have no parent yet are included, so a popup being
    // closed stays in here until its action has ended.
    static Log existing() {
        Log names;
        for (const BaseZ4Popup* popup : BaseZ4Popup::s_listOpenBasePopup)
            names.push_back(popup->getName());
        return names;
    }

    CCZ4UILayerEx* lobby = show("lobby");
};

TEST_F(PopupTest, EveryKindOpensToTheSamePictureAndLeavesNothingBehind) {
    // The times are picked for each kind so that the picture is taken in mid-action, when it
    // differs clearly from the popup at rest.
    const struct {
        std::string name;
        ePopupActionType type;
        double opening; ///< When it is well under way.
        double closing; ///< 0 for a kind that only opens.
    } kinds[] = {{"spring", Spring, 0.05, 0.05},
                 {"fold_vertically", FoldVertically, 0.05, 0.05},
                 {"fold_horizontally", FoldHorizontally, 0.05, 0.05},
                 {"fade", Fade, 0.08, 0.08},
                 {"spin", Spin, 0.17, 0.05},
                 {"slide", Slide, 0.15, 0.08},
                 {"fade_all", CCZ4PopupEx::kOpenByFadingAll, 0.08, 0}};
    const Picture before = stage.picture();
    // A popup without any action serves as the model of how each kind has to look once it is open.
    Question* still = open("still");
    stage.runFor(0.2, 0.1);
    const Picture atRest = stage.picture().save("popups_at_rest");
    still->CloseForce();

    for (const auto& kind : kinds) {
        SCOPED_TRACE(kind.name);
        Question* popup = open("", kind.type);
        stage.runFor(kind.opening);
        EXPECT_TRUE(popup->isPlayingOpenAction());
        const Rect card{24, 320, 432, 240};
        // Only the area of the card is compared here.
        EXPECT_GT(stage.picture().save("popups_open_" + kind.name).region(card).differenceFrom(atRest.region(card)),
                  0.2);
        stage.runFor(0.5, 0.1);
        EXPECT_FALSE(popup->isPlayingOpenAction());
        EXPECT_LT(stage.picture().differenceFrom(atRest), 0.001);

        popup->closePopup();
        if (kind.closing > 0) {
            stage.runFor(kind.closing);
            // The popup is still listed while its closing action plays.
            EXPECT_EQ(existing().size(), 1u);
            EXPECT_GT(stage.picture().save("popups_close_" + kind.name).differenceFrom(atRest), 0.2);
        }
        stage.runFor(0.8, 0.1);
        EXPECT_EQ(existing(), Log{});
    }
    // No tolerance here: the lobby has to look exactly as it did before the first popup.
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);
}

TEST_F(PopupTest, DimsAndBlocksAllOfTheScreenEvenAfterAResize) {
    const Color4B bright = stage.picture().at({40, 774});
    open("a");
    stage.runFor(0.2, 0.1);
    // The dimming leaves 55 parts of 255, so a red of 200 would become about 43.
    EXPECT_NEAR(stage.picture().at({40, 774}).r, bright.r * 55 / 255, 2);
    // One tap on a lobby button beneath the popup and one on the middle of the screen: neither may
    // reach the lobby or close the popup.
    stage.tap("<btn>play");
    stage.tap({240, 450});
    EXPECT_EQ(heard, Log{});
    EXPECT_EQ(existing(), Log{"a"});

    stage.resize(360, 800);
    const Picture tall = stage.picture().save("popups_tall_screen");
    const Rect screen = Director::getInstance()->getLogicalRect();
    // Probes 5 units inside the lower and the upper edge, where a dim layer of the old size would
    // leave the lobby bright.
    for (const float y : {screen.origin.y + 5, screen.origin.y + screen.size.height - 5})
        EXPECT_LT(tall.at({240, y}).g, 12);
}

TEST_F(PopupTest, IsCentredUnlessItIsAnchoredInTheSafeArea) {
    stage.resize(480, 980);
    const auto middleOf = [&](const char* multiScene) {
        BaseZ4Popup* popup = stage.add(BaseZ4Popup::simplePopup(kFile, multiScene, false, None, 0));
        // The false passed above asks for no dimming, and so there is no layer for it.
        EXPECT_FALSE(popup->getBackColorLayer());
        return popup->getUINode()->convertToWorldSpace(popup->getUIRect().center());
    };
    EXPECT_EQ(middleOf("resign"), (Vec2{240, 440}));
    EXPECT_EQ(middleOf("sheet"), (Vec2{240, 50}));
    EXPECT_FALSE(BaseZ4Popup::simplePopup(kFile, "absent", true, None, 0));
    // The failed creation has left nothing in the list; only the two popups shown above are there.
    EXPECT_EQ(existing().size(), 2u);
}

TEST_F(PopupTest, OnePressOfTheBackKeyClosesOnlyTheNewestOfTheHighest) {
    // "a" and "b" share the order 9, so the newer "b" goes first. "c" is the newest of all but
    // lies lower and has to wait until the third press.
    open("a")->setLocalZOrder(9);
    open("b")->setLocalZOrder(9);
    open("c");
    stage.pressBack();
    EXPECT_EQ(existing(), (Log{"c", "a"}));
    stage.pressBack();
    stage.pressBack();
    EXPECT_EQ(heard, (Log{"b<btn>close", "a<btn>close", "c<btn>close"}));
}

TEST_F(PopupTest, TheBackKeyWaitsForTheLockAndPrefersItsTarget) {
    Question* popup = open("a");
    // From now on the back key calls this target with "<btn>cancel" and no longer sends the close
    // command to the popup.
    popup->SetkeyBackClicked_CloseBtn([&](Node*, const char* text) { heard.push_back(text); }, "<btn>cancel");
    // The longer of the two locks counts: after 0.8 seconds the key is still ignored, and after
    // 1.1 it works.
    popup->AutoButtonTouchDisableTrue(0.5f);
    popup->AutoButtonTouchDisableTrue(1);
    stage.runFor(0.8, 0.1);
    stage.view().handleBackKey();
    EXPECT_EQ(heard, Log{});
    stage.runFor(0.3, 0.1);
    stage.pressBack();
    EXPECT_EQ(heard, Log{"<btn>cancel"});
}

TEST_F(PopupTest, AQuestionIsSeenBeforeItCanBeAnsweredHoweverLongItsFramesTake) {
    // However long the first two frames are, the question can be answered 0.75 seconds after them.
    // In the last case it is checked as locked after 0.3 seconds, and the 0.7 - 0.3 + 0.05 = 0.45
    // that follow complete the time.
    const struct {
        double opensIn, shownIn; ///< The lengths of its first two frames.
        double lockedFor;        ///< At least, after those.
    } cases[] = {{0.016, 0.016, 0.6}, {1, 0.016, 0.6}, {0.016, 1, 0.3}, {3, 3, 0.3}};
    for (const auto& [opensIn, shownIn, lockedFor] : cases) {
        SCOPED_TRACE(testing::Message() << opensIn << ", " << shownIn);
        // The popup is made inside the next frame, which is the long one, and not before it. This
        // way the length of that frame could wrongly be counted as time the question was seen.
        scheduler().runOnMainThread(
            [this] { stage.scene()->addChild(make("a")), BaseZ4Popup::topmost()->lockQuestion(); });
        stage.longFrame(opensIn, {});
        stage.longFrame(shownIn, {});
        stage.runFor(lockedFor);
        stage.view().handleBackKey();
        EXPECT_EQ(heard, Log{});
        stage.runFor(0.7 - lockedFor + 0.05);
        stage.view().handleBackKey();
        // Empties the log as well, so that the next case starts afresh.
        EXPECT_EQ(std::exchange(heard, {}), Log{"a<btn>close"});
        stage.runFor(0.1);
    }
}

TEST_F(PopupTest, IgnoresItsButtonsTheBackKeyAndItsTimerWhileClosing) {
    // The timer is still pending when the tap on the close button starts the fade at about 0.3
    // seconds. Its command must not follow as a second one.
    open("a", Fade)->AutoCloseAction(0.5f);
    stage.runFor(0.3, 0.1);
    stage.tap("<btn>close");
    stage.tap("<btn>ok");
    stage.pressBack();
    EXPECT_EQ(existing(), Log{"a"});
    stage.runFor(0.5, 0.05);
    EXPECT_EQ(heard, Log{"a<btn>close"});
}

TEST_F(PopupTest, ClosesByItselfAfterTheLastTimeGiven) {
    Question* popup = open("a");
    popup->AutoCloseAction(1);
    // The later call replaces the first, so the popup outlives the 1 second. Zero, negative values
    // and NaN do not count as a time and leave the 10 seconds in force.
    popup->AutoCloseAction(10);
    for (const float ignored : {0.f, -1.f, NAN})
        popup->AutoCloseAction(ignored);
    stage.runFor(9.5, 0.5);
    EXPECT_EQ(existing(), Log{"a"});
    stage.runFor(1, 0.5);
    EXPECT_EQ(existing(), Log{});
    // The timer closes through the usual command, so the popup's own onCommand gets to handle it.
    EXPECT_EQ(heard, Log{"a<btn>close"});
}

TEST_F(PopupTest, ItsCloseCallbackMayOpenTheNextOne) {
    // Without an action the popup ends at once, while with Fade it may still be closing when the
    // second press comes. In both cases that press has to go to "b".
    for (const auto type : {None, Fade}) {
        heard.clear();
        open("a", type)->setOnClosePopupTarget([&](Node*) { stage.scene()->addChild(make("b")); });
        stage.pressBack();
        EXPECT_EQ(heard, Log{"a<btn>close"});
        stage.pressBack();
        EXPECT_EQ(heard, (Log{"a<btn>close", "b<btn>close"}));
        stage.runFor(0.5, 0.1);
        EXPECT_EQ(existing(), Log{});
    }
}

TEST_F(PopupTest, ASceneChangeEndsAllOnceEachThoughOneFreesAnother) {
    for (const bool force : {false, true}) {
        heard.clear();
        const auto watched = [&](const std::string& name) {
            Question* popup = open(name.c_str(), Spring);
            popup->setOnClosePopupTarget(note(name + " closes"));
            popup->setOnDestroyTarget(note(name + " goes"));
            return popup;
        };
        watched("a");
        Question* victim = watched("b");
        Question* leaving = watched("c");
        // Replaces the target that watched() set, so "d" never logs its end but destroys "b" while
        // the removal is under way. The removal has to cope with a list that loses another entry
        // in the middle.
        watched("d")->setOnDestroyTarget([victim](Node*) { victim->CloseForce(); });
        // Logs "c closes" right away. The removal below must then end "c" without announcing its
        // closing a second time.
        leaving->closePopup();

        force ? BaseZ4Popup::RemoveForceAllPopup() : BaseZ4Popup::RemoveAllPopup();
        EXPECT_EQ(existing(), Log{});
        // Newest first: "d" goes and takes "b" along by force, which is why "b" never logs a
        // closing, and then come "c" and "a". The forced removal skips the closing callbacks of
        // "d" and "a".
        EXPECT_EQ(heard, (force ? Log{"c closes", "b goes", "c goes", "a goes"}
                                : Log{"c closes", "d closes", "b goes", "c goes", "a closes", "a goes"}));
    }
}

TEST_F(PopupTest, OneWithoutAParentIsToldAndNotReleased) {
    // Held by this reference alone and never added to the scene. Removal has no parent to take it
    // from, and releasing it anyway would free an object that is still in use, hence the count of
    // 1.
    const RefPtr<Question> popup = make("a");
    popup->setOnDestroyTarget(note("goes"));
    stage.step();
    BaseZ4Popup::RemoveForceAllPopup();
    EXPECT_EQ(heard, Log{"goes"});
    EXPECT_EQ(popup->getReferenceCount(), 1);

    // The popup is still fit for use afterwards and can be shown and closed as usual.
    stage.add(popup.get());
    stage.pressBack();
    EXPECT_FALSE(popup->getParent());
}

TEST_F(PopupTest, TellsTheStartAndTheEndOfItsOpeningOnce) {
    // Even without an action both ends of the opening are told, and the same holds for the value
    // 9.
    for (const auto type : {None, Default, Slide, ePopupActionType{9}}) {
        heard.clear();
        const RefPtr<Question> popup = make("", type);
        Witness start{heard, "start"}, finish{heard, "finish"};
        popup->setOnOpenStartPopupTarget(&start, &Witness::hear);
        popup->setOnOpenFinishPopupTarget(&finish, &Witness::hear);
        // The second entry into the scene must not tell them again; the reference keeps the popup
        // alive in between.
        for (int entry = 0; entry < 2; ++entry) {
            stage.add(popup.get());
            stage.runFor(0.5, 0.1);
            popup->removeFromParent();
        }
        EXPECT_EQ(heard, (Log{"start", "finish"}));
    }
}

TEST_F(PopupTest, ItsOpeningCallbacksMayDestroyIt) {
    Question* early = make("a", Fade);
    // This callback runs while the popup is being added, so the pointer must not be used after
    // stage.add.
    early->setOnOpenStartPopupTarget([early](Node*) { early->CloseForce(); });
    stage.add(early);
    Question* late = open("b", Fade);
    late->setOnOpenFinishPopupTarget([late](Node*) { late->CloseForce(); });
    stage.runFor(0.3, 0.1);
    EXPECT_EQ(existing(), Log{});
}

TEST_F(PopupTest, ItsButtonsCanBeMadeToWaitForTheOpening) {
    CCZ4Popup::s_GlobalPopupUIState = CCZ4Popup::kUIDisabledWhileOpening;
    open("a", Fade);
    // The popup has taken over the setting when it opened. Resetting the static value at once
    // keeps it from other popups, and the first tap is still ignored.
    CCZ4Popup::s_GlobalPopupUIState = 0;
    stage.tap("<btn>cancel");
    stage.runFor(0.2, 0.1);
    stage.tap("<btn>ok");
    EXPECT_EQ(heard, Log{"a<btn>ok"});
}

TEST_F(PopupTest, AFullScreenOneHidesTheSceneWhileItIsOpen) {
    // The hooks are static and write into this fixture's log, so they are cleared at the end of
    // the test; a later popup would otherwise call into a fixture that is gone.
    CCZ4PopupEx::m_invisibleSceneBGFunc = note("hide");
    CCZ4PopupEx::m_visibleSceneBGFunc = note("show");
    const auto openFull = [&](double seconds) {
        CCZ4PopupEx* popup = stage.add(makeExtended(Fade));
        popup->setTypePopupEx(enTYPE_CCZ4POPUPEX::HidesScene);
        stage.runFor(seconds, 0.1);
        return popup;
    };
    openFull(0.3)->closePopup();
    EXPECT_EQ(heard, (Log{"hide", "show"}));
    // Closed before its opening has finished, this one has not hidden the scene and so must not
    // show it either. The log gains nothing from it.
    openFull(0.1)->closePopup();
    CCZ4PopupEx* leaving = openFull(0.3);
    EXPECT_FALSE(leaving->getTimeSayGoodByeEnabled());
    // Closes the popup by itself after 1 second, which shows the scene again.
    leaving->timeToSayGoodbye(1);
    EXPECT_TRUE(leaving->getTimeSayGoodByeEnabled());
    stage.runFor(1.5, 0.1);
    EXPECT_EQ(heard, (Log{"hide", "show", "hide", "show"}));
    EXPECT_TRUE(Stage::findAll<CCZ4PopupEx>().empty());
    CCZ4PopupEx::m_invisibleSceneBGFunc = {};
    CCZ4PopupEx::m_visibleSceneBGFunc = {};
}

TEST_F(PopupTest, WhatOpensFromAnotherPopupIsServedBeforeIt) {
    // A lower number is served first. The popups at -130 therefore get a touch before the ranking
    // popup at -129, and those at -138 before all others in the table.
    const std::pair<const BaseZ4Popup*, int> popups[] = {
        {RankingPopup::createPopup(eRankingTab::Gold), -129},
        {GoldRankingInfoPopup::createPopup(), -130},
        {GoldRankRewardInfoPopup::createPopup(), -130},
        {BetWinRewardInfoPopup::createPopup(), -130},
        {RankingRewardInfoPopup::createPopup(), -130},
        {BetWinProtectPopup::createPopup({}), -130},
        {BetLottoJoinPopup::createPopup(1, 1), -130},
        {WithDrawalPopup::createPopup(), -135},
        {NewUserPopup::createPopup(), -135},
        {ChannelOptionNewChannelIDPopup::createPopup(0), -138},
        {ChannelOptionUsedChannelIDPopup::createPopup(0), -138},
    };
    for (const auto& [popup, priority] : popups)
        EXPECT_EQ(popup->getTouchPriority(), priority) << classNameOf(typeid(*popup));
}

TEST_F(PopupTest, AmongExtendedPopupsTheBackKeyGoesToTheUpperOne) {
    const auto add = [&](const char* name, int priority, bool closes) {
        CCZ4PopupEx* popup = stage.add(makeExtended());
        popup->changeTouchPriority(priority);
        popup->setIsKeypad_closePopupEnabled(closes);
        popup->setPopupCloseActionType(None);
        popup->setCommandClickBackKey(note(name));
        return popup;
    };
    add("below", -129, true);
    add("first served", -133, true);
    Witness stays{heard, "stays"};
    // Replaces the target given by add(), so "replaced" never appears in the log.
    add("replaced", -129, false)->setCommandClickBackKey(&stays, &Witness::hearKey);
    // With this switch off, the press does nothing at all.
    CCZ4Popup::s_bKeypad_allPopupEnabled = false;
    stage.pressBack();
    CCZ4Popup::s_bKeypad_allPopupEnabled = true;
    stage.pressBack();
    stage.pressBack();
    // The popup at -133 is served first although it is not the newest, and closes. Of the two at
    // -129 the newer one gets the last press; it does not close on the key, so both remain.
    EXPECT_EQ(heard, (Log{"first served", "stays"}));
    EXPECT_EQ(Stage::findAll<CCZ4PopupEx>().size(), 2u);
}

TEST_F(PopupTest, AnExtendedPopupHasItsTrimmings) {
    // Makes the protected sprite accessible, so that the test can drive its animation by hand.
    struct Popup : CCZ4PopupEx {
        using CCZ4PopupEx::m_uiSprite;
    };
    auto* popup = makeAutoreleased<Popup>();
    // Set before the popup is initialized, and still in force once the popup is open.
    popup->setPopupScaleValue(1.5f);
    ASSERT_TRUE(popup->initWithMultiSceneOfFile(kFile, "trimmings", false, None));
    popup->setPopupTitleEffect();
    stage.add(popup);
    stage.runFor(0.5, 0.1);
    EXPECT_EQ(popup->getScale(), 1.5f);
    EXPECT_EQ(popup->getBackColorLayer()->getOpacity(), 130);
    EXPECT_TRUE(popup->getControlAs<CCZ4Layer>("<layer>holder"));
    EXPECT_TRUE(popup->getControlAs<CCZ4Sprite>("<layer>linked"));
    const auto effects = Stage::findAll<CCZ4Sprite>(popup->getControl("<layer>titleEff"));
    ASSERT_EQ(effects.size(), 1u);
    EXPECT_TRUE(effects[0]->aniIsPlaying());

    Witness end{heard, "end"};
    popup->playEndTarget(&end, &Witness::hear);
    popup->m_uiSprite->playAnimation();
    // One update of a whole second carries the animation past its end, which calls the target.
    popup->m_uiSprite->update(1);
    EXPECT_EQ(heard, Log{"end"});

    // The variant for use during a game has neither a UI node nor a dim layer, even though true is
    // passed for the dimming.
    const CCZ4PopupEx* bare = CCZ4PopupEx::simplePopupForIngame(kFile, "trimmings", true, None);
    EXPECT_FALSE(bare->getUINode() || bare->getBackColorLayer());
}

} // namespace
