// Lists and clipping layers as the controls of a screen.

#include "tests/scroll/ScrollTest.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/node/CCZ4NodeTree.h"

using namespace mirel2d;

namespace {

// A screen with a list of 300 rows, each a small screen of its own with a join button. Pressing a
// button appends the row's index, counted from 0, to joined, while the label shows the number
// counted from 1.
class RoomList : public testing::Test {
protected:
    void SetUp() override {
        auto* screen = stage.show(CCZ4UILayer::simpleUI(kFile, "rooms"));
        list = screen->getControlAs<CCZ4ScrollLayer>("<scroll>rooms");
        // A fatal failure in SetUp keeps the test body from running, so no test meets a null list.
        ASSERT_TRUE(list);
        // Visibility is brought up to date once at the unlock, not after each of the 300 rows.
        list->lockUpdateItem();
        for (int room = 0; room < 300; ++room) {
            auto* row = CCZ4UILayer::simpleUI(kFile, "room");
            row->getControlAs<CCZ4Font>("<text>name")->setText("Room " + std::to_string(room + 1));
            row->setCommandTarget([this, room](Node*, const char*) { joined.push_back(room); });
            list->addItem(row);
        }
        list->unlockUpdateItem();
        stage.runFor(1.1);
    }

    CCZ4MenuItemSprite* joinButton(int room) {
        // The cast relies on SetUp, which fills the list with nothing but CCZ4UILayer rows.
        return static_cast<CCZ4UILayer*>(list->getItemByIndex(room))->getControlAs<CCZ4MenuItemSprite>("<btn>join");
    }

    Stage stage{{.launchGame = false}};
    CCZ4ScrollLayer* list = nullptr;
    std::vector<int> joined;
};

} // namespace

TEST_F(RoomList, IsPulledSpringsBackIsDraggedAndFlung) {
    const Picture atRest = stage.picture().save("list_at_rest");
    // The strips above and below the list must match the picture at rest pixel for pixel, which
    // proves that moving rows are cut off at the list's edges.
    const auto expectBarsUntouched = [&](const Picture& picture) {
        for (const Rect& bar : {Rect(0, 817, 480, 63), Rect(0, 0, 480, 95)})
            EXPECT_EQ(picture.region(bar).differenceFrom(atRest.region(bar)), 0);
    };

    // Coordinates grow upwards, so this finger moves down and pulls the list beyond its beginning,
    // where nothing more can scroll in.
    stage.press({200, 700});
    for (float y = 680; y >= 400; y -= 20)
        stage.moveTo({200, y});
    EXPECT_GT(stage.picture().save("list_pulled").differenceFrom(atRest), 0.05);
    stage.release();
    // A single step catches the list on its way back; after another 1.2 s it must look exactly as
    // it did at rest.
    stage.step();
    expectBarsUntouched(stage.picture().save("list_springing_back"));
    stage.runFor(1.2);
    EXPECT_EQ(stage.picture().differenceFrom(atRest), 0);

    stage.press({200, 300});
    stage.moveTo({200, 500});
    expectBarsUntouched(stage.picture().save("list_dragged"));
    EXPECT_EQ(list->getIndexOfFirstVisibleItem(), 2);
    stage.release();

    stage.drag({200, 150}, {200, 750}, 0.1);
    // The index is taken at the moment of release, so the rows counted below come from the fling
    // alone and not from the drag.
    const int released = list->getIndexOfFirstVisibleItem();
    stage.runFor(0.8);
    expectBarsUntouched(stage.picture().save("list_flung"));
    EXPECT_GT(list->getIndexOfFirstVisibleItem(), released + 8);
    // Of the 300 rows only the ten in the window are found, even after a fling.
    EXPECT_EQ(Stage::findAll<CCZ4UILayer>(list).size(), 10u);
}

TEST_F(RoomList, ADragFromAButtonScrollsAndDoesNotPress) {
    const Vec2 button = Stage::boundsOf(joinButton(4)).center();
    stage.press(button);
    // A shift of 15 still counts as a press, while the 25 used further down turns the touch into a
    // drag.
    stage.moveTo(button + Vec2{0, 15});
    EXPECT_TRUE(joinButton(4)->isSelected());
    stage.release();
    EXPECT_EQ(joined, std::vector{4});
    EXPECT_EQ(list->getScrollPos(), 0);

    // The button stays under the finger all the way.
    stage.runFor(1);
    stage.press(button);
    stage.moveTo(button + Vec2{0, 25});
    stage.moveTo(button + Vec2{0, 200});
    EXPECT_FALSE(joinButton(4)->isSelected());
    // The finger rests before it lifts, so the release starts no fling that would carry the button
    // on.
    stage.runFor(0.2);
    stage.release();
    EXPECT_EQ(joined, std::vector{4});
    // The button has followed the finger for the full 200, including the first stretch that was
    // needed to recognise the drag.
    EXPECT_NEAR(Stage::boundsOf(joinButton(4)).center().y, button.y + 200, 1);
}

