/*
 * Drives drop-down lists on a popup with taps, drags and the wheel, and a scroll layer that grows
 * with its items. The fixture fills three lists and routes the popup's commands to them: a tap on
 * a button sends a command, the list that recognises it toggles, and a tap on an item selects it,
 * closes the list and updates the label. Callbacks count the changes of two of the lists. The last
 * test works without the fixture's lists and checks how a layer's size, body and marker follow its
 * content.
 */
#include "WidgetTest.h"
#include "mirel2d/input/Wheel.h"
#include "mirel2d/scene/LayerColor.h"
#include "tests/support/LogCapture.h"
#include "ui/layer/ResizeScrollLayer.h"
#include "ui/popup/CCZ4PopupEx.h"
#include "ui/popup/PlayPopupListUIEx.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <optional>

using namespace mirel2d;

namespace {

/// A popup with a list of each kind; the one for the handicap is too long for the screen.
class DropDownTest : public WidgetTest {
protected:
    DropDownTest() {
        popup = stage.show(CCZ4PopupEx::simplePopup(kFile, "settings", true, {}));
        fill(colour, "colour", {"Black", "White", "By lot"});
        fill(handicap, "handicap",
             {"None", "2 stones", "3 stones", "4 stones", "5 stones", "6 stones", "7 stones", "8 stones",
              "9 stones", "13 stones", "17 stones", "25 stones"});
        komi.emplace(popup, "<layer>open_komi", "<scene>komi", "<btn>komi", "<text>komi");
        komi->LockUpdateItem();
        for (const char* text : {"0.5", "6.5", "7.5"})
            komi->AddItem(text);
        komi->UnlockUpdateItem();

        // One handler serves all the lists: each is asked whether the command belongs to its own
        // button, and only one that says so toggles.
        popup->setCommandTarget([this](Node*, const char* command) {
            for (PopupListUI* list : std::initializer_list<PopupListUI*>{&colour, &handicap, &*komi}) {
                if (list->CheckListBtn(command))
                    list->ToggleListScroll();
            }
        });
        stage.runFor(1);
    }

    void fill(PopupListUI& list, const std::string& name, std::initializer_list<const char*> texts) {
        // The four control names come from one word: "colour" gives "<layer>open_colour",
        // "<scene>colour", "<btn>colour" and "<text>colour", so the popup's scene must use the
        // same endings.
        list.Initialize(popup, kFile, "choices", "<layer>open_" + name, "<scene>" + name, "<btn>" + name,
                        "<text>" + name, 10);
        list.LockUpdateItem();
        for (const char* text : texts)
            list.AddItem(kFile, "choice", text);
        list.UnlockUpdateItem();
        // Only the lists filled here report to `changes`; komi does not.
        list.SetChangeCallback([this] { ++changes; });
    }
    // Asks for the place anew at each call, because scrolling moves the items. The index must be
    // that of an existing item.
    static Vec2 item(const PopupListUI& list, int index) {
        CCZ4ScrollLayer* body = list.getListLayer()->getBody();
        return body->itemContentWorldRect(body->getItemByIndex(index)).center();
    }
    static bool isOpen(const PopupListUI& list) { return list.getListLayer()->isVisible(); }
    std::string shown(const char* label) const { return popup->getControlAs<CCZ4Font>(label)->getText(); }

