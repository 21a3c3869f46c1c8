/*
 * Puts popups on a test stage, plays taps, keys and passing time, and reads the outcome from one
 * list, heard. The callbacks made by note add their word to it, and so does the screen underneath
 * with the names of its own controls. The list therefore shows which popup answered, how often,
 * and whether input slipped through to the screen. Time moves in runFor, so a popup that fades
 * needs some of it before it counts as gone.
 */
#include "betting/AlarmPopup.h"
#include "mirel2d/input/Wheel.h"
#include "mirel2d/scene/Scene.h"
#include "ranking/notices/CommonPopup.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "ranking/notices/NoticePopup.h"
#include "ranking/notices/WattingPopup.h"
#include "tests/support/Stage.h"
#include "ui/Making.h"
#include "ui/TextEntry.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Notices : public testing::Test {
protected:
    Notices() {
        screen = stage.show(CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "entry"));
        screen->setCommandTarget([this](mirel2d::Node*, const char* command) { heard.push_back(command); });
    }

    auto note(const char* what) {
        // Takes any arguments, so one helper fits every callback. It keeps the pointer and not a
        // copy, so the word must be a literal or live as long as the popup.
        return [this, what](auto...) { heard.push_back(what); };
    }
    CommonPopup* makeBox(eCommonPopupBtn buttons, eCommonPopupKind kind = eCommonPopupKind::Basic) {
        CommonPopup* box = CommonPopup::createPopup(kind, buttons, ePopupActionType::Fade);
        box->SetTextByString("Your opponent asks to count the game with a komi of 6.5. Do you agree?");
        box->SetOkBtnNotice(note("ok"));
        box->SetNoBtnNotice(note("no"));
        return box;
    }

    // Declared before the stage and so destroyed after it: a callback that runs while the stage is
    // taken down still finds the list.
    std::vector<std::string> heard;
    Stage stage;
    CCZ4UILayerEx* screen;
};

} // namespace

TEST_F(Notices, EachButtonOfABoxGivesItsAnswer) {
    using enum eCommonPopupBtn;
    // Which buttons the box has, which one is tapped, and whose callback must answer. A box with a
    // single button answers through the ok callback.
    const std::tuple<eCommonPopupBtn, std::string, const char*> cases[] = {{Confirm, "confirm", "ok"},
                                                                           {YesNo, "yes", "ok"},
                                                                           {YesNo, "no", "no"},
                                                                           {ConfirmCancel, "confirm2", "ok"},
                                                                           {ConfirmCancel, "cancel", "no"},
                                                                           {Reconnect, "reconnection", "ok"},
                                                                           {ReconnectClose, "reconnect2", "ok"},
                                                                           {ReconnectClose, "close", "no"}};
    for (const auto& [buttons, name, answer] : cases) {
        stage.add(makeBox(buttons));
        stage.shot("notices_box_" + name);
        stage.tap("<btn>" + name);
        stage.runFor(0.5);
        // Emptying the list while reading it keeps one round's answer out of the next.
        EXPECT_THAT(std::exchange(heard, {}), ElementsAre(answer)) << name;
        EXPECT_EQ(CommonPopup::s_iProcessObjCnt, 0);
    }
}

TEST_F(Notices, AClosingBoxAnswersNeitherASecondTapNorItsTimer) {
    CommonPopup* box = stage.add(makeBox(eCommonPopupBtn::YesNo, eCommonPopupKind::OverBoard));
    stage.shot("notices_box_over_board");
    stage.runFor(1, 0.1); // it can be answered by then
    box->SetTimer(0.1f, note("time"));
    // The spot is found once, while the box is still whole, and both taps go there. No time passes
    // between them, so the second one meets a box that is already closing, and it must not reach
    // the screen's button either. The timer of 0.1 seconds then runs out during the closing.
    const Stage::Spot yes("<btn>yes"); // over the screen's own button
    stage.tapAtOnce(yes);
    stage.tapAtOnce(yes);
    stage.runFor(1);
    EXPECT_THAT(heard, ElementsAre("ok"));
}

TEST_F(Notices, OnlyABoxOnTheScreenTakesTheBackKeyAndOneAddedLateCanBeClosed) {
    // The references keep both boxes alive: one never gets a parent, and the other is still asked
    // for its parent after it has closed.
    const mirel2d::RefPtr<CommonPopup> early = makeBox(eCommonPopupBtn::Confirm);
    const mirel2d::RefPtr<CommonPopup> neverShown = makeBox(eCommonPopupBtn::Confirm);
    // Runs while neither box is on the screen, and must not leave the first one marked as closed
    // when it is added afterwards.
    BaseZ4Popup::RemoveAllPopup();
    stage.add(early.get());
    stage.pressBack();
    stage.runFor(0.5);
    // The back key counts as a refusal even for a box that has only a confirm button. Had the box
    // that was never shown taken the key, the first would still have its parent.
    EXPECT_THAT(heard, ElementsAre("no"));
    EXPECT_FALSE(early->getParent());
}

