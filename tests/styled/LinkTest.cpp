/*
 * Checks which taps open a link in a label and which pass through or scroll a list instead. The
 * fixture replaces the shared function that labels call for a tapped link by one that notes the
 * link. The tests find a link by the ink of its colour, tap, press or drag at points derived from
 * that ink, and compare what was noted. Such points hold only as long as the label stays where it
 * was measured.
 */
#include "tests/styled/StyledTest.h"
#include "tests/support/Meanwhile.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"

using namespace mirel2d;

namespace {

class Links : public StyledTest {
protected:
    // Steps first, so that changes made to a label since the last frame are in place before the
    // tap. The exchange empties the note, so each call tells of its own tap alone, and "" means
    // that no link was opened.
    std::string openedBy(Vec2 point) {
        stage.step();
        stage.tap(point);
        return std::exchange(opened, "");
    }

    /// Where the letters of the links' colour are on the screen.
    Rect linkInk() { return stage.picture().boundsOf({100, 100, 200, 255}, 30); }

    std::string opened;

private:
    // Declared after `opened`, so it is destroyed first and the function it holds does not outlast
    // the string that it writes to. It appends, so two links opened by one tap would both show.
    const Meanwhile<CCZ4FontEx::TooltipFunc> m_opening{
        CCZ4FontEx::m_pTooltipFunc,
        [this](CCZ4FontEx*, Node*, const CCZ4FontEx::stHyperLinkInfo& info) { opened += info.link; }};
};

// The area of a link is not even: 5 to the left still hits and 9 does not, 4 below hits, but 3 to
// the right is already outside.
TEST_F(Links, CanBeTappedOnAndALittleLeftAndBelow) {
    add("To the <tooltip=shop><underline>SHOP</underline></tooltip> now", {300, 60});
    const Rect ink = linkInk();
    EXPECT_EQ(openedBy(ink.center()), "shop");
    EXPECT_EQ(openedBy({ink.minX() - 5, ink.center().y}), "shop");
    EXPECT_EQ(openedBy({ink.center().x, ink.minY() - 4}), "shop");
    EXPECT_EQ(openedBy({ink.maxX() + 3, ink.center().y}), "");
    EXPECT_EQ(openedBy({ink.minX() - 9, ink.center().y}), "");

    // A press on the link that is released elsewhere opens nothing.
    stage.press(ink.center());
    stage.moveTo({10, 10});
    stage.release();
    EXPECT_EQ(opened, "");
}

TEST_F(Links, FollowTheirLettersOverLinesAndFromRightToLeft) {
    // The box breaks the link after "gold", which ends the first line, and "shop" starts the
    // second. The ink therefore has link letters at its top right and bottom left, while its top
    // left belongs to "To the". A single rectangle around the link would wrongly take that tap
    // too.
    CCZ4FontEx* label = add("To the <tooltip=a>gold shop</tooltip> now", {120, 60});
    const Rect wrapped = linkInk();
    EXPECT_EQ(openedBy({wrapped.maxX() - 3, wrapped.maxY() - 5}), "a");
    EXPECT_EQ(openedBy({wrapped.minX() + 3, wrapped.minY() + 5}), "a");
    EXPECT_EQ(openedBy({wrapped.minX() + 3, wrapped.maxY() - 5}), "");

    // The link comes first in the text but stands on the right, so its area must be taken from the
    // reordered letters.
    label->setText("<tooltip=b>هنا</tooltip> السلام");
    EXPECT_EQ(openedBy(linkInk().center()), "b");
}

TEST_F(Links, AreDeadWhenIgnoredHiddenOrGoneAndThenLetTheTouchThrough) {
    // Both labels lie at the same place and the later one is on top. A tap that reaches "below"
    // shows that the upper label did not take the touch.
    add("<tooltip=below>SHOP</tooltip>");
    CCZ4FontEx* label = add("<tooltip=above>SHOP</tooltip>");
    const Vec2 link = linkInk().center();
    EXPECT_EQ(openedBy(link), "above");
    label->setVisible(false);
    EXPECT_EQ(openedBy(link), "below");
    label->setVisible(true);
    label->setIgnoreTooltip(true);
    EXPECT_EQ(openedBy(link), "below");
    EXPECT_THAT(linesOf(label), testing::ElementsAre("SHOP"));
    label->setIgnoreTooltip(false);
    EXPECT_EQ(openedBy(link), "above");
    label->setText("");
    EXPECT_EQ(openedBy(link), "below");
}

TEST_F(Links, InAListOnlyWhatItShowsCanBeTapped) {
    // The reference keeps the label alive between its removal from the ground and its adding to
    // the list.
    const RefPtr label = add("<tooltip=a>SHOP SHOP</tooltip>");
    const Rect ink = linkInk();
    auto* list = makeAutoreleased<CCZ4ScrollLayer>();
    // The clipping ends in the middle of the link. The list stands at the origin, so the ink
    // measured before the move is still right for the two taps.
    list->setClippingRect({0, 0, ink.center().x, 880});
    ground->addChild(list);
    label->removeFromParent();
    list->addChild(label);
    const Vec2 shown{ink.minX() + 5, ink.center().y};
    EXPECT_EQ(openedBy(shown), "a");
    EXPECT_EQ(openedBy({ink.maxX() - 5, ink.center().y}), "");
    // A list that takes no touches also silences the links inside it.
    list->setTouchEnable(false);
    EXPECT_EQ(openedBy(shown), "");
}

TEST_F(Links, ADragFromALinkScrollsItsListAndOpensNothing) {
    // One kind of list hears a touch before the label, the other after it.
    const RefPtr<CCZ4ScrollLayer> lists[] = {makeAutoreleased<CCZ4ScrollLayer>(),
                                             makeAutoreleased<CCZ4ScrollLayerEx>()};
    for (CCZ4ScrollLayer* list : lists) {
        list->initScrollLayer(eScrollLayerType::Vertical, {0, 0, 480, 500}, nullptr, 0);
        // The label is 900 high in a list of 500, so there is something to scroll.
        const RefPtr label = add("<tooltip=a>SHOP\nSHOP\nSHOP\nSHOP</tooltip>", {300, 900});
        label->removeFromParent();
        list->addItem(label);
        ground->addChild(list);
        const Rect ink = linkInk();
        const float before = list->getContainer()->getPosition().y;
        const Vec2 lastLine{ink.center().x, ink.minY() + 8};
        stage.press(lastLine);
        for (const float lift : {23.0f, 30.0f, 46.0f})
            stage.moveTo(lastLine + Vec2{0, lift});
        stage.runFor(0.3);
        stage.release();
        EXPECT_GT(list->getContainer()->getPosition().y, before + 20);
        EXPECT_EQ(opened, "");
        // Measured again, because the drag has moved the text. The link must still work after a
        // drag that opened nothing.
        EXPECT_EQ(openedBy({lastLine.x, linkInk().minY() + 8}), "a");
        // Taken away so that it neither covers the next list nor adds its ink to the next
        // measurement.
        list->removeFromParent();
    }
}

TEST_F(Links, TheActionMayDestroyTheLabel) {
    // The link is read after the label was given a new text and removed, so `info` must not point
    // into what the label has just thrown away. The long address helps to show this, as strings of
    // its length are commonly kept on the heap.
    CCZ4FontEx::m_pTooltipFunc = [this](CCZ4FontEx* label, Node*, const CCZ4FontEx::stHyperLinkInfo& info) {
        label->setText("gone");
        label->removeFromParent();
        opened = info.link;
    };
    add("<tooltip=https://example.org/a/long/address>SHOP</tooltip>");
    EXPECT_EQ(openedBy(linkInk().center()), "https://example.org/a/long/address");
}

} // namespace
