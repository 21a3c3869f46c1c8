/*
 * Tests scroll lists for layout, scrolling and touch, each GridTest case in both directions. The
 * fixture builds a list of equal tiles and measures along the scroll axis, so one set of numbers
 * serves both: contentLength() gives the extent, scrolled() how far the first item has left its
 * place, and pulled() turns a distance into a finger position. The GameListTest cases use lists
 * from scene files or nested lists, where the direction is fixed.
 */
#include "WidgetTest.h"
#include "mirel2d/scene/LayerColor.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "z4render/popup/CCZ4Popup.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <random>

using namespace mirel2d;

namespace {

// The window spans 40 to 440 across and 200 to 600 upwards, with its middle at (240, 400). It
// shows eight tiles of 50 vertically or four of 100 horizontally.
constexpr Rect kWindow{40, 200, 400, 400};
constexpr Size kTile{100, 50};

Node* tile() {
    return LayerColor::create(kRed, kTile.width, kTile.height);
}

/// Each test runs on a vertical list and on a horizontal one.
class GridTest : public WidgetTest, public testing::WithParamInterface<eScrollLayerType> {
protected:
    void show(int perLine, int count) {
        list = CCZ4ScrollLayerEx::createScrollLayer(GetParam(), kWindow, nullptr, perLine, 0);
        for (int added = 0; added < count; ++added)
            list->addItem(tile());
        stage.show(list);
    }
    float contentLength() const { return axis.of(list->getContainer()->getContentSize()); }
    /// How far the content has left its start.
    float scrolled() const {
        // Measured on the first item's place on screen, so the list must not be empty. Positive
        // means onwards: upwards past the top edge, or leftwards past the left one. Negative means
        // a gap before the first item.
        const Rect first = Stage::boundsOf(list->getItemByIndex(0));
        return axis.isVertical() ? first.maxY() - kWindow.maxY() : kWindow.minX() - first.minX();
    }
    /// Where a finger from the window's middle has to go to scroll that far.
    Vec2 pulled(float distance) const { return kWindow.center() - axis.onwards(distance); }