TEST_F(Notices, ABannerLeavesTheBackKeyToTheBoxUnderIt) {
    stage.add(makeBox(eCommonPopupBtn::Confirm));
    // Added after the box and so above it, yet the key has to pass it by.
    stage.add(AlarmPopup::createPopup(eAlarmType{}, "News", true));
    stage.pressBack();
    stage.runFor(0.5);
    EXPECT_THAT(heard, ElementsAre("no"));
}

TEST_F(Notices, ANoticeStaysUntilItsTextIsRead) {
    // The text, the seconds asked for and the seconds expected. The expected times fit one second
    // plus 0.05 per character, at least what was asked and at most 6: "Sent." has 5 characters and
    // gives 1.25, and the sentence of 42 gives 3.1. The Korean line has 18 characters and gives
    // 1.9, so characters count and not bytes.
    const std::tuple<std::string, float, float> cases[] = {{"Sent.", 1, 1.25f},
                                                           {"Sent.", 3, 3},
                                                           {"You can ask for an estimate after move 10.", 1, 3.1f},
                                                           {"돌을 놓을 자리를 먼저 고르세요.", 1, 1.9f},
                                                           {std::string(400, 'w'), 1, 6}};
    for (const auto& [text, wanted, seconds] : cases) {
        stage.add(NoticePopup::createPopup(text, NoticePopup::kSmall, wanted, true));
        // Looks 0.1 seconds before the expected end and again 0.2 after it, in steps of 0.05 so
        // that a step does not jump over the gap.
        stage.runFor(seconds - 0.1, 0.05);
        EXPECT_EQ(NoticePopup::s_iProcessObjCnt, 1) << text;
        stage.runFor(0.3, 0.05);
        EXPECT_EQ(NoticePopup::s_iProcessObjCnt, 0) << text;
    }
}

TEST_F(Notices, ANoticeAnswersOnceWhenATouchMeetsItsTimeOut) {
    NoticePopup* notice = NoticePopup::createPopup("Your offer was sent.", NoticePopup::kSmall, 1, true);
    notice->SetBtnNotice(note("closed"));
    stage.add(notice);
    stage.shot("notices_small");
    // The text has 20 characters and so stays for 2 seconds. The tap at 1.9 starts the closing,
    // and the time runs out while it is still going on.
    stage.runFor(1.9);
    stage.tap("<btn>ok");
    stage.runFor(1);
    EXPECT_THAT(heard, ElementsAre("closed"));

    for (const int kind : {NoticePopup::kSmall, NoticePopup::kLarge})
        stage.add(NoticePopup::createPopup("The server shuts down in 5 minutes.", kind, 0, false));
    stage.shot("notices_large");
    // One notification closes both notices, the small and the large one.
    postNotification(NoticePopup::kCloseNotification);
    stage.runFor(0.5);
    EXPECT_EQ(NoticePopup::s_iProcessObjCnt, 0);
}

TEST_F(Notices, WhatLiesBesideANoticeNeedsNoThirdTap) {
    for (const bool closesOnTouch : {true, false}) {
        stage.add(NoticePopup::createPopup("Nothing was bought.", NoticePopup::kSmall, 0, closesOnTouch));
        stage.runFor(0.5);
        stage.tapAtOnce("<btn>ok");
        stage.runFor(0.25);
        postNotification(NoticePopup::kCloseNotification);
        stage.tapAtOnce("<btn>ok");
        // A notice that closes on touch swallows the first tap, and the screen hears only the
        // second. The other kind lets both through. In neither case may a notice that is fading
        // out take a tap.
        EXPECT_EQ(std::exchange(heard, {}).size(), closesOnTouch ? 1 : 2);
    }
}

TEST_F(Notices, TheSpinnerTakesAllInputUntilItsTimeIsUp) {
    WattingPopup* spinner = stage.add(WattingPopup::CreatePopup(false, true));
    spinner->AutoCloseAction(10);
    spinner->SetTimeoutCallBack(note("time"));
    stage.shot("notices_waiting");
    stage.tap("<btn>ok");
    stage.pressBack();
    // Runs past the 10 seconds set above. The tap and the back key must leave no trace, neither
    // from the screen nor as an early end of the spinner.
    stage.runFor(11, 0.1);
    EXPECT_THAT(heard, ElementsAre("time"));
    EXPECT_TRUE(Stage::findAll<WattingPopup>().empty());
}

