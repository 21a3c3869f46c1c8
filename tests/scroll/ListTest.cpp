/*
 * Checks how a scrolling list places, shows and moves its items, with the same figures for a
 * column and a row. This works because helpers such as placeOf, scrolled and furtherBy measure
 * along the direction of scrolling, so only calls that take raw coordinates or signs ask
 * vertical(). An item is 100 long unless a test says otherwise and the window is 400 long, so 20
 * items can scroll by 2000 - 400 = 1600. Movement happens only while the stage runs, which is why
 * many checks follow a runFor.
 */
#include "TextFormat.h"
#include "mirel2d/scene/Scene.h"
#include "tests/scroll/ScrollTest.h"
#include "z4render/scroll/CCScrollMoveTo.h"
#include "z4render/scroll/CCZ4ScrollBar.h"

#include <numeric>

using namespace mirel2d;

INSTANTIATE_TEST_SUITE_P(Lists, ScrollTest,
                         testing::Values(eScrollLayerType::Vertical, eScrollLayerType::Horizontal),
                         [](const auto& info) { return info.index == 0 ? "Column" : "Row"; });

TEST_P(ScrollTest, ItemsCloseRanksThroughEveryChange) {
    show(3, 8);
    // Writes each item as its tag and place, in index order, so one string shows order, tags and
    // gaps together.
    const auto layout = [&] {
        std::string text;
        for (int index = 0; index < list->getItemCount(); ++index) {
            const int tag = list->getItemByIndex(index)->getTag();
            text += formatText("%d@%g ", tag, placeOf(tag));
        }
        return text;
    };
    EXPECT_EQ(layout(), "0@8 1@108 2@208 ");
    // The new item is 30 long, so item 1 moves from 108 to 138 and item 2 from 208 to 238. The tag
    // given here replaces the square's own tag 0.
    EXPECT_TRUE(list->insertItemWithTag(1, square(0, 30), 7));
    // An index equal to the number of items, 4 here, is still valid and appends.
    EXPECT_TRUE(list->insertItem(4, square(9)));
    EXPECT_EQ(layout(), "0@8 7@108 1@138 2@238 9@338 ");
    EXPECT_FALSE(list->getIsScrollLock());

    EXPECT_TRUE(list->removeItemByTag(7));
    EXPECT_TRUE(list->removeItemByIndex(0));
    // Unlike inserting, removing leaves the list locked against scrolling at first, and the new
    // places are read only after the stage has run for 0.2 s.
    EXPECT_TRUE(list->getIsScrollLock());
    list->SortItem([](Node* a, Node* b) { return a->getTag() > b->getTag(); });
    EXPECT_EQ(list->addItemWithTag(square(0), 4), 3);
    stage.runFor(0.2);
    EXPECT_EQ(layout(), "9@8 2@108 1@208 4@308 ");

    // All of these must be refused without moving anything: a null item, one already in the list,
    // and an index or tag out of reach. With four items, 4 would still do for inserting but not
    // for removing, and 5 for neither.
    EXPECT_EQ(list->addItem(nullptr), -1);
    EXPECT_EQ(list->addItem(list->getItemByIndex(0)), -1);
    EXPECT_FALSE(list->insertItem(-1, square(5)));
    EXPECT_FALSE(list->insertItem(5, square(5)));
    EXPECT_FALSE(list->removeItemByIndex(4));
    EXPECT_FALSE(list->removeItemByTag(77));
    EXPECT_FALSE(list->initScrollLayer(GetParam(), kWindow, nullptr, 0));
    EXPECT_EQ(layout(), "9@8 2@108 1@208 4@308 ");

    list->removeAllItems();
    list->addItem(square(3));
    // The leading margin of 8 outlives the removal of all items.
    EXPECT_EQ(layout(), "3@8 ");
}