TEST_F(RoomList, AFingerThatStopsAFlingPressesNothingUnlessTheListSeemsToRest) {
    // Pairs of seconds after the fling and presses expected from the first tap. The scrolling
    // action is still running in all three cases, but after 1.4 s the list is slow enough for a
    // tap to count.
    for (const auto& [seconds, presses] : {std::pair{0.1, 0u}, {1.3, 0u}, {1.4, 1u}}) {
        list->setScrollPos(0);
        joined.clear();
        stage.drag({200, 150}, {200, 750}, 0.1);
        stage.runFor(seconds);
        EXPECT_EQ(list->getContainer()->getNumberOfRunningActions(), 1u);
        // The fourth row after the first visible one lies well inside the window, so the clipped
        // edges play no part.
        const Stage::Spot passing(joinButton(list->getIndexOfFirstVisibleItem() + 4));
        stage.tapAtOnce(passing);
        EXPECT_EQ(joined.size(), presses) << "after " << seconds << " s";
        // The first tap has stopped the list, so the second presses the button in each case.
        stage.tapAtOnce(passing);
        EXPECT_EQ(joined.size(), presses + 1);
    }
}

TEST_F(RoomList, TheHiddenPartOfAButtonCannotBePressed) {
    // After 40 the middle of the first button lies on the list's upper edge. A tap 10 above it
    // falls on the hidden half and does nothing, while one 10 below it presses.
    list->moveScrollContainerPos(40);
    const Vec2 edge = Stage::boundsOf(joinButton(0)).center();
    stage.tap(edge + Vec2{0, 10});
    EXPECT_TRUE(joined.empty());
    stage.tap(edge - Vec2{0, 10});
    EXPECT_EQ(joined, std::vector{0});
}

TEST(ScrollControls, ScriptsChooseTheDirectionAndAClipCutsDrawingAndTouches) {
    Stage stage({.launchGame = false});
    auto* screen = stage.show(CCZ4UILayer::simpleUI(kFile, "kinds"));
    EXPECT_EQ(screen->getControlAs<CCZ4ScrollLayer>("<scroll>across")->getScrollType(),
              eScrollLayerType::Horizontal);
    // A list whose script names no direction scrolls vertically.
    EXPECT_EQ(screen->getControlAs<CCZ4ScrollLayer>("<scroll>plain")->getScrollType(), eScrollLayerType::Vertical);
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(200, 120, 100, 60));

    int presses = 0;
    screen->setCommandTarget([&](Node*, const char*) { ++presses; });
    // Touches are let through on the whole screen. The red area ends at x = 300, so the tap at 310
    // must miss the button and the one at 290 must hit it.
    ccz4RecursiveSwallowsTouches(screen, false);
    stage.tap({310, 150});
    EXPECT_EQ(presses, 0);
    stage.tap({290, 150});
    EXPECT_EQ(presses, 1);
}

TEST(ClippingLayer, NestsAndFollowsItsPositionOnlyWhenTold) {
    Stage stage({.launchGame = false});
    auto* inner = CCZ4ClippingLayer::createClippingLayer({100, 100, 200, 200}, LayerColor::create(kRed, 480, 880));
    auto* outer = CCZ4ClippingLayer::createClippingLayer({0, 0, 250, 800}, inner);
    inner->setAnchorPoint({});
    outer->setAnchorPoint({});
    inner->setPosition(10, 20);
    stage.show(outer);
    // The inner window spans 100 to 300 and the outer one ends at 250, so 150 is left of the
    // width. The inner position of (10, 20) has no effect yet.
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(100, 100, 150, 200));
    // Now the window moves with its layer, to 110 and 120. The outer edge stays at 250, so the
    // width shrinks to 140 and the height remains 200.
    inner->setIsAdjustPosition(true);
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(110, 120, 140, 200));
}