TEST_F(Notices, ABoxAndASpinnerThatAnActionEndsAnswerNothing) {
    // ZeviFinishAction ends a popup from outside, without a choice by the player, so neither the
    // buttons' callbacks nor the timeout may run.
    stage.add(makeBox(eCommonPopupBtn::Confirm))->ZeviFinishAction();
    WattingPopup* spinner = stage.add(WattingPopup::CreatePopup(false, true));
    spinner->SetTimeoutCallBack(note("time"));
    spinner->ZeviFinishAction();
    stage.runFor(0.5);
    EXPECT_THAT(heard, testing::IsEmpty());
    EXPECT_TRUE(Stage::findAll<BaseZ4Popup>().empty());
}

TEST_F(Notices, ADyingConnectionNoticeLeavesTheNewerOneKnown) {
    // Still closing when the newer notice is made. Its end comes after s_instance already points
    // to the newer one, and must not clear that pointer.
    stage.add(ConnectNoticePopup::createPopup(NoticeState::Plain))->closePopup();
    ConnectNoticePopup* newer = stage.add(ConnectNoticePopup::createPopup(NoticeState::SigningIn));
    stage.runFor(1);
    stage.shot("notices_connecting");
    EXPECT_EQ(ConnectNoticePopup::s_instance, newer);
    stage.runFor(10, 0.1);
    // The newer notice goes by itself within these seconds, and then the pointer has to be empty.
    EXPECT_FALSE(ConnectNoticePopup::s_instance);
}

TEST_F(Notices, AnEntryCountsStopsAtItsLimitAndTakesNoTypingUnderABox) {
    TextEntry entry =
        TextEntry::over(screen, "<text>name", {.limit = 5, .counter = "<text>count", .onEnter = note("enter")});
    stage.tap("<input>name");
    stage.type("미래 mirae\n");
    stage.step();
    // The limit counts characters: two Korean ones, a space and two Latin ones make 5, though they
    // take 9 bytes in UTF-8. Enter is still reported when the text is full.
    EXPECT_EQ(entry.text(), "미래 mi");
    EXPECT_EQ(screen->getControlAs<mirel2d::CCZ4Font>("<text>count")->getText(), "5/5");
    EXPECT_THAT(heard, ElementsAre("enter"));

    entry.setText("");
    entry.openKeyboard();
    stage.type("a");
    stage.add(NoticePopup::createPopup("Mina declined.", NoticePopup::kSmall, 1, true));
    stage.type("b");
    stage.add(makeBox(eCommonPopupBtn::Confirm));
    stage.type("c");
    EXPECT_EQ(entry.text(), "ab") << "only the notice lets it go on";
}

TEST_F(Notices, ARowTakesNoTapOutsideItsListAndTheListNoDragOrWheelUnderABox) {
    CCZ4ScrollLayerEx* list = screen->getControlAsCCZ4ScrollLayerEx("<scroll>rows");
    CCZ4UILayerEx* row = nullptr;
    for (int count = 0; count < 2; ++count) {
        // After the loop, row is the second one, the one that hangs out of the list.
        row = makeRow<CCZ4UILayerEx>({"spr/flawed.z4spr", "row"});
        row->setTouchEnabled(true);
        list->addItem(row);
    }
    // The list is in front of the button that its second row hangs over.
    list->setLocalZOrder(100);
    stage.tap("<btn>ok");
    EXPECT_THAT(heard, ElementsAre("<btn>ok"));

    const float atRest = Stage::boundsOf(row).minY();
    // The first turn lies outside the list and the second over it. Had both counted, the row would
    // have moved by 20.
    mirel2d::Wheel{{5, 800}, 10}.dispatch();
    mirel2d::Wheel{{240, 110}, 10}.dispatch();
    const mirel2d::Rect before = Stage::boundsOf(row);
    EXPECT_EQ(before.minY(), atRest + 10) << "only the turn over the list moves it";

    stage.add(makeBox(eCommonPopupBtn::Confirm));
    // Turns the other way and then drags by 100, so that either one getting past the box would
    // change the row's bounds.
    mirel2d::Wheel{{240, 110}, -10}.dispatch();
    stage.drag({240, 110}, {240, 210});
    EXPECT_EQ(Stage::boundsOf(row), before);
}
