/*
 * Checks the game's text field and the one keyboard object that all such fields share: who may
 * open the keyboard, where the popup moves meanwhile, which text is accepted and which callbacks
 * follow in which order. The fixture opens a popup with a limited and an unlimited field. A tap
 * makes a field the current one and shifts its popup; keys change its text, and Enter, the back
 * key or a tap elsewhere ends it and lets the popup return. Opening, closing and moving take time,
 * so most steps settle before they look.
 */
#include "InputTest.h"
#include "tests/support/LogCapture.h"
#include "text/CCZ4TextFieldEx.h"
#include "z4render/input/CCZ4IMEDelegate.h"

using namespace mirel2d;

namespace {

// A single object for the whole process; what it remembers about a field has to be gone when that
// field is.
CCZ4TextFieldTTF::CCZ4IMEDelegate& keyboard() {
    return *CCZ4TextFieldTTF::CCZ4IMEDelegate::getInstance();
}

class TextFieldTest : public InputTest {
protected:
    // A popup 360 high whose lower edge lies on the keyboard: 330 + 180 = 510.
    static constexpr Vec2 kOnKeyboard{240, kKeyboardHeight + 360 / 2};

    TextFieldTest() {
        openPopup("profile");
        name = popup->getControlAsCCZ4TextFieldEx("<input>name");
        motto = popup->getControlAsCCZ4TextFieldEx("<input>motto");
        name->setPlaceHolder("Up to 10 letters");
        // Only `name` gets a limit; `motto` stays without one, which later tests rely on.
        name->setInputLimit(10);
        motto->setPlaceHolder("A few words about you");
    }

    // Looks at the font's text, which is what is drawn: it can hold the cursor, the place holder
    // or letters still being composed, none of which `getString` returns.
    bool comesToShow(const CCZ4TextFieldTTF* field, const std::string& text) {
        return stage.runUntil([&] { return field->getFont()->getText() == text; }, 1.1);
    }