    CCZ4PopupEx* popup = nullptr;
    PopupListUI colour;
    PopupListUI handicap;
    // Optional because its constructor takes the popup, which exists only after the fixture has
    // shown it.
    std::optional<PlayPopupListUIEx> komi;
    int changes = 0;
};

TEST_F(DropDownTest, ATapChoosesAndOnlyAChangeIsReported) {
    EXPECT_EQ(colour.getSelectedIndex(), PopupListUI::kNothingChosen);
    EXPECT_EQ(shown("<text>colour"), "");
    // The second row taps "Black" again: the list closes as usual, but the count stays at 1.
    for (const auto& [index, text, changed] : {std::tuple{0, "Black", 1}, {0, "Black", 1}, {2, "By lot", 2}}) {
        stage.tap("<btn>colour");
        ASSERT_TRUE(isOpen(colour));
        EXPECT_FALSE(Stage::find("<scene>colour"));
        stage.tap(item(colour, index));
        EXPECT_FALSE(isOpen(colour));
        EXPECT_TRUE(Stage::find("<scene>colour"));
        EXPECT_EQ(shown("<text>colour"), text);
        EXPECT_EQ(changes, changed);
        EXPECT_FALSE(isOpen(handicap) || isOpen(*komi)) << "the buttons under the list get nothing";
        stage.runFor(0.5);
    }

    // Item 2 was chosen last; emptying the list sets the index to 0.
    colour.RemoveAllItem();
    EXPECT_EQ(colour.getSelectedIndex(), 0);
}

TEST_F(DropDownTest, TheRecordIsReadAndWrittenOnlyOnRequest) {
    // Unlike the other two lists, this one starts with item 0 chosen.
    EXPECT_EQ(komi->getSelectedIndex(), 0);
    std::uint8_t record = 1;
    // The list keeps a pointer to the byte. UpdateData(false) reads it into the list, so 1 selects
    // "6.5"; UpdateData(true) writes the choice back.
    komi->SetBoundByte(&record);
    komi->UpdateData(false);
    EXPECT_EQ(shown("<text>komi"), "6.5");
    // Fixed choices and a disabled list give the saved pictures a known state.
    colour.OnSelectItem(0);
    handicap.OnSelectItem(0);
    handicap.setEnable(false);
    stage.picture().save("widgets_drop_down_closed");

    stage.tap("<btn>komi");
    stage.runFor(0.5);
    // The finger stays down while the picture is saved, so the item is shown pressed; the choice
    // is made on release.
    stage.press(item(*komi, 2));
    stage.runFor(0.2);
    stage.picture().save("widgets_drop_down_open");
    stage.release();
    EXPECT_EQ(record, 1);
    komi->UpdateData(true);
    EXPECT_EQ(record, 2);

    // 200 lies far beyond the three items; the text shown is that of item 2, the one chosen just
    // before.
    record = 200;
    komi->UpdateData(false);
    EXPECT_EQ(shown("<text>komi"), "7.5");
}

TEST_F(DropDownTest, TheLastItemOfALongListCanBeReached) {
    colour.OnSelectItem(1);
    handicap.OnSelectItem(0);
    stage.tap("<btn>handicap");
    stage.runFor(0.5);
    CCZ4ScrollLayer* list = handicap.getListLayer()->getBody();
    // Eight of the twelve items fit, so item 7 must end exactly on the window's lower edge.
    EXPECT_EQ(list->getWorldClippingRect().minY(), list->itemContentWorldRect(list->getItemByIndex(7)).minY())
        << "no item is cut";
    // Only four items lie below the window, but the finger travels five rows, so the list has to
    // settle back to its end.
    stage.drag(item(handicap, 6), item(handicap, 1), 0.1);
    stage.runFor(2);
    const Picture picture = stage.picture().save("widgets_drop_down_long");
    const Rect frame = list->getWorldClippingRect();
    // Compares two points at the same distance from the left and right edges near the bottom; a
    // scroll bar reaching into the right corner would make them differ.
    EXPECT_EQ(picture.at({frame.maxX() - 4, frame.minY() + 1}), picture.at({frame.minX() + 4, frame.minY() + 1}))
        << "the bar sticks out of the round corner";
    ASSERT_TRUE(isOpen(handicap));
    EXPECT_GT(item(handicap, 11).y, 23);
    EXPECT_NEAR(list->getScrollPos(), 1, 0.001) << "no blank below it";

    list->setScrollPos(0);
    Wheel{item(handicap, 0), 1000}.dispatch();
    // The item's place is worked out after the wheel has turned; before that it lay below the
    // window.
    stage.tap(item(handicap, 11));
    EXPECT_EQ(shown("<text>handicap"), "25 stones");
}

TEST_F(DropDownTest, AListWithoutItsArtDoesNoHarm) {
    LogCapture log;
    PopupListUI list;
    list.Initialize(popup, kFile, "nothing", "<layer>none", "<scene>none", "<btn>none", "<text>none", 0);
    EXPECT_EQ(log.count("NotFound <text>none Font"), 1);
    EXPECT_FALSE(list.AddItem(kFile, "choice", "Black"));
    list.UnlockUpdateItem();
    list.ToggleListScroll();
    list.setEnable(false);
    // The index is stored even though the list is empty, and writing data without a bound byte
    // does nothing.
    list.OnSelectItem(3);
    list.UpdateData(true);
    EXPECT_EQ(list.getSelectedIndex(), 3);
}

using ResizeScrollLayerTest = WidgetTest;

TEST_F(ResizeScrollLayerTest, ItGrowsDownwardsWithItsItemsUpToItsLargestHeight) {
    auto* layer = stage.show(ResizeScrollLayer::simpleUI(kFile, "footed"));
    layer->setPosition(100, 600);
    layer->setMaxLayerSize({0, 400});
    // The body is 50 high in a layer of 80. Content of 150 needs 100 more, content of 2000 is held
    // at 400 - 80 = 320, and content of 20 fits already. Going from 320 to 0 also shows that the
    // layer shrinks again.
    for (const auto& [content, growth] : {std::pair{150.f, 100.f}, {2000.f, 320.f}, {20.f, 0.f}}) {
        layer->RemoveAllItem();
        Node* item = LayerColor::create({0, 0, 0, 0}, 200, content);
        layer->addItem(item);
        layer->resizeWithScroll();
        EXPECT_EQ(layer->getUIRect().size, (Size{200, 80 + growth}));
        // The top edge stays at 680 while the bottom moves down: with a growth of 100 the layer
        // spans 500 to 680, and the body 530 to 680, always 30 above the layer's bottom.
        EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(100, 600 - growth, 200, 80 + growth));
        EXPECT_EQ(layer->getBody()->getWorldClippingRect(), Rect(100, 630 - growth, 200, 50 + growth));
        EXPECT_EQ(Stage::boundsOf(item).maxY(), 680);
        EXPECT_EQ(layer->getControl("<scene>mark")->getPositionY(), 20 - growth / 2);
    }

    // A scene without a scroll body takes no items and keeps its size.
    auto* bodiless = ResizeScrollLayer::simpleUI(kFile, "framed");
    EXPECT_EQ(bodiless->addItem(Node::create()), -1);
    bodiless->resizeLayer({300, 300});
    EXPECT_EQ(bodiless->getUIRect().size, (Size{100, 60}));
}

} // namespace