TEST_P(ScrollTest, OnlyItemsInTheWindowAreVisible) {
    show(20);
    // The window now covers 250 to 650, which touches items 2 to 6, hence five visible ones. The
    // sign differs because a column's content moves up and a row's moves left.
    list->moveScrollContainerPos(vertical() ? 250 : -250);
    EXPECT_EQ(list->getIndexOfFirstVisibleItem(), 2);
    EXPECT_EQ(Stage::findAll<LayerColor>().size(), 5u);
    // The container is moved directly here, to 350, and endVisibleCheck is then called to bring
    // the visible items up to date.
    list->getContainer()->setPosition(furtherBy(100));
    list->endVisibleCheck();
    EXPECT_EQ(list->getIndexOfFirstVisibleItem(), 3);
    list->setPassItemVisible(true);
    list->setScrollPos(1);
    EXPECT_EQ(Stage::findAll<LayerColor>().size(), 20u);
    list->setPassItemVisible(false);

    // While updates are locked, item 0 stays visible although it is far outside the window;
    // unlocking makes up for the check and hides it.
    list->lockUpdateItem();
    list->addItem(square(20));
    EXPECT_TRUE(list->getItemByTag(0)->isVisible());
    list->unlockUpdateItem();
    EXPECT_FALSE(list->getItemByTag(0)->isVisible());
}

class LongList : public ScrollTest {
protected:
    // Rows asked of the factory since the last reset, including those for which it returned null.
    int made = 0;
};
INSTANTIATE_TEST_SUITE_P(Column, LongList, testing::Values(eScrollLayerType::Vertical));

