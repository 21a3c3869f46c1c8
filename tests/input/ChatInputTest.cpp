/*
 * Drives a chat entry, which is a label that shows the text and a field that controls it, through
 * taps, typing and pasting on a simulated phone. The fixture puts two such entries over a popup,
 * listens as their keyboard delegate, and has one of them record what it sends and write the
 * letter counter. A tap attaches an entry to the keyboard and normally lifts the popup; closing
 * detaches it and puts the popup back. The entries hold pointers to the fixture, so the popup has
 * to go before the fixture does.
 */
#include "InputTest.h"
#include "cGlobal.h"
#include "java/JavaSide.h"
#include "tests/support/LogCapture.h"
#include "text/CTextField.h"
#include "text/CTextFieldTTFExt.h"
#include "text/CustomIMEDelegate.h"

using namespace mirel2d;

namespace {

class ChatInputTest : public InputTest, public CustomIMEDelegate {
protected:
    // The field's limit, in characters. The label gets a higher one of 100, so a cut at 40 is the
    // field's doing.
    static constexpr int kLimit = 40;
    // Where the middle of a popup 340 high lies when its upper edge touches the top of the 880
    // high screen: 880 - 170 = 710.
    static constexpr Vec2 kAtTop{240, 880 - 340 / 2};

    // The popup's node tree holds both, so neither pointer may be used once the popup has closed.
    struct Entry {
        CTextFieldTTFExt* label;
        CTextField* field;
    };

    ChatInputTest() {
        openPopup("chat");
        to = addEntry("<text>to", "To everyone");
        line = addEntry("<text>line", "Say something");
        line.label->setSendChatCallback([this] { sent.push_back(line.field->getChattingMessage()); });
        line.label->setOnInputCallback([this] {
            counter().setText(std::to_string(line.label->getCharCount()) + " / " + std::to_string(kLimit));
        });
    }
    // Closes the popup while `sent` and `attachments` still exist, since the entries' callbacks
    // reach into them. A test may have closed it already; then `popup` dangles, and the search for
    // the counter, which needs no popup, is what tells.
    ~ChatInputTest() override {
        if (stage.find("<text>count"))
            popup->CloseForce();
    }

    // Takes size, font size, colour and place from a text that the popup's file already has, and
    // lays the entry there. Label and field are tied in both directions: the field tracks the
    // label, and the label reports to the field as its delegate.
    Entry addEntry(const char* place, const char* placeHolder) {
        const auto* model = popup->getControlAs<CCZ4Font>(place);
        auto* label =
            CTextFieldTTFExt::textFieldWithPlaceHolder(placeHolder, model->getContentSize(), TextHAlignment::Left,
                                                       "font/NanumGothic.ttf", model->getFontSize());
        auto* field = makeAutoreleased<CTextField>();
        field->setTrackNode(label);
        field->UpdateInputLimit(kLimit);
        field->setExtendArea(0);
        field->setCustomIMEDelegate(this);
        label->setDelegate(field);
        label->setInputLimit(100);
        label->setTextColor(model->getTextColor());
        label->setPosition(model->getPosition());
        popup->getUINode()->addChild(label);
        popup->getUINode()->addChild(field);
        return {label, field};
    }

    CCZ4Font& counter() const { return *popup->getControlAs<CCZ4Font>("<text>count"); }
    // The cursor is part of the displayed string and comes and goes, so a text with "|" at its end
    // has to be waited for rather than compared at once.
    bool comesToShow(const std::string& text) {
        return stage.runUntil([&] { return line.label->getDisplayedString() == text; }, 1.1);
    }
    // Attaching and detaching must balance: 1 while an entry has the keyboard, 0 when none has.
    void TextFieldAttachWithIME(TextField*) override { ++attachments; }
    void TextFieldDetachWithIME(TextField*) override { --attachments; }