    const CCZ4ScrollAxis axis{GetParam()};
    CCZ4ScrollLayerEx* list = nullptr;
};

INSTANTIATE_TEST_SUITE_P(, GridTest, testing::Values(eScrollLayerType::Vertical, eScrollLayerType::Horizontal));

TEST_P(GridTest, ItemsKeepTheirOrderAndPlacesThroughAnyChanges) {
    constexpr int kPerLine = 3;
    show(kPerLine, 0);
    std::vector<Node*> items;
    // A fixed seed repeats the same 120 changes on every run, so a failure can be reproduced.
    std::mt19937 random(7);
    for (int change = 0; change < 120; ++change) {
        // The index may equal the size, which is valid only for inserting at the end. Elsewhere
        // two changes in five remove an item, so the list tends to grow.
        const int index = static_cast<int>(random() % (items.size() + 1));
        if (index < std::ssize(items) && random() % 5 < 2) {
            ASSERT_TRUE(list->removeItemByIndex(index));
            items.erase(items.begin() + index);
        } else {
            // The vector takes the new tile first and hands the same node to the list, which keeps
            // the two orders comparable.
            ASSERT_TRUE(list->insertItem(index, *items.insert(items.begin() + index, tile())));
        }

        // Rounds up to whole lines: 7 items at 3 per line give (7 + 2) / 3 = 3.
        const int lines = (static_cast<int>(items.size()) + kPerLine - 1) / kPerLine;
        ASSERT_EQ(contentLength(), lines * axis.of(kTile));
        for (int at = 0; at < std::ssize(items); ++at) {
            const int line = at / kPerLine, slot = at % kPerLine;
            const Vec2 place = axis.isVertical() ? Vec2{slot * 100.f, (lines - 1 - line) * 50.f}
                                                 : Vec2{line * 100.f, (kPerLine - 1 - slot) * 50.f};
            ASSERT_EQ(list->getItemByIndex(at), items[at]);
            ASSERT_EQ(items[at]->getPosition(), place) << "item " << at << " after change " << change;
        }
        if (!items.empty()) {
            ASSERT_EQ(scrolled(), 0);
        }
    }

    const int count = list->getItemCount();
    // Inserting is allowed up to `count` itself, removing only below it. A tile that is already in
    // the list is refused too.
    EXPECT_FALSE(list->insertItem(count + 1, tile()) || list->insertItem(-1, tile()) ||
                 list->insertItem(0, nullptr));
    EXPECT_FALSE(list->removeItemByIndex(count) || list->removeItemByIndex(-1));
    EXPECT_EQ(list->addItem(items[0]), -1);
    EXPECT_EQ(list->getItemCount(), count);
}

TEST_P(GridTest, AListAtItsEndStaysThereWhenAnItemGoes) {
    show(1, 20);
    list->setScrollPos(1);
    // The content becomes one tile shorter, so the old offset would lie beyond the new end; the
    // list has to move back by a tile.
    list->removeItemByIndex(19);
    stage.runFor(0.5);
    EXPECT_NEAR(list->getScrollPos(), 1, 1e-4);
}

TEST_P(GridTest, ItemsOfOtherSizesArePackedAgain) {
    show(1, 10);
    const float side = axis.of(kTile);
    // The given bound counts instead of the tile's own size, so a vertical list measures 10 * 50 +
    // 300 = 800.
    EXPECT_EQ(list->addItemSizeBound(tile(), {300, 300}), 10);
    EXPECT_EQ(contentLength(), 10 * side + 300);

    list->getItemByIndex(0)->setContentSize({170, 170});
    // Packing again measures the items themselves: 170 for the first and one tile for each of the
    // others. The bound of 300 given above no longer counts.
    list->updateItemPosition();
    EXPECT_EQ(contentLength(), 10 * side + 170);
    EXPECT_EQ(scrolled(), 0);
    const Rect second = Stage::boundsOf(list->getItemByIndex(1));
    EXPECT_EQ(axis.isVertical() ? kWindow.maxY() - second.maxY() : second.minX() - kWindow.minX(), 170);
}

TEST_P(GridTest, ADragStartsWithoutAJumpAndIsDampedBeyondTheEnd) {
    show(1, 30);
    stage.press(pulled(0));
    // A drag begins somewhere between 19 and 25. The content starts from the point where the drag
    // begins, so the distance covered before it is not made up: at 65 it has moved 65 - 25 = 40.
    stage.moveTo(pulled(19));
    EXPECT_FALSE(list->getIsDragging());
    stage.moveTo(pulled(25));
    EXPECT_TRUE(list->getIsDragging());
    EXPECT_NEAR(scrolled(), 0, 0.01);
    stage.moveTo(pulled(65));
    EXPECT_NEAR(scrolled(), 40, 0.01);

    stage.moveTo(pulled(-35));
    // The finger went back by 100, and the content follows in full from 40 to -60, since this step
    // began inside the content.
    EXPECT_NEAR(scrolled(), -60, 0.01);
    stage.moveTo(pulled(-55));
    // Already beyond the end, a step of 20 moves the content by only 6.
    EXPECT_NEAR(scrolled(), -66, 0.01);
    stage.release();
    stage.runFor(0.3);
    EXPECT_NEAR(scrolled(), 0, 0.01);
}

TEST_P(GridTest, AGlideTakesAsLongAsItsWayAsks) {
    show(1, 40);
    // The time depends on the way, not on the 5 passed to MoveAction: the glide must still run
    // 0.05 seconds before the expected time and be over 0.05 after it.
    for (const auto& [way, seconds] : {std::pair{50.f, 0.3}, {300.f, 0.9}, {1000.f, 2.0}}) {
        list->setScrollPos(0);
        list->MoveAction(5, list->getContainer()->getPosition() - axis.onwards(way));
        stage.runFor(seconds - 0.05);
        EXPECT_EQ(list->getContainer()->getNumberOfRunningActions(), 1) << way;
        stage.runFor(0.1);
        EXPECT_EQ(list->getContainer()->getNumberOfRunningActions(), 0) << way;
        EXPECT_NEAR(scrolled(), way, 0.1);
    }

    list->setScrollPos(-0.1f);
    // The target lies another 30 beyond the start, yet the glide ends at 0.
    list->MoveAction(0, list->getContainer()->getPosition() + axis.onwards(30));
    stage.runFor(0.25);
    EXPECT_NEAR(scrolled(), 0, 1) << "from beyond an end it goes back, not further out";
}

TEST_P(GridTest, ATouchStopsAScrollingButNotANonStopOne) {
    show(1, 40);
    for (const bool nonStop : {false, true}) {
        list->setScrollPos(0);
        nonStop ? list->NoneStopActionPlayScrolling(1, 1) : list->playScrolling(1, 1);
        stage.step(6);
        stage.tap(kWindow.center());
        stage.runFor(1.2);
        // The tap comes partway: an ordinary scrolling stops near the middle, with a wide
        // tolerance for the moment of the touch, while the other kind runs on to the end.
        EXPECT_NEAR(list->getScrollPos(), nonStop ? 1 : 0.5, nonStop ? 1e-4 : 0.2);
    }
}

TEST_P(GridTest, AGridInALargerWindowKeepsItsContent) {
    show(3, 60);
    const float length = contentLength();
    // The origin is an offset and the size is absolute: (40, 200) moved by (0, -100) gives (40,
    // 100).
    list->resizeScroll({0, -100, 400, 500});
    EXPECT_EQ(list->getClippingRect(), Rect(40, 100, 400, 500));
    EXPECT_EQ(contentLength(), length);
    EXPECT_EQ(scrolled(), 0);
    list->setScrollPos(1);
    // The last tile must still be shown at the end, though the window has changed since the items
    // were laid out.
    EXPECT_TRUE(list->getItemByIndex(59)->isVisible());
}

using GameListTest = WidgetTest;

TEST_F(GameListTest, AControlsTextsGiveDirectionAndGrid) {
    auto* screen = CCZ4UILayerEx::simpleUI(kFile, "directions");
    // Four tiles are added to each. A width of 200 means two tiles per line in the row, a height
    // of 200 one per line in the columns; the extent across the scroll axis stays 0. The control
    // "other" comes out like the column.
    const std::tuple<const char*, eScrollLayerType, Size> cases[] = {
        {"<scroll>row", eScrollLayerType::Horizontal, {200, 0}},
        {"<scroll>column", eScrollLayerType::Vertical, {0, 200}},
        {"<scroll>other", eScrollLayerType::Vertical, {0, 200}},
    };
    for (const auto& [name, type, content] : cases) {
        CCZ4ScrollLayerEx* list = screen->getControlAsCCZ4ScrollLayerEx(name);
        ASSERT_TRUE(list) << name;
        for (int added = 0; added < 4; ++added)
            list->addItem(tile());
        EXPECT_EQ(list->getScrollType(), type) << name;
        EXPECT_EQ(list->getContainer()->getContentSize(), content) << name;
    }
}

TEST_F(GameListTest, SpritesAreMeasuredByTheirBoundOrTheirArt) {
    auto* list =
        stage.show(CCZ4ScrollLayerEx::createScrollLayer(eScrollLayerType::Vertical, kWindow, nullptr, 1, 0));
    Node* framed = CCZ4Sprite::spriteMultiSceneWithFile(kFile, "framed");
    list->addItem(framed);
    // The sprite's bound is 100 by 60, so at the top of the window it starts at 600 - 60 = 540.
    // The next sprite is measured at 40 by 40 without being in the list.
    EXPECT_EQ(list->itemContentWorldRect(framed), Rect(40, 540, 100, 60));
    EXPECT_EQ(list->itemContentSize(CCZ4Sprite::spriteSceneWithFile(kFile, "red")), (Size{40, 40}));
}

TEST_F(GameListTest, ADragOfTheOuterListTakesTheTouchFromAnInnerOne) {
    auto* outer = CCZ4ScrollLayerEx::createScrollLayer(eScrollLayerType::Vertical, kWindow, nullptr, 1, 0);
    auto* inner =
        CCZ4ScrollLayerEx::createScrollLayer(eScrollLayerType::Horizontal, {0, 0, 400, 600}, nullptr, 1, 0);
    outer->addItem(inner);
    stage.show(outer);
    stage.press({240, 400});
    // The first move is vertical and long enough to start a drag, so the outer list owns the
    // touch. The sideways move of 100 would otherwise drag the inner one.
    stage.moveTo({240, 430});
    stage.moveTo({140, 430});
    EXPECT_TRUE(outer->getIsDragging());
    EXPECT_FALSE(inner->getIsDragging());
}

TEST_F(GameListTest, AGridOfButtonsIsTappedDraggedAndShieldedByAPopup) {
    auto* screen = stage.show(CCZ4UILayerEx::simpleUI(kFile, "friends"));
    CCZ4ScrollLayerEx* grid = screen->getControlAsCCZ4ScrollLayerEx("<scroll>grid");
    const char* names[] = {"haejin", "jialing", "dolsori", "haneul", "baram",
                           "yun7",   "mirae",   "okdol",   "kumo",   "hwan"};
    std::vector<int> opened;
    for (int index = 0; index < 29; ++index) {
        auto* cell = CCZ4UILayerEx::simpleUI(kFile, "friend");
        cell->getControlAs<CCZ4Font>("<text>name")->setText(names[index % std::size(names)]);
        // Four cells share each rank, from "9 dan" down to "2 dan" for the last one, index 28.
        cell->getControlAs<CCZ4Font>("<text>rank")->setText(std::to_string(9 - index / 4) + " dan");
        cell->getControl("<scene>white")->setVisible(index % 2 == 1);
        cell->getControl("<scene>black")->setVisible(index % 2 == 0);
        // The index is captured by value so that each cell reports its own number; the vector is
        // shared by reference.
        cell->setCommandTarget([&opened, index](Node*, const char*) { opened.push_back(index); });
        grid->addItem(cell);
    }
    stage.tap({240, 580});
    stage.tap({240, 88}); // A cell reaches down here, but the window does not.
    stage.runFor(0.5);
    stage.picture().save("widgets_grid");

    // A quick pull upwards sends the grid to its end. The check of `opened` then shows that
    // neither the drag nor the tap below the window counted as a tap on a cell.
    stage.drag({240, 300}, {240, 700}, 0.1);
    stage.runFor(2.5);
    EXPECT_NEAR(grid->getScrollPos(), 1, 1e-3);
    EXPECT_EQ(opened, std::vector{4});
    stage.picture().save("widgets_grid_end");

    stage.add(CCZ4Popup::simplePopup(kFile, "settings", true, {}));
    stage.runFor(1);
    // Pulling downwards would scroll the grid back from its end if the popup let the touch
    // through.
    stage.drag({240, 590}, {240, 300});
    EXPECT_NEAR(grid->getScrollPos(), 1, 1e-3);
}

} // namespace