    CCZ4TextFieldEx* name;
    CCZ4TextFieldEx* motto;
};

TEST_F(TextFieldTest, ThePopupStandsOnTheKeyboardAndGoesBackToWhereItWas) {
    const LogCapture log;
    Texts edited;
    name->setCallback([&](std::string text) { edited.push_back(text); });
    // Not the middle, so that going back to the old place differs from going to the default one.
    popup->getUINode()->setPosition(240, 400);
    savePicture("input_fields");

    tapAndSettle(name);
    EXPECT_TRUE(popupIsAt(kOnKeyboard));
    EXPECT_NEAR(keyboard().getKeyboardHeight(), kKeyboardHeight, 0.1);
    stage.type("mirae 미래");
    ASSERT_TRUE(comesToShow(name, "mirae 미래|"));
    savePicture("input_typing");

    // The open keyboard uses up the first press of the back key; only the second one reaches the
    // popup.
    stage.pressBack();
    settle();
    EXPECT_FALSE(keyboardIsOpen());
    EXPECT_EQ(keyboard().getKeyboardHeight(), 0);
    EXPECT_TRUE(popupIsAt({240, 400}));
    // Told once, when typing ended, and not for each letter.
    EXPECT_EQ(edited, Texts{"mirae 미래"});
    EXPECT_EQ(commands, Texts{});
    EXPECT_EQ(log.count("mirae"), 0);
    stage.pressBack();
    EXPECT_EQ(commands, Texts{"back"});
}

TEST_F(TextFieldTest, ARealKeyboardMovesNothing) {
    stage.view().setSoftKeyboardHeight(0);
    tapAndSettle(name);
    stage.type("go");
    EXPECT_EQ(name->getString(), "go");
    EXPECT_TRUE(popupIsAt(kMiddle));
}

// An insertion is taken as a whole or not at all: "123456789" + "ab" would make 11, so not even
// the "a" gets in. A line break takes no room, so "a\n" still fits as the tenth character. A text
// set by the program is cut to its first ten instead.
TEST_F(TextFieldTest, TheLimitCountsCharacters) {
    const struct {
        std::string before, inserted, after;
    } cases[] = {
        {"123456789", "ab", "123456789"},
        {"123456789", "a", "123456789a"},
        {"", "가나다라마바사아자차", "가나다라마바사아자차"},
        {"가나다라마바사아자차", "카", "가나다라마바사아자차"},
        {"123456789", "ab\n", "123456789"},
        {"123456789", "a\n", "123456789a"},
        {"a text set from outside", "", "a text set"},
    };
    for (const auto& [before, inserted, after] : cases) {
        // Needed in each round, as the rows with a line break close the keyboard.
        tapAndSettle(name);
        name->setString(before);
        name->customInsertText(inserted);
        EXPECT_EQ(name->getString(), after) << before << " + " << inserted;
        settle();
    }
    // The last row left the keyboard open. Eleven characters are refused and the old text stays;
    // the ten of the next one fit exactly.
    replaceText("eleven long");
    EXPECT_EQ(name->getString(), "a text set");
    replaceText("ten, fits.");
    EXPECT_EQ(name->getString(), "ten, fits.");
}

TEST_F(TextFieldTest, DeletingTakesWholeCharactersAndTellsTheScreen) {
    tapAndSettle(name);
    stage.type("a한😀");
    Texts heard;
    name->setSetStringCallback([&](std::string text) {
        // The callback may repeat a text, so only changes are noted.
        if (heard.empty() || heard.back() != text)
            heard.push_back(text);
    });
    // One, three and four bytes long, the characters go one by one from the end. The fourth
    // backspace meets an empty field and must bring nothing new.
    stage.type("\b\b\b\b");
    EXPECT_EQ(heard, (Texts{"a한", "a", ""}));
}

TEST_F(TextFieldTest, WhatIsBeingComposedIsShownAndNotYetText) {
    tapAndSettle(name);
    stage.type("미");
    // Composed letters are drawn behind the text, and the caret's box stays inside the field, but
    // `getString` leaves them out until they are committed.
    IMEDispatcher::getInstance()->dispatchComposition("래");
    EXPECT_TRUE(comesToShow(name, "미래|"));
    EXPECT_EQ(name->getString(), "미");
    EXPECT_TRUE(Stage::boundsOf(name).contains(IMEDispatcher::getInstance()->getCaretBox().center()));
    // An empty composition drops the letters; they were never part of the text, so only "미"
    // remains.
    IMEDispatcher::getInstance()->dispatchComposition("");
    EXPECT_EQ(name->getFont()->getText(), "미");
}

TEST_F(TextFieldTest, EnterClosesTheKeyboardAndSendsEvenAFullField) {
    Texts events;
    name->setSendChatCallback([&] { events.push_back("send " + name->getString()); });
    name->setAddMacroCallback([&](Node*) { events.push_back("detached"); });
    name->setResizeChatAreaCallback([&](Node*, CCZ4TextFieldTTF::KeyboardState state) {
        events.push_back((state.shown ? "up " : "down ") + std::to_string(std::lround(state.height)));
    });
    tapAndSettle(name);
    // Ten digits fill the field. The line break must not be refused for lack of room, or a full
    // field could never be sent.
    stage.type("0123456789\n");
    settle();
    EXPECT_FALSE(keyboardIsOpen());
    // Detaching comes before sending, and the keyboard's going down is reported last.
    EXPECT_EQ(events, (Texts{"up 330", "detached", "send 0123456789", "down 0"}));
}

TEST_F(TextFieldTest, AScreenCanListenWithItsOwnFunctions) {
    // `owner` is a local that the callbacks point to, so the keyboard is closed and settled before
    // it goes out of scope.
    struct {
        void edited(std::string text) { events.push_back("edited " + text); }
        void changed(std::string text) { events.push_back("changed " + text); }
        void resized(Node*, CCZ4TextFieldTTF::KeyboardState state) {
            events.push_back(state.shown ? "up" : "down");
        }
        void typed(Node*) { events.push_back("typed"); }
        void detached(Node*) { events.push_back("detached"); }
        void sent() { events.push_back("sent"); }
        Texts events;
    } owner;
    using Owner = decltype(owner);
    name->setCallback(&owner, &Owner::edited);
    name->setSetStringCallback(&owner, &Owner::changed);
    name->setResizeChatAreaCallback(&owner, &Owner::resized);
    name->setRefreshButton(&owner, &Owner::typed);
    name->setAddMacroCallback(&owner, &Owner::detached);
    name->setSendChatCallback(&owner, &Owner::sent);
    tapAndSettle(name);
    stage.type("a");
    stage.type("\n");
    settle();
    // Enter adds no second "changed" or "typed": it ends the edit, and only then come detaching
    // and sending.
    EXPECT_EQ(owner.events, (Texts{"up", "changed a", "typed", "edited a", "detached", "sent", "down"}));
}

TEST_F(TextFieldTest, TheCursorBlinksInPlaceOfThePlaceHolderAndCutsNothing) {
    EXPECT_EQ(name->getFont()->getTextColor(), (Color4B{120, 120, 120, 200}));
    name->setPlaceHolderColor({1, 2, 3, 255});
    EXPECT_EQ(name->getFont()->getTextColor(), (Color4B{1, 2, 3, 255}));
    stage.tap(name);
    // An empty field that is being edited alternates between the cursor and nothing; the place
    // holder stays away until the keyboard has closed.
    EXPECT_TRUE(comesToShow(name, "|"));
    EXPECT_TRUE(comesToShow(name, ""));
    // A bar that was typed looks like the cursor. "a||" is the text "a|" with the cursor, and when
    // that goes out exactly one bar may go with it.
    stage.type("a|b");
    EXPECT_TRUE(comesToShow(name, "a|b|"));
    stage.type("\b");
    EXPECT_TRUE(comesToShow(name, "a||"));
    EXPECT_TRUE(comesToShow(name, "a|"));
    stage.type("\b\b");
    tapAndSettle(kBesideEverything);
    EXPECT_EQ(name->getFont()->getText(), "Up to 10 letters");
}

TEST_F(TextFieldTest, TheKeyboardClosesAndOpensAgainForASecondField) {
    motto->setString("Play away");
    tapAndSettle(name);
    stage.tap(motto);
    // The change of hands takes time: the keyboard is closed at once while `name` is still
    // current, and opens for `motto` only later.
    EXPECT_FALSE(keyboardIsOpen());
    EXPECT_TRUE(name->getIsCurrent());
    settle();
    ASSERT_TRUE(keyboard().getIsShowKeyboard(motto));
    // The edit line has to start from the text that the field already had, or a phone's edit box
    // would overwrite it.
    EXPECT_EQ(IMEDispatcher::getInstance()->getEditLine().text, "Play away");
    EXPECT_EQ(keyboard().getContentText(), "Play away");
    EXPECT_EQ(keyboard().getInputLimit(), TextField::kNoLimit);
    EXPECT_TRUE(popupIsAt(kOnKeyboard));

    // A second tap on the field being edited leaves the keyboard open.
    tapAndSettle(motto);
    EXPECT_TRUE(keyboardIsOpen());
    tapAndSettle("<btn>ok");
    EXPECT_EQ(commands, Texts{"<btn>ok"});
    EXPECT_FALSE(keyboardIsOpen());
    EXPECT_TRUE(popupIsAt(kMiddle));
}

TEST_F(TextFieldTest, ALongTextStaysInsideItsField) {
    tapAndSettle(motto);
    // Taken with the keyboard open and the popup moved, so later differences come from the text
    // alone.
    const Picture empty = stage.picture();
    paste("Lose your first fifty games as quickly as you can, play away from thickness, do not go fishing while "
          "your house is on fire, and never trust a ladder.");
    savePicture("input_long_text");
    const Rect field = Stage::boundsOf(motto);
    // Strips 30 high, just below and just above the field, where a wrapped or overlong text would
    // spill over.
    for (const float y : {field.minY() - 31, field.maxY() + 1}) {
        const Rect beside(field.minX(), y, field.size.width, 30);
        EXPECT_EQ(stage.picture().region(beside).differenceFrom(empty.region(beside)), 0);
    }
    EXPECT_GT(stage.picture().region(field).differenceFrom(empty.region(field)), 0.05);
    motto->setUseWordBreak(false);
    EXPECT_FALSE(motto->getUseWordBreak() || motto->getFont()->getUseWordBreak());
}

TEST_F(TextFieldTest, MoveModesAndLimits) {
    using enum CCZ4TextFieldEx::MoveMode;
    // The popup is 360 high; the field is 48 high, and its middle 48 above the popup's.
    const struct {
        // With the popup's middle at y, the field reaches from y + 24 to y + 72, and 330 to 880 is
        // free. So the field at the top gives 880 - 72 = 808, on the keyboard 330 - 24 = 306, and
        // in the free space 605 - 48 = 557. An offset counts from the popup's place at 440: 440 +
        // 420 = 860 is held at 808, and 440 - 300 = 140 at 306.
        CCZ4TextFieldEx::MoveMode mode;
        float offset;
        bool limited;
        float y;
    } cases[] = {
        {ParentAtTop, 0, false, 700},      {ParentInFreeSpace, 0, false, 605}, {FieldAtTop, 0, false, 808},
        {FieldInFreeSpace, 0, false, 557}, {FieldOnKeyboard, 0, false, 306},   {Default, 100, false, 540},
        {Default, 420, true, 808},         {Default, -300, true, 306},
    };
    for (const auto& [mode, offset, limited, y] : cases) {
        name->setMoveMode(mode);
        name->setMovePos({0, offset});
        name->setKeepAboveKeyboard(limited);
        name->setKeepBelowTop(limited);
        tapAndSettle(name);
        EXPECT_TRUE(popupIsAt({240, y})) << y;
        stage.type("\n");
        // The popup has to be back at 440 before the next row, whose offset starts from there.
        settle();
    }
}

TEST_F(TextFieldTest, OnlyAFieldInSightOpensTheKeyboard) {
    tapAndSettle(screen->getControl("<input>search")); // behind the popup
    EXPECT_FALSE(keyboardIsOpen());
    // This field is in no scene, so even a direct request must not open the keyboard for it.
    keyboard().attachWithIME(CCZ4TextFieldEx::create("", {100, 40}, kMiddle));
    EXPECT_FALSE(keyboardIsOpen());

    popup->CloseForce();
    CCZ4TextFieldEx* search = screen->getControlAsCCZ4TextFieldEx("<input>search");
    search->setIsMovePosition(false);
    tapAndSettle(search);
    stage.type("dols");
    EXPECT_TRUE(comesToShow(search, "dols|"));
    savePicture("input_on_ground");
}

TEST_F(TextFieldTest, TheKeyboardGoesWithAPopupThatACallbackDestroys) {
    // The first change destroys the popup and the field in the middle of typing. The remaining
    // keys must find no field, and the shared keyboard must not keep a pointer to it.
    name->setSetStringCallback([this](std::string) { popup->CloseForce(); });
    tapAndSettle(name);
    stage.type("ab\b\n");
    EXPECT_FALSE(keyboardIsOpen());
    EXPECT_EQ(keyboard().getCurrentTextFieldTTF(), nullptr);
}

TEST_F(InputTest, APlainFieldHasAWideTouchAreaAndACursorThatMovesNoLetter) {
    constexpr const char* kFont = "font/NanumGothicBold.ttf";
    EXPECT_EQ(CCZ4TextFieldTTF::textFieldWithPlaceHolder("Name", "font/none.ttf", 20), nullptr);
    auto* field = CCZ4TextFieldTTF::textFieldWithPlaceHolder("Name", {60, 40}, TextHAlignment::Left, kFont, 20);
    field->setPosition(kMiddle);
    field->setIsMovePosition(false);
    stage.add(field);
    // The field is 60 wide and ends at x = 270, yet it takes touches about 200 further out: 465
    // opens the keyboard, 475 does not.
    tapAndSettle({240 + 235, 440});
    EXPECT_FALSE(keyboardIsOpen());
    tapAndSettle({240 + 225, 440});
    ASSERT_TRUE(keyboardIsOpen());

    stage.type("Go");
    // The left half of the field. The cursor is drawn behind the letters, and this part must stay
    // the same to the last pixel.
    const Rect firstLetter(210, 420, 30, 40);
    const Picture withoutCursor = stage.picture();
    field->setTickerText(true);
    EXPECT_GT(stage.picture().differenceFrom(withoutCursor), 0);
    EXPECT_EQ(stage.picture().region(firstLetter).differenceFrom(withoutCursor.region(firstLetter)), 0);
}

} // namespace