TEST_P(LongList, OnlyRowsInSightExistAndWhatIsReadStaysInPlace) {
    const auto fill = [&](std::vector<std::int64_t> keys, bool refreshes = true) {
        // Both functions hold their own copy of the keys, because the list goes on calling them
        // after fill has returned.
        CCZ4ScrollLayer::Rows rows{keys, [this, keys](int index) {
                                       ++made;
                                       return keys[index] < 0 ? nullptr : square(static_cast<int>(keys[index]));
                                   }};
        // The refresh function only checks that a reused row is handed over with the index that
        // now belongs to its key.
        if (refreshes)
            rows.refresh = [keys](Node* row, int index) { EXPECT_EQ(row->getTag(), keys[index]); };
        list->setRows(std::move(rows));
        stage.step();
    };
    show(0);
    std::vector<std::int64_t> keys(10'000);
    std::iota(keys.begin(), keys.end(), 1);
    fill(keys);
    EXPECT_EQ(placeOf(1), 0);
    EXPECT_LT(list->getItemCount(), 10);

    list->setScrollPos(0.5f);
    // The first row in sight serves as the fixed point. Two rows are then added before it and the
    // one after it is removed, and it must not move on screen.
    const int read = list->getItemByIndex(list->getIndexOfFirstVisibleItem())->getTag();
    const float place = placeOf(read);
    keys.insert(keys.begin(), {20'001, 20'002});
    std::erase(keys, read + 1);
    made = 0;
    fill(keys);
    EXPECT_EQ(placeOf(read), place);
    // Rows whose keys are still in sight are reused, so at most two have to be made.
    EXPECT_LE(made, 2);
    // With no refresh function, the rows in sight are made afresh. The counter is not reset, but
    // at most two of its count can come from the previous fill.
    fill(keys, false);
    EXPECT_EQ(placeOf(read), place);
    EXPECT_GT(made, 3);

    list->setScrollPos(1);
    EXPECT_EQ(placeOf(10'000), kWindow.size.height - 100);
    list->setScrollPos(0.5f);
    list->scrollTo(0, 1);
    stage.runFor(0.5, 0.1);
    // The list loses 1,000 rows halfway through a one-second scroll to the start, and must still
    // stop exactly at its first row.
    keys.resize(9'000);
    fill(keys);
    stage.runFor(2, 0.1);
    EXPECT_EQ(placeOf(keys.front()), 0) << "it has come to rest beyond its end";

    // While rows come from a factory, items cannot be added, inserted or removed by hand;
    // removeAllItems below ends that state.
    EXPECT_FALSE(list->removeItemByIndex(0));
    EXPECT_FALSE(list->insertItem(0, square(0)));
    EXPECT_EQ(list->addItem(square(0)), -1);
    // A row that could not be made and a repeated key each keep their place: 8 is the fourth row,
    // so it stands at 3 x 100 = 300.
    fill({-1, 7, 7, 8});
    EXPECT_EQ(placeOf(8), 300) << "other rows are shown from the first";
    list->removeAllItems();
    list->addItem(square(3));
    EXPECT_EQ(placeOf(3), 0);
}

TEST_P(ScrollTest, AListFilledAtScaleZeroShowsItsItemsLater) {
    show(0);
    // At scale 0 everything in the scene shrinks to a point while the list is filled. The item
    // must still appear once the scale is back, without another call to the list.
    stage.scene()->setScale(0);
    list->addItem(square(0));
    stage.step();
    stage.scene()->setScale(1);
    EXPECT_PRED3(isNear, stage.picture().at(at(50)), kRed, 0);
}

TEST_P(ScrollTest, ScrollsToPositionsAndItems) {
    show(20);
    // Each step starts where the one before ended. The second argument of scrollToItem picks the
    // spot in the window: for item 10, 0 gives 1000, 1 gives 1000 + 100 - 400 = 700 and 0.5 gives
    // 850. From there item 9 is wholly in view, so ensuring it moves nothing, while item 8 needs
    // 800. Index 20 does not exist and is ignored. Removing the last item lowers the limit to
    // 1500, so the last two steps end at 0.2 and 0.4 of that, each replacing a scroll under way.
    const std::pair<std::function<void()>, float> steps[] = {
        {[&] { list->scrollTo(1, 0); }, 1600},
        {[&] { list->scrollToItemByIndex(10, 0, 0); }, 1000},
        {[&] { list->scrollToItemByTag(10, 1, 0); }, 700},
        {[&] { list->scrollToItemByTag(10, 0.5f, 0.3f); }, 850},
        {[&] { list->ensureVisibleItemByIndex(9, 0); }, 850},
        {[&] { list->ensureVisibleItemByIndex(8, 0); }, 800},
        {[&] { list->ensureVisibleItemByTag(15, 0); }, 1200},
        {[&] { list->scrollToItemByIndex(20, 0, 0); }, 1200},
        {[&] { list->scrollToItemByIndexAndEnsureRange(19, 0); }, 1600},
        {[&] { list->removeItemByIndex(19); }, 1500},
        {[&] { list->moveScrollContainerPos(vertical() ? -9999 : 9999); }, 0},
        {[&] { list->runAction(CCScrollMoveTo::actionWithDuration(0.3f, furtherBy(70))); }, 70},
        {[&] { list->scrollTo(1, 0.3f), list->scrollTo(0.2f, 0.1f); }, 300},
        {[&] { list->scrollTo(1, 0.3f), list->scrollTo(0.4f, 0); }, 600},
    };
    for (const auto& step : steps) {
        step.first();
        // Longer than the longest duration used, 0.3 s, so each movement has ended.
        stage.runFor(0.4);
        EXPECT_NEAR(scrolled(), step.second, 0.01) << "step " << &step - steps;
    }
    EXPECT_NEAR(list->getScrollPos(), 0.4, 1e-5);
}

TEST_P(ScrollTest, ASmallerWindowKeepsTheContentAtTheChosenEdge) {
    using enum eScrollLayerScrollPos;
    // It loses 30 at the top or left and 70 at the other edge.
    const Rect smaller = vertical() ? Rect(40, 270, 400, 300) : Rect(70, 200, 300, 400);
    // The figures are still measured from the old window's edge. Keeping the near edge gives 800 -
    // 30 = 770 and keeping the far edge 800 + 70 = 870. At the start it is 0 - 30, and at the end
    // 2000 - 300 - 30 = 1670.
    for (const auto& [mode, expected] :
         {std::pair(Start, -30), {TopOrLeft, 770}, {BottomOrRight, 870}, {End, 1670}}) {
        show(20);
        list->setScrollPos(0.5f);
        list->updateClippingRectEx(smaller, mode);
        EXPECT_NEAR(scrolled(), expected, 0.01);
    }
    // Without a mode, the list goes back to its start.
    list->updateClippingRect(kWindow);
    EXPECT_EQ(scrolled(), 0);
}

TEST_P(ScrollTest, TheThumbShowsThePartInViewAndFades) {
    show(16);
    const Rect track = vertical() ? Rect(420, 200, 20, 400) : Rect(40, 200, 400, 20);
    // Transparent items leave the bar as the only thing drawn on black.
    for (Node* item : list->getContainer()->getChildren())
        item->setOpacity(0);
    // Reads one pixel in the middle of the track, which the thumb covers as long as the list is
    // scrolled halfway.
    const auto brightness = [&] {
        return stage.picture().at({vertical() ? 435.f : 240, vertical() ? 400 : 202.5f}).r;
    };

    list->setScrollPos(0.5f);
    const Rect thumb = stage.picture().region(track).boundsOfAllBut(kBlack, 20);
    const CCZ4ScrollAxis axis{GetParam()};
    EXPECT_NEAR(axis.of(thumb.size), 105, 1.5);
    EXPECT_NEAR(axis.of(thumb.center()), axis.of(kWindow.center()), 1);
    EXPECT_NEAR(brightness(), 100, 2);
    // The thumb fades evenly: half its brightness is gone after half a second, all of it after
    // one.
    stage.runFor(0.5);
    EXPECT_NEAR(brightness(), 50, 2);
    stage.runFor(0.5);
    EXPECT_EQ(brightness(), 0);

    // Turning the fade off brings a thumb that has already vanished back to full brightness.
    list->getScrollBar()->setFade(false);
    EXPECT_NEAR(brightness(), 100, 2);
    list->getScrollBar()->setThick(12);
    const Size thick = stage.picture().region(track).boundsOfAllBut(kBlack, 20).size;
    EXPECT_NEAR(vertical() ? thick.width : thick.height, 12, 1);
    list->getScrollBar()->setScrollBarType(vertical() ? eScrollLayerType::Horizontal : eScrollLayerType::Vertical);
    EXPECT_EQ(stage.picture().shareOf(kBlack), 1) << "there is no way to go across the list";
    // The direction is put back first, so that the black picture below is due to the empty list
    // alone.
    list->getScrollBar()->setScrollBarType(GetParam());
    list->removeAllItems();
    EXPECT_EQ(stage.picture().shareOf(kBlack), 1);
}

TEST_P(ScrollTest, TheMarqueePassesAgainAndAgainAndATouchHoldsIt) {
    show(10);
    list->autoScroll(2, vertical() ? 0 : 1);
    stage.runFor(1);
    EXPECT_NEAR(scrolled(), 424, 8);
    // Item 7 starts at 700, outside the first window, so visibility has to be kept up to date
    // while the marquee runs.
    EXPECT_TRUE(list->getItemByTag(7)->isVisible());

    stage.press(at(300));
    const float held = scrolled();
    // Under a marquee the finger only holds: neither its move of 200 nor a second of waiting
    // shifts the list, and the run goes on after release.
    stage.moveTo(at(100));
    stage.runFor(1);
    EXPECT_EQ(scrolled(), held);
    stage.release();
    stage.runFor(0.5);
    EXPECT_GT(scrolled(), 590);
    stage.runFor(0.15);
    // Falling from above 590 to below 60 within 0.15 s shows that the next pass has begun.
    EXPECT_LT(scrolled(), 60);

    list->setAutoScrollAdvertisement(true);
    list->autoScroll(2, vertical() ? 0 : 1);
    // In this mode the content starts one window length before its beginning, at -400, and runs to
    // its full length of 1000, so it enters from outside and leaves completely.
    EXPECT_EQ(scrolled(), -400);
    stage.runFor(1.95);
    EXPECT_NEAR(scrolled(), 1000, 3);
}

TEST_P(ScrollTest, AMarqueeAsLongAsItsWindowStandsStill) {
    // Four items fill the window exactly, which leaves no distance to run.
    show(4);
    list->autoScroll(1, vertical() ? 0 : 1);
    stage.runFor(1.5);
    EXPECT_EQ(scrolled(), 0);
}