    Entry to;
    Entry line;
    Texts sent;
    int attachments = 0;
};

TEST_F(ChatInputTest, EnterSendsTheLineAndThePopupGoesBack) {
    const LogCapture log;
    tapAndSettle(line.label);
    EXPECT_TRUE(popupIsAt(kAtTop));
    EXPECT_EQ(attachments, 1);
    // The backspace has to take the whole four-byte emoji. That leaves 11 characters up to the
    // blank after "move!", 4 in "좋은 수" and 2 in "네요": 17.
    stage.type("Nice move! 좋은 수😀\b네요");
    EXPECT_EQ(counter().getText(), "17 / 40");
    ASSERT_TRUE(comesToShow("Nice move! 좋은 수네요|"));
    savePicture("input_chat");

    stage.type("\n");
    settle();
    EXPECT_EQ(sent, Texts{"Nice move! 좋은 수네요"});
    line.field->clearChattingMessage();
    EXPECT_STREQ(line.field->getChattingMessage(), "");
    EXPECT_EQ(line.label->getDisplayedString(), "Say something");
    EXPECT_FALSE(keyboardIsOpen());
    EXPECT_EQ(attachments, 0);
    EXPECT_TRUE(popupIsAt(kMiddle));

    // From here on Enter sends but leaves the keyboard open. The line break now comes within a
    // replaced text instead of as a key, and has to send just the same.
    line.label->setDetachOnSend(false);
    tapAndSettle(line.label);
    replaceText("Nice game\n");
    EXPECT_EQ(sent.back(), "Nice game");
    EXPECT_TRUE(keyboardIsOpen());
    // Nothing that a player writes may turn up in the log; "Nice" is in both messages, "좋" in the
    // first.
    EXPECT_EQ(log.count("Nice") + log.count("좋"), 0);
}

TEST_F(ChatInputTest, WhatIsBeingComposedIsUnderlined) {
    tapAndSettle(line.label);
    stage.type("좋은 수네요");
    const Picture finished = stage.picture();
    // The letter is taken away and composed again, so both pictures show the same text and can
    // differ only in how it is marked. Nothing waits in between, as a blinking cursor would make a
    // difference too.
    stage.type("\b");
    IMEDispatcher::getInstance()->dispatchComposition("요");
    const Picture composing = stage.picture();
    savePicture("input_composing");
    EXPECT_GT(composing.differenceFrom(finished), 0);
    IMEDispatcher::getInstance()->dispatchComposition("");
    stage.type("요");
    EXPECT_EQ(stage.picture().differenceFrom(finished), 0);
}

TEST_F(ChatInputTest, WhatGoesBeyondTheLimitIsCutBetweenCharacters) {
    Texts pushedBack;
    // The field hands a text it had to shorten back to the Java side, whose edit box would
    // otherwise go on with the long one.
    javaSide().Zuriv.refreshImeFocus.define([&](const std::string& text) { pushedBack.push_back(text); });
    tapAndSettle(line.label);
    // 45 characters, of which the first 40 stay.
    paste("That ladder does not work, I counted it twice");
    EXPECT_EQ(counter().getText(), "40 / 40");
    savePicture("input_chat_full");

    // With room for four, "ab" + "😀한글" makes five and becomes "ab😀한": characters count, not bytes,
    // and none is split. "abcd" + "e" changes nothing in the field, yet counts as a cut and is
    // pushed back. `whole` replaces the text instead of adding to it.
    line.field->UpdateInputLimit(4);
    const struct {
        std::string before, change;
        bool whole;
        std::string after;
        bool cut;
    } cases[] = {
        {"", "가나다라", false, "가나다라", false},  {"", "가나다라마", false, "가나다라", true},
        {"ab", "😀한글", false, "ab😀한", true},       {"abcd", "e", false, "abcd", true},
        {"a", "가나다라마", true, "가나다라", true}, {"abcd", "", true, "", false},
    };
    for (const auto& [before, change, whole, after, cut] : cases) {
        // Emptied before the title is set, so a push caused by setting it would show up as well.
        pushedBack.clear();
        line.field->setTitle(before);
        whole ? replaceText(change) : paste(change);
        EXPECT_EQ(line.field->getContext(), after) << before << " + " << change;
        EXPECT_EQ(pushedBack, cut ? Texts{after} : Texts{}) << before << " + " << change;
    }
    // The function holds a reference to the local `pushedBack`, so it must not outlive this test.
    javaSide().Zuriv.refreshImeFocus.define(nullptr);
}

TEST_F(ChatInputTest, ATextTooLongForItsBoxShowsItsEnd) {
    // Exactly 40 characters, the most that the field takes; whatever is missing from the label is
    // therefore hidden and not cut off.
    const std::string text = "축머리를 먼저 보고 나서 두었어야 했는데 그만 깜빡하고 말았네요, 아쉽다";
    to.label->setDimensions({to.label->getDimensions().width, 10}); // even that has room for one line
    for (const Entry& entry : {to, line}) {
        tapAndSettle(entry.label);
        paste(text);
        const std::string shown = entry.label->getDisplayedString();
        EXPECT_EQ(entry.field->getContext(), text);
        EXPECT_NE(shown, text);
        EXPECT_TRUE(text.ends_with(shown) && shown.ends_with("말았네요, 아쉽다")) << shown;
        // The cursor has to fit in behind the same letters without pushing another one out.
        EXPECT_TRUE(stage.runUntil([&] { return entry.label->getDisplayedString() == shown + "|"; }, 1.1));
    }
    savePicture("input_chat_long");
}

TEST_F(ChatInputTest, EveryWayOfClosingKeepsTheTextAndPutsThePopupBack) {
    // The button comes last because `commands` is never emptied: the rows before it expect that
    // nothing was heard, not even "back" from the back key.
    const std::pair<std::function<void()>, Texts> ways[] = {
        {[&] { stage.pressBack(); }, {}},
        {[&] { stage.tap(line.label); }, {}},
        {[&] { stage.tap(kBesideEverything); }, {}},
        {[&] { IMEDispatcher::getInstance()->closeKeyboard(); }, {}},
        {[&] { stage.tap("<btn>send"); }, {"<btn>send"}},
    };
    // Away from the middle, so a popup that returned to a fixed place would be noticed. The text
    // ends in the cursor's own sign, and closing while the cursor shows may remove only one of the
    // two.
    popup->getUINode()->setPosition(230, 300);
    line.field->setTitle("a|");
    for (const auto& [close, heard] : ways) {
        stage.tap(line.label);
        ASSERT_TRUE(comesToShow("a||"));
        close();
        stage.runFor(1.6, 0.1);
        EXPECT_FALSE(keyboardIsOpen());
        EXPECT_EQ(line.label->getDisplayedString(), "a|");
        EXPECT_TRUE(popupIsAt({230, 300}));
        EXPECT_EQ(commands, heard);
    }
}

TEST_F(ChatInputTest, WithARealKeyboardASecondClickGoesOnTyping) {
    // Without a soft keyboard, a tap on the active entry must not close it as it does on a phone;
    // the "o" would be lost.
    stage.view().setSoftKeyboardHeight(0);
    for (const char* letter : {"g", "o"}) {
        tapAndSettle(line.label);
        stage.type(letter);
    }
    EXPECT_EQ(line.label->getString(), "go");
}

TEST_F(ChatInputTest, OneTapTakesTheKeyboardFromOneEntryToTheOther) {
    // The popup has to be up after each change of hands, and each letter has to land in the entry
    // tapped last: two in `line`, one in `to`.
    for (const Entry& entry : {line, to, line}) {
        tapAndSettle(entry.label);
        stage.type("x");
        EXPECT_TRUE(entry.label->getIsActive());
        EXPECT_TRUE(popupIsAt(kAtTop));
    }
    EXPECT_STREQ(line.field->getContext(), "xx");
    EXPECT_STREQ(to.field->getContext(), "x");
    tapAndSettle(kBesideEverything);
    EXPECT_TRUE(popupIsAt(kMiddle));
}

TEST_F(ChatInputTest, AnEntryThatMovesNoParentLeavesItAloneAndReportsTheKeyboard) {
    std::string bar;
    javaSide().Gateway.AddKeyboardExtraEditUI.define(
        [&](const std::string& text, int limit, bool, const std::string& confirm, const std::string& cancel) {
            bar = text + " " + std::to_string(limit) + " " + confirm + " " + cancel;
        });
    // Neither of the heights expected below, so a callback that is never called cannot pass.
    float height = -1;
    line.field->setResizeChatAreaCallback([&](RESIZE_INFO* info) { height = info->height; });
    line.field->setParentPosMove(false, 0);
    line.field->setTextFieldAboveKeyBoard(true, false, 0, "Enter", "Cancel");
    line.field->setTitle("hi");

    tapAndSettle(line.label);
    // The 100 is the label's limit, not the field's 40.
    EXPECT_EQ(bar, "hi 100 Enter Cancel");
    EXPECT_NEAR(height, kKeyboardHeight, 0.1);
    EXPECT_TRUE(popupIsAt(kMiddle));
    tapAndSettle(kBesideEverything);
    EXPECT_EQ(height, 0);
    EXPECT_TRUE(popupIsAt(kMiddle));

    // With the Java side's height only, the first opening does no more than ask for it.
    line.field->setKeyboardHeight(0);
    line.field->setJavaSideHeightOnly(true);
    tapAndSettle(line.label);
    EXPECT_EQ(height, 0);
    // The height asked for has arrived in the shared object by now, though this opening reported
    // none of it.
    EXPECT_EQ(cGlobal::sharedClass()->getKeyboardHeight(), kKeyboardHeight);
    tapAndSettle(kBesideEverything);
    javaSide().Gateway.AddKeyboardExtraEditUI.define(nullptr);
}

TEST_F(ChatInputTest, ANodeFollowsTheEndOfTheText) {
    Node* arrow = Node::create();
    line.field->setFollowNode(arrow);
    line.field->setFontSize(10);
    const auto behind = [&] { return arrow->getPosition().x - line.label->getContentSize().width / 2; };
    line.label->setString("한글a");
    line.field->insertText("a");
    // One font size of 10 for each character of the label, Latin or Hangul: 3 x 10 here, and 2 x
    // 10 after the deletion.
    EXPECT_EQ(behind(), 30);
    line.label->setString("한글");
    line.field->deleteBackward();
    EXPECT_EQ(behind(), 20);
    line.field->setTitle("title");
    EXPECT_EQ(line.field->title(), "") << "that of a controller, not of its label";
}

TEST_F(ChatInputTest, AnEntryWithoutDimensionsIsAsLargeAsItsText) {
    EXPECT_EQ(CTextFieldTTFExt::textFieldWithPlaceHolder("Name", "font/none.ttf", 20), nullptr);
    auto* label = CTextFieldTTFExt::textFieldWithPlaceHolder("Name", "font/NanumGothic.ttf", 20);
    const float width = label->getContentSize().width;
    label->setPlaceHolder("Name Name");
    // Twice the word and a blank between, hence more than double the width.
    EXPECT_GT(label->getContentSize().width, 2 * width);
}

TEST_F(ChatInputTest, NoKeyboardIsLeftForAnEntryThatIsDisabledOrGone) {
    tapAndSettle(line.label);
    line.field->setIsEnabled(false);
    settle();
    tapAndSettle(line.label);
    EXPECT_FALSE(keyboardIsOpen());
    // Large enough to cover the button, which must still get its tap because the field is
    // disabled.
    line.field->setExtendArea(400);
    tapAndSettle("<btn>send");
    EXPECT_EQ(commands, Texts{"<btn>send"}) << "it takes no taps from a button in its area";

    tapAndSettle(to.label);
    // The first input destroys the popup and both entries in the middle of typing. The rest of the
    // keys must find no entry, and the detachment must still be reported.
    to.label->setOnInputCallback([this] { popup->CloseForce(); });
    stage.type("ab\n");
    EXPECT_FALSE(keyboardIsOpen());
    EXPECT_EQ(attachments, 0);
}

} // namespace
